import { acceso } from '#data/access/acceso'
import { ponerCandado } from '#data/session/claveCuenta'
import type { ResultadoRecuperacion } from '#platform/Acceso'
import { buscar } from '#registry'

/** A forgotten PIN: support has signed the code that this device shows, and no internet is needed for it. */
export async function restablecerPin(pin: string, codigo: string): Promise<ResultadoRecuperacion> {
  const estado = buscar('EstadoAcceso')
  const resultado = await acceso().recuperarPin(estado.cuentaLigada, pin, codigo)
  if (resultado !== 'ok') return resultado
  await estado.abrirSellado()
  await ponerCandado()
  return resultado
}
