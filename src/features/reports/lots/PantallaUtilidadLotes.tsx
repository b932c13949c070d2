/*
 * Shows the profit of each batch that has sold something, as a list that can be searched, sorted
 * and exported. A query fetches the rows through `leerUtilidadLotes`, a filtered list draws on
 * that query, and both the page and the export work from that one list. The right to see costs is
 * asked for in the row details and again for the export, where it decides on the subtitle and the
 * cost column.
 */
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { exportarLista } from '#features/documents/puertas'
import { useControlador } from '#nav/routes/pagina'
import { Consulta, filasDe } from '#ui/lists/Consulta'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { leerFila } from '#ui/lists/leerFila'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearDinero } from '#ui/text/formato'
import { leerUtilidadLotes, type UtilidadLote } from './utilidadLotes'

/**
 * Serves both the drawn row and the text read out on opening it, so the two tell the same. Without
 * the right to costs the third entry is `false`, not a missing place.
 */
const datosDe = ({ lote, cant, costo, importe }: UtilidadLote) => [
  `Entró el ${lote}`,
  contar(cant, ['vendido', 'vendidos']),
  seVeCosto() && `Costo ${formatearDinero(costo)}`,
  `Importe ${formatearDinero(importe)}`,
]

/** What each batch had cost, and what it has brought in. */
export default observer(function PantallaUtilidadLotes() {
  const consulta = useControlador('ConsultaUtilidadLotes', () => new Consulta(leerUtilidadLotes))
  // The margin order has no `descendente`, unlike the other two, so the batches that earn least
  // come first.
  const lista = useControlador(
    'LotesFiltrados',
    () =>
      new ListaFiltrada<UtilidadLote>({
        // A function, so that rows which arrive after the list was made are found too.
        fuente: () => filasDe(consulta),
        // Two batches of one article may share their name and even their day; only the id tells
        // them apart.
        clave: ({ id }) => id,
        // The batch label is searched as well, so a date or a grade such as "segunda" finds its
        // rows.
        texto: ({ articulo, lote }) => [articulo, lote],
        ordenes: {
          importe: { etiqueta: 'Más vendido', por: ({ importe }) => importe, descendente: true },
          utilidad: { etiqueta: 'Más utilidad', por: ({ utilidad }) => utilidad, descendente: true },
          margen: { etiqueta: 'Menor margen', por: ({ margen }) => margen },
        },
      }),
  )
  // The margin comes as a percentage already: 60 is written "60.0 %". Only a profit below zero
  // takes the error tone; exactly zero stays normal.
  return (
    <PaginaLista
      lista={lista}
      titulo="Utilidad por lote"
      icono="analytics_outlined"
      registros={['lote', 'lotes']}
      pista="Buscar artículo"
      acciones={exportarLista(lista, {
        titulo: 'UTILIDAD POR LOTE',
        subtitulo: seVeCosto() ? 'Costo del lote vs importe vendido' : undefined,
        nombreArchivo: 'utilidad_por_lote',
        columnas: [
          { clave: 'lote', etiqueta: 'Lote' },
          { clave: 'articulo', etiqueta: 'Artículo', ancho: 2.5 },
          { clave: 'cant', etiqueta: 'Cant.', formato: 'cantidad' },
          ...(seVeCosto()
            ? [{ clave: 'costo', etiqueta: 'Costo lote', formato: 'moneda', suma: true } as const]
            : []),
          { clave: 'importe', etiqueta: 'Importe', formato: 'moneda', suma: true },
          { clave: 'utilidad', etiqueta: 'Utilidad', formato: 'moneda', suma: true },
          { clave: 'margen', etiqueta: 'Margen %', formato: 'porcentaje' },
        ],
      })}
      nombre={({ articulo, lote }) => `${articulo}, ${lote}`}
      alAbrir={lote => leerFila(lote.articulo, datosDe(lote))}
      dibujar={lote => (
        <FilaLista
          icono="inventory_2_outlined"
          titulo={lote.articulo}
          datos={datosDe(lote)}
          cifra={formatearDinero(lote.utilidad)}
          estado={`Utilidad · ${lote.margen.toFixed(1)} %`}
          tono={lote.utilidad < 0 ? 'error' : 'normal'}
        />
      )}
      vacio={{
        titulo: 'Aún no hay ventas con lote',
        mensaje: 'Al vender con el módulo «Lotes» encendido, aquí verás la utilidad de cada lote.',
      }}
    />
  )
})
