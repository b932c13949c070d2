import { observable, runInAction } from 'mobx'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { siSellado } from '#data/secure/colaSegura'
import { esAdministrador } from '#nav/access/permisos'

const CLAVE = 'orvan_gps_desactivado_admin_v1'
const apagado = observable.box(false)

/** Whether this phone is left out, whoever works with it. */
export const gpsDesactivado = (): boolean => apagado.get()

/** Who runs the shop may leave himself out of the monitoring; sellers stay in it. */
export const gpsApagado = (): boolean => apagado.get() && esAdministrador()

export async function leerGpsApagado(): Promise<void> {
  const valor = await leerCifrado(CLAVE, CLAVE, String).catch(siSellado(undefined))
  runInAction(() => apagado.set(['1', 'true'].includes(valor ?? '')))
}

export async function apagarGps(si: boolean): Promise<void> {
  if (!esAdministrador())
    throw new ErrorExplicado('El GPS de este teléfono lo apaga quien administra el negocio')
  await guardarCifrado(CLAVE, si ? '1' : '0', CLAVE)
  runInAction(() => apagado.set(si))
}
