import { baseLocalAbierta } from '#data/database/BaseLocal'
import { buscarLocalId } from '#data/database/ids'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscarOpcional } from '#registry'

/**
 * "REJA 12: 3 · GARRAFÓN: 1": what customers, or suppliers, still have to bring back or to get back, by their UUID. All of
 * them in one question, or one of them.
 */
async function envasesPor(
  lado: 'id_cliente' | 'id_proveedor',
  uuid?: string,
): Promise<ReadonlyMap<string, string>> {
  const textos = new Map<string, string>()
  if (!moduloEnUso('envases_retornables')) return textos
  const saldos = await baseLocalAbierta()?.consultar<{ de: string; nombre: string; saldo: number }>(
    `SELECT m.${lado} de, e.json ->> '$.nombre' nombre, SUM(iif(m.tipo = 'prestamo', m.cantidad, -m.cantidad)) saldo
     FROM movimientos_envases m JOIN sync_hecho e ON e.tabla = 'envases_retornables' AND e.id = m.id_envase
     WHERE m.${lado} ${uuid ? '= ?' : 'IS NOT NULL'} AND e.borradoEn IS NULL
     GROUP BY m.${lado}, m.id_envase HAVING saldo <> 0 ORDER BY nombre`,
    uuid ? [uuid] : [],
  )
  for (const { de, nombre, saldo } of saldos ?? []) {
    const uno = `${nombre}: ${Math.trunc(saldo)}`
    textos.set(de, [textos.get(de), uno].filter(Boolean).join(' · '))
  }
  return textos
}

export const envasesPorCliente = (uuid?: string) => envasesPor('id_cliente', uuid)
export const envasesPorProveedor = () => envasesPor('id_proveedor')

export async function resumenEnvasesCliente(idCliente: number | undefined): Promise<string> {
  if (!idCliente || !moduloEnUso('envases_retornables')) return ''
  // Right after the start his number says nothing yet.
  await buscarOpcional('ListaClientes')?.carga
  const uuid = buscarLocalId('cliente', idCliente)
  // A paper does without.
  const suyos = uuid ? await envasesPorCliente(uuid).catch(() => undefined) : undefined
  return (uuid && suyos?.get(uuid)) || ''
}
