/*
 * The page with the list of sheets, grouped by customer and place, from which they are searched,
 * opened, created and printed as a history. One list controller holds the filters, and title, new
 * sheets and history all read from it. After a sheet is created the filter may move, so that the
 * sheet can be seen.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import type { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { usePantallaAngosta } from '#ui/pantalla'
import { claveDeCliente, type Hoja, tituloDeHoja } from '../ListaHojas'
import { verHistorialHojas } from '../sheet/accionesHoja'
import { FilaHoja } from './FilaHoja'
import { crearHoja } from './FormularioHojaNueva'
import { grupoDeHoja, idDe, nuevaListaHojas, personaDe, tituloHojas } from './nuevaListaHojas'
import { nuevaSegunFiltro } from './nuevaSegunFiltro'

/** One that was made for somebody else is in the list, too, to which its maker comes back. */
async function agregarHoja(lista: ListaFiltrada<Hoja>) {
  // The filters in force give the new sheet its first values. This waits until the user is back
  // from the sheet's page, so the filter below changes just as he sees the list again.
  const hoja = await crearHoja({ nueva: nuevaSegunFiltro(lista) })
  const persona = lista.elecciones.find(({ clave }) => clave === 'persona')
  // With the list on Ana's sheets and a new one for Beto, the choice moves to Beto. When nobody is
  // chosen the filter is left alone. `personaDe` stands in where `idDe` gives an empty value.
  if (hoja && persona && lista.valorElegido(persona)) lista.elegir(persona, idDe(hoja) || personaDe(hoja))
  return hoja
}

/** All work for customers, by customer and site. */
export default observer(function PantallaHojas() {
  const lista = useControlador('ListaDeHojas', nuevaListaHojas)
  const angosta = usePantallaAngosta()
  return (
    <PaginaLista
      lista={lista}
      titulo={tituloHojas(lista)}
      icono="assignment_outlined"
      registros={['hoja', 'hojas']}
      pista="Buscar por título, cliente, sucursal o folio"
      nombre={tituloDeHoja}
      completas
      dibujar={hoja => <FilaHoja hoja={hoja} />}
      grupos={{
        // The key is made of the customer's key and the place, not of the heading's text, so two
        // customers of one name keep separate groups under equal headings.
        de: hoja => `${claveDeCliente(hoja)} ${hoja.lugar}`,
        dibujar: hoja => <strong>{grupoDeHoja(hoja, angosta)}</strong>,
      }}
      alAbrir={hoja => abrirRegistro('/crm-servicio-detalle', hoja)}
      acciones={[
        lista.todos.length > 0 && {
          icono: 'picture_as_pdf_outlined',
          etiqueta: 'Historial PDF del cliente',
          // Gets the whole list and not one sheet, so the history can follow what is filtered at
          // that moment.
          alPresionar: () => verHistorialHojas(lista),
        },
      ]}
      alta={{ etiqueta: 'Nueva hoja', alPresionar: () => agregarHoja(lista) }}
      vacio={{ titulo: 'Sin hojas de trabajo', mensaje: 'Aquí estarán los servicios abiertos y su avance.' }}
    />
  )
})
