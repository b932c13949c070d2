import type { Articulo } from '#business/article/Articulo'
import { textoPlanoDescripcion } from '#business/article/textoDescripcion'
import { copiarCampo } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'

/** For whoever answers a customer in a chat: just the words. A tap on the text itself may mean a link or a picture in it. */
export function CopiarDescripcion({ articulo: { descripcion } }: { articulo: Articulo }) {
  const texto = textoPlanoDescripcion(descripcion)
  return texto ? (
    <Boton
      variante="texto"
      icono="content_copy"
      etiqueta="Copiar descripción"
      alPresionar={() => copiarCampo('Descripción', texto)}
    />
  ) : null
}
