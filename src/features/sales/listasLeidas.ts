import { baseLocalAbierta } from '#data/database/BaseLocal'
import { exigirMismaBase } from '#data/records/exigirMismaBase'
import { buscarOpcional } from '#registry'

/**
 * In the first seconds nobody knows yet which product and which customer a number stands for. Where other data were opened
 * meanwhile, it stands for nobody there: a sale would be owed here, and by no one in the cloud, and a payment would lower nobody's debt.
 */
export async function listasLeidas(): Promise<void> {
  const base = baseLocalAbierta()
  await Promise.all([buscarOpcional('ListaArticulos')?.carga, buscarOpcional('ListaClientes')?.carga])
  exigirMismaBase(base)
}
