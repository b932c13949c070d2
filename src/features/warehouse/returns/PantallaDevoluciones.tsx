import { observer } from 'mobx-react-lite'
import { folioDeUuid } from '#data/database/ids'
import { seVeCosto } from '#features/catalogue/visibilidad'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { FilaLista } from '#ui/listas/FilaLista'
import { ListaFiltrada } from '#ui/listas/ListaFiltrada'
import { PaginaLista } from '#ui/listas/PaginaLista'
import { formatearCantidad, formatearDinero, formatearFechaHora } from '#ui/textos/formato'
import type { Devolucion } from './Devolucion'
import { imprimirDevolucion } from './imprimirDevolucion'
import { obtenerDevoluciones } from './ServicioDevoluciones'

const proveedorDe = ({ idProveedor }: Devolucion) =>
  buscar('RepositorioProveedores').porUuid(idProveedor)?.nombre ?? ''

const nuevaLista = () =>
  new ListaFiltrada<Devolucion>({
    fuente: () => {
      const { lineas, todas } = obtenerDevoluciones()
      return { todos: todas, cargada: lineas.cargada, falla: lineas.falla }
    },
    clave: ({ idUuid }) => idUuid,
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

const nueva = () => abrirRuta('/almacen/devolucion-nueva')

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
      acciones={[{ icono: 'add', etiqueta: 'Nueva devolución', estilo: 'principal', alPresionar: nueva }]}
      atajos={[{ tecla: 'F4', etiqueta: 'Nueva devolución', accion: nueva }]}
      nombre={devolucion => `Devolución a ${proveedorDe(devolucion)}`}
      alAbrir={imprimirDevolucion}
      dibujar={devolucion => (
        <FilaLista
          icono="assignment_return_outlined"
          titulo={`#${folioDeUuid(devolucion.idUuid)} · ${proveedorDe(devolucion)}`}
          datos={[
            devolucion.fecha && formatearFechaHora(devolucion.fecha),
            `${formatearCantidad(devolucion.totalPiezas)} pzas`,
            devolucion.referencia,
            devolucion.motivo,
          ]}
          cifra={seVeCosto() && formatearDinero(devolucion.totalCosto)}
          estado={
            seVeCosto() &&
            devolucion.aplicadoDeuda > 0 &&
            `Descontado ${formatearDinero(devolucion.aplicadoDeuda)}`
          }
          final={
            <BotonIcono
              icono="picture_as_pdf_outlined"
              etiqueta="PDF"
              alPresionar={() => imprimirDevolucion(devolucion)}
            />
          }
        />
      )}
      vacio={{
        icono: 'assignment_return_outlined',
        titulo: 'Sin devoluciones',
        mensaje: 'Resta el stock, queda en el kardex y, si quieres, se descuenta de lo que le debes.',
        textoBoton: 'Nueva devolución',
        alPulsar: nueva,
      }}
    />
  )
})
