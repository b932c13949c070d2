import { acceso } from '#data/access/acceso'
import { CLAVE_EMPRESA, loQueDice } from '#data/access/filasDeDerechos'
import { buscar } from '#registry'
import { ajusteDeEmpresa, empresaAFila, type TextosEmpresa } from './Empresa'

/** As this device has them. */
export function empresaDeAqui(): Omit<TextosEmpresa, 'logoUrl'> {
  const { logoUrl, ...campos } = ajusteDeEmpresa
  const preferencias = buscar('PreferenciasApp')
  return Object.fromEntries(
    Object.entries(campos).map(([campo, ajuste]) => [campo, preferencias[ajuste]]),
  ) as Omit<TextosEmpresa, 'logoUrl'>
}

/** Whoever decides it says where customers pay: nobody else's word of it reaches the other tills. */
export async function avalarCuentas(datos: Partial<TextosEmpresa>): Promise<void> {
  const cuentas = loQueDice(empresaAFila(datos), CLAVE_EMPRESA)
  if (Object.keys(cuentas).length) await acceso().avalar(CLAVE_EMPRESA, cuentas)
}
