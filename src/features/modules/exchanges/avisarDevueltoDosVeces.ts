import { idDeRegreso } from '#business/drawer/anticipos'
import { exigirBase } from '#data/database/BaseLocal'
import { leerTexto } from '#data/database/valores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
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

/** What came back more often than it was sold: here, and at another till that couldn't know of it. */
async function deMas(uuid: string): Promise<{ monto: number; folio: string } | undefined> {
  const lista = obtenerCambios()
  await lista.carga
  const nuevo = lista.porUuid(uuid)
  const cambios = nuevo?.idVenta ? lista.por('venta', nuevo.idVenta) : []
  if (!nuevo || cambios.length < 2) return undefined
  const aqui = await pagadosAqui(cambios)
  if (aqui.has(nuevo)) return undefined
  const venta = await buscar('ServicioVentas').cargarVentaLocal(nuevo.idVenta)
  if (!venta) return undefined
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
  mostrarBannerAviso({
    titulo: 'Devuelto en dos cajas',
    mensaje: `${formatearDinero(hallado.monto)} de más en la venta ${hallado.folio}: lo mismo se devolvió aquí y en otra caja.`,
    tono: 'aviso',
    segundos: 15,
    insiste: true,
    accion: { etiqueta: 'Ver', alPresionar: () => abrirRuta('/cambios-devoluciones') },
  })
}

/**
 * Two tills without a line between them may take back the same goods and pay for them twice. Nobody can keep them from
 * it; each of them is told as soon as it hears of the other, and one of both can be taken back.
 */
export function avisarDevueltoDosVeces(): () => void {
  const vistos = new Set<string>()
  return alCambiarTabla('sync_hecho', ({ guardadas }) => {
    const nuevos = guardadas
      .filter(
        ({ tabla, json, borradoEn }) =>
          tabla === 'configuracion' && !borradoEn && leerTexto(json).includes('"cambio.'),
      )
      .map(({ id }) => leerTexto(id))
      .filter(id => !vistos.has(id))
    if (!nuevos.length) return
    for (const id of nuevos) vistos.add(id)
    setTimeout(() => {
      // Who has gone to another business meanwhile isn't told of this one.
      for (const id of nuevos) void avisar(id).catch(() => {})
    }, PAUSA_MS)
  })
}
