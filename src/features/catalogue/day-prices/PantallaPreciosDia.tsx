/*
 * Draws a searchable sheet of products, where a row has a price box and, for whoever may see
 * costs, a cost box. All state is in one PreciosDia: cells read and write their text there, and
 * rows recompute margin and loss from it while one types. The cursor moves in two steps: Enter or
 * a scan sets destino and the screen brings that row into view, then the matching cell takes the
 * focus and clears destino. After a save the sheet drops what was stored, and the user hears which
 * other prices no longer fit.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useLayoutEffect, useRef } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { medidaDePrecio } from '#business/article/claveDeMedida'
import { seVeCosto } from '#business/article/visibilidad'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { useFormulario } from '#ui/forms/useFormulario'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { usePantallaAngosta } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { enUnRenglon } from '#ui/text/recorte'
import { obtenerListaVariantes, textoPrecioPropio } from '../ListaVariantes'
import { abrirHistorialPrecios } from './abrirHistorialPrecios'
import { type ColumnaPrecio, PreciosDia } from './PreciosDia'

/**
 * The row fills the height that the list gives it, so the two heights passed as alto below must
 * fit these layouts: one line on a wide screen, or, with angosta, the figures on a second line
 * across all columns. The colour classes carry the names that estadoPrecio answers with, and
 * renaming one there loses its colour here.
 */
const Fila = styled('div')(
  porTema(({ palette }) => ({
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr) auto auto',
    alignItems: 'center',
    gap: 8,
    height: '100%',
    padding: '0 6px 0 12px',
    borderBottom: `1px solid ${palette.divider}`,
    background: palette.background.paper,
    '& .textos': { minWidth: 0, lineHeight: 1.3 },
    '& .textos > span': {
      display: 'block',
      ...enUnRenglon,
    },
    '& .nombre': { fontSize: 14, fontWeight: 600 },
    '& .datos': { fontSize: 13, color: palette.text.secondary, fontVariantNumeric: 'tabular-nums' },
    '&.ok .datos': { color: palette.success.main },
    '&.bajo .datos': { color: palette.warning.main },
    '&.bajoCosto .datos': { color: palette.error.main, fontWeight: 600 },
    '& .cifras': { display: 'flex', gap: 8 },
    '& .cifras > span': { width: 142 },
    // Point under point: a slip of one digit stands out.
    '& .cifras input': { textAlign: 'right', fontVariantNumeric: 'tabular-nums' },
    '& .nota': { display: 'none' },
    '&.tocada': { boxShadow: `inset 3px 0 0 ${palette.primary.main}` },
    '&.angosta': { gridTemplateColumns: 'minmax(0, 1fr) auto', gap: '0 8px', alignContent: 'center' },
    '&.angosta .cifras': { gridArea: '2 / 1 / auto / -1' },
    '&.angosta .cifras > span': { flex: '1 1 0' },
  })),
)

const ROTULOS = { costo: 'Costo', precio: 'Precio' }

interface PropsCelda {
  de: PreciosDia
  articulo: Articulo
  columna: ColumnaPrecio
}

/**
 * One box of the sheet. It keeps no text of its own: what is shown comes from de.texto, so
 * undoing, suggesting and saving show up here without further wiring.
 */
const Celda = observer(({ de, articulo, columna }: PropsCelda) => {
  const campo = useRef<HTMLInputElement>(null)
  // Row and column must both match, or the cost and the price box of one product would fight for
  // the focus.
  const aqui = de.destino?.uuid === articulo.idUuid && de.destino.columna === columna
  // Runs when the cell becomes the destination, and also when it mounts as such: a row that wasn't
  // there yet takes the cursor once it appears. Clearing destino afterwards lets the same cell be
  // a destination again later, and keeps a remounted row from pulling the cursor back.
  useLayoutEffect(() => {
    if (!aqui) return
    campo.current?.focus()
    de.alLlegar()
  }, [aqui, de])
  // React lets focus and blur bubble, so the span hears those of the input inside. Going from one
  // box to another, blur comes first: dejar clears the place and entrar then sets the new one.
  // dejar can be handed over bare because the controller binds its methods.
  return (
    <span role="none" onFocus={() => de.entrar(articulo, columna)} onBlur={de.dejar}>
      <CampoTexto
        compacto
        tipo="dinero"
        pista={`${ROTULOS[columna]} de ${articulo.nombre}`}
        inicio={<small style={{ marginRight: 6 }}>{ROTULOS[columna]}</small>}
        refCampo={campo}
        valor={de.texto(articulo, columna)}
        soloLectura={!de.f.puedeEditar}
        alCambiar={texto => de.escribir(articulo, columna, texto)}
        alSalir={() => de.asentar(articulo, columna)}
        alEnviar={() => de.bajar(articulo, columna)}
      />
    </span>
  )
})

