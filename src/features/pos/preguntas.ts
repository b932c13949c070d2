/** What the till asks the cashier. */
import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import type { Cliente } from '#business/customer/Cliente'
import { esNombrePublicoGeneral } from '#business/customer/publicoGeneral'
import { nombreLineaConDetalle } from '#business/document/textosDocumento'
import { existenciaDe } from '#business/goods/apartadas'
import type { AvisoListaSat } from '#business/sat/listaSat'
import { CLAVE_VENTAS } from '#data/access/quienDecide'
import { pieDeFabrica } from '#data/settings/ajustes'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { abrirAltaRapidaCliente, elegirCliente } from '#features/customers/puertas'
import { decideAjuste } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisos, mostrarAviso, mostrarBannerAviso, mostrarDialogoAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, elegirOpcion, ingresarCantidad } from '#ui/dialogs/dialogos'
import { entreEscaneos } from '#ui/dialogs/entreEscaneos'
import { cantidadPesada, formatearDinero } from '#ui/text/formato'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { SalidaComprobanteCredito } from './dialogs/DialogoComprobanteCredito'
import type { ProductoLibre } from './dialogs/DialogoProductoLibre'
import type { VentaFiada } from './dialogs/DialogoVentaCredito'
import type { LineasVenta } from './lines/LineasVenta'
import type { LineaAbierta } from './lines/lineas'
import type { PestanaVenta } from './PestanaVenta'

const DialogoVentaCredito = vistaPerezosa(
  async () => (await import('./dialogs/DialogoVentaCredito')).DialogoVentaCredito,
)
const DialogoComprobanteCredito = vistaPerezosa(
  async () => (await import('./dialogs/DialogoComprobanteCredito')).DialogoComprobanteCredito,
)
const DialogoLimpiar = vistaPerezosa(async () => (await import('./dialogs/DialogoLimpiar')).DialogoLimpiar)
const DialogoCondiciones = vistaPerezosa(
  async () => (await import('./dialogs/DialogoCondiciones')).DialogoCondiciones,
)
const DialogoProductoLibre = vistaPerezosa(
  async () => (await import('./dialogs/DialogoProductoLibre')).DialogoProductoLibre,
)
const DialogoPrecioLinea = vistaPerezosa(
  async () => (await import('./dialogs/DialogoPrecioLinea')).DialogoPrecioLinea,
)
const DialogoTextoLinea = vistaPerezosa(
  async () => (await import('./dialogs/DialogoTextoLinea')).DialogoTextoLinea,
)
const DialogoImagenLinea = vistaPerezosa(
  async () => (await import('./dialogs/DialogoImagenLinea')).DialogoImagenLinea,
)

/** A cash sale needs no such question: the window that asks how it is paid can be left. */
export const confirmarVentaCredito = async (venta: VentaFiada): Promise<boolean> =>
  (await abrirDialogo<boolean>(
    cerrar => createElement(DialogoVentaCredito, { ...venta, cerrar }),
    'tipo-de-venta',
  )) === true

/** What a customer gets on paper of what he owes now; nothing for later. */
export const elegirSalidaComprobanteCredito = () =>
  abrirDialogo<SalidaComprobanteCredito>(
    cerrar =>
      createElement(DialogoComprobanteCredito, {
        cerrar,
        alEscanear(codigo) {
          cerrar()
          void buscar('ControladorVenta').buscador.escanear(codigo)
        },
      }),
    'comprobante-credito',
  )

export const preguntarLimpiar = (documento: { conEspera: boolean; notaCredito: boolean }) =>
  abrirDialogo<'en_espera' | 'limpiar'>(
    cerrar => createElement(DialogoLimpiar, { ...documento, cerrar }),
    'limpiar-venta',
  )

/**
 * The first quote of a shop would tell a customer of conditions that nobody there has ever read. False when they are to be changed
 * before, or somebody went back.
 */
export async function revisarCondiciones({ pie }: PestanaVenta): Promise<boolean> {
  const { pieRevisado, pieLineasAzules: condiciones } = buscar('PreferenciasApp')
  const { validez, anticipo, entrega } = pieDeFabrica
  const deFabrica = condiciones.join() === [validez, anticipo, entrega].join()
  if (pieRevisado || pie.escrito || !deFabrica || !decideAjuste(CLAVE_VENTAS)) return true
  const eleccion = await abrirDialogo<'usar' | 'cambiar'>(
    cerrar => createElement(DialogoCondiciones, { condiciones, cerrar }),
    'condiciones-cotizacion',
  )
  if (!eleccion) return false
  await buscar('PreferenciasApp').cambiar({ pieRevisado: true })
  if (eleccion === 'cambiar')
    void abrirRuta('/configuracion-ventas', { consulta: { ajuste: 'pieCotizacion' } })
  return eleccion === 'usar'
}

export const pedirProductoLibre = (
  conIva: (precio: number) => number,
  buscado?: { concepto: string; cantidad: number },
) =>
  entreEscaneos(escaneo =>
    abrirDialogo<ProductoLibre>(
      cerrar => createElement(DialogoProductoLibre, { conIva, buscado, ...escaneo, cerrar }),
      'producto-libre',
    ),
  )

