/*
 * Shows the campaigns as a list that can be searched, sorted and exported. A query runs
 * resumirCampanas, the filtered list takes its rows from that query, and both the page and the
 * export work on that same list. Opening a row passes on the same details that the row shows.
 */
import { observer } from 'mobx-react-lite'
import { exportarLista } from '#features/documents/puertas'
import { useControlador } from '#nav/routes/pagina'
import { Consulta, filasDe } from '#ui/lists/Consulta'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { leerFila } from '#ui/lists/leerFila'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { type ResumenCampana, resumirCampanas } from './descuentosCampana'

/**
 * Either end may be missing: with both it reads "del … al …", with one just that half, and with
 * none it is an empty text.
 */
const dias = ({ desde, hasta }: ResumenCampana) =>
  [desde && `del ${fechaCorta(desde)}`, hasta && `al ${fechaCorta(hasta)}`].filter(Boolean).join(' ')

/**
 * Used for the row as well as for what is told on opening it, so that the two can't differ.
 */
const datosDe = (campana: ResumenCampana) => [
  contar(campana.ventas, ['venta', 'ventas']),
  `Vendió ${formatearDinero(campana.vendido)}`,
  dias(campana),
]

/** What each campaign has sold and taken off. */
export default observer(function PantallaDescuentosCampana() {
  const consulta = useControlador('ConsultaDescuentosCampana', () => new Consulta(resumirCampanas))
  const lista = useControlador(
    'CampanasFiltradas',
    () =>
      new ListaFiltrada<ResumenCampana>({
        // A function, not the rows themselves: on the first drawing the query may have none yet.
        fuente: () => filasDe(consulta),
        // Not the name, which can repeat: campaigns that have sales but are missing from the list
        // all get the same one, "Campaña sin datos".
        clave: ({ id }) => id,
        texto: ({ nombre }) => [nombre],
        ordenes: {
          descuento: { etiqueta: 'Mayor descuento', por: ({ descuento }) => descuento, descendente: true },
          ventas: { etiqueta: 'Más ventas', por: ({ ventas }) => ventas, descendente: true },
          nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre },
        },
      }),
  )
  // The keys of the exported columns are fields of ResumenCampana. "activa" is a boolean there, so
  // it brings its own wording.
  return (
    <PaginaLista
      lista={lista}
      titulo="Descuentos por campaña"
      icono="percent"
      registros={['campaña', 'campañas']}
      pista="Buscar campaña"
      acciones={exportarLista(lista, {
        titulo: 'DESCUENTOS POR CAMPAÑA',
        subtitulo: 'Temporadas',
        nombreArchivo: 'descuentos_campania',
        columnas: [
          { clave: 'nombre', etiqueta: 'Campaña', ancho: 2.5 },
          { clave: 'ventas', etiqueta: 'Ventas', formato: 'entero' },
          { clave: 'vendido', etiqueta: 'Vendido', formato: 'moneda', suma: true },
          { clave: 'descuento', etiqueta: 'Descuento', formato: 'moneda', suma: true },
          { clave: 'desde', etiqueta: 'Desde', formato: 'fecha' },
          { clave: 'hasta', etiqueta: 'Hasta', formato: 'fecha' },
          { clave: 'activa', etiqueta: 'Activa', valor: ({ activa }) => (activa ? 'sí' : 'no') },
        ],
      })}
      nombre={({ nombre }) => nombre}
      alAbrir={campana => leerFila(campana.nombre, datosDe(campana))}
      dibujar={campana => (
        <FilaLista
          icono={campana.activa ? 'local_offer_outlined' : 'history'}
          titulo={campana.nombre}
          datos={datosDe(campana)}
          cifra={formatearDinero(campana.descuento)}
          estado={campana.activa ? 'Descuento · activa' : 'Descuento'}
          tono={campana.activa ? 'exito' : 'normal'}
        />
      )}
      vacio={{
        titulo: 'No hay campañas registradas',
        mensaje: 'Cuando vendas con una oferta, aquí verás cuánto vendió y cuánto descontó.',
      }}
    />
  )
})
