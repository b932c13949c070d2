/*
 * Tells of shop settings that wait for confirmation, as soon as trasSincronizar runs the check.
 * Whoever had something passed on to the owner sees one banner, and an administrator sees another
 * for what is still to be confirmed.
 */
import { esAdministrador } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { leerPorConfirmar, pedirAlDueno } from './ajustesPorConfirmar'
import { trasSincronizar } from './trasSincronizar'

const dichos = new Set<string>()

/** What of the shop's settings waits for somebody's word: whoever runs the shop hears of it once, whoever asked him, too. */
export const avisarAjustes = (): void => trasSincronizar(avisar)

async function avisar() {
  const pedidos = await pedirAlDueno()
  if (pedidos.length)
    mostrarBannerAviso({
      titulo: 'Se lo pedimos al dueño',
      mensaje: `${pedidos.join(' · ')}. Vale en toda la tienda en cuanto lo confirme en su equipo.`,
      tono: 'info',
      segundos: 15,
    })
  // Comes after the first banner, which is shown whatever the user may do.
  if (!esAdministrador()) return
  const nuevos = (await leerPorConfirmar()).filter(({ id }) => !dichos.has(id))
  const [primero] = nuevos
  if (!primero) return
  // Every new id is marked, though the banner quotes just the first: with three waiting, a later
  // run repeats none of them.
  for (const { id } of nuevos) dichos.add(id)
  mostrarBannerAviso({
    titulo:
      nuevos.length > 1
        ? `${nuevos.length} ajustes esperan que los confirmes`
        : 'Un ajuste espera que lo confirmes',
    mensaje: primero.dice,
    tono: 'aviso',
    segundos: 15,
    accion: { etiqueta: 'Ver', alPresionar: () => abrirRuta('/sincronizacion') },
  })
}
