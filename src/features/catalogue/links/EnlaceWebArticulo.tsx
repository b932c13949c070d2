/*
 * Asks ListaLinks for the product's link and draws up to two buttons from it. The first opens the
 * address; the second is there only while the stored state is ROTO, and goes to the list of links.
 */
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { seVeUrlWeb } from '#business/article/visibilidad'
import { abrirRuta } from '#nav/routes/navegador'
import { Boton } from '#ui/fields/Boton'
import { abrirLink } from './estadosLink'
import { obtenerListaLinks } from './ListaLinks'

/** Leads to a product's web page, and tells when it is gone. */
export const EnlaceWebArticulo = observer(({ articulo }: { articulo: Articulo }) => {
  // deArticulo gives undefined when limpiarUrlWeb leaves nothing of the address, and then there is
  // no button at all.
  const link = seVeUrlWeb() ? obtenerListaLinks().deArticulo(articulo) : undefined
  if (!link) return null
  return (
    <div>
      <span title={link.url}>
        <Boton variante="texto" icono="language" etiqueta="Web" alPresionar={() => abrirLink(link)} />
      </span>
      {link.estado === 'ROTO' && (
        <span title={link.detalle}>
          <Boton
            variante="texto"
            icono="link_off"
            etiqueta="Link roto"
            alPresionar={() => void abrirRuta('/articulos-links')}
          />
        </span>
      )}
    </div>
  )
})
