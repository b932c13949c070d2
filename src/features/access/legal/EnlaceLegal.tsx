import { plataforma } from '#platform/Plataforma'
import { Boton } from '#ui/fields/Boton'
import { abrirPaginaWeb } from '#ui/text/abrirPaginaWeb'

/** To the page with the legal documents, where there is one. */
export function EnlaceLegal({ etiqueta }: { etiqueta: string }) {
  const { legal } = plataforma().nube.direcciones
  return legal ? (
    <Boton
      variante="texto"
      icono="open_in_new"
      etiqueta={etiqueta}
      alPresionar={() => abrirPaginaWeb(legal)}
    />
  ) : null
}
