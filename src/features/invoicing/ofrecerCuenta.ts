import { confirmar } from '#ui/dialogs/dialogos'
import { caminoACuenta } from '#ui/pages/caminoACuenta'

export const PIDE_CUENTA = 'Para facturar, el negocio necesita una cuenta en la nube.'

/** There is no invoice yet: that is the answer. */
export async function ofrecerCuenta(): Promise<false> {
  const { textoBoton, alPulsar } = caminoACuenta()
  if (await confirmar('Facturar', PIDE_CUENTA, { confirmar: textoBoton, cancelar: 'Ahora no' })) alPulsar?.()
  return false
}
