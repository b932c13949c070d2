import { type Ajuste, type Ajustes, ajustes, nombresAjustes } from '#data/settings/ajustes'
import { buscar } from '#registry'

type Valores = Readonly<Record<string, unknown>>

/** When this drawer was last counted is no matter of taste, and a sound may be a file of this device alone. */
const DE_ESTE_EQUIPO: readonly string[] = ['ultimoCorteIso', 'tonoNotificacionesAgenda']

const compartidos = nombresAjustes.flatMap(nombre => {
  const { nube }: Ajuste<unknown> = ajustes[nombre]
  return nube && !DE_ESTE_EQUIPO.includes(nube) ? { nombre, nube } : []
})

/** The settings that follow the user from device to device, by the names that the cloud gives them. */
export function leerPreferencias(): Valores {
  const preferencias = buscar('PreferenciasApp')
  return Object.fromEntries(compartidos.map(({ nombre, nube }) => [nube, preferencias[nombre]]))
}

/** Takes over what the user has set on another device. What doesn't come stays as it is. */
export async function adoptarPreferencias(valores: Valores | undefined): Promise<void> {
  if (!valores) return
  const cambios = Object.fromEntries(
    compartidos.flatMap(({ nombre, nube }) => (nube in valores ? [[nombre, valores[nube]]] : [])),
  )
  await buscar('PreferenciasApp').cambiar(cambios as Partial<Ajustes>, { subir: false })
}
