import { exigirBase } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerObjeto } from '#data/database/valores'
import { adoptarAjustes, ajustesDelNegocio } from '#data/settings/PreferenciasNegocio'
import { buscarOpcional } from '#registry'
import type { FilaRespaldo } from './CortadorRespaldo'
import { apartarMedio, colocarMedios, filasDeMedios, olvidarMedios } from './mediosRespaldados'

/** In the file they are rows like any other, of a table that no cloud has. */
export const TABLA_EMPRESA = 'sync_hecho'
const TABLA = 'respaldo'
const ID = 'empresa'

/** What this device keeps of the business outside its database: its settings, photos and papers. */
export async function* empresaParaRespaldo(): AsyncGenerator<string> {
  const json = JSON.stringify({
    ajustes: ajustesDelNegocio(),
    medios: buscarOpcional('MediaLocalStore')?.indice,
  })
  yield JSON.stringify({ tabla: TABLA, id: ID, json, updatedAt: isoLocal() })
  yield* filasDeMedios(TABLA)
}

/** Photos never get into the database: they would leave it as large as they are. */
export const apartarDeLaBase = async (tabla: string, fila: FilaRespaldo): Promise<boolean> =>
  tabla === TABLA_EMPRESA && fila.tabla === TABLA && (await apartarMedio(fila))

/** Takes them out of a restored database again; at the next start, where the program closed before it got there. */
export async function reponerEmpresa(): Promise<void> {
  const base = exigirBase()
  const donde = [TABLA, ID]
  const [fila] = await base.consultar('SELECT json FROM sync_hecho WHERE tabla = ? AND id = ?', donde)
  try {
    if (fila) await reponer(leerObjeto(leerJson(fila.json)))
  } finally {
    // The user is told what failed. What he writes himself then holds.
    await base.ejecutar('DELETE FROM sync_hecho WHERE tabla = ? AND id = ?', donde)
    await olvidarMedios()
  }
}

/** None keeps the others back. */
async function reponer({ medios, ajustes }: Record<string, unknown>) {
  const partes = await Promise.allSettled([
    // At once: what the cloud tells while photos find their places is newer.
    adoptarAjustes(leerObjeto(ajustes)),
    colocarMedios().finally(() => buscarOpcional('MediaLocalStore')?.adoptar(medios)),
  ])
  for (const parte of partes) if (parte.status === 'rejected') throw parte.reason
}
