import { moduloApagado } from '#nav/access/moduloEnUso'
import { moduloDelCatalogo } from '#nav/access/modulos'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'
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
  const si = await confirmar(
    `¿Encender «${titulo}»?`,
    'Este módulo está apagado. Puedes apagarlo otra vez en Módulos del negocio.',
    { confirmar: 'Encender y abrir' },
  )
  if (!si) return false
  await cambiarModulo(clave, true)
  return !moduloApagado(clave)
}
