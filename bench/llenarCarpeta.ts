import { nombreArchivoBase } from '#data/database/archivosBase'
import { esquema } from '#data/database/esquema'
import { ajustes } from '#data/settings/ajustes'
import { catalogoModulos } from '#nav/access/modulos'
import { carpetasDeDatos } from '#platform/node/carpetasDeDatos'
import { BasesNode } from '#platform/node/sqlite/BasesNode'
import { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import { PreferenciasSqlite } from '#platform/PreferenciasSqlite'
import { darPorConfigurada } from '../e2e/darPorConfigurada'
import type { MedidasTienda } from './generarTienda'
import { llenarTienda } from './llenarTienda'

/** Every module but the car park, which would take the till's place. */
const TODO = Object.fromEntries(
  catalogoModulos.map(({ clave }) => [clave, !clave.includes('estacionamiento')]),
)

/** Fills the data folder of a shop without an account: `npm start -- --datos CARPETA` opens it. */
export async function llenarCarpeta(carpeta: string, medidas?: Partial<MedidasTienda>) {
  const motor = new MotorSqlite(carpetasDeDatos(carpeta).bases, { durable: false })
  const bases = new BasesNode(motor)
  const preferencias = await PreferenciasSqlite.abrir(bases)
  await darPorConfigurada(preferencias)
  await preferencias.guardar('vavo.modulos', JSON.stringify(TODO))
  // Light or dark, as whoever looks at it asks.
  await preferencias.guardar(ajustes.modoTema.clave, 'system')
  const base = await bases.abrir(nombreArchivoBase(), esquema)
  const datos = await llenarTienda(base, medidas)
  motor.cerrarTodo()
  return datos
}
