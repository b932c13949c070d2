import { styled } from '@mui/material/styles'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { obtenerGruposCompatibilidad, type RelacionArticulo } from '#features/autoparts/ListaRelaciones'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { elegirOpcion, mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PanelLista } from '#ui/lists/PanelLista'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { buscarEscrito } from '../search/buscarEscrito'
import { SIN_RELACION } from './compatibles'
import { nombrarGrupo } from './gruposCompatibilidad'
import { partesCopia } from './relaciones'

const NUEVO = 'nuevo'

/** Under which heading another product stands on the page of this one; '' is none, and nothing that he left. */
export async function elegirPestana(otro: Articulo, actual?: string): Promise<string | undefined> {
  const elegida = await elegirOpcion(
    `Cómo aparece ${otro.nombre} en este producto`,
    [
      { valor: '', etiqueta: SIN_RELACION, icono: 'link' },
      ...obtenerGruposCompatibilidad().activos.map(({ idUuid, nombre }) => ({
        valor: idUuid,
        etiqueta: nombre,
        icono: 'hub_outlined',
      })),
      { valor: NUEVO, etiqueta: 'Nuevo grupo…', icono: 'add' },
    ],
    actual,
  )
  return elegida === NUEVO ? (await nombrarGrupo())?.idUuid : elegida
}

const Marco = styled('div')({ display: 'flex', flex: '1 1 0', minHeight: 0, padding: '8px 16px 0' })

/** Several products of the catalogue, marked in a list. */
function elegirDestinos(entra: (articulo: Articulo) => boolean): Promise<readonly Articulo[] | undefined> {
  const lista = new ListaFiltrada<Articulo>({
    fuente: () => buscar('ListaArticulos'),
    entra,
    texto: () => [],
    hallar: (todos, busqueda) => (busqueda.trim() ? buscarEscrito(busqueda).articulos.filter(entra) : todos),
    marcasPorVez: 50,
  })
  lista.fijarMarcando(true)
  return mostrarModalPantallaCompleta<readonly Articulo[]>('Copiar relaciones a productos', cerrar => (
    <Marco>
      <PanelLista
        lista={lista}
        registros={['producto', 'productos']}
        pista="Buscar producto destino por nombre o SKU"
        nombre={({ nombre }) => nombre}
        dibujar={producto => (
          <FilaLista
            inicio={<RetratoArticulo comoSigno articulo={producto} lado={32} />}
            titulo={producto.nombre}
            datos={[producto.sku, producto.nombreDepartamento]}
          />
        )}
        accionesMarcados={[{ icono: 'content_copy', etiqueta: 'Copiar', alPresionar: cerrar }]}
        vacio={{ mensaje: 'No hay productos disponibles' }}
      />
    </Marco>
  ))
}

/** Gives other products these links, too; what they are linked to already stays as it is. */
export async function copiarRelaciones(
  relaciones: readonly RelacionArticulo[],
  destinos: readonly Articulo[],
): Promise<void> {
  const servicio = obtenerServicioArticulos()
  let fallas = 0
  let ultima: unknown
  for (const destino of destinos) {
    try {
      const ademas = () => partesCopia(destino, relaciones)
      await servicio.actualizarArticuloSinConexion(destino, {}, { ademas })
    } catch (error) {
      fallas++
      ultima = error
    }
  }
  const copiados = destinos.length - fallas
  if (fallas)
    await avisoError(`Copiados: ${copiados}. No se pudieron copiar: ${fallas}`, {
      titulo: 'Relacionados',
      error: ultima,
    })
  else avisarHecho(`Relaciones copiadas a ${copiados} producto(s)`, 'Relacionados')
}

export async function copiarAProductos(
  relaciones: readonly RelacionArticulo[],
  articulo?: Articulo,
): Promise<void> {
  // Those that go with it may go with one another, too; nothing goes with itself.
  const destinos = await elegirDestinos(
    ({ idUuid }) => idUuid !== articulo?.idUuid && relaciones.some(({ idProducto }) => idProducto !== idUuid),
  )
  if (destinos?.length) await copiarRelaciones(relaciones, destinos)
}