/**
 * Limits for a margin taken as a share of the price: cost 7 at 30 % gives 7 / 0.70 = 10. Towards
 * 100 the divisor goes to zero, hence a top below it. Unreadable text arrives as undefined, counts
 * as 0 and is refused.
 */
const esMargen = (valor = 0) => valor >= 1 && valor <= 95

const Renglon = observer(({ de, articulo }: Omit<PropsCelda, 'columna'>) => {
  const angosta = usePantallaAngosta()
  // Worked out from the typed text, not from the stored product, so the figures and the colour
  // follow every keystroke.
  const { estado, margen, sugerido, perdida, perdidaEmpaque } = de.cuentaDe(articulo)
  // Whoever may not see costs must not be able to work them out either: a price of 50 with a
  // margin of 20 % gives away a cost of 40. So margin, suggestion, losses and row colour all hang
  // on this.
  const conCosto = seVeCosto()
  const medida = medidaDePrecio(articulo)
  // Parts that don't apply are falsy and get filtered out before joining. The margin is compared
  // with undefined because 0 is a margin worth showing.
  const datos = [
    claveDePieza(articulo),
    // Beside a box that has a price of its own nobody would know.
    medida && `Por ${medida}`,
    textoPrecioPropio(obtenerListaVariantes().deArticulo(articulo.idUuid), articulo),
    conCosto && margen !== undefined && `Margen ${margen.toFixed(1)} %`,
    conCosto && sugerido > 0 && `sug. ${formatearDinero(sugerido)}`,
    conCosto && perdida > 0 && `Pierdes ${formatearDinero(perdida)}`,
    articulo.precioEmpaque &&
      `Empaque ${formatearDinero(articulo.precioEmpaque)}${conCosto && perdidaEmpaque ? `, pierdes ${formatearDinero(perdidaEmpaque)}` : ''}`,
    articulo.plu && `PLU ${articulo.plu}`,
    articulo.sku && `SKU ${articulo.sku}`,
  ]
  // A loss on the whole package outranks the state of the single price, which may well be ok by
  // itself. Only the row that failed the check carries data-campo, with the same field name that
  // revisar reports.
  return (
    <Fila
      className={[
        conCosto && (perdidaEmpaque > 0 ? 'bajoCosto' : estado),
        angosta && 'angosta',
        de.estaTocado(articulo) && 'tocada',
      ]
        .filter(Boolean)
        .join(' ')}
    >
      <span className="textos">
        <span className="nombre">{articulo.nombre}</span>
        <span className="datos">{datos.filter(Boolean).join(' · ')}</span>
      </span>
      <span className="cifras" data-campo={de.defecto === articulo.idUuid ? 'escritos' : undefined}>
        {conCosto && <Celda de={de} articulo={articulo} columna="costo" />}
        <Celda de={de} articulo={articulo} columna="precio" />
      </span>
      <BotonIcono
        icono="history"
        etiqueta={`Historial de ${articulo.nombre}`}
        tamano={20}
        sinTab
        alPresionar={() => abrirHistorialPrecios(articulo)}
      />
    </Fila>
  )
})

/** Puts the prices that the wished margin asks for; where a product has none, the user says it for all. */
async function sugerirPrecios(de: PreciosDia) {
  // First come the products with a margin of their own. The question is asked only if that changed
  // nothing and some in view lack one; when both kinds are present, pressing again brings it up.
  let puestos = de.sugerir()
  if (!puestos && de.sinMargen) {
    const margen = await ingresarTexto({
      titulo: '¿Qué margen quieres ganar?',
      etiqueta: 'Porcentaje del precio',
      inicial: '30',
      // Until the sheet is saved nothing is.
      guardar: 'Sugerir precios',
      tipo: 'decimal',
      validar: texto => (esMargen(leerDinero(texto)) ? undefined : 'Escribe un porcentaje, de 1 a 95'),
    })
    // Cancelled: nothing was put in, so no banner either.
    if (margen === undefined) return
    puestos = de.sugerir(leerDinero(margen))
  }
  mostrarBannerAviso({
    titulo: puestos ? `${contar(puestos, ['precio sugerido', 'precios sugeridos'])}` : 'Nada que sugerir',
    mensaje: puestos ? 'Revísalos y guárdalos.' : 'Todos tienen ya su precio sugerido, o les falta el costo.',
    tono: 'info',
    segundos: 5,
  })
}

