import { plataforma } from '#platform/Plataforma'
import { avisoError } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { abrirEnlaceExterno } from '#ui/text/abrirEnlaceExterno'

/** To the page with the legal documents, where there is one. */
export function EnlaceLegal({ etiqueta }: { etiqueta: string }) {
  const { legal } = plataforma().nube.direcciones
  const abrir = async () => {
    if (!(await abrirEnlaceExterno(legal))) await avisoError('No se pudo abrir la página.')
  }
  return legal ? <Boton variante="texto" icono="open_in_new" etiqueta={etiqueta} alPresionar={abrir} /> : null
}
