import { obtenerListaCitas } from '#features/crm/ListaCitas'
import { ListaClientes } from '#features/customers/ListaClientes'
import { registrar } from '#registry'

const HORA = 3_600_000

/** Appointments of this week; the answer is the record of each page that shows one. */
export async function surtirCrm(): Promise<Record<string, string>> {
  const clientes = registrar('ListaClientes', new ListaClientes())
  await clientes.carga
  const cliente = clientes.todos[0]!.idUuid
  const citas = obtenerListaCitas()
  await citas.carga
  const hoy = new Date()
  hoy.setHours(12, 0, 0, 0)
  const destino = { latitud: 25.6866, longitud: -100.3161, direccion: 'Av. Juárez 210, Centro' }
  for (const cita of [
    { titulo: 'Instalar bomba de agua', cliente, inicio: hoy, ...destino },
    { titulo: 'Llamar por la cotización', cliente, inicio: new Date(+hoy - 26 * HORA) },
    { titulo: 'Entrega de material', inicio: new Date(+hoy + 49 * HORA), notas: 'Llevar remisión' },
    { titulo: 'Revisar goteras', inicio: new Date(+hoy - 50 * HORA), estado: 'COMPLETADA' as const },
  ])
    await citas.guardar(citas.nuevo(cita))
  return {}
}
