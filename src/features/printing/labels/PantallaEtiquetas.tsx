/*
 * Shows the articles with a field for how many labels each gets, as a table on wide screens and as
 * cards on narrow ones, and prints the lot. The counts live in the controller; a field keeps its
 * own text just while somebody types. A scan or the Enter key makes the controller name a
 * `destino`: `Guia` scrolls the list there, then either the field of that row takes the cursor or
 * `Guia` marks the row, and whichever does it reports back with `alLlegar`. The bar below offers
 * printing until a label job is in the queue, then shows its progress.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { ASPECTO_STOCK, nivelStock } from '#business/article/nivelStock'
import { claveDePieza, codigoDeArticulo } from '#features/autoparts/nombreConClave'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import type { ColumnaTabla } from '#ui/lists/TablaVirtual'
import { conDedo, usePantallaAngosta } from '#ui/pantalla'
import { EtiquetaColor } from '#ui/text/EtiquetaColor'
import { formatearCantidad } from '#ui/text/formato'
import { enRenglones, enUnRenglon } from '#ui/text/recorte'
import { colaImpresion, type TrabajoImpresion } from '../ColaImpresion'
import { abrirImpresoraEtiquetas } from './abrirImpresoraEtiquetas'
import { ControladorEtiquetas } from './ControladorEtiquetas'
import { contarEtiquetas, MAXIMO_COPIAS } from './EtiquetaParaImprimir'
import type { FilaEtiqueta } from './FilasEtiquetas'
import { describirDestinoEtiquetas } from './imprimirEtiquetas'
import { ETIQUETAS } from './imprimirPorPartes'

interface Props {
  de: ControladorEtiquetas
  articulo: FilaEtiqueta
}

/** How much there is, with a sign where that isn't enough. */
const Existencia = ({ articulo }: { articulo: FilaEtiqueta }) => {
  // An article at level 'ok' gets the bare figure; `ASPECTO_STOCK` is looked up for the other
  // levels alone.
  const nivel = nivelStock(articulo)
  const texto = formatearCantidad(articulo.stock)
  return nivel === 'ok' ? texto : <EtiquetaColor {...ASPECTO_STOCK[nivel]} texto={texto} />
}

/** After a scan the next digits are how many of it; on a phone they would bring up the keyboard each time. */
const recibeCursor = ({ leido }: { leido: boolean }) => !leido || !conDedo()

/** Figures stand at the right of their column. */
const Celda = styled('span')({ '& input': { textAlign: 'right' } })

/** How many labels. What is typed counts at once; only an empty field waits: its row may be here for its labels alone. */
const Cantidad = observer(({ de, articulo }: Props) => {
  const campo = useRef<HTMLInputElement>(null)
  // Undefined means that the field shows the controller's count. Any text, even an empty one, goes
  // before that count.
  const [escrita, setEscrita] = useState<string>()
  const { destino } = de
  const aqui = destino?.uuid === articulo.idUuid && recibeCursor(destino)
  // Scanned once more it has another count than the one that was typed.
  if (aqui && escrita !== undefined) setEscrita(undefined)
  // The cursor is set before the browser paints, and the old figure is selected so that the next
  // digits replace it: over a selected 1, typing 5 gives 5 and not 15. `alLlegar` comes last, when
  // the row has been reached.
  useLayoutEffect(() => {
    if (!aqui) return
    campo.current?.focus()
    campo.current?.select()
    de.alLlegar()
  }, [aqui, de])
  // Settles what was typed when the field is left. An empty text becomes 0 here, as `Number('')`
  // is 0, and that is the moment when the count really drops to nothing. An untouched field writes
  // nothing. Afterwards the field follows the controller again.
  const asentar = () => {
    if (escrita !== undefined) de.fijarCantidad(articulo, Number(escrita))
    setEscrita(undefined)
  }
  return (
    <CampoTexto
      compacto
      deNuevo
      tipo="cifras"
      maximo={4}
      pista="0"
      nombre={`Etiquetas de ${articulo.nombre}`}
      refCampo={campo}
      valor={escrita ?? String(de.cantidadDe(articulo) || '')}
      alEntrar={() => de.tomarComoActual(articulo)}
      alCambiar={texto => {
        // Without this text of its own, an emptied field would fill up at once with the count
        // still held by the controller.
        setEscrita(texto)
        // To turn 12 into 5 somebody deletes down to 1, then to nothing, then types 5: the
        // controller gets 1, keeps it while the field is empty, and gets 5. A typed 0 waits for
        // `asentar` just the same.
        if (Number(texto) > 0) de.fijarCantidad(articulo, Number(texto))
      }}
      alSalir={asentar}
      alEnviar={() => {
        // The count has to be settled before the move, so that an emptied field counts as 0 by the
        // time `bajarDe` looks for the next row.
        asentar()
        de.bajarDe(articulo)
      }}
    />
  )
})

