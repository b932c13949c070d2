import { lugarDe } from '#data/settings/sucursalParaOperar'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad, formatearFechaHora } from '#ui/text/formato'
import { leerTraspasos, type TraspasoHecho } from './traspasosHechos'

const titulo = ({ nota, idSucursal }: TraspasoHecho) => `${nota}, de ${lugarDe(idSucursal)}`

const verLineas = (traspaso: TraspasoHecho) =>
  abrirDialogo(cerrar => (
    <MarcoDialogo
      titulo={`Traspaso ${titulo(traspaso)}`}
      subtitulo={[traspaso.fecha && formatearFechaHora(traspaso.fecha), traspaso.usuario]
        .filter(Boolean)
        .join(' · ')}
      icono="swap_horiz"
      cerrar={() => cerrar()}
      cancelar="Cerrar"
      hoja
    >
      {traspaso.lineas.map(({ articulo, cantidad }) => {
        const { nombre = 'Artículo eliminado', sku = '' } = buscar('ListaArticulos').porUuid(articulo) ?? {}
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
