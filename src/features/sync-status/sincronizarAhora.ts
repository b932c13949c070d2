import { apurarCola } from '#data/sync/cuidarCola'
import type { MonitorConexion } from '#data/sync/MonitorConexion'
import { buscar, buscarOpcional } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'

/** Somebody asks for it himself: nothing waits for its next try, and photos go, too. */
export async function sincronizarAhora(opciones: { bajar?: boolean; forzar?: boolean }): Promise<void> {
  await apurarCola()
  await buscar('ServicioSincronizacion').sincronizar(opciones)
  await buscarOpcional('SincronizadorMedia')?.subir()
}

/** What the cloud hasn't taken; empty where it has all. */
export const loQueQueda = ({ pendientes }: Pick<MonitorConexion, 'pendientes'>): string =>
  pendientes
    ? `${pendientes === 1 ? 'Queda' : 'Quedan'} ${contar(pendientes, ['pendiente', 'pendientes'])}`
    : ''
