import { fallaAlUnirVentas, partesAlUnir } from '#business/document/conVentas'
import {
  type DetalleVenta,
  esVenta,
  type ResumenVenta,
  seDebe,
  sigueAbierta,
} from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { lineasParaUnir } from '#business/document/lineaVendida'
import { idsConUnidas } from '#business/document/notasUnidas'
import { separarNotas } from '#business/document/PieCotizacion'
import { IVA_GENERAL, importesConIva, importesPagados } from '#business/document/totales'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { inicioDelDia } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { registrarOperacion } from '#data/sync/operaciones'
import { unirCotizaciones } from '#features/pos/unirCotizaciones'
import { buscar } from '#registry'
import { compartir, terminar } from '../cotizacionesComunes'
import { devolverKits, filaCancelada, filasDeVenta } from '../filasVenta'
import { listasLeidas } from '../listasLeidas'
import { armarDocumento, type NuevoDocumento } from '../ServicioVentas'
import { documentoAFilaLocal } from '../ventaGuardada'
import { cambiarGuardada } from './cambiarGuardada'
import { creditoEditable, exigirRenglones } from './guardarCredito'

const sinPagos = ({ saldoPendiente, total }: ResumenVenta) => Math.abs(saldoPendiente - total) <= 0.01

/** An open quote that hasn't become a sale, or a credit sale on which nothing was paid. */
export const sePuedeUnir = (documento: ResumenVenta): boolean =>
  esVenta(documento)
    ? creditoEditable(documento) && !documento.uuidCfdi.trim() && sinPagos(documento)
    : sigueAbierta(documento)

/** Why this one can't be joined with those that are marked; whose they are is asked when they are joined. */
export function fallaAlMarcar(
  documento: ResumenVenta,
  [primero]: readonly ResumenVenta[],
): string | undefined {
  if (sePuedeUnir(documento) && (!primero || esVenta(primero) === esVenta(documento))) return undefined
  if (!primero) return 'Marca cotizaciones abiertas, o ventas a crédito pendientes sin abonos ni factura'
  return esVenta(primero)
    ? 'Solo ventas a crédito pendientes, sin abonos ni factura'
    : 'Solo cotizaciones abiertas del mismo cliente (sin venta generada)'
}

function porqueNoSeUne(documento: ResumenVenta): string {
  if (!esVenta(documento)) return 'solo cotizaciones abiertas (sin venta generada)'
  return seDebe(documento) && !sinPagos(documento)
    ? 'ya tiene abonos o descuentos'
    : 'solo ventas a crédito pendientes, sin abonos ni factura'
}

/** Why these can't become one document, in words. */
export function fallaAlUnir(documentos: readonly ResumenVenta[]): string | undefined {
  const [primero, ...otros] = documentos
  if (!primero || otros.length === 0) return 'Selecciona al menos 2 cotizaciones o 2 ventas a crédito'
  const ajeno = documentos.find(documento => !sePuedeUnir(documento))
  if (ajeno) return `El documento ${ajeno.folio} no es elegible para unir: ${porqueNoSeUne(ajeno)}`
  if (otros.some(otro => esVenta(otro) !== esVenta(primero)))
    return 'No mezcles cotizaciones y ventas en la misma unión'
  const encargada = documentos.find(documento => !esVenta(documento) && documento.encargo)
  if (encargada) return `${encargada.folio} es de ${encargada.encargo!.titulo}: se cobra aparte`
  if (otros.some(otro => otro.idCliente !== primero.idCliente))
    return 'Todos los documentos deben ser del mismo cliente'
  return undefined
}

const sumar = (documentos: readonly DetalleVenta[], cifra: (d: DetalleVenta) => number) =>
  redondear2(documentos.reduce((suma, documento) => suma + cifra(documento), 0))

/** What was written on each, once; a footer is that of a quote. */
const unirEscrito = (documentos: readonly DetalleVenta[]) =>
  [...new Set(documentos.map(({ notas }) => separarNotas(notas).libres.trim()).filter(Boolean))].join('\n')

/** Nobody gets more time by it: one without a term fell due on its own day. */
function venceJunta(documentos: readonly DetalleVenta[]): Date | undefined {
  const [primero] = documentos
    .flatMap(({ vence, fechaDocumento = [] }) => vence ?? fechaDocumento)
    .sort((a, b) => a.getTime() - b.getTime())
  const conPlazo = documentos.some(({ vence }) => vence)
  // That of today the new one has by itself.
  return primero && (conPlazo || primero < inicioDelDia(new Date())) ? primero : undefined
}

