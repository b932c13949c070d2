import { exigirBase } from '#data/database/BaseLocal'
import { descartarRegistro } from '#data/sync/cuidarCola'
import { leerEntradaOutbox } from '#data/sync/EntradaOutbox'
import { MOTIVOS } from './cambiarSucursales'

/**
 * The cloud knows of goods or branches that this device doesn't: what it refused is taken back, and the next download brings
 * the branch as it was. The answer is why.
 */
export async function reponerRechazadas(): Promise<string[]> {
  const filas = await exigirBase().consultar(
    "SELECT * FROM outbox WHERE op LIKE 'sucursal.%' AND estado IN ('error', 'conflicto') AND error LIKE '%(%'",
  )
  const motivos = new Set<string>()
  for (const entrada of filas.map(leerEntradaOutbox)) {
    const [, motivo] =
      Object.entries(MOTIVOS).find(([codigo]) => entrada.error?.includes(`(${codigo})`)) ?? []
    if (!motivo) continue
    await descartarRegistro(entrada)
    motivos.add(motivo)
  }
  return [...motivos]
}
