import { reporteDeLista } from '#business/paper/reporteDeLista'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad, formatearFechaHora } from '#ui/text/formato'
import { leerTraspasos, type TraspasoHecho } from './traspasosHechos'

const titulo = ({ nota, idSucursal }: TraspasoHecho) => `${nota}, de ${lugarDe(idSucursal)}`

const articuloDe = (uuid: string) => {
  const { nombre = 'Artículo eliminado', sku = '' } = buscar('ListaArticulos').porUuid(uuid) ?? {}
  return { nombre, sku }
}

/** Goes along with the goods: whoever receives them writes down what he counts. */
const hoja = (traspaso: TraspasoHecho) => ({
  ...reporteDeLista(
    traspaso.lineas
      .map(({ articulo, cantidad }) => ({ ...articuloDe(articulo), cantidad, recibido: '' }))
      .sort((una, otra) => una.nombre.localeCompare(otra.nombre, 'es')),
    {
      titulo: 'Traspaso',
      columnas: [
        { clave: 'nombre', etiqueta: 'Artículo', ancho: 3 },
        { clave: 'sku', etiqueta: 'SKU', ancho: 1.2 },
        { clave: 'cantidad', etiqueta: 'Enviado', formato: 'cantidad', suma: true },
        { clave: 'recibido', etiqueta: 'Recibido' },
      ],
    },
  ),
  subtitulo: titulo(traspaso),
  encabezados: [fechaYQuien(traspaso)],
})

const fechaYQuien = ({ fecha, usuario }: TraspasoHecho) =>
  [fecha && formatearFechaHora(fecha), usuario].filter(Boolean).join(' · ')

const verLineas = (traspaso: TraspasoHecho) =>
  abrirDialogo(cerrar => (
    <MarcoDialogo
      titulo={`Traspaso ${titulo(traspaso)}`}
      subtitulo={fechaYQuien(traspaso)}
      icono="swap_horiz"
      cerrar={() => cerrar()}
      cancelar="Cerrar"
      principal={{ etiqueta: 'Hoja para imprimir', alPresionar: () => generarPdfYAbrir(hoja(traspaso)) }}
      hoja
    >
      {traspaso.lineas.map(({ articulo, cantidad }) => {
        const { nombre, sku } = articuloDe(articulo)
        return (
          <FilaLista
            key={articulo}
            completa
            icono="inventory_2_outlined"
            titulo={nombre}
            datos={[sku]}
            cifra={formatearCantidad(cantidad)}
          />
        )
      })}
    </MarcoDialogo>
  ))

/** What was sent, and what was in it: whoever receives it counts it again. */
export async function verTraspasos(): Promise<void> {
  const hechos = await leerTraspasos()
  if (!hechos.length) return mostrarAviso('Traspasos', 'Aún no hay traspasos.')
  const elegido = await elegirOpcion(
    'Traspasos hechos',
    hechos.map(traspaso => ({
      valor: traspaso,
      etiqueta: titulo(traspaso),
      icono: 'swap_horiz',
      detalle: [
        traspaso.fecha && formatearFechaHora(traspaso.fecha),
        contar(traspaso.lineas.length, ['artículo', 'artículos']),
      ]
        .filter(Boolean)
        .join(' · '),
    })),
  )
  if (elegido) await verLineas(elegido)
}