export const avisarListaSat = ({ bloquea, mensaje }: AvisoListaSat) =>
  mostrarDialogoAviso(
    bloquea ? 'RFC en lista SAT' : 'Aviso SAT 69-B',
    mensaje,
    bloquea ? 'error' : 'aviso',
    'Entendido',
  )

/** What stayed out of the ticket may be in the bag already: it is heard, and no success takes its place. */
export const avisarFaltante = (mensaje = 'Sin existencia suficiente') =>
  mostrarBannerAviso({ titulo: 'Inventario', mensaje, tono: 'aviso', segundos: 12 })

const sinPesar = (nombre: string) => `${nombre} no entró a la venta`

/** The same, where somebody has scanned on instead of weighing it. */
export const avisarSinPesar = (
  nombre: string,
  pesar: { alPresionar: () => unknown; mientras: () => boolean },
) =>
  mostrarBannerAviso({
    titulo: 'Sin pesar',
    mensaje: sinPesar(nombre),
    tono: 'aviso',
    segundos: 12,
    accion: { etiqueta: 'Pesar', ...pesar },
  })

/** By whichever way. */
export const anotarPesado = (nombre: string) => avisos.retirar(sinPesar(nombre))

/** Several articles fit what was scanned or typed; `pagaPor` tells what this customer pays for one. */
export async function elegirArticuloEscaneado(
  articulos: readonly Articulo[],
  pagaPor: (articulo: Articulo) => number,
): Promise<Articulo | undefined> {
  if (articulos.length === 0) return undefined
  return elegirOpcion(
    'Elige el artículo',
    articulos.slice(0, 50).map(articulo => {
      const { nombre, sku, codigoBarras, esServicio } = articulo
      const detalle = [
        formatearDinero(pagaPor(articulo)),
        claveDePieza(articulo),
        sku.trim() && `SKU ${sku}`,
        codigoBarras && `CB ${codigoBarras}`,
        esServicio ? 'Sin inventario' : `Stock ${existenciaDe(articulo)}`,
      ]
      return { valor: articulo, etiqueta: nombre, detalle: detalle.filter(Boolean).join(' · ') }
    }),
    undefined,
    { inesperada: true },
  )
}

/** Adds a customer or finds one; `tecleado` is what stands in the document's field. */
export async function elegirComprador(tecleado: string): Promise<Cliente | undefined> {
  const eleccion = await elegirOpcion('Opciones de cliente', [
    {
      valor: 'alta',
      etiqueta: 'Dar de alta cliente',
      detalle: 'Abrir formulario de nuevo cliente',
      icono: 'person_add_alt_1_rounded',
    },
    {
      valor: 'buscar',
      etiqueta: 'Buscar cliente',
      detalle: 'Seleccionar de la lista existente',
      icono: 'person_search_outlined',
    },
  ])
  if (eleccion === 'buscar') return elegirCliente()
  if (eleccion !== 'alta') return undefined
  const cliente = await abrirAltaRapidaCliente(esNombrePublicoGeneral(tecleado) ? '' : tecleado)
  if (cliente) mostrarAviso('Cliente', 'Cliente cargado en la venta')
  return cliente
}

/** Who will owe it. A name that stands on the ticket already is that of somebody who has no record yet. */
export const elegirDeudor = (tecleado: string): Promise<Cliente | undefined> =>
  !tecleado.trim() || esNombrePublicoGeneral(tecleado)
    ? elegirComprador(tecleado)
    : abrirAltaRapidaCliente(tecleado, true)

export async function editarCantidad(lineas: LineasVenta, linea: LineaAbierta): Promise<void> {
  const { respuesta: cantidad, siguiente } = await entreEscaneos(escaneo =>
    ingresarCantidad({
      subtitulo: nombreLineaConDetalle(linea),
      inicial: linea.cantidad,
      decimales: true,
      ...escaneo,
    }),
  )
  // What stands in the field is rounded: whoever only looked at it changes nothing.
  if (cantidad !== undefined && cantidadPesada(cantidad) !== cantidadPesada(linea.cantidad))
    lineas.cambiarCantidad(linea, cantidad)
  if (siguiente) lineas.escanear(siguiente)
}

export async function editarPrecio(lineas: LineasVenta, linea: LineaAbierta): Promise<void> {
  const { siguiente } = await entreEscaneos(escaneo =>
    abrirDialogo<void>(
      cerrar => createElement(DialogoPrecioLinea, { lineas, linea, ...escaneo, cerrar }),
      'precio-linea',
    ),
  )
  if (siguiente) lineas.escanear(siguiente)
}

export const editarTexto = (lineas: LineasVenta, linea: LineaAbierta) =>
  abrirDialogo<void>(cerrar => createElement(DialogoTextoLinea, { lineas, linea, cerrar }), 'texto-linea')

export const elegirImagen = (lineas: LineasVenta, linea: LineaAbierta) =>
  abrirDialogo<void>(cerrar => createElement(DialogoImagenLinea, { lineas, linea, cerrar }), 'imagen-linea')
