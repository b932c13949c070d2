import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '#ui/dialogs/avisos'

/** Whoever has none looks for it in the settings. */
export const haySegundaPantalla = () =>
  Boolean(plataforma().pantallaCliente && (screen as Screen & { isExtended?: boolean }).isExtended)

/** What faces the customer, in a window of its own: pulled to the second screen, it stays there. */
export function abrirPantallaCliente() {
  const { direccion } = plataforma().pantallaCliente ?? {}
  if (!direccion) return
  const ventana = window.open(direccion, 'pantalla-cliente', 'popup,width=1024,height=768')
  if (ventana) return
  mostrarAviso(
    'Pantalla del cliente',
    'El navegador no dejó abrir la ventana. Permite las ventanas emergentes de Tiendora.',
  )
}
