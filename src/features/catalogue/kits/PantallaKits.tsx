/*
 * Lists the kits for sale, with search, two orders and a menu in each row. One ListaFiltrada feeds
 * PaginaLista, which draws the rows and gets its handle through refLista. A tap on a row and
 * "Editar" take the same way to the form; "Duplicar" waits for the form's result and shows it in
 * this list. The remaining menu entries come from depurador, which is shared by the rows and asks
 * for permission with the kit's name.
 */
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import type { Kit } from '#business/article/Kit'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { precioConIva } from '#business/price/precioConIva'
import type { Registro } from '#data/sync/Coleccion'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { Depurador } from '#ui/lists/Depurador'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarHecho } from '#ui/lists/mostrarNuevo'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearDinero } from '#ui/text/formato'
import { obtenerListaKits } from '../ListaKits'

type KitGuardado = Kit & Registro

/**
 * The list is passed as a function, not called, so that loading this module doesn't already obtain
 * it.
 */
const depurador = new Depurador<KitGuardado>({
  uno: 'kit',
  lista: obtenerListaKits,
  nombre: ({ nombreKit }) => nombreKit,
  deDonde: 'de la venta y de este listado',
  consentir: ({ nombreKit }) => pedirPermiso('acc.articulos.mutar', { titulo: 'Kits', lineas: [nombreKit] }),
})

/**
 * Nothing waits for the form here, unlike when duplicating: the promise is dropped on purpose.
 */
const editar = (kit: KitGuardado) => void abrirRegistro('/kit-formulario', kit)

const acciones = (kit: KitGuardado, alVolver: (copia?: KitGuardado) => unknown) => [
  { icono: 'edit_outlined', etiqueta: 'Editar', alPresionar: () => editar(kit) },
  {
    icono: 'content_copy',
    etiqueta: 'Duplicar',
    // Just the idUuid travels in the route, not the kit. The form may close without a result, so
    // alVolver has to bear undefined.
    alPresionar: async () =>
      alVolver(await abrirRuta<KitGuardado>('/kit-formulario', { consulta: { copia: kit.idUuid } })),
  },
  ...depurador.menu(kit),
]

/** Products that are sold together, as one line. */
export default observer(function PantallaKits() {
  const lista = useControlador(
    'KitsFiltrados',
    () =>
      new ListaFiltrada<KitGuardado>({
        fuente: obtenerListaKits,
        // The quotation text is searched too, so a kit can turn up by words that its row doesn't
        // show.
        texto: kit => [kit.nombreKit, kit.sku, kit.descripcionCotizacion],
        ordenes: {
          nombre: { etiqueta: 'Nombre', por: ({ nombreKit }) => nombreKit },
          precio: { etiqueta: 'Precio', por: ({ precioVenta }) => precioVenta, descendente: true },
        },
        oculto: ({ oculto }) => oculto,
      }),
  )
  const refLista = useRef<ManejoLista>(null)
  // The stored precioVenta goes through precioConIva just for display, whereas the order by price
  // compares the stored figure. The count is that of the entries in items, whatever quantity each
  // has. A copy is shown only if one came back.
  return (
    <PaginaLista
      lista={lista}
      refLista={refLista}
      titulo="Kits de venta"
      icono="now_widgets_outlined"
      registros={['kit', 'kits']}
      pista="Buscar nombre o SKU"
      bajoBuscador={
        !lista.sinNada && <small>Paquetes con SKU y SAT propios; una sola línea en cotización y venta.</small>
      }
      alta={{ etiqueta: 'Nuevo kit', ruta: '/kit-formulario' }}
      nombre={({ nombreKit }) => nombreKit}
      dibujar={kit => (
        <FilaLista
          icono="now_widgets_outlined"
          titulo={kit.nombreKit}
          datos={[
            kit.oculto && 'Oculto',
            `SKU ${kit.sku || '—'}`,
            contar(kit.items.length, ['artículo', 'artículos']),
          ]}
          cifra={formatearDinero(precioConIva(kit.precioVenta))}
          menu={acciones(kit, copia => copia && mostrarHecho(copia, lista, refLista))}
        />
      )}
      alAbrir={editar}
      vacio={{
        titulo: 'No hay kits',
        mensaje: 'Junta varios artículos y véndelos como uno: un servicio, una despensa, un paquete escolar.',
      }}
    />
  )
})
