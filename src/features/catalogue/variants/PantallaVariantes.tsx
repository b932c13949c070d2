/*
 * Shows product variants in a list that can be searched, sorted and narrowed by size or colour. A
 * variant refers to its article by UUID, so the name, the fallback price and the service flag are
 * looked up in the article list, while stock, size and colour come from the variant. `nuevaLista`
 * sets up the filtering, and the page component draws the rows from it. Opening a row leads to the
 * article, for editing or just for viewing, depending on permission.
 */
import { observer } from 'mobx-react-lite'
import { detalleVariante, nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { existenciaDeTalla } from '#business/goods/apartadas'
import { precioConIva } from '#business/price/precioConIva'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearDinero } from '#ui/text/formato'
import { obtenerListaVariantes } from '../ListaVariantes'

const articuloDe = ({ idProducto }: VarianteProducto) => buscar('ListaArticulos').porUuid(idProducto)
/**
 * The article's current name wins; the one stored in the variant serves only when the article
 * isn't found.
 */
const nombreDe = (variante: VarianteProducto) => articuloDe(variante)?.nombre ?? variante.nombre

/**
 * `entra` compares with false strictly: a missing article yields undefined and is left out just as
 * a service is. Sorting by name joins name, colour and size, so the sizes of one colour stand
 * together.
 */
const nuevaLista = () =>
  new ListaFiltrada<VarianteProducto>({
    fuente: obtenerListaVariantes,
    clave: variante => variante.idUuid,
    texto: v => [nombreDe(v), v.talla, v.color, v.codigoBarras, v.sku],
    textoCon: () => [buscar('ListaArticulos').todos],
    // Of a product that was deleted nothing is left to sell, and what has become a service is sold without its sizes.
    entra: variante => articuloDe(variante)?.esServicio === false,
    ordenes: {
      nombre: { etiqueta: 'Nombre A-Z', por: v => [nombreDe(v), v.color, v.talla].join('\n') },
      existencia: { etiqueta: 'Existencias', por: v => v.stock },
    },
    elecciones: [
      { clave: 'talla', etiqueta: 'Talla', todos: 'Todas las tallas', valor: v => v.talla },
      { clave: 'color', etiqueta: 'Color', todos: 'Todos los colores', valor: v => v.color },
    ],
  })

/** All sizes and colours, each with its own stock and price. */
export default observer(function PantallaVariantes() {
  const lista = useControlador('ListaFiltradaVariantes', nuevaLista)
  // The variant's own price wins even when it is 0, because `??` passes over only null and
  // undefined; then comes the article's price, and 0 last. `precioConIva` is applied after that
  // choice.
  return (
    <PaginaLista
      lista={lista}
      titulo="Tallas y colores"
      icono="palette_outlined"
      registros={['variante', 'variantes']}
      pista="Buscar por artículo, talla, color o código"
      nombre={variante => nombreConVariante(nombreDe(variante), variante)}
      alto={44}
      dibujar={variante => (
        <FilaLista
          icono="checkroom"
          titulo={nombreDe(variante)}
          // Behind a long name a phone would cut off what tells them apart.
          datos={[
            detalleVariante(variante.talla, variante.color),
            `Exist. ${existenciaDeTalla(variante)}`,
            variante.codigoBarras,
          ]}
          cifra={formatearDinero(precioConIva(variante.precio ?? articuloDe(variante)?.precioVenta ?? 0))}
          estado="con IVA"
        />
      )}
      alAbrir={({ idProducto: id }) =>
        // Who sells wants to see it, too.
        abrirRuta(puedeEditarArticulos() ? '/agregar-articulo' : '/detalle-articulo', { consulta: { id } })
      }
      vacio={{
        icono: 'palette_outlined',
        titulo: 'Sin variantes',
        mensaje: 'Agrégalas en el alta del artículo.',
        ...(puedeEditarArticulos() && {
          textoBoton: 'Agregar artículo',
          iconoBoton: 'add',
          // Opened without an `id`, unlike from a row, since this adds a new article.
          alPulsar: () => abrirRuta('/agregar-articulo'),
        }),
      }}
    />
  )
})
