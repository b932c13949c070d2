import { estaCancelada } from '#business/document/DocumentoVenta'
import { idDeRegreso } from '#business/drawer/anticipos'
import { exigirBase } from '#data/database/BaseLocal'
import { leerTexto } from '#data/database/valores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import { diferenciaDe } from './diferenciaDe'
import { type Cambio, obtenerCambios } from './ListaCambios'
import { loQueTiene } from './loQueTiene'

/** The list follows a moment after the rows. */
const PAUSA_MS = 500

/** Whose money went out of this drawer. */
async function pagadosAqui(cambios: readonly Cambio[]): Promise<Set<Cambio>> {
  const ids = new Map(cambios.map(cambio => [idDeRegreso(cambio.idUuid), cambio]))
  const filas = await exigirBase().consultar<{ uuid: string }>(
    `SELECT uuid FROM caja_mov_local WHERE uuid IN (${Array.from(ids, () => '?').join()})`,
    [...ids.keys()],
  )
  return new Set(filas.flatMap(({ uuid }) => ids.get(uuid) ?? []))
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
    return (monto || porOtro) && !venta.folioUnion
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

async function avisar(uuid: string) {
  const hallado = await deMas(uuid)
  if (!hallado) return
  const { monto, folio, cancelada, porOtro } = hallado
  // What to do comes before the reason: a phone cuts off what is long.
  const deMasEn = `${formatearDinero(monto)} de más en la venta ${folio}`
  mostrarBannerAviso({
    titulo: 'Devuelto en dos cajas',
    mensaje: porOtro
      ? `Anula ${cancelada} cuando el cliente regrese lo que se llevó: la venta ${folio} se canceló en una caja y en otra ya se había cambiado algo de ella.`
      : cancelada
        ? `${deMasEn}. Anula ${cancelada} si el cliente lo regresa: la venta se canceló en una caja y en otra ya se había devuelto algo de ella.`
        : `${deMasEn}: lo mismo se devolvió aquí y en otra caja.`,
    tono: 'aviso',
    segundos: 15,
    insiste: true,
    accion: { etiqueta: 'Ver', alPresionar: () => abrirRuta('/cambios-devoluciones') },
  })
}

/** What came back of sales (UUID) that somebody cancelled. */
async function deCanceladas(ventas: readonly string[]): Promise<readonly string[]> {
  if (!ventas.length) return []
  const lista = obtenerCambios()
  await lista.carga
  return ventas.flatMap(venta => lista.por('venta', venta)).map(({ idUuid }) => idUuid)
}

/**
 * Two tills without a line between them may take back the same goods and pay for them twice. Nobody can keep them from
 * it; each of them is told as soon as it hears of the other, and one of both can be taken back.
 */
export function avisarDevueltoDosVeces(): () => void {
  const vistos = new Set<string>()
  return alCambiarTabla('sync_hecho', ({ guardadas }) => {
    const nuevos = (tablaDe: string, dice: RegExp) =>
      guardadas
        .filter(({ tabla, json, borradoEn }) => tabla === tablaDe && !borradoEn && dice.test(leerTexto(json)))
        .map(({ id }) => leerTexto(id))
        .filter(id => !vistos.has(id))
    const cambios = nuevos('configuracion', /"cambio\./)
    const canceladas = nuevos('ventas', /"estado": ?"cancelada"/i)
    if (!cambios.length && !canceladas.length) return
    for (const id of [...cambios, ...canceladas]) vistos.add(id)
    setTimeout(async () => {
      // Who has gone to another business meanwhile isn't told of this one.
      const deVentas = await deCanceladas(canceladas).catch(() => [])
      for (const id of new Set([...cambios, ...deVentas])) void avisar(id).catch(() => {})
    }, PAUSA_MS)
  })
}
