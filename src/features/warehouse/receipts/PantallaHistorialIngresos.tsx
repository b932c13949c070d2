/*
 * Lists the saved goods receipts with search, filters, totals and a report, and opens the detail
 * of the one chosen. The list controller takes its receipts from the service returned by
 * obtenerIngresos, and the page draws what it lets through. Pieces and cost come from two small
 * helpers that the rows, the footer and the report share, so the three agree. Cancelled receipts
 * stay visible in the list but add nothing to the totals and are left out of the report.
 */
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { reporteDeLista } from '#business/paper/reporteDeLista'
import { proveedorDe } from '#business/supplier/proveedorDe'
import { folioDeUuid } from '#data/database/ids'
import { accionesReporte } from '#features/documents/puertas'
import { useControlador } from '#nav/routes/pagina'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { Ingreso } from './Ingreso'
import { obtenerIngresos } from './ServicioIngresos'

/**
 * Builds the list with its search, order and choices; the page passes it to useControlador, which
 * calls it when a list is needed. The credit filter leaves out cancelled receipts, as these are no
 * longer shown as owed either.
 */
const nuevaLista = () =>
  new ListaFiltrada<Ingreso>({
    // Given as a function, so the receipts are looked up when the list asks and not while it is
    // being built.
    fuente: () => obtenerIngresos().ingresos,
    // What the search box matches against. The product names come from the receipt's lines, so
    // typing an article finds the receipts that brought it.
    texto: ingreso => [
      proveedorDe(ingreso),
      ingreso.referencia,
      folioDeUuid(ingreso.idUuid),
      ingreso.folioProveedor,
      ingreso.observaciones,
      costoDe(ingreso),
      ...obtenerIngresos()
        .lineasDe(ingreso)
        .map(({ nombre }) => nombre),
    ],
    // The search text also depends on the lines, which are kept apart from the receipts; without
    // naming them here the list would know just its own source.
    textoCon: () => [obtenerIngresos().lineas.todos],
    fecha: ({ fecha }) => fecha,
    ordenes: { fecha: { etiqueta: 'Más recientes', por: ({ fecha }) => fecha, descendente: true } },
    filtros: [
      { clave: 'credito', etiqueta: 'A crédito', pasa: ({ aCredito, cancelado }) => aCredito && !cancelado },
    ],
    elecciones: [
      { clave: 'proveedor', etiqueta: 'Proveedor', todos: 'Todos los proveedores', valor: proveedorDe },
    ],
  })

/** What was cancelled never came. */
const sumar = (ingresos: readonly Ingreso[], cifra: (ingreso: Ingreso) => number) =>
  ingresos.reduce((suma, ingreso) => suma + (ingreso.cancelado ? 0 : cifra(ingreso)), 0)

/**
 * Both helpers ask the service for the totals and don't add up lines here, the same way as the
 * detail page does.
 */
const piezasDe = (ingreso: Ingreso) => obtenerIngresos().totalesDe(ingreso).totalPiezas
const costoDe = (ingreso: Ingreso) => obtenerIngresos().totalesDe(ingreso).totalCosto

/**
 * Cancelled receipts are dropped before the columns are summed, while the footer keeps them and
 * counts 0. With 10 pieces, a cancelled 4 and 6 more, both arrive at 16. The cost column is spread
 * in from an empty array where costs are hidden, so it leaves no blank column.
 */
const reporte = (ingresos: readonly Ingreso[]) =>
  reporteDeLista(
    ingresos.filter(({ cancelado }) => !cancelado),
    {
      titulo: 'Ingresos de mercancía',
      nombreArchivo: 'ingresos_mercancia',
      columnas: [
        { clave: 'folio', etiqueta: 'Ingreso', valor: ({ idUuid }) => folioDeUuid(idUuid) },
        { clave: 'fecha', etiqueta: 'Fecha', formato: 'fecha' },
        { clave: 'proveedor', etiqueta: 'Proveedor', ancho: 2.4, valor: proveedorDe },
        { clave: 'referencia', etiqueta: 'Referencia', ancho: 1.6 },
        {
          clave: 'totalPiezas',
          etiqueta: 'Piezas',
          formato: 'cantidad',
          ancho: 0.8,
          suma: true,
          valor: piezasDe,
        },
        ...(seVeCosto()
          ? [
              {
                clave: 'totalCosto',
                etiqueta: 'Costo',
                formato: 'moneda',
                suma: true,
                valor: costoDe,
              } as const,
            ]
          : []),
      ],
    },
  )

/** All that has come in, whoever wrote it down. */
export default observer(function PantallaHistorialIngresos() {
  // The list lives in a controller and not in the component, so a redraw doesn't build it anew
  // with its search and filters.
  const lista = useControlador('ListaIngresos', nuevaLista)
  // The report is wrapped in a function, so it takes the receipts visible when it is asked for,
  // with the filters of that moment. In a row the cancelled state wins over credit: such a receipt
  // reads 'Cancelado' and loses the warning tone. The footer drops its cost part, separator
  // included, where costs are hidden.
  return (
    <PaginaLista
      lista={lista}
      titulo="Historial de ingresos"
      icono="history_edu_outlined"
      registros={['ingreso', 'ingresos']}
      pista="Buscar por proveedor, referencia, folio o artículo"
      alta={{ icono: 'add_box_outlined', etiqueta: 'Nuevo ingreso', ruta: '/ingreso-mercancia' }}
      acciones={accionesReporte(() => reporte(lista.visibles), !lista.sinNada)}
      nombre={({ idUuid }) => `Ingreso #${folioDeUuid(idUuid)}`}
      alAbrir={ingreso => abrirRegistro('/detalle-ingreso-mercancia', ingreso)}
      dibujar={ingreso => (
        <FilaLista
          icono="move_to_inbox_outlined"
          titulo={proveedorDe(ingreso) || 'Sin proveedor'}
          datos={[
            ingreso.fecha && fechaCorta(ingreso.fecha),
            ingreso.referencia && `Referencia: ${ingreso.referencia}`,
            `Piezas: ${formatearCantidad(piezasDe(ingreso))}`,
            `#${folioDeUuid(ingreso.idUuid)}`,
          ]}
          cifra={seVeCosto() && formatearDinero(costoDe(ingreso))}
          estado={ingreso.cancelado ? 'Cancelado' : ingreso.aCredito && 'A crédito'}
          tono={ingreso.aCredito && !ingreso.cancelado ? 'aviso' : 'normal'}
          anulada={ingreso.cancelado}
        />
      )}
      pie={ingresos =>
        [
          `Piezas: ${formatearCantidad(sumar(ingresos, piezasDe))}`,
          seVeCosto() && `Total costo: ${formatearDinero(sumar(ingresos, costoDe))}`,
        ]
          .filter(Boolean)
          .join(' | ')
      }
      vacio={{
        titulo: 'No hay ingresos registrados',
        mensaje: 'Consulta todos los ingresos de mercancía, con totales por movimiento y acceso a detalle.',
      }}
    />
  )
})