const Imprimir = ({ de, articulo }: Props) => (
  <BotonIcono
    icono="print_outlined"
    etiqueta={`Imprimir etiqueta de ${articulo.nombre}`}
    tamano={20}
    sinTab
    alPresionar={() => de.imprimirArticulo(articulo)}
  />
)

/**
 * The cells for count and printing are components that get `de`, so a new count renders the fields
 * that read it and the columns can stay as they are. `de.cantidadDe` is handed over without its
 * object and must work when called that way.
 */
const columnasDe = (de: ControladorEtiquetas): ColumnaTabla<FilaEtiqueta>[] => [
  { clave: 'sku', etiqueta: 'Código', ancho: 0, anchoMinimo: 180, valor: codigoDeArticulo },
  { clave: 'codigoBarras', etiqueta: 'Cód. barras', ancho: 0, anchoMinimo: 140 },
  { clave: 'nombre', etiqueta: 'Artículo', anchoMinimo: 180, dibujar: ({ nombre }) => <b>{nombre}</b> },
  {
    clave: 'stock',
    etiqueta: 'Stock',
    formato: 'cantidad',
    ancho: 0,
    anchoMinimo: 96,
    dibujar: articulo => <Existencia articulo={articulo} />,
  },
  {
    clave: 'etiquetas',
    etiqueta: 'Etiquetas',
    formato: 'cantidad',
    ancho: 0,
    anchoMinimo: 96,
    valor: de.cantidadDe,
    dibujar: articulo => (
      <Celda>
        <Cantidad de={de} articulo={articulo} />
      </Celda>
    ),
  },
  {
    clave: 'imprimir',
    etiqueta: 'Imprimir',
    ancho: 0,
    anchoMinimo: 84,
    dibujar: articulo => <Imprimir de={de} articulo={articulo} />,
  },
]

/**
 * Fills the 64 that the list is given as `alto`. Two lines of name take 34, the line of data about
 * 17, padding and border 9, together some 60; larger type or a third line would no longer fit.
 */
const Ficha = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr) auto',
  alignItems: 'center',
  gap: '0 8px',
  height: '100%',
  padding: '4px 4px 4px 12px',
  borderBottom: `1px solid ${palette.divider}`,
  background: palette.background.paper,
  '& .textos': { minWidth: 0, lineHeight: 1.3 },
  '& .nombre, & .datos': enUnRenglon,
  '& .nombre': {
    ...enRenglones(2),
    whiteSpace: 'normal',
    fontSize: 14,
    fontWeight: 600,
    lineHeight: '17px',
  },
  '& .datos': { fontSize: 13, color: palette.text.secondary },
  '& .pasos': { display: 'grid', gridTemplateColumns: 'auto 56px auto', alignItems: 'center' },
  '& .pasos input': { textAlign: 'center' },
}))

