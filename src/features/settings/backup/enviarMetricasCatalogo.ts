import { cabecerasInstalacion } from '#data/backup/respaldoNube'
import { clienteApiCorto } from '#data/cloud/ClienteApi'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { lineasMetricasCatalogo } from '#features/catalogue/metricasCatalogo'
import { buscar } from '#registry'

/** What a backup tells the cloud of the catalogue. Nobody waits for it, and only an account has a cloud. */
export async function enviarMetricasCatalogo(): Promise<void> {
  const productos = buscar('ListaArticulos').todos as readonly object[] as readonly Record<string, unknown>[]
  const lineas = buscar('EstadoSesion').token ? lineasMetricasCatalogo(productos) : []
  if (!lineas.length) return
  const cuerpo = { id_instalacion: await idDispositivo(), lineas }
  await clienteApiCorto()
    .post('/v1/metricas-catalogo', cuerpo, await cabecerasInstalacion())
    .catch(() => {})
}
