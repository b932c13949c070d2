import { interruptoresPorGiro } from '#nav/access/modulos'
import { carpetasDeDatos } from '#platform/node/carpetasDeDatos'
import { BasesNode } from '#platform/node/sqlite/BasesNode'
import { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import { PreferenciasSqlite } from '#platform/PreferenciasSqlite'
import type { Tienda } from './Tienda'

/** The same shop as a car park: its till takes the place of the other. The page has to be opened anew. */
export async function convertirEnPatio(tienda: Tienda): Promise<void> {
  await tienda.detener()
  await tienda.entreArranques?.()
  const motor = new MotorSqlite(carpetasDeDatos(tienda.carpeta).bases, { durable: false })
  const preferencias = await PreferenciasSqlite.abrir(new BasesNode(motor))
  await preferencias.guardar('vavo.modulos', JSON.stringify(interruptoresPorGiro('estacionamiento')))
  motor.cerrarTodo()
  await tienda.iniciar()
}