const FichaArticulo = observer(({ de, articulo }: Props) => {
  // Decides which of the two step buttons work: at 0 the minus gets no action, at `MAXIMO_COPIAS`
  // the plus gets none, so stepping can't leave that range.
  const cuantas = de.cantidadDe(articulo)
  const { nombre, sku, codigoBarras } = articulo
  // Of both a phone would show one and a half, and half a code is nobody's.
  const codigo = claveDePieza(articulo) || sku || codigoBarras
  return (
    <Ficha>
      <div className="textos">
        <div className="nombre">{nombre}</div>
        <div className="datos">
          Stock <Existencia articulo={articulo} />
          {codigo && ` · ${codigo}`}
        </div>
      </div>
      <span className="pasos">
        <BotonIcono
          icono="remove"
          etiqueta={`Una etiqueta menos de ${nombre}`}
          sinTab
          alPresionar={cuantas > 0 ? () => de.sumar(articulo, -1) : undefined}
        />
        <Cantidad de={de} articulo={articulo} />
        <BotonIcono
          icono="add"
          etiqueta={`Una etiqueta más de ${nombre}`}
          sinTab
          alPresionar={cuantas < MAXIMO_COPIAS ? () => de.sumar(articulo, 1) : undefined}
        />
      </span>
    </Ficha>
  )
})

const Pie = styled('footer')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 12,
  flexShrink: 0,
  padding: '6px 16px',
  borderTop: `1px solid ${palette.divider}`,
  background: palette.background.paper,
  '& > :first-of-type': { minWidth: 0 },
  '& > :first-of-type .rotulo': { textAlign: 'start', lineHeight: 1.2 },
  '& > :last-child': { flexShrink: 0 },
  '& .avance': { flex: 1, fontSize: 14, '& > *': { marginTop: 6 } },
}))

const Fuera = observer(({ de }: { de: ControladorEtiquetas }) => {
  // These articles have labels counted but no row in the table, so nobody would see them there. As
  // they are printed along with the rest, they are announced above the list with a button to drop
  // them.
  const { fueraDeCatalogo: fuera } = de
  if (!fuera.length) return null
  return (
    <div role="status" style={{ display: 'flex', alignItems: 'center', gap: 8, fontSize: 14 }}>
      {contar(fuera.length, ['artículo', 'artículos'])} fuera de la tabla:{' '}
      {contar(contarEtiquetas(fuera), ETIQUETAS)} incluidas al imprimir
      <Boton variante="texto" etiqueta="Quitar" alPresionar={de.quitarFuera} />
    </div>
  )
})

const Avance = observer(({ trabajo }: { trabajo: TrabajoImpresion }) => {
  // Once cancelling has been asked for, the button loses its action, so the same job isn't
  // cancelled twice from here.
  const { datos, enviados, cancelacionPedida, progreso } = trabajo
  // One block for each article. The text names the one under way, hence `enviados + 1`: of 5
  // blocks with none sent it says 1 of 5, and with all 5 sent the minimum keeps it at 5 of 5
  // instead of 6.
  const total = datos.bloques.length
  return (
    <Pie role="status">
      <div className="avance">
        {cancelacionPedida
          ? 'Cancelando…'
          : `Imprimiendo artículo ${Math.min(enviados + 1, total)} de ${total}`}
        <BarraAvance etiqueta="Avance de la impresión de etiquetas" fraccion={progreso} />
      </div>
      <Boton
        etiqueta="Cancelar"
        alPresionar={cancelacionPedida ? undefined : () => colaImpresion().cancelar(trabajo)}
      />
    </Pie>
  )
})

const Detenidas = observer(() => {
  // Shows up just for a job that stopped halfway, and hands that same job back to the queue to go
  // on.
  const trabajo = colaImpresion().ultimasEtiquetas
  if (!trabajo?.aMedias) return null
  return (
    <Pie role="status">
      <span>Las últimas se detuvieron en {trabajo.parada}</span>
      <Boton etiqueta="Seguir" alPresionar={() => colaImpresion().reintentar(trabajo)} />
    </Pie>
  )
})

/** Where they go, and the way there; while labels come out, how far they are. */
const BarraImprimir = observer(({ de }: { de: ControladorEtiquetas }) => {
  const { total, generando, hayImpresora, config } = de
  const trabajo = colaImpresion().etiquetas
  // Progress takes the place of both the notice about stopped labels and the print button until
  // the queue has no label job under way.
  if (trabajo) return <Avance trabajo={trabajo} />
  return (
    <>
      <Detenidas />
      <Pie>
        <Boton
          variante="texto"
          icono={hayImpresora ? 'label_outlined' : 'warning_amber'}
          etiqueta={
            hayImpresora ? describirDestinoEtiquetas(config) : 'Falta configurar la impresora de etiquetas'
          }
          alPresionar={abrirImpresoraEtiquetas}
        />
        <Boton
          variante="relleno"
          icono="print_outlined"
          etiqueta={generando ? 'Generando etiquetas…' : `Imprimir tabla (${formatearCantidad(total)})`}
          ocupado={generando}
          alPresionar={total ? de.imprimirTabla : undefined}
        />
      </Pie>
    </>
  )
})

