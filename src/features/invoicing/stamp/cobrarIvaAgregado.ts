import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { estaAnulado } from '#business/document/AbonoVenta'
import { type DetalleVenta, seDebe, seFio } from '#business/document/DocumentoVenta'
import { anotarEntrada, anotarEntradaDevuelta } from '#business/drawer/anotarEnCaja'
import { type CajaDeCobro, columnasDeCaja, elegirCajaQueDevuelve } from '#business/drawer/cajaDeCobro'
import { importesDeVenta } from '#business/invoice/importesDeVenta'
import { agregaIva } from '#business/invoice/ModoIva'
import { exigirBase } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import { leerCantidad, leerJson, leerObjeto, leerTexto, redondear2 } from '#data/database/valores'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { ajustarSaldo, alAnular } from '#features/sales/changes/puertas'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import type { ResultadoFactura } from '../ApiFacturacion'
import { type EleccionFactura, esExento } from './ControladorFactura'

type PermisoSaldo = Permiso<'acc.ventas.ajustar_saldo'>
type ConModoIva = Pick<EleccionFactura, 'modoIva'>

/** What an invoice with VAT on top comes to beyond what was charged. */
function ivaAgregado(venta: DetalleVenta, { modoIva }: ConModoIva): number {
  if (!agregaIva(modoIva)) return 0
  const facturado = modoIva === 'AGREGAR_SALDO' ? venta.saldoPendiente : venta.total
  return redondear2(importesDeVenta(venta, { modoIva, esExento }).total - facturado)
}

const esDeuda = (venta: DetalleVenta) => seFio(venta) && seDebe(venta)

/** A debt that grows needs somebody's consent, and before the invoice is there. False where nobody gives it. */
export async function pedirPermisoDeIva(
  venta: DetalleVenta,
  eleccion: ConModoIva,
): Promise<PermisoSaldo | undefined | false> {
  const iva = ivaAgregado(venta, eleccion)
  if (!(iva > 0) || !esDeuda(venta)) return undefined
  const permiso = await pedirPermiso('acc.ventas.ajustar_saldo', {
    titulo: 'Aumentar la deuda',
    lineas: [`Venta ${venta.folio}`, `IVA de su factura: ${formatearDinero(iva)}`],
  })
  return permiso ?? false
}

const uuidDelIva = (folioFiscal: string) => uuidDeNombre(`iva_factura:${folioFiscal}`)

/** The VAT that was put on top is owed, or was paid just now; once, however often it is booked. */
export async function cobrarIvaAgregado(
  venta: DetalleVenta,
  eleccion: ConModoIva,
  { uuid: folioFiscal }: ResultadoFactura,
  permiso: PermisoSaldo | undefined | false,
): Promise<void> {
  const monto = ivaAgregado(venta, eleccion)
  if (!(monto > 0)) return
  const uuid = uuidDelIva(folioFiscal)
  const motivo = `IVA de la factura de ${venta.folio}`
  try {
    if (permiso) await ajustarSaldo(venta, { monto, sube: true, motivo, neutro: true, uuid }, permiso)
    const cerrar = buscar('IntentosFactura').baja(venta)
    if (permiso) await guardarEnEquipo(cerrar)
    else
      await registrarOperacion({
        tipo: 'venta.ajustar_saldo',
        uuid,
        registro: venta.idUuid,
        descripcion: motivo,
        enEquipo(tx) {
          anotarEntrada(tx, uuid, monto, motivo)
          cerrar(tx)
        },
        // Its invoice may be cancelled from another device.
        filas: [
          {
            tabla: 'ventas',
            id: venta.idUuid,
            campos: { iva_cobrado: { uuid, monto, ...columnasDeCaja() } },
          },
        ],
      })
  } catch (error) {
    await avisoError(
      `La factura está lista, pero falta anotar su IVA: ${formatearDinero(monto)}. Vuelve a elegir "Facturar" en la venta.`,
      {
        titulo: 'Facturar',
        error,
      },
    )
  }
}

/** What was paid of it in cash, and where: in this drawer, or in that of another till. */
async function ivaCobrado(idVenta: string, uuid: string): Promise<CajaDeCobro & { monto: number }> {
  const [aqui, nube] = await Promise.all([
    exigirBase().consultar('SELECT payloadJson FROM caja_mov_local WHERE uuid = ?', [uuid]),
    exigirBase().consultar(
      "SELECT json ->> '$.iva_cobrado' cobrado FROM sync_hecho WHERE tabla = 'ventas' AND id = ?",
      [idVenta],
    ),
  ])
  const deAqui = leerCantidad(leerObjeto(leerJson(aqui[0]?.payloadJson)).monto)
  if (deAqui > 0) return { monto: deAqui, guardadaAqui: true }
  const cobrado = leerObjeto(leerJson(nube[0]?.cobrado))
  return {
    monto: cobrado.uuid === uuid ? leerCantidad(cobrado.monto) : 0,
    origenEquipoId: leerTexto(cobrado.origen_equipo_id),
    origenNombre: leerTexto(cobrado.origen_nombre),
  }
}

/**
 * Without its invoice that VAT is nobody's: it is no longer owed, or goes back to whoever paid it. Answers what has to be
 * given back out of the drawer.
 */
export async function devolverIvaAgregado(
  { idUuid, folio, uuidCfdi, abonos }: DetalleVenta,
  permiso: Permiso,
): Promise<number> {
  const uuid = uuidDelIva(uuidCfdi)
  const debido = abonos.find(abono => abono.idUuid === uuid && !estaAnulado(abono))
  if (debido) {
    const descripcion = `IVA de la factura cancelada de ${folio}`
    await registrarOperacion({
      tipo: 'venta.ajustar_saldo',
      descripcion,
      ...alAnular([debido], folio, permiso),
    })
    return 0
  }
  const { monto, ...cobro } = await ivaCobrado(idUuid, uuid)
  if (!(monto > 0)) return 0
  // Whoever doesn't say gives it back where it was paid.
  const otraCaja = (await elegirCajaQueDevuelve(cobro, monto)) ?? true
  const concepto = `Devuelto: IVA de ${folio}`
  await registrarOperacion({
    tipo: 'venta.ajustar_saldo',
    registro: idUuid,
    descripcion: concepto,
    enEquipo(tx) {
      if (!otraCaja) anotarEntradaDevuelta(tx, { uuid, monto, concepto })
    },
    filas: [
      {
        tabla: 'ventas',
        id: idUuid,
        campos: {
          iva_cobrado: null,
          ...(otraCaja && { devuelve_iva: { equipo: cobro.origenEquipoId, uuid, monto, concepto } }),
        },
      },
    ],
  })
  return otraCaja ? 0 : monto
}