/** Who brings one of them back gets what he paid for it: the discount of another note was none on this one. */
function lineasConSuRebaja(documento: DetalleVenta): LineaDocumento[] {
  const importes = importesConIva(documento.items, documento)
  const pagados = importesPagados(documento.items, documento)
  return lineasParaUnir(documento).map((linea, i) => ({
    ...linea,
    // Joined once before, it may have lost the discount that it had then.
    parteRebajada: importes[i] && pagados[i] !== importes[i] ? 1 - pagados[i]! / importes[i]! : undefined,
  }))
}

/** Several credit sales as one new document. */
function unirVentas(documentos: readonly DetalleVenta[]): NuevoDocumento {
  const primera = documentos[0]!
  return {
    uuid: nuevoUuid(),
    lineas: documentos.flatMap(lineasConSuRebaja),
    totales: {
      subtotal: sumar(documentos, d => d.subtotal),
      iva: sumar(documentos, d => d.ivaMonto),
      tasaIva: documentos.some(({ ivaPorcentaje }) => ivaPorcentaje > 0) ? IVA_GENERAL : 0,
      descuento: sumar(documentos, d => d.descuentoMonto),
      total: sumar(documentos, d => d.total),
    },
    idCliente: primera.idCliente,
    nombreCliente: primera.nombreCliente,
    // Where his papers go: his record may have none.
    telefono: documentos.find(({ telefono }) => telefono)?.telefono,
    descripcion: `Unión de ventas folios ${documentos.map(({ folio }) => folio).join(', ')}`,
    notas: unirEscrito(documentos),
    aCredito: true,
    vence: venceJunta(documentos),
  }
}

/** Makes one open quote, or one credit sale, of several; those are cancelled and name the new one. */
export const unirNotas = deUnoEnUno(async (documentos: readonly DetalleVenta[]): Promise<DetalleVenta> => {
  await listasLeidas()
  const ventas = buscar('ServicioVentas')
  const actuales = await Promise.all(
    documentos.map(async documento => (await ventas.cargarVentaLocal(documento.idUuid)) ?? documento),
  )
  const falla = fallaAlUnir(actuales) ?? (await fallaAlUnirVentas(actuales))
  if (falla) throw new ErrorExplicado(falla)
  actuales.forEach(exigirRenglones)
  const deVentas = esVenta(actuales[0]!)
  const junto = deVentas ? unirVentas(actuales) : unirCotizaciones(actuales)
  const { uuid } = junto
  const nueva = armarDocumento(junto, deVentas ? 'VENTA' : 'COTIZACION')
  // Nothing is sold by it: the days of these keep what they sold, and no drawer hears of it.
  const unionDe = actuales.flatMap(idsConUnidas)
  const comun = deVentas ? undefined : await compartir(nueva)
  const unida = comun?.cotizacion ?? { ...nueva, items: junto.lineas, unionDe }
  const kits = deVentas ? (await Promise.all(actuales.map(documento => devolverKits(documento)))).flat() : []
  const deOtros = await partesAlUnir(actuales, unida)
  await registrarOperacion({
    tipo: deVentas ? 'venta.crear' : 'cotizacion.guardar',
    descripcion: `${unida.folio} · ${unida.nombreCliente}`,
    registro: uuid,
    enEquipo: tx => {
      tx.insertar('venta_local', documentoAFilaLocal(unida))
      comun?.parte.enEquipo(tx)
      deOtros.enEquipo(tx)
      for (const { idUuid } of actuales)
        cambiarGuardada(tx, idUuid, {
          estadoDocumento: 'CANCELADA',
          idVentaUnion: asignarNumero('venta', uuid),
          folioUnion: unida.folio,
        })
    },
    filas: [
      ...(comun
        ? [
            ...comun.parte.filas,
            ...(await terminar(
              actuales.map(({ idUuid }) => idUuid),
              uuid,
            )),
          ]
        : [
            ...filasDeVenta(unida),
            ...actuales.map(({ idUuid }) => filaCancelada(idUuid, { folio_union: unida.folio })),
            ...kits,
          ]),
      ...deOtros.filas,
    ],
  })
  return unida
})
