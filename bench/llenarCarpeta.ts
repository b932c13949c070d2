import fs from 'node:fs'
import path from 'node:path'
import { nombreArchivoBase } from '#data/database/archivosBase'
import { esquema } from '#data/database/esquema'
import { indices } from '#data/database/indices'
import { ajustes } from '#data/settings/ajustes'
import { catalogoModulos } from '#nav/access/modulos'
import { carpetasDeDatos } from '#platform/node/carpetasDeDatos'
import { BasesNode } from '#platform/node/sqlite/BasesNode'
import { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import { PreferenciasSqlite } from '#platform/PreferenciasSqlite'
import { darPorConfigurada } from '../e2e/darPorConfigurada'
import { generarTienda, type MedidasTienda, type TiendaGenerada } from './generarTienda'
import { llenarTienda } from './llenarTienda'

/** Every module but the car park, which would take the till's place. */
const TODO = Object.fromEntries(
  catalogoModulos.map(({ clave }) => [clave, !clave.includes('estacionamiento')]),
)

/** Of which day the shop is: the same measures give the same shop again. */
const archivoMedidas = (carpeta: string) => path.join(carpeta, 'medidas.json')

/** What `llenarCarpeta` has put into a folder, as plain data. */
export function leerDatos(carpeta: string): TiendaGenerada {
  const { hoy, ...medidas } = JSON.parse(fs.readFileSync(archivoMedidas(carpeta), 'utf8'))
  return generarTienda({ ...medidas, hoy: new Date(hoy) })
}

/** Fills the data folder of a shop without an account: `npm start -- --datos CARPETA` opens it. */
export async function llenarCarpeta(carpeta: string, de?: Partial<MedidasTienda>) {
  const medidas = { hoy: new Date(), ...de }
  const motor = new MotorSqlite(carpetasDeDatos(carpeta).bases, { durable: false })
  const bases = new BasesNode(motor)
  const preferencias = await PreferenciasSqlite.abrir(bases)
  await darPorConfigurada(preferencias)
  await preferencias.guardar('vavo.modulos', JSON.stringify(TODO))
  // Light or dark, as whoever looks at it asks.
  await preferencias.guardar(ajustes.modoTema.clave, 'system')
  const base = await bases.abrir(nombreArchivoBase(), esquema)
  const datos = await llenarTienda(base, medidas)
  // The program makes them when it first opens a file, which no other start has to wait for.
  await base.transaccion(indices)
  motor.cerrarTodo()
  fs.writeFileSync(archivoMedidas(carpeta), JSON.stringify(medidas))
  return datos
}
