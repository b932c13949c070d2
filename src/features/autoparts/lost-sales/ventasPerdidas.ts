import type { Articulo } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { nuevoUuid } from '#data/database/ids'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { agregarVariosAPedido } from '#features/suppliers/orders/puertas'
import { buscar } from '#registry'
import { copiarTexto, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { contar } from '#ui/lists/NombreRegistros'
import { sinAcentos } from '#ui/text/sinAcentos'
import { obtenerVentasPerdidas, type VentaPerdida } from '../ListaVentasPerdidas'

type Estado = VentaPerdida['estado']

const TITULO = 'Ventas perdidas'
const SIN_PENDIENTES = 'No hay pendientes por pedir.'

const deAntes = (a: VentaPerdida, b: VentaPerdida) => Number(b.fecha ?? 0) - Number(a.fecha ?? 0)

/** Until then nothing is missing, and nothing of it in the catalogue. */
const leidas = () =>
  Promise.all([obtenerVentasPerdidas().carga, buscar('ListaArticulos').carga, obtenerUniones().carga])

/** What is still to be bought, the last one first. */
const pendientes = () =>
  obtenerVentasPerdidas()
    .todos.filter(({ estado }) => estado === 'perdida')
    .sort(deAntes)

/** What the shop carries of it: the article that it has become, where two records of one were joined since. */
export const articuloDe = ({ idProducto }: VentaPerdida): Articulo | undefined =>
  idProducto ? buscar('ListaArticulos').porUuid(obtenerUniones().quedaDe(idProducto)) : undefined

export async function marcarVentas(ventas: readonly VentaPerdida[], estado: Estado): Promise<true> {
  const lista = obtenerVentasPerdidas()
  const partes = ventas.flatMap(venta => lista.cambio({ ...venta, estado }, venta) ?? [])
  if (partes.length)
    await registrarOperacion({
      tipo: 'venta_perdida.guardar',
      descripcion: ventas.length === 1 ? ventas[0]!.consulta : `${ventas.length} ventas perdidas`,
      ...unirPartes(partes),
    })
  return true
}

/** What it is called here, where he asked for it in other words. */
export function piezaDe(venta: VentaPerdida): string {
  const { nombre = '' } = articuloDe(venta) ?? {}
  return sinAcentos(nombre) === sinAcentos(venta.consulta) ? '' : nombre
}

/** At once, and to be had back for a moment. */
export async function eliminarVentas(ventas: readonly VentaPerdida[]): Promise<true> {
  const lista = obtenerVentasPerdidas()
  await lista.borrar(ventas)
  // As new ones: other stations may have let go of these already.
  const regresar = () => lista.guardarVarios(ventas.map(venta => ({ ...venta, idUuid: nuevoUuid() })))
  mostrarBannerAviso({
    titulo: TITULO,
    mensaje: ventas.length === 1 ? `Se eliminó «${ventas[0]!.consulta}»` : `Se eliminaron ${ventas.length}`,
    segundos: 6,
    accion: { etiqueta: 'Deshacer', alPresionar: regresar },
  })
  return true
}

/** To be sent to whoever buys: one line for each. */
const textoPendientes = (ventas: readonly VentaPerdida[]): string =>
  [
    'Faltantes / Ventas perdidas pendientes:',
    ...ventas.map(venta => {
      const { consulta, vehiculoResumen, numeroParte } = venta
      const que = [consulta, piezaDe(venta)].filter(Boolean).join(': ')
      return `- ${que}${vehiculoResumen && ` (${vehiculoResumen})`}${numeroParte && ` #${numeroParte}`}`
    }),
  ].join('\n')

export async function copiarPendientesParaPedido(): Promise<void> {
  await leidas()
  const ventas = pendientes()
  if (ventas.length === 0) return mostrarAviso(TITULO, SIN_PENDIENTES)
  await copiarTexto(textoPendientes(ventas), 'Lista copiada al portapapeles.')
}

/** Puts what the shop carries on a supplier order, as often as it was asked for; the rest stays as it is. */
export async function pedirVentas(elegidas?: readonly VentaPerdida[]): Promise<boolean> {
  await leidas()
  const ventas = elegidas ?? pendientes()
  const piezas = new Map<Articulo, number>()
  const pedidas = ventas.filter(venta => {
    const articulo = articuloDe(venta)
    if (articulo) piezas.set(articulo, (piezas.get(articulo) ?? 0) + 1)
    return articulo !== undefined
  })
  if (piezas.size === 0) {
    mostrarAviso(
      TITULO,
      ventas.length
        ? 'Ninguna es de un artículo del catálogo. Copia la lista para pedirlas.'
        : SIN_PENDIENTES,
    )
    return false
  }
  const entradas = [...piezas].map(([articulo, cantidad]) => ({ articulo, cantidad }))
  if (!(await agregarVariosAPedido(entradas))) return false
  await marcarVentas(pedidas, 'perdida_pedida')
  const faltan = ventas.length - pedidas.length
  if (faltan > 0)
    mostrarAviso(
      TITULO,
      `${contar(faltan, ['queda pendiente: no es', 'quedan pendientes: no son'])} del catálogo.`,
    )
  return true
}
