import { styled } from '@mui/material/styles'
import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react'
import { ChipVehiculoVenta } from '#features/autoparts/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useEstaArriba } from '#nav/routes/pagina'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { ANCHO_PAGINA, conDedo, usePantallaAncha } from '#ui/pantalla'
import { letraDeCifra } from '#ui/text/anchoCifra'
import { formatearDinero } from '#ui/text/formato'
import type { ResultadoBusquedaVenta } from '../BuscadorVenta'
import type { ControladorVenta } from '../ControladorVenta'
import { continuarEnEspera, dejarEnEspera } from '../enEspera'
import { CompatiblesVenta } from '../parts/CompatiblesVenta'
import { editarCantidad, editarPrecio, pedirProductoLibre } from '../preguntas'
import { BarraPestanas } from './BarraPestanas'
import { CampoArticulo } from './CampoArticulo'
import { ListaLineas } from './ListaLineas'
import { MasDelDocumento } from './MasDelDocumento'
import { PanelTotales, TotalDocumento } from './PanelTotales'
import { TarjetaCliente } from './TarjetaCliente'
import { UltimaVenta } from './UltimaVenta'
import { esDeTexto, useFocoCaja } from './useFocoCaja'

const Marco = styled('main')(({ theme: { palette } }) => ({
  flex: '1 1 0',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  gap: 10,
  padding: 10,
  overflowY: 'auto',
  // What is scrolled into sight stands between the search and the total.
  scrollPadding: '76px 0 84px',
  '& > *': { flexShrink: 0 },
  '& .pestanas:empty': { display: 'none' },
  '& .captura': { display: 'flex', flexDirection: 'column', gap: 10, minHeight: 0, minWidth: 0 },
  '& .buscador': {
    position: 'sticky',
    top: -10,
    zIndex: 3,
    display: 'flex',
    alignItems: 'center',
    gap: 6,
    margin: '-10px -10px 0',
    padding: 10,
    backgroundColor: palette.background.default,
  },
  '& .lado': { display: 'flex', flexDirection: 'column', gap: 12, minWidth: 0 },
  '& .cuenta': {
    display: 'grid',
    gap: 14,
    padding: 14,
    borderRadius: 12,
    border: `1px solid ${palette.marca.contorno}`,
    backgroundColor: palette.background.paper,
  },
  '& .cobrar .MuiButton-root': { minHeight: 60, fontSize: 20, fontWeight: 800, borderRadius: 12 },
  '& .botones': { display: 'grid', gap: 8 },
  '& .barra-cobro': {
    position: 'sticky',
    bottom: -10,
    zIndex: 3,
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr) auto',
    alignItems: 'center',
    gap: 12,
    margin: 'auto -10px -10px',
    padding: '8px 12px calc(8px + env(safe-area-inset-bottom))',
    borderTop: `1px solid ${palette.divider}`,
    backgroundColor: palette.background.paper,
  },
  '& .barra-cobro > span': { containerType: 'inline-size' },
  '& .barra-cobro output': {
    display: 'block',
    fontWeight: 800,
    letterSpacing: '-0.02em',
    lineHeight: 1.1,
  },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    display: 'grid',
    padding: '10px 16px',
    gridTemplateColumns: 'minmax(0, 1fr) 380px',
    gridTemplateRows: 'auto minmax(0, 1fr)',
    overflow: 'hidden',
    '& .buscador': { position: 'static', margin: 0, padding: 0 },
    '& .pestanas': { gridColumn: '1 / -1' },
    // What takes the cursor comes into sight under the total.
    '& .lado': { overflowY: 'auto', overscrollBehavior: 'contain', scrollPaddingTop: 216 },
    // Whatever is written under it: the total stays in sight, and the way to charge it.
    '& .cierre': { position: 'sticky', top: 0, zIndex: 2 },
  },
}))

