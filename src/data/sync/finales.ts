import { baseLocalAbierta } from '#data/database/BaseLocal'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { mismo } from './disputas'
import { DESCARTADA } from './entradasCola'
import type { CambioFila } from './filasPendientes'
import { type Operacion, registrarOperacion } from './operaciones'

/**
 * The states with which records end for good, by table, and those before them. Nobody goes back: where the cloud tells an earlier one of
 * a record that has ended, a message that was on its way for long has undone it there. Sales know that by themselves, see
 * `recibirVentas`.
 */
const FINALES: Readonly<Record<string, { antes: readonly string[]; fin: readonly string[] }>> = {
  compras: { antes: ['recibida'], fin: ['cancelada'] },
  apartados: { antes: ['abierto'], fin: ['cancelado'] },
  encargos_mostrador: { antes: ['solicitado', 'pedido_proveedor', 'recibido'], fin: ['cancelado'] },
  notas_despacho: { antes: ['pendiente'], fin: ['cancelada'] },
  entregas_reparto: { antes: ['preparando', 'en_ruta'], fin: ['entregado', 'devuelto_mostrador'] },
  consignaciones: { antes: ['abierta'], fin: ['liquidada'] },
}

/** Records that go back and forth, and the column that names their last step: a later one sorts after those before it. */
const PASOS: Readonly<Record<string, string>> = { movimientos_cascos: 'id_movimiento_origen' }

type Campos = CambioFila['campos']

function seDeshizo({ tabla, campos }: CambioFila, deAqui: Campos | undefined): deAqui is Campos {
  const paso = Object.hasOwn(PASOS, tabla) && PASOS[tabla]
  if (paso)
    return paso in campos && deAqui !== undefined && String(campos[paso] ?? '') < String(deAqui[paso] ?? '')
  const final = Object.hasOwn(FINALES, tabla) ? FINALES[tabla] : undefined
  const es = (estados: readonly string[], { estado }: Campos) =>
    estados.includes(String(estado).trim().toLowerCase())
  return final !== undefined && deAqui !== undefined && es(final.fin, deAqui) && es(final.antes, campos)
}

/** What the user kept from the cloud has ended nowhere. */
export async function seDescarto(base: BaseAbierta, id: string): Promise<boolean> {
  const sql = `SELECT 1 FROM outbox WHERE localId = ? AND +estado = 'hecho' AND error LIKE '${DESCARTADA}%' LIMIT 1`
  return (await base.consultar(sql, [id])).length > 0
}

/** Of rows that the cloud tells, those in which an old message undid how the record ended, with what stands here. */
export async function finalesDeshechos(
  base: BaseAbierta,
  filas: readonly CambioFila[],
  deAqui: readonly (Campos | undefined)[],
): Promise<CambioFila[]> {
  const deshechos: CambioFila[] = []
  for (const [i, fila] of filas.entries()) {
    const suya = deAqui[i]
    if (!seDeshizo(fila, suya) || (await seDescarto(base, fila.id))) continue
    const columnas = Object.entries(suya).filter(
      ([columna, valor]) =>
        !['id', 'actualizado_en'].includes(columna) && !mismo(valor, fila.campos[columna]),
    )
    deshechos.push({ tabla: fila.tabla, id: fila.id, campos: Object.fromEntries(columnas) })
  }
  return deshechos
}

/** A cloud that keeps something in its own way would be told for ever. */
const VECES = 5
const dichas = new Map<string, number>()

/** Tells the cloud once more what an old message undid there. */
export async function decirOtraVez(
  fila: CambioFila,
  operacion: Pick<Operacion, 'tipo' | 'descripcion'>,
): Promise<void> {
  const veces = dichas.get(fila.id) ?? 0
  if (veces === VECES) return
  dichas.set(fila.id, veces + 1)
  await registrarOperacion({ ...operacion, filas: [fila] }).catch(traza =>
    buscarOpcional('ConsolaSistema')?.logError({
      fuente: 'SyncOutbox',
      mensaje: 'No se pudo reponer lo que un mensaje atrasado deshizo en la nube',
      traza,
    }),
  )
}

export async function reponerFinales(base: BaseAbierta, deshechos: readonly CambioFila[]): Promise<void> {
  for (const fila of deshechos)
    if (baseLocalAbierta() === base) await decirOtraVez(fila, { tipo: 'nube.recuperar', descripcion: '' })
}
