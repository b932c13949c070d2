import { estaCancelada } from '#business/document/DocumentoVenta'
import { uuidDevuelto } from '#business/drawer/anotarEnCaja'
import { idDeRegreso } from '#business/drawer/anticipos'
import { esEsteEquipo } from '#business/drawer/cajaDeCobro'
import { idDeCobro } from '#business/drawer/cobroSinVenta'
import { exigirBase } from '#data/database/BaseLocal'
import type { BuscadorCoincidencias, Coincidencia } from '#features/sales/avisarCoincidencias'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { diferenciaDe } from './diferenciaDe'
import { type Cambio, obtenerCambios } from './ListaCambios'
import { loQueTiene } from './loQueTiene'

/** Those of these movements (UUID) that are of this drawer. */
async function deEstaCaja(uuids: readonly string[]): Promise<ReadonlySet<string>> {
  const filas = await exigirBase().consultar<{ uuid: string }>(
    'SELECT uuid FROM caja_mov_local WHERE uuid IN (SELECT value FROM json_each(?))',
    [JSON.stringify(uuids)],
  )
  return new Set(filas.map(({ uuid }) => uuid))
}

/** Whose money went out of this drawer. */
async function pagadosAqui(cambios: readonly Cambio[]): Promise<Set<Cambio>> {
  const suyos = await deEstaCaja(cambios.map(({ idUuid }) => idDeRegreso(idUuid)))
  return new Set(cambios.filter(({ idUuid }) => suyos.has(idDeRegreso(idUuid))))
}

/** Whether this till took it back, or cancelled its sale: no other one can put it right, nor a new device that reads of old ones. */
async function tuvoParte({ idUuid, idVenta, equipo }: Cambio): Promise<boolean> {
  if (esEsteEquipo(equipo)) return true
  return (await deEstaCaja([idDeRegreso(idUuid), idDeCobro(idUuid), uuidDevuelto(idVenta)])).size > 0
}

interface DeMas {
  monto: number
  folio: string
  /** The exchange (folio) of a sale that another till cancelled. */
  cancelada?: string
  /** He didn't get money for it, but other goods. */
  porOtro?: boolean
}

/** What came back more often than it was sold: here, and at another till that couldn't know of it. */
async function deMas(uuid: string): Promise<DeMas | undefined> {
  const lista = obtenerCambios()
  await lista.carga
  const nuevo = lista.porUuid(uuid)
  const venta = nuevo?.idVenta && (await buscar('ServicioVentas').cargarVentaLocal(nuevo.idVenta))
  if (!nuevo || !venta) return undefined
  // Whoever cancelled it gave all of its money back, and took all of its goods.
  if (estaCancelada(venta)) {
    const monto = Math.max(0, -diferenciaDe(nuevo.entro[0], nuevo.salio[0]))
    const porOtro = !monto && nuevo.salio.length > 0
    return (monto || porOtro) && !venta.folioUnion && (await tuvoParte(nuevo))
      ? { monto, folio: venta.folio, cancelada: nuevo.folio, porOtro }
      : undefined
  }
  const cambios = lista.por('venta', nuevo.idVenta)
  if (cambios.length < 2) return undefined
  const aqui = await pagadosAqui(cambios)
  if (aqui.has(nuevo)) return undefined
  // All that he ever had of it.
  const piezas = loQueTiene(
    venta,
    cambios.map(cambio => ({ ...cambio, entro: [] })),
  )
  const monto = nuevo.entro.reduce((suma, { de, cantidad, precio }) => {
    const con = cambios.filter(({ entro }) => entro.some(linea => linea.de === de))
    const tuvo = piezas.find(pieza => pieza.de === de)?.cantidad
    if (tuvo === undefined || !con.some(cambio => aqui.has(cambio))) return suma
    const volvieron = con.flatMap(({ entro }) => entro.filter(linea => linea.de === de))
    const sobran = volvieron.reduce((total, linea) => total + linea.cantidad, -tuvo)
    return suma + Math.max(0, Math.min(cantidad, sobran)) * precio
  }, 0)
  return monto > 0.009 ? { monto, folio: nuevo.folioVenta } : undefined
}

async function coincidenciaDe(uuid: string): Promise<Coincidencia | undefined> {
  const hallado = await deMas(uuid)
  if (!hallado) return undefined
  const { monto, folio, cancelada, porOtro } = hallado
  // What to do comes before the reason: a phone cuts off what is long.
  const deMasEn = `${formatearDinero(monto)} de más en la venta ${folio}`
  return {
    titulo: 'Devuelto en dos cajas',
    mensaje: porOtro
      ? `Anula ${cancelada} cuando el cliente regrese lo que se llevó: la venta ${folio} se canceló en una caja y en otra ya se había cambiado algo de ella.`
      : cancelada
        ? `${deMasEn}. Anula ${cancelada} si el cliente lo regresa: la venta se canceló en una caja y en otra ya se había devuelto algo de ella.`
        : `${deMasEn}: lo mismo se devolvió aquí y en otra caja.`,
    ver: () => abrirRuta('/cambios-devoluciones'),
  }
}

/** What came back of a sale that somebody cancelled. */
async function deCancelada(venta: string): Promise<readonly string[]> {
  const lista = obtenerCambios()
  await lista.carga
  return lista.por('venta', venta).map(({ idUuid }) => idUuid)
}

/**
 * Two tills without a line between them may take back the same goods and pay for them twice, or one of them what is of a sale that the
 * other one cancels. One of both can be taken back.
 */
export const devueltoEnDosCajas: BuscadorCoincidencias = async (tabla, id, json) => {
  const cambios =
    tabla === 'configuracion' && json.includes('"cambio.')
      ? [id]
      : tabla === 'ventas' && /"estado": ?"cancelada"/i.test(json)
        ? await deCancelada(id)
        : []
  return Promise.all(cambios.map(coincidenciaDe))
}