/** Brings the next row into view. Stands behind the list, which may have to show other rows before that. */
const Guia = observer(
  ({ de, manejo }: { de: ControladorEtiquetas; manejo: RefObject<ManejoLista | null> }) => {
    // Read in this small component and not in the screen, so that each move to another row renders
    // this one and not the whole page.
    const { destino } = de
    useLayoutEffect(() => {
      if (!destino) return
      // Scrolling comes first, as the row may not be drawn yet. If it can take the cursor, its own
      // `Cantidad` does the rest and calls `alLlegar`. After a scan on a touch device no field
      // takes the cursor, so the row is marked and the arrival reported from here.
      manejo.current?.mostrar(destino.uuid)
      if (recibeCursor(destino)) return
      manejo.current?.senalar()
      de.alLlegar()
    }, [destino, de, manejo])
    return null
  },
)

/** Labels for many articles at once: counted by hand, or one more with each scan. */
export default observer(function PantallaEtiquetas() {
  const { argumentos } = useRuta()
  const de = useControlador('ControladorEtiquetas', () => new ControladorEtiquetas(argumentos))
  const { lista } = de
  const manejo = useRef<ManejoLista>(null)
  const angosta = usePantallaAngosta()
  // Built once, so the table gets the same array with each render. The columns keep the controller
  // of the first one.
  const [columnas] = useState(() => columnasDe(de))
  return (
    <>
      <PaginaLista
        lista={lista}
        titulo="Etiquetas de precio y código"
        icono="qr_code_2"
        registros={['artículo', 'artículos']}
        pista="Filtrar por nombre, código o código de barras"
        refLista={manejo}
        nombre={({ nombre }) => nombre}
        alEnviar={de.enviar}
        alEscanear={de.escanear}
        controles={
          !angosta &&
          'Escribe en la columna Etiquetas cuántas imprimir y usa Imprimir tabla. Con pistola o PDA cada lectura suma una.'
        }
        bajoBuscador={<Fuera de={de} />}
        atajos={[
          { tecla: 'p', ctrl: true, etiqueta: 'Imprimir tabla', accion: de.imprimirTabla, alEscribir: true },
        ]}
        acciones={[
          {
            icono: 'visibility_outlined',
            etiqueta: 'Vista previa',
            alPresionar: de.verTabla,
          },
          { icono: 'price_change_outlined', etiqueta: 'Precios nuevos', alPresionar: de.marcarPreciosNuevos },
          { icono: 'fact_check_outlined', etiqueta: 'Prueba', alPresionar: de.probar },
          {
            icono: 'layers_clear',
            etiqueta: 'Limpiar cantidades',
            alPresionar: de.limpiar,
          },
          seLeOfrece('/configuracion-etiquetas-gaveta') && {
            icono: 'shelves',
            etiqueta: 'Etiquetas de gaveta y anaquel',
            alPresionar: () => abrirRuta('/configuracion-etiquetas-gaveta'),
          },
        ]}
        vacio={{ titulo: 'Aún no hay artículos', mensaje: 'Aquí eliges cuántas etiquetas lleva cada uno.' }}
        {...(angosta
          ? {
              alto: 64,
              alAbrir: de.ofrecerArticulo,
              // A narrow screen gets cards of fixed height, and opening one calls
              // `ofrecerArticulo`; a wide one gets `columnas` in their place.
              dibujar: (articulo: FilaEtiqueta) => <FichaArticulo de={de} articulo={articulo} />,
            }
          : { columnas })}
      />
      <Guia de={de} manejo={manejo} />
      <BarraImprimir de={de} />
    </>
  )
})
