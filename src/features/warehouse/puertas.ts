import type { EdicionRapida } from '#business/article/EdicionRapida'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { mostrarAviso } from '#ui/dialogs/avisos'

export { leerCantidadArticulo } from './cantidadArticulo'
export { repartirExistencia } from './repartirExistencia'

/** After goods went to a customer or came from a supplier: their containers may have, too. */
export async function ofrecerEnvases(de: { idCliente?: number; idProveedor?: number }): Promise<void> {
  const { idCliente: idClienteUi, idProveedor: idProveedorUi } = de
  if (!idClienteUi && !idProveedorUi) return
  if (!moduloEnUso('envases_retornables') || !paginaLista('/envases')) return
  const { listarEnvases } = await import('./containers/envases')
  if (!(await listarEnvases()).length) return
  mostrarAviso('Envases', 'Registra el préstamo de envases si aplica', {
    accion: {
      etiqueta: 'Abrir',
      alPresionar: () => abrirRuta('/envases', { argumentos: { idClienteUi, idProveedorUi } }),
    },
  })
}

export const aplicarEdicionRapida = async (edicion: EdicionRapida): Promise<void> =>
  (await import('./aplicarEdicionRapida')).aplicarEdicionRapida(edicion)
