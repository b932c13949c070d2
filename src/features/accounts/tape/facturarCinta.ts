/** Lines of a tape on an invoice. The document that they stand on is no sale: it tells the cloud what it stamps. */

import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { type LineaDocumento, leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales, IVA_GENERAL } from '#business/document/totales'
import { tieneFactura } from '#business/invoice/tieneFactura'
import { tasaPropia } from '#business/price/precioConIva'
import { formaSatDe } from '#business/sat/CatalogosSat'
import { redondear2, redondear6 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { apurarCola } from '#data/sync/cuidarCola'
import { abrirEnEspejo } from '#data/sync/espejo'
import { registrarOperacion } from '#data/sync/operaciones'
import { facturarDocumento, UNIDAD_CONCEPTO } from '#features/invoicing/puertas'
import { filaCancelada, filasDeVenta } from '#features/sales/filasVenta'
import { armarDocumento } from '#features/sales/ServicioVentas'
import { buscar } from '#registry'
import { articuloDe } from './articuloDeRenglon'
import { candadoDe, exigirLibres } from './candado'
import { cantidadDeCaptura, conceptoVisible, sinDia, sinPiezas } from './leerCargo'
import { leerRenglones, type RenglonCinta, sumarRenglones } from './RenglonCinta'

/** What is owed on an old note is invoiced there. */
export const esFacturable = (renglon: RenglonCinta): boolean =>
  renglon.monto > 0.009 && !renglon.deNota && !candadoDe(renglon)

/** What an invoice calls a typed line. */
export const conceptoFactura = ({ concepto, captura }: Pick<RenglonCinta, 'concepto' | 'captura'>): string =>
  // Of "500 3 llantas" the text alone would leave "llantas".
  sinDia(sinPiezas(concepto) || conceptoVisible('', captura)) || 'Cargo'

/** `conIva`: the invoice tells the VAT that is in the amounts. Without it somebody chooses whether there is any. */
function lineaDe(renglon: RenglonCinta, conIva: boolean): LineaDocumento {
  const { monto, iva, captura } = renglon
  const articulo = articuloDe(renglon)
  if (articulo?.tasaIva === 'exento')
    throw new ErrorExplicado(
      `«${articulo.nombre}» está exento de IVA: véndelo en la caja y factura esa venta.`,
    )
  const tasaIva = iva || !articulo ? undefined : tasaPropia(articulo)
  const cantidad = renglon.articulo?.piezas || cantidadDeCaptura(captura, redondear2(monto - iva))
  const incluido = conIva ? 1 + (tasaIva ?? IVA_GENERAL) / 100 : 1
  return leerLineaDocumento({
    nombreArticulo: articulo?.nombre ?? conceptoFactura(renglon),
    sku: articulo?.sku,
    claveProdServ: articulo?.claveProdServ,
    claveUnidad: articulo?.claveUnidad ?? UNIDAD_CONCEPTO,
    objetoImp: articulo?.objetoImp,
    cantidad,
    precioUnitario: redondear6(monto / cantidad / incluido),
    tasaIva,
  })
}

/** The document comes to what the lines say that he owes, to the cent. */
export function documentoDeRenglones(
  cliente: Cliente,
  grupo: string,
  renglones: readonly RenglonCinta[],
  uuid: string,
  /** What is still owed of them: so much of the invoice may be paid later. */
  debe = Number.POSITIVE_INFINITY,
): DetalleVenta {
  const conIva = renglones.some(({ iva, articulo }) => iva > 0 || articulo)
  const lineas = renglones.map(renglon => lineaDe(renglon, conIva))
  const totales = calcularTotales(lineas, { aplicaIva: conIva, tasaIva: IVA_GENERAL })
  const total = sumarRenglones(renglones)
  const montoCredito = Math.max(0, Math.min(total, debe))
  const venta = armarDocumento(
    {
      uuid,
      lineas,
      totales: { ...totales, total, iva: conIva ? redondear2(total - totales.subtotal) : 0 },
      idCliente: cliente.idCliente,
      nombreCliente: nombreVisible(cliente),
      descripcion: `Cinta ${grupo}`,
      notas: '',
      aCredito: montoCredito > 0,
    },
    'VENTA',
  )
  return { ...venta, tipoDocumento: 'CINTA', ...(montoCredito > 0 && { montoCredito }) }
}

/** These lines (UUID) wait for their invoice: nobody changes them, and no other till invoices them. */
export const apartarParaFactura = deUnoEnUno(
  async (cliente: Cliente, grupo: string, ids: readonly string[], uuid: string): Promise<void> => {
    const todos = await leerRenglones(cliente)
    const renglones = todos.filter(({ id }) => ids.includes(id))
    if (renglones.length < ids.length) throw new ErrorExplicado('Otra caja quitó uno de esos renglones.')
    await exigirLibres(renglones)
    // What was put away is paid, whatever else he owes by now.
    const sumar = (suyos: readonly RenglonCinta[]) =>
      suyos.reduce((suma, { guardado, monto }) => (guardado ? suma : redondear2(suma + monto)), 0)
    const debe = Math.min(sumar(renglones), sumar(todos.filter(uno => uno.grupo === grupo)))
    const filas = filasDeVenta(documentoDeRenglones(cliente, grupo, renglones, uuid, debe))
    await registrarOperacion({
      tipo: 'venta.crear',
      descripcion: `Factura de la cinta · ${nombreVisible(cliente)}`,
      uuid,
      registro: uuid,
      enEquipo: tx => abrirEnEspejo(tx, filas),
      filas: [...filas, ...ids.map(id => ({ tabla: 'abonos', id, campos: { id_factura: uuid } }))],
    })
  },
)

/** What other tills did until now is here, and what was done here is there. */
async function ponerseAlDia(): Promise<void> {
  const nube = buscar('ServicioSincronizacion')
  const antes = Date.now()
  await apurarCola()
  await nube.sincronizar({ forzar: true })
  if (!(Number(nube.ultimaDescarga) >= antes))
    throw new ErrorExplicado('Para facturar se necesita internet: otra caja puede haber facturado lo mismo.')
}

/** The same, where other tills may want the same lines: whoever comes second is told. */
export async function apartarEnTodas(
  cliente: Cliente,
  grupo: string,
  ids: readonly string[],
  uuid: string,
): Promise<void> {
  await ponerseAlDia()
  await apartarParaFactura(cliente, grupo, ids, uuid)
  try {
    await ponerseAlDia()
    const renglones = await leerRenglones(cliente)
    if (renglones.some(({ id, factura }) => ids.includes(id) && factura !== uuid))
      throw new ErrorExplicado('Otra caja está facturando uno de esos renglones.')
  } catch (error) {
    await liberarRenglones(uuid)
    throw error
  }
}

/** No invoice will come of this document. */
export async function liberarRenglones(uuid: string): Promise<void> {
  const ventas = buscar('ListaVentas')
  // Before they have been read, none has an invoice on its way.
  await ventas.carga
  const venta = ventas.porUuid(uuid)
  if (venta && tieneFactura(venta))
    throw new ErrorExplicado(
      'Su factura se pidió y no llegó respuesta: elige «Timbrar ahora» para terminarla.',
    )
  await registrarOperacion({
    tipo: 'venta.crear',
    descripcion: 'Liberar renglones de la cinta',
    registro: uuid,
    filas: [filaCancelada(uuid)],
  })
}

/**
 * How most of what stands on this document was paid, as the tax authority calls it: the document itself was never charged. Nothing
 * where nobody has paid.
 */
export async function formaPagada(uuid: string): Promise<string | undefined> {
  await Promise.all([buscar('ListaVentas').carga, buscar('ListaClientes').carga])
  const cliente = buscar('ListaClientes').porNumero(buscar('ListaVentas').porUuid(uuid)?.idCliente ?? 0)
  const renglones = cliente ? await leerRenglones(cliente) : []
  const suyos = renglones.filter(({ factura }) => factura === uuid)
  const desde = Math.min(...suyos.map(({ fecha }) => Number(fecha ?? 0)))
  const pagado = new Map<string, number>()
  for (const { grupo, metodoPago, monto, fecha } of renglones)
    if (metodoPago && Number(fecha ?? 0) >= desde && suyos.some(uno => uno.grupo === grupo))
      pagado.set(metodoPago, (pagado.get(metodoPago) ?? 0) - monto)
  const [mayor] = [...pagado].sort(([, uno], [, otro]) => otro - uno)
  return mayor && formaSatDe(mayor[0])
}

/** Whoever turns back, or is refused, finds his lines free; those of an invoice whose answer was lost stay as they are. */
export async function timbrarRenglones(uuid: string): Promise<boolean> {
  if (await facturarDocumento(uuid, { formaPagoSat: await formaPagada(uuid) })) return true
  const venta = buscar('ListaVentas').porUuid(uuid)
  if (venta && !tieneFactura(venta)) await liberarRenglones(uuid)
  return false
}
