/*
 * Shows the link of each product that has a usable address, in a list that can be searched,
 * filtered and sorted. fuente joins the products with the stored results, ListaFiltrada narrows
 * them down, and each row takes its look and its actions from estadosLink. The width of the screen
 * decides whether those actions are buttons in the row or a choice that opens when it is tapped.
 */
import { observer } from 'mobx-react-lite'
import { seVeProveedor } from '#business/article/visibilidad'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { usePantallaAngosta } from '#ui/pantalla'
import { fechaConHora } from '#ui/text/formato'
import { abrirLink, estadosLink } from './estadosLink'
import { type LinkArticulo, obtenerListaLinks } from './ListaLinks'

/**
 * The order by state sorts by these numbers: a broken link counts 0, a working one 3. A further
 * EstadoLink needs its number here.
 */
const GRAVEDAD = { ROTO: 0, NO_VERIFICABLE: 1, PENDIENTE: 2, OK: 3 }

const fuente = () => {
  const [articulos, links] = [buscar('ListaArticulos'), obtenerListaLinks()]
  // Both have to be loaded: with the products alone, links already checked would show up as
  // PENDIENTE.
  const cargada = articulos.cargada && links.cargada
  // If both lists have failed, the failure of the products is the one told.
  return { cargada, falla: articulos.falla ?? links.falla, todos: cargada ? links.links : [] }
}

const datosDe = (link: LinkArticulo) => [
  link.detalle,
  link.articulo.sku.trim() && `SKU ${link.articulo.sku}`,
  // By it the product is found again on the supplier's pages.
  seVeProveedor() && link.articulo.skuProveedor.trim() && `Prov. ${link.articulo.skuProveedor}`,
  link.estado === 'ROTO' && link.ultimoOk && `Funcionó por última vez: ${fechaConHora(link.ultimoOk)}`,
  link.revisado && `Revisado ${fechaConHora(link.revisado)}`,
  // The longest: before the others it would hide them.
  link.url.replace(/^https?:\/\//, ''),
]

/** The web pages of products: which of them are gone, and how to put that right. */
export default observer(function PantallaLinks() {
  const lista = useControlador(
    'LinksFiltrados',
    () =>
      new ListaFiltrada<LinkArticulo>({
        fuente,
        texto: ({ articulo: { nombre, sku, skuProveedor }, url }) => [nombre, sku, skuProveedor, url],
        ordenes: {
          estado: { etiqueta: 'Primero los rotos', por: ({ estado }) => GRAVEDAD[estado] },
          nombre: { etiqueta: 'Nombre', por: ({ articulo }) => articulo.nombre },
          revisado: { etiqueta: 'Última revisión', por: ({ revisado }) => revisado, descendente: true },
        },
        filtros: estadosLink.filtros,
      }),
  )
  // On a narrow screen the row has no buttons, and a tap offers the actions along with all the
  // data; on a wide one the tap opens the page itself.
  const angosta = usePantallaAngosta()
  return (
    <PaginaLista
      lista={lista}
      titulo="Links por revisar"
      icono="link"
      registros={['link', 'links']}
      pista="Buscar producto, SKU o página"
      nombre={({ articulo }) => articulo.nombre}
      dibujar={link => (
        <FilaLista
          {...estadosLink.fila(link)}
          titulo={link.articulo.nombre}
          datos={datosDe(link)}
          botones={angosta ? [] : estadosLink.acciones(link)}
          botonesFijos
        />
      )}
      // A phone's row has no room for why, nor for the address.
      alAbrir={link =>
        angosta ? estadosLink.elegirAccion(link.articulo.nombre, link, datosDe(link)) : abrirLink(link)
      }
      vacio={{
        titulo: 'Ningún producto tiene página web',
        mensaje: 'Escribe el link en los datos del producto, y aquí ves si sigue funcionando.',
      }}
    />
  )
})
