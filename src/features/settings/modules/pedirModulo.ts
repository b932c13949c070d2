import { moduloApagado } from '#nav/access/moduloEnUso'
import { loQueLeFalta, moduloDelCatalogo } from '#nav/access/modulos'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { cambiarModulo } from './cambiarModulo'

/** Somebody wants what belongs to a module: true once it is on. Who may not switch it reads who can. */
export async function pedirModulo(clave: string): Promise<boolean> {
  if (!moduloApagado(clave)) return true
  const { titulo } = moduloDelCatalogo(clave)!
  if (!rutaPermitidaPorGuardas('/modulos-vavo')) {
    mostrarAviso(titulo, 'Está apagado: quien administra el negocio lo enciende en Módulos del negocio.')
    return false
  }
  const antes = loQueLeFalta(buscar('ServicioModulos').interruptores, clave)
  const conEl = antes.map(otro => `«${otro.titulo}»`).join(' y ')
  const si = await confirmar(
    `¿Encender «${titulo}»?`,
    conEl
      ? `Este módulo está apagado. Con él se enciende ${conEl}. Puedes apagarlos otra vez en Módulos del negocio.`
      : 'Este módulo está apagado. Puedes apagarlo otra vez en Módulos del negocio.',
    { confirmar: 'Encender y abrir' },
  )
  if (!si) return false
  for (const otro of antes) await cambiarModulo(otro.clave, true)
  await cambiarModulo(clave, true)
  return !moduloApagado(clave)
}