const TECLAS_LINEA = [
  ['+', 'Una pieza más de la partida elegida'],
  ['-', 'Una pieza menos'],
  ['*', 'Escribir su cantidad'],
  ['/', 'Cambiar su precio'],
  ['Delete', 'Quitar la partida'],
] as const

type PropsCaja = { caja: ControladorVenta }

const rotuloDeCobro = ({ actual, cobro }: ControladorVenta) =>
  actual.notaCredito
    ? 'Guardar cambios'
    : !cobro.ventaPermitida
      ? 'Guardar Cotizacion'
      : actual.comprador.esCredito
        ? 'Generar Venta'
        : 'Cobrar'

const seCotiza = ({ actual, cobro }: ControladorVenta) => !actual.notaCredito && cobro.ventaPermitida
const rotuloDeCotizar = ({ actual }: ControladorVenta) =>
  actual.esCotizacion ? 'Actualizar Cotizacion' : 'Generar Cotizacion'

/** The big button does what the charge key does. */
const BotonCobrar = observer(({ caja }: PropsCaja) => (
  <div className="cobrar">
    <Boton
      ancho
      variante="relleno"
      icono={caja.cobro.ventaPermitida ? 'point_of_sale' : 'request_quote_outlined'}
      etiqueta={rotuloDeCobro(caja)}
      ocupado={caja.cobro.ocupado}
      alPresionar={caja.cobro.accionCobrar}
    />
  </div>
))

const BotonCotizar = observer(
  ({ caja }: PropsCaja) =>
    seCotiza(caja) && (
      <Boton
        ancho
        icono="request_quote_outlined"
        etiqueta={rotuloDeCotizar(caja)}
        deshabilitado={caja.cobro.ocupado}
        alPresionar={caja.cobro.accionCotizar}
      />
    ),
)

const BarraCobro = observer(({ caja }: PropsCaja) => {
  const total = formatearDinero(caja.actual.totales.total)
  return (
    <div className="barra-cobro">
      <span>
        TOTAL
        <output style={{ fontSize: letraDeCifra(total, 28) }}>{total}</output>
      </span>
      <BotonCobrar caja={caja} />
    </div>
  )
})

/** What else can go into the document, and where it can go. */
const OtrasCapturas = observer(({ caja, agregarLibre }: PropsCaja & { agregarLibre: () => unknown }) => {
  const { actual, conjuntos } = caja
  const ancha = usePantallaAncha()
  const seAparta = computed(() => actual.lineas.length > 0 && !actual.notaCredito).get()
  const otras = [
    conjuntos.kits.length > 0 && {
      icono: 'inventory_2_outlined',
      etiqueta: 'Kit',
      alPresionar: () => conjuntos.elegirKit(),
    },
    conjuntos.precargas.length > 0 && {
      icono: 'checklist',
      etiqueta: 'Precarga',
      alPresionar: () => conjuntos.elegirPrecarga(),
    },
    seAparta && {
      icono: 'pause',
      etiqueta: 'Dejar en espera',
      alPresionar: () => dejarEnEspera(caja),
    },
    {
      icono: 'playlist_play',
      etiqueta: 'Continuar venta en espera o cotización abierta',
      alPresionar: () => continuarEnEspera(caja),
    },
    !ancha && { icono: 'post_add', etiqueta: 'Otro ticket', alPresionar: caja.nuevaPestana },
  ].filter(otra => otra !== false)
  return (
    <>
      <BotonIcono
        icono="edit_note_rounded"
        etiqueta="Producto libre (sin catálogo)"
        estilo="tonal"
        alPresionar={agregarLibre}
      />
      {ancha || otras.length === 1 ? (
        otras.map(otra => <BotonIcono key={otra.etiqueta} estilo={ancha ? 'tonal' : 'normal'} {...otra} />)
      ) : (
        <MenuMasOpciones opciones={otras} />
      )}
    </>
  )
})

/** Draws nothing: it alone cares for each dialog that opens and closes over the till. */
const FocoCaja = observer(({ caja, campo }: PropsCaja & { campo: RefObject<HTMLInputElement | null> }) => {
  useFocoCaja(campo, useEstaArriba(), caja.actual.clave)
  return null
})

