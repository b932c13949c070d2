/*
 * Reads the four local tables side by side, has each row parsed by its own reader, and hands the
 * results to a new IndiceRefacciones. Nothing is kept between calls, so a later change in the
 * tables shows only in an index read after it.
 */
import { leerFichaRefaccion } from '#business/article/FichaRefaccion'
import { exigirBase } from '#data/database/BaseLocal'
import { leerJson } from '#data/database/valores'
import { IndiceRefacciones } from './IndiceRefacciones'
import { leerAplicacionVehicular, leerCodigoEquivalente, leerVehiculoCatalogo } from './registrosRefacciones'

/** Part sheets, vehicles and codes of this device. */
export class RepositorioRefacciones {
  async leerIndice(): Promise<IndiceRefacciones> {
    const base = exigirBase()
    // Rows marked as deleted stay in these tables, so every query through here has to leave them
    // out. `ademas` is appended as it stands and must begin with its own ` AND`.
    const vivas = (tabla: string, ademas = '') =>
      base.consultar(`SELECT * FROM ${tabla} WHERE idEmpresa = 0 AND borradoEn IS NULL${ademas}`)
    const [fichas, aplicaciones, equivalentes, vehiculos] = await Promise.all([
      base.consultar<{ idArticulo: number; json: string }>(
        'SELECT idArticulo, json FROM refaccion_ficha_local WHERE idEmpresa = 0',
      ),
      vivas('producto_aplicaciones_local'),
      vivas('producto_equivalentes_local'),
      vivas('vehiculos_catalogo_local', ' AND activo = 1'),
    ])
    return new IndiceRefacciones({
      fichas: fichas.map(({ idArticulo, json }) => leerFichaRefaccion(leerJson(json), idArticulo)),
      aplicaciones: aplicaciones.map(leerAplicacionVehicular),
      equivalentes: equivalentes.map(leerCodigoEquivalente),
      vehiculos: vehiculos.map(leerVehiculoCatalogo),
    })
  }
}
