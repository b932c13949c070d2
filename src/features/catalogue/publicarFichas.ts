import { registrarOperacion } from '#data/sync/operaciones'
import { ceder } from '#platform/ceder'
import { buscar } from '#registry'
import { filaDeFicha } from './fichaArticulo'

const MARCA = 'articulos.fichas'
const POR_LOTE = 500

/** The cloud has lost them: they are told again. */
export const volverAPublicarFichas = (): Promise<void> =>
  buscar('RepositorioLocal').guardarEstadoSync(MARCA, '')

/** Once for each business: products from before their departments and notes travelled tell the other stations of them. */
export async function publicarFichas(): Promise<void> {
  const repositorio = buscar('RepositorioLocal')
  const lista = buscar('ListaArticulos')
  // Others may not write there.
  if (buscar('EstadoSesion').usuarioActual.rol !== 'ADMINISTRADOR') return
  if (await repositorio.leerEstadoSync(MARCA)) return
  await lista.carga
  if (!lista.cargada) return
  const { todos } = lista
  for (let i = 0; i < todos.length; i += POR_LOTE) {
    const filas = todos.slice(i, i + POR_LOTE).flatMap(articulo => filaDeFicha(articulo))
    if (filas.length)
      await registrarOperacion({
        tipo: 'articulo.actualizar',
        descripcion: 'Departamentos y notas de los artículos',
        filas,
      })
    await ceder()
  }
  await repositorio.guardarEstadoSync(MARCA, '1')
}
