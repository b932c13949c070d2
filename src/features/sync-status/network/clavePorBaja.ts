import { buscar } from '#registry'
import { avisoAdvertencia, avisoExito } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { ControladorRedLocal } from './ControladorRedLocal'
import { servidorConocido } from './servidorCompartido'

const titulo = 'Clave de la red local'
const DONDE = 'Configuración → Red local / Servidor'

/**
 * Whoever has joined a till knows the key of the shop's network, and it opens the shop to him after he has left: his account
 * is gone, but a device without one may come in, too.
 */
export async function revisarClavePorBaja(nombre: string): Promise<void> {
  const { modo } = buscar('ServicioRedLocal').config
  const servidor = servidorConocido()
  if (modo === 'nubeDirecto' && !servidor) return
  const riesgo = `Si ${nombre} conoce la clave de la red local, todavía puede ver y cambiar las ventas desde el Wi-Fi de la tienda.`
  if (modo !== 'servidorLocal') {
    const donde = servidor?.nombre ? `"${servidor.nombre}"` : 'el Servidor Local'
    return avisoAdvertencia(
      `${riesgo}\n\nCámbiala en ${donde}: ${DONDE} → Generar nueva clave LAN. Luego escríbela en tus otras cajas.`,
      { titulo },
    )
  }
  const si = await confirmar(
    titulo,
    `${riesgo}\n\nCon una clave nueva ya no podrá. Tus otras cajas se enlazan otra vez cuando la escribas en ellas.`,
    { confirmar: 'Cambiar la clave', icono: 'key' },
  )
  if (!si) return
  const red = new ControladorRedLocal()
  red.generarClave()
  if (!(await red.guardar())) return avisoAdvertencia(red.mensaje, { titulo })
  await avisoExito(`La clave nueva es ${red.campos.clave}. Escríbela en tus otras cajas: ${DONDE}.`, {
    titulo,
  })
}
