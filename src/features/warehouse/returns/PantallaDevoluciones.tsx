/*
 * Shows the returns to suppliers as a searchable list whose rows open the PDF voucher and can
 * cancel a return that still counts. The returns come from the service, which groups them out of
 * stored lines, so the list holds no records of its own. Drawing runs inside an observer and
 * follows the observable data it reads. Sums of money reach a row only where seVeCosto allows
 * them.
 */
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { proveedorDe } from '#business/supplier/proveedorDe'
import { folioDeUuid } from '#data/database/ids'
import { useControlador } from '#nav/routes/pagina'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { cancelar } from './cancelarDevolucion'
import type { Devolucion } from './Devolucion'
import { imprimirDevolucion } from './imprimirDevolucion'
import { obtenerDevoluciones } from './ServicioDevoluciones'

const nuevaLista = () =>
  new ListaFiltrada<Devolucion>({
    fuente: () => {
      // Loading and failure are those of the stored lines, because the grouped returns are derived
      // from them and have no state of their own.
      const { lineas, todas } = obtenerDevoluciones()
      return { todos: todas, cargada: lineas.cargada, falla: lineas.falla }
    },
    // Names and serial numbers of all lines are flattened into the searched texts, so a return is
    // found by any article in it. Two lines add four entries after the first four.
    texto: devolucion => [
      proveedorDe(devolucion),
      folioDeUuid(devolucion.idUuid),
      devolucion.motivo,
      devolucion.referencia,
      ...devolucion.lineas.flatMap(({ nombre, series }) => [nombre, series]),
    ],
    fecha: ({ fecha }) => fecha,
    ordenes: { fecha: { etiqueta: 'Más recientes', por: ({ fecha }) => fecha, descendente: true } },
  })

/** Goods that went back to whoever sold them. */
export default observer(function PantallaDevoluciones() {
  const lista = useControlador('ListaDevoluciones', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Devoluciones a proveedor"
      icono="assignment_return_outlined"
      registros={['devolución', 'devoluciones']}
      pista="Buscar por proveedor, artículo, serie, motivo o referencia"
      alta={{ etiqueta: 'Nueva devolución', ruta: '/almacen/devolucion-nueva' }}
      nombre={devolucion => `Devolución a ${proveedorDe(devolucion)}`}
      alAbrir={imprimirDevolucion}
      dibujar={devolucion => (
        <FilaLista
          icono="assignment_return_outlined"
          titulo={`#${folioDeUuid(devolucion.idUuid)} · ${proveedorDe(devolucion)}`}
          datos={[
            devolucion.fecha && formatearFechaHora(devolucion.fecha),
            contar(devolucion.totalPiezas, ['pieza', 'piezas']),
            devolucion.referencia,
            devolucion.motivo,
          ]}
          cifra={seVeCosto() && formatearDinero(devolucion.totalCosto)}
          anulada={devolucion.canceladaEn !== undefined}
          estado={
            (devolucion.canceladaEn && 'Cancelada') ||
            (seVeCosto() &&
              ((devolucion.aplicadoDeuda > 0 && `A cuenta ${formatearDinero(devolucion.aplicadoDeuda)}`) ||
                (devolucion.enEfectivo > 0 && `En efectivo ${formatearDinero(devolucion.enEfectivo)}`)))
          }
          botones={[
            !devolucion.canceladaEn && {
              icono: 'undo',
              etiqueta: 'Cancelar devolución',
              // The row hands over the return as it was drawn. The flow behind it asks for
              // confirmation, drawer and permission before anything is written, and the service
              // looks the return up again by its id.
              alPresionar: () => cancelar(devolucion),
            },
            {
              icono: 'picture_as_pdf_outlined',
              etiqueta: 'PDF',
              alPresionar: () => imprimirDevolucion(devolucion),
            },
          ]}
        />
      )}
      vacio={{
        titulo: 'Sin devoluciones',
        mensaje: 'Resta el stock, queda en el kardex y, si quieres, se descuenta de lo que le debes.',
      }}
    />
  )
})
