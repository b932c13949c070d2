import { when } from 'mobx'
import { moduloApagado } from '#nav/access/moduloEnUso'
import { loQueLeFalta, moduloDelCatalogo } from '#nav/access/modulos'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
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
  const pregunta = confirmar(
    `¿Encender «${titulo}»?`,
    conEl
      ? `Este módulo está apagado. Con él se enciende ${conEl}. Puedes apagarlos otra vez en Módulos del negocio.`
      : 'Este módulo está apagado. Puedes apagarlo otra vez en Módulos del negocio.',
    { confirmar: 'Encender y abrir' },
  )
  // On a new device the modules of the shop may come only now: then there is nothing left to ask.
  const { tope } = navegador
  const soltar = when(
    () => !moduloApagado(clave),
    () => tope && navegador.cerrarEntrada(tope),
  )
  const si = await pregunta
  soltar()
  if (!moduloApagado(clave)) return true
  if (!si) return false
  for (const otro of antes) await cambiarModulo(otro.clave, true)
  await cambiarModulo(clave, true)
  return !moduloApagado(clave)
}
