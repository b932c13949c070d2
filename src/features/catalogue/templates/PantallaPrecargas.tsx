import { observer } from 'mobx-react-lite'
import type { PrecargaVenta } from '#business/article/PrecargaVenta'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import type { Registro } from '#data/sync/Coleccion'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { Depurador } from '#ui/lists/Depurador'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { obtenerListaPrecargas } from '../ListaPrecargas'

type PrecargaGuardada = PrecargaVenta & Registro

const depurador = new Depurador<PrecargaGuardada>({
  uno: 'precarga',
  lista: obtenerListaPrecargas,
  nombre: ({ nombrePrecarga }) => nombrePrecarga,
  deDonde: 'de la venta y de este listado',
  consentir: ({ nombrePrecarga }) =>
    pedirPermiso('acc.articulos.mutar', { titulo: 'Precargas', lineas: [nombrePrecarga] }),
})

const acciones = (precarga: PrecargaGuardada) => [
  {
    icono: 'content_copy',
    etiqueta: 'Usar como base',
    alPresionar: () => abrirRuta('/precarga-formulario', { consulta: { copia: precarga.idUuid } }),
  },
  ...depurador.menu(precarga),
]

/** Products that often go into a ticket together, each as its own line. */
export default observer(function PantallaPrecargas() {
  const lista = useControlador(
    'PrecargasFiltradas',
    () =>
      new ListaFiltrada<PrecargaGuardada>({
        fuente: obtenerListaPrecargas,
        texto: ({ nombrePrecarga, notas, items }) => [
          nombrePrecarga,
          notas,
          ...items.map(({ nombreLinea }) => nombreLinea),
        ],
        ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombrePrecarga }) => nombrePrecarga } },
        oculto: ({ oculto }) => oculto,
      }),
  )
  return (
    <PaginaLista
      lista={lista}
      titulo="Precargas de venta"
      icono="playlist_add_check_outlined"
      registros={['precarga', 'precargas']}
      pista="Buscar precarga"
      alta={{ etiqueta: 'Nueva precarga', ruta: '/precarga-formulario' }}
      nombre={({ nombrePrecarga }) => nombrePrecarga}
      dibujar={precarga => (
        <FilaLista
          icono="playlist_add_check_outlined"
          titulo={precarga.nombrePrecarga}
          datos={[
            precarga.oculto && 'Oculta',
            contar(precarga.items.length, ['artículo', 'artículos']),
            precarga.notas,
          ]}
          menu={acciones(precarga)}
        />
      )}
      alAbrir={precarga => void abrirRegistro('/precarga-formulario', precarga)}
      vacio={{
        titulo: 'No hay precargas',
        mensaje:
          'Guarda lo que siempre vendes junto, con sus cantidades y precios, y ponlo en el ticket de una vez.',
      }}
    />
  )
})