/** What changes its price every day, typed down a column and saved at once. */
export default observer(function PantallaPreciosDia() {
  const de = useControlador('PreciosDia', () => new PreciosDia())
  const { f, lista, cuantos, destino, defecto } = de
  const manejo = useRef<ManejoLista>(null)
  const angosta = usePantallaAngosta()
  const { marco, guardar, salir } = useFormulario(f, {
    titulo: 'Precios del día',
    etiqueta: 'Guardar precios',
    sinFin: true,
    // The order matters: de.alGuardar first takes the saved figures off the sheet and keeps what
    // is still unsaved, then the user is told, and last comes the question about package and
    // quantity prices. That one reads the products remembered by the save, and isn't awaited since
    // it may stay open for long.
    alGuardar: guardados => {
      de.alGuardar()
      avisarHecho(
        guardados ? `${contar(guardados, ['artículo', 'artículos'])} con precio nuevo` : 'No había cambios',
      )
      if (guardados) void de.corregirOtros()
    },
  })
  // The box gets its old text only with the next render, so selecting waits for a frame; done at
  // once, it would select the text that is about to be replaced.
  const deshacer = () => {
    de.deshacer()
    // Typing on replaces it, as when the cursor came.
    requestAnimationFrame(() => (document.activeElement as HTMLInputElement | null)?.select?.())
  }
  // Active only while the cursor is in a figure that was typed over; elsewhere this binding leaves
  // Escape alone.
  useAtajos(
    11,
    [{ tecla: 'Escape', etiqueta: 'Como estaba', accion: deshacer, alEscribir: true, enBarra: false }],
    { titulo: 'Precios del día', activo: de.porDeshacer },
  )
  const cifras = seVeCosto() ? 'Costo y precio con IVA' : 'Precio con IVA'
  // A pending destination goes before the row that failed the check. With neither this is an empty
  // string, and nothing is scrolled.
  const alaVista = destino?.uuid ?? defecto
  useLayoutEffect(() => {
    if (alaVista) manejo.current?.mostrar(alaVista)
  }, [alaVista])
  // A destination still pending when the screen closes is dropped, or it could grab the cursor
  // when the same controller is shown again.
  useEffect(() => () => de.alLlegar(), [de])
  return (
    <div ref={marco} data-enter-propio style={{ display: 'contents' }}>
      <PaginaLista
        lista={lista}
        titulo="Precios del día"
        icono="price_change_outlined"
        registros={['artículo', 'artículos']}
        pista="Buscar nombre, SKU o PLU"
        acciones={
          f.puedeEditar && seVeCosto()
            ? [
                {
                  icono: 'auto_awesome_outlined',
                  etiqueta: 'Sugeridos',
                  // Offered only to those who see costs, as a suggested price is derived from the
                  // cost.
                  alPresionar: () => sugerirPrecios(de),
                },
              ]
            : []
        }
        bajoBuscador={angosta && <small>{cifras}</small>}
        controles={!angosta && (f.puedeEditar ? `${cifras}. Enter baja al siguiente.` : cifras)}
        refLista={manejo}
        alto={angosta ? 96 : 46}
        nombre={({ nombre }) => nombre}
        alEnviar={() => de.ir(lista.visibles[0])}
        alEscanear={de.escanear}
        dibujar={articulo => <Renglon de={de} articulo={articulo} />}
        vacio={{
          titulo: 'Aún no hay artículos',
          mensaje: 'Aquí cambias de una vez el costo y el precio de lo que cambia cada día.',
        }}
      />
      {f.puedeEditar && (
        <BarraGuardar guardar={guardar} salir={salir} etiqueta={cuantos ? `Guardar ${cuantos}` : 'Guardar'} />
      )}
    </div>
  )
})
