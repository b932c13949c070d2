import { cabecerasInstalacion } from '#data/backup/respaldoNube'
import { clienteApiCorto } from '#data/cloud/ClienteApi'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { lineasMetricasCatalogo } from '#features/catalogue/metricasCatalogo'
import { buscar } from '#registry'

const CLAVE = 'metricas_catalogo'

/** Names and costs of the shop's products leave it only where its owner has said so. */
export const seEnvianMetricas = (): boolean =>
  buscar('ConfiguracionNegocio').valorDe(CLAVE)?.habilitado === true

export const permitirMetricas = (habilitado: boolean): Promise<void> =>
  buscar('ConfiguracionNegocio').fijar(CLAVE, { habilitado })

/** What a backup tells the cloud of the catalogue. Nobody waits for it, and only an account has a cloud. */
export async function enviarMetricasCatalogo(): Promise<void> {
  await buscar('ConfiguracionNegocio').carga
  if (!buscar('EstadoSesion').token || !seEnvianMetricas()) return
  const productos = buscar('ListaArticulos').todos as readonly object[] as readonly Record<string, unknown>[]
  const lineas = lineasMetricasCatalogo(productos)
  if (!lineas.length) return
  const cuerpo = { id_instalacion: await idDispositivo(), lineas }
  await clienteApiCorto()
    .post('/v1/metricas-catalogo', cuerpo, await cabecerasInstalacion())
    .catch(() => {})
}
