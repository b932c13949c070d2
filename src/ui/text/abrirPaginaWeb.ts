import { avisoError } from '../dialogs/avisos'
import { abrirEnlaceExterno } from './abrirEnlaceExterno'

/** Opens a page of the web, or says that none opened: in silence one would press again and again. */
export async function abrirPaginaWeb(url: string): Promise<void> {
  if (await abrirEnlaceExterno(url)) return
  await avisoError(
    'No se pudo abrir la página. Inténtalo otra vez, o permite las ventanas emergentes de Tiendora.',
  )
}
