import { moduloEnUso } from '#nav/access/moduloEnUso'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { huboEnvases, obtenerEnvases } from './envases'

/**
 * After goods went to a customer or came from a supplier: their containers may have, too. Most suppliers have none: only
 * those with whom some have changed hands before are asked about.
 */
export async function ofrecerEnvases(de: { idCliente?: number; idProveedor?: number }): Promise<void> {
  const { idCliente: idClienteUi, idProveedor: idProveedorUi } = de
  if (!idClienteUi && !idProveedorUi) return
  if (!moduloEnUso('envases_retornables') || !seLeOfrece('/envases')) return
  const proveedor = idProveedorUi && buscar('ListaProveedores').porNumero(idProveedorUi)
  if (proveedor && !(await huboEnvases({ columna: 'id_proveedor', id: proveedor.idUuid }))) return
  const envases = obtenerEnvases()
  await envases.carga
  if (!envases.todos.length) return
  // The next scan tells something else right away, and crates that nobody has noted don't come back.
  mostrarBannerAviso({
    titulo: 'Envases',
    mensaje: 'Registra el préstamo de envases si aplica',
    segundos: 8,
    insiste: true,
    accion: {
      etiqueta: 'Abrir',
      alPresionar: () => abrirRuta('/envases', { argumentos: { idClienteUi, idProveedorUi } }),
    },
  })
}
