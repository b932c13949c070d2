import { observer } from 'mobx-react-lite'
import { folioDeUuid } from '#data/database/ids'
import { seVeCosto } from '#features/catalogue/visibilidad'
import { accionesReporte } from '#features/documents/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { FilaLista } from '#ui/listas/FilaLista'
import { ListaFiltrada } from '#ui/listas/ListaFiltrada'
import { PaginaLista } from '#ui/listas/PaginaLista'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/textos/formato'
import type { Ingreso } from './Ingreso'
import { obtenerIngresos } from './ServicioIngresos'

const proveedorDe = ({ idProveedor }: Ingreso) =>
  buscar('RepositorioProveedores').porUuid(idProveedor)?.nombre ?? ''

const nuevaLista = () =>
  new ListaFiltrada<Ingreso>({
    fuente: () => obtenerIngresos().ingresos,
    clave: ({ idUuid }) => idUuid,
    texto: ingreso => [
      proveedorDe(ingreso),
      ingreso.referencia,
      folioDeUuid(ingreso.idUuid),
      ingreso.folioProveedor,
      ingreso.observaciones,
      ingreso.totalCosto,
      ...obtenerIngresos()
        .lineasDe(ingreso)
        .map(({ nombre }) => nombre),
    ],
    fecha: ({ fecha }) => fecha,
    ordenes: { fecha: { etiqueta: 'Más recientes', por: ({ fecha }) => fecha, descendente: true } },
    filtros: [{ clave: 'credito', etiqueta: 'A crédito', pasa: ({ aCredito }) => aCredito }],
    elecciones: [
      { clave: 'proveedor', etiqueta: 'Proveedor', todos: 'Todos los proveedores', valor: proveedorDe },
    ],
  })

const nuevo = () => abrirRuta('/ingreso-mercancia')
/** What was cancelled never came. */
const sumar = (ingresos: readonly Ingreso[], campo: 'totalPiezas' | 'totalCosto') =>
  ingresos.reduce((suma, ingreso) => suma + (ingreso.cancelado ? 0 : ingreso[campo]), 0)

const reporte = (ingresos: readonly Ingreso[]) => ({
  titulo: 'INGRESOS DE MERCANCÍA',
  nombreArchivo: 'ingresos_mercancia',
  secciones: [
    {
      columnas: [
        { etiqueta: 'Fecha', clave: 'fecha', formato: 'fecha', ancho: 1 },
        { etiqueta: 'Proveedor', clave: 'proveedor', formato: 'texto', ancho: 2.4 },
        { etiqueta: 'Referencia', clave: 'referencia', formato: 'texto', ancho: 1.6 },
        { etiqueta: 'Piezas', clave: 'totalPiezas', formato: 'cantidad', ancho: 0.8 },
        ...(seVeCosto()
          ? [{ etiqueta: 'Costo', clave: 'totalCosto', formato: 'moneda', ancho: 1 } as const]
          : []),
      ] as const,
      filas: ingresos
        .filter(({ cancelado }) => !cancelado)
        .map(ingreso => ({ ...ingreso, proveedor: proveedorDe(ingreso) })),
      totales: {
        totalPiezas: sumar(ingresos, 'totalPiezas'),
        totalCosto: sumar(ingresos, 'totalCosto'),
      },
    },
  ],
})

/** All that has come in, whoever wrote it down. */
export default observer(function PantallaHistorialIngresos() {
  const lista = useControlador('ListaIngresos', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Historial de ingresos"
      icono="history_edu_outlined"
      registros={['ingreso', 'ingresos']}
      pista="Buscar por proveedor, referencia, folio o artículo"
      acciones={[
        { icono: 'add_box_outlined', etiqueta: 'Nuevo ingreso', estilo: 'principal', alPresionar: nuevo },
        ...accionesReporte(() => reporte(lista.visibles)),
      ]}
      atajos={[{ tecla: 'F4', etiqueta: 'Nuevo ingreso', accion: nuevo }]}
      nombre={({ idUuid }) => `Ingreso #${folioDeUuid(idUuid)}`}
      alAbrir={({ idUuid }) => abrirRuta('/detalle-ingreso-mercancia', { consulta: { id: idUuid } })}
      dibujar={ingreso => (
        <FilaLista
          icono="move_to_inbox_outlined"
          titulo={proveedorDe(ingreso) || 'Sin proveedor'}
          datos={[
            ingreso.fecha && fechaCorta(ingreso.fecha),
            ingreso.referencia && `Referencia: ${ingreso.referencia}`,
            `Piezas: ${formatearCantidad(ingreso.totalPiezas)}`,
          ]}
          cifra={seVeCosto() && formatearDinero(ingreso.totalCosto)}
          estado={ingreso.cancelado ? 'Cancelado' : ingreso.aCredito && 'A crédito'}
          tono={ingreso.aCredito ? 'aviso' : 'normal'}
          anulada={ingreso.cancelado}
        />
      )}
      pie={ingresos =>
        [
          `Piezas: ${formatearCantidad(sumar(ingresos, 'totalPiezas'))}`,
          seVeCosto() && `Total costo: ${formatearDinero(sumar(ingresos, 'totalCosto'))}`,
        ]
          .filter(Boolean)
          .join(' | ')
      }
      vacio={{
        icono: 'move_to_inbox_outlined',
        titulo: 'No hay ingresos registrados',
        mensaje: 'Consulta todos los ingresos de mercancía, con totales por movimiento y acceso a detalle.',
        textoBoton: 'Nuevo ingreso',
        alPulsar: nuevo,
      }}
    />
  )
})
