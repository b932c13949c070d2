import { leerTexto } from '#data/database/valores'
import { type Ajuste, type Ajustes, ajustes, nombresAjustes } from '#data/settings/ajustes'
import { buscar } from '#registry'

type Valores = Readonly<Record<string, unknown>>

const compartidos = nombresAjustes.flatMap(nombre => {
  const { nube, deTodos = false }: Ajuste<unknown> = ajustes[nombre]
  // When this drawer was last counted is no matter of taste.
  return nube && nombre !== 'ultimoCorteIso' ? { nombre, nube, deTodos } : []
})

/** What follows the user from device to device, and what holds for everybody in the business. */
export const DEL_USUARIO = compartidos.filter(({ deTodos }) => !deTodos)
export const DE_TODOS = compartidos.filter(({ deTodos }) => deTodos)
type Compartidos = typeof compartidos

/** A sound that is a file of this device stays here, and until another one is chosen here. */
const sinTonoPropio = (cuales: Compartidos): Compartidos =>
  buscar('PreferenciasApp').agendaTono === 'personalizado'
    ? cuales.filter(({ nombre }) => nombre !== 'agendaTono')
    : cuales

/** By the names that the cloud gives them. */
export function leerPreferencias(cuales: Compartidos): Valores {
  const preferencias = buscar('PreferenciasApp')
  return Object.fromEntries(sinTonoPropio(cuales).map(({ nombre, nube }) => [nube, preferencias[nombre]]))
}

/** Other writers may keep a switch as 1 or "true", and a number as text. Nothing where it is neither. */
function delTipoDe(actual: unknown, valor: unknown): unknown {
  const texto = leerTexto(valor).trim().toLowerCase()
  if (typeof actual === 'boolean')
    return ['true', '1'].includes(texto) || (['false', '0'].includes(texto) ? false : undefined)
  if (typeof actual === 'number') return texto && Number.isFinite(Number(texto)) ? Number(texto) : undefined
  return valor
}

/** Takes over what was set on another device. What doesn't come, or makes no sense, stays as it is. */
export async function adoptarPreferencias(cuales: Compartidos, valores: Valores | undefined): Promise<void> {
  if (!valores) return
  const preferencias = buscar('PreferenciasApp')
  const cambios = sinTonoPropio(cuales).flatMap(({ nombre, nube }) => {
    const { leer }: Ajuste<unknown> = ajustes[nombre]
    const llegado = delTipoDe(preferencias[nombre], valores[nube])
    const deFabrica = leer(undefined, preferencias as unknown as Valores)
    const seEntiende =
      llegado === deFabrica || leer(llegado, preferencias as unknown as Valores) !== deFabrica
    return nube in valores && llegado != null && seEntiende ? [[nombre, llegado]] : []
  })
  await preferencias.cambiar(Object.fromEntries(cambios) as Partial<Ajustes>, { subir: false })
}
