import { exigirBase } from '#data/database/BaseLocal'
import { buscarLocalId } from '#data/database/ids'
import { leerIdEntero } from '#data/database/valores'
import { describir } from '#data/records/columna'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { obtenerPerfilesTaller } from './ListaPerfilesTaller'
import { COLUMNAS_PERFIL } from './PerfilTallerCliente'

const EN_COLUMNAS = `SELECT idCliente, nivelPrecio nivel_precio, descuentoFijoPct descuento_fijo_pct, esTaller es_taller,
  diasCredito dias_credito, mecanicosAutorizados mecanicos_autorizados,
  replace(replace(jsonVehiculos, '"aliasUnidad"', '"alias_unidad"'), '"idVehiculoCatalogo"', '"id_vehiculo_catalogo"') vehiculos
  FROM cliente_refac_local`

/**
 * Early versions kept the trade profiles of customers on one device. What is still there goes to all tills, unless they know
 * better. Once all customers have been read.
 */
export async function tomarPerfilesDeAntes(): Promise<void> {
  const filas = await exigirBase().consultar(EN_COLUMNAS)
  if (filas.length === 0) return
  const perfiles = obtenerPerfilesTaller()
  await perfiles.carga
  const { leer } = describir(COLUMNAS_PERFIL)
  const suyos = filas.flatMap(fila => {
    const cliente = buscarLocalId('cliente', leerIdEntero(fila.idCliente))
    const { idUuid } = perfiles.deCliente({ idUuid: cliente ?? '' })
    return cliente && !perfiles.porUuid(idUuid) ? [{ ...leer(fila, 0), idUuid, cliente }] : []
  })
  await perfiles.guardarVarios(suyos)
  await guardarEnEquipo(tx => tx.sql({ sql: 'DELETE FROM cliente_refac_local' }))
}
