import { observer } from 'mobx-react-lite'
import { folioDeUuid } from '#data/database/ids'
import { Adjuntos } from '#data/media/Adjuntos'
import { seVeCosto } from '#features/catalogue/visibilidad'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { TiraAdjuntos } from '#ui/archivos/TiraAdjuntos'
import { MiniaturaArticulo } from '#ui/imagenes/MiniaturaArticulo'
import { FilaLista } from '#ui/listas/FilaLista'
import { PaginaColumnas } from '#ui/paginas/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/paginas/PaginaSinRegistro'
import { Seccion } from '#ui/paginas/Seccion'
import { useRegistro } from '#ui/paginas/useRegistro'
import { FilaCopiable } from '#ui/textos/FilaCopiable'
import { formatearCosto } from '#ui/textos/formatearCosto'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/textos/formato'
import { costoLinea, type Ingreso } from './Ingreso'
import { obtenerIngresos } from './ServicioIngresos'

const TITULO = { titulo: 'Detalle de ingreso', icono: 'inventory_2_outlined' }

export default observer(function PantallaDetalleIngreso() {
  const ingreso = useRegistro(obtenerIngresos().ingresos)
  if (typeof ingreso !== 'object')
    return <PaginaSinRegistro {...TITULO} estado={ingreso} rutaAlterna="/historial-ingresos-mercancia" />
  return <Detalle ingreso={ingreso} />
})

const Detalle = observer(({ ingreso }: { ingreso: Ingreso }) => {
  const documentos = useControlador(
    'DocumentosIngreso',
    () => new Adjuntos({ de: 'compra', id: ingreso.idUuid }),
  )
  const lineas = obtenerIngresos().lineasDe(ingreso)
  const costo = (monto: number) => seVeCosto() && formatearDinero(monto)
  const datos: [string, string | false | undefined][] = [
    ['Proveedor', buscar('RepositorioProveedores').porUuid(ingreso.idProveedor)?.nombre ?? '-'],
    ['Fecha', ingreso.fecha ? fechaCorta(ingreso.fecha) : '-'],
    ['Referencia', ingreso.referencia || '-'],
    ['Observaciones', ingreso.observaciones || '-'],
    ['Folio proveedor', ingreso.folioProveedor],
    ['UUID', ingreso.uuidCfdi],
    ['Total piezas', formatearCantidad(ingreso.totalPiezas)],
    ['Total costo', costo(ingreso.totalCosto)],
    ['Compra a crédito', ingreso.aCredito && (costo(ingreso.totalCosto) || 'Sí')],
  ]
  return (
    <PaginaColumnas
      {...TITULO}
      peso1={9}
      peso2={13}
      columna1={
        <>
          <Seccion
            titulo="Resumen del ingreso"
            icono="receipt_long_outlined"
            subtitulo={ingreso.cancelado ? 'Cancelado' : `Ingreso #${folioDeUuid(ingreso.idUuid)}`}
          >
            {datos.map(([etiqueta, valor]) =>
              valor ? <FilaCopiable key={etiqueta} etiqueta={etiqueta} valor={valor} /> : null,
            )}
          </Seccion>
          <Seccion titulo="Documentos" icono="attach_file">
            <TiraAdjuntos de={documentos} />
          </Seccion>
        </>
      }
      columna2={
        <Seccion
          titulo="Líneas de mercancía"
          icono="list_alt_outlined"
          subtitulo={`${lineas.length} artículo(s) recibido(s)`}
        >
          {lineas.map(linea => (
            <FilaLista
              key={linea.idUuid}
              inicio={
                <MiniaturaArticulo
                  url={buscar('ListaArticulos').porUuid(linea.idArticulo)?.imagenUrl}
                  lado={36}
                />
              }
              titulo={linea.nombre || linea.sku}
              datos={[
                linea.sku,
                `Cant: ${formatearCantidad(linea.cantidad)}`,
                seVeCosto() && `Costo: ${formatearCosto(linea.costo)}`,
                linea.nota && `Nota: ${linea.nota}`,
              ]}
              cifra={costo(costoLinea(linea))}
            />
          ))}
        </Seccion>
      }
    />
  )
})