/** What is done in the till, the same all day: a field that is given something new draws itself anew. */
function useManejo(caja: ControladorVenta) {
  const campo = useRef<HTMLInputElement>(null)
  const campoCliente = useRef<HTMLInputElement>(null)
  return useMemo(() => {
    const { lineas, conjuntos } = caja
    const enfocar = () => campo.current?.focus()
    return {
      campo,
      campoCliente,
      enfocar,
      /** Where there is no other ticket either, what is typed next is an article. */
      hojear(paso: number) {
        caja.cambiarPestana(caja.indice + paso)
        enfocar()
      },
      /** What is typed next takes the place of the name that stands there. */
      buscarCliente() {
        campoCliente.current?.focus()
        campoCliente.current?.select()
      },
      trasCliente() {
        if (conDedo()) campoCliente.current?.blur()
        else enfocar()
      },
      async agregarLibre() {
        const producto = await pedirProductoLibre(caja.actual.conIva)
        if (!producto) return
        // The sale before may still be on its way to the disk: what comes now is for the next customer.
        await caja.lista()
        caja.agregarLineaLibre(producto.descripcion, producto.cantidad, producto.precioUnitario)
        mostrarAviso('Producto libre', 'Línea agregada al documento')
      },
      precioDe: ({ articulo, kit }: ResultadoBusquedaVenta) =>
        articulo ? lineas.pagaPor(articulo) : conjuntos.pagaPor(kit),
      /** With nothing typed, the keys beside the numbers change the chosen line. */
      teclaDeLinea(tecla: string): boolean {
        const { elegida } = lineas
        if (!elegida) return false
        const acciones: Record<string, () => unknown> = {
          '+': () => lineas.incrementar(elegida),
          '-': () => lineas.decrementar(elegida),
          '*': () => editarCantidad(lineas, elegida),
          '/': () => editarPrecio(lineas, elegida),
          Delete: () => lineas.eliminar(elegida),
          ArrowUp: () => lineas.elegirVecina(-1),
          ArrowDown: () => lineas.elegirVecina(1),
        }
        const accion = acciones[tecla]
        void accion?.()
        return Boolean(accion)
      },
    }
  }, [caja])
}

/** The till on a wide screen and on a phone. Without a bar of its own, so that other pages can hold it too. */
export const VistaVenta = observer(({ caja }: PropsCaja) => {
  const { actual, lineas, buscador, piezas, cobro } = caja
  const { comprador } = actual
  const ancha = usePantallaAncha()
  const marco = useRef<HTMLElement>(null)
  const manejo = useManejo(caja)
  const { campo, enfocar, hojear, buscarCliente, agregarLibre, teclaDeLinea } = manejo
  /** Somebody writes beside the articles. */
  const [escribeAlLado, setEscribeAlLado] = useState(false)

  useAtajos(
    10,
    [
      { tecla: 'F2', accion: cobro.accionCobrar, etiqueta: rotuloDeCobro(caja) },
      ...(cobro.conFactura
        ? [
            {
              tecla: 'F2',
              ctrl: true,
              accion: cobro.cobrarYFacturar,
              etiqueta: 'Cobrar y facturar',
              enBarra: false,
            },
          ]
        : []),
      ...(seCotiza(caja) && actual.esCotizacion
        ? [{ tecla: 'F2', shift: true, accion: cobro.accionCotizar, etiqueta: rotuloDeCotizar(caja) }]
        : []),
      { tecla: 'F3', accion: enfocar, etiqueta: 'Buscar artículo' },
      {
        tecla: 'F4',
        accion: () => buscador.crearArticulo(),
        etiqueta: 'Nuevo producto',
        enBarra: puedeEditarArticulos(),
      },
      {
        tecla: 'F5',
        accion: () => caja.cambiarFormaPago(comprador.esCredito ? 'CONTADO' : 'CREDITO'),
        etiqueta: comprador.esCredito ? 'De contado' : 'A crédito',
        enBarra: comprador.puedeComprarACredito && !actual.notaCredito,
      },
      { tecla: 'F6', accion: buscarCliente, etiqueta: 'Cliente' },
      // Out of a discount or a note, and not out of the till.
      ...(escribeAlLado
        ? [
            {
              tecla: 'Escape',
              accion: enfocar,
              etiqueta: 'Buscar artículo',
              alEscribir: true,
              enBarra: false,
            },
          ]
        : []),
      { tecla: 'F7', accion: caja.nuevaPestana, etiqueta: 'Otro ticket' },
      { tecla: 'F10', accion: agregarLibre, etiqueta: 'Producto libre' },
      ...(piezas.activas && buscador.falta
        ? [
            {
              tecla: 'p',
              ctrl: true,
              accion: () => piezas.registrarVentaPerdida(),
              etiqueta: 'Venta perdida',
              alEscribir: true,
            },
          ]
        : []),
      {
        tecla: 'PageDown',
        accion: () => hojear(1),
        etiqueta: 'Ticket siguiente',
        alEscribir: true,
        enBarra: false,
      },
      {
        tecla: 'PageUp',
        accion: () => hojear(-1),
        etiqueta: 'Ticket anterior',
        alEscribir: true,
        enBarra: false,
      },
      // In the empty search field they reach the line by themselves; here the guide tells of them.
      ...TECLAS_LINEA.map(([tecla, etiqueta]) => ({
        tecla,
        accion: () => teclaDeLinea(tecla),
        etiqueta,
        enBarra: false,
      })),
    ],
    {
      titulo: 'Venta',
      alEscanear: codigo => {
        enfocar()
        return buscador.escanear(codigo)
      },
    },
  )

  // After a sale the next one begins where everything is scanned, with the change in sight.
  const { ultimo } = cobro
  useEffect(() => {
    if (!ultimo) return
    marco.current?.scrollTo({ top: 0 })
    if (!conDedo()) enfocar()
  }, [ultimo, enfocar])

  return (
    <Marco
      ref={marco}
      onFocus={({ target }) => setEscribeAlLado(target !== campo.current && esDeTexto(target))}
      onBlur={() => setEscribeAlLado(false)}
    >
      <div className="pestanas">{(ancha || caja.pestanas.length > 1) && <BarraPestanas caja={caja} />}</div>
      <div className="captura">
        <div className="buscador">
          <CampoArticulo
            precioDe={manejo.precioDe}
            buscador={buscador}
            piezas={piezas}
            refCampo={campo}
            alTeclearVacio={teclaDeLinea}
          />
          <OtrasCapturas caja={caja} agregarLibre={agregarLibre} />
        </div>
        {piezas.activas && (
          <ChipVehiculoVenta vehiculo={actual.vehiculo} alCambiar={actual.fijarVehiculo} para="ticket" />
        )}
        {!ancha && <UltimaVenta caja={caja} />}
        <ListaLineas lineas={lineas} piezas={piezas} />
        <CompatiblesVenta piezas={piezas} />
        {/* Under the list it moves nothing that somebody is about to press. */}
        {ancha && <UltimaVenta caja={caja} />}
      </div>
      <div className="lado">
        <div className="cuenta">
          <TarjetaCliente caja={caja} refCampo={manejo.campoCliente} alElegir={manejo.trasCliente} />
          <PanelTotales pestana={actual} />
        </div>
        {ancha && (
          <div className="cuenta cierre">
            <TotalDocumento pestana={actual} />
            <div className="botones">
              <BotonCobrar caja={caja} />
              <BotonCotizar caja={caja} />
            </div>
          </div>
        )}
        <MasDelDocumento caja={caja} />
        {!ancha && <BotonCotizar caja={caja} />}
      </div>
      {!ancha && <BarraCobro caja={caja} />}
      <FocoCaja caja={caja} campo={campo} />
    </Marco>
  )
})
