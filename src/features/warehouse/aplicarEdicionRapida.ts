import { ajusteExistencia } from '#business/article/ajusteExistencia'
import type { EdicionRapida } from '#business/article/EdicionRapida'
import { redondear3 } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { formatearCantidad } from '#ui/text/formato'
import { gastarLotes } from './lots/cambiosLotes'
import { pedirIngreso } from './receipts/permisoIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'

/** Receives, corrects and changes one product, all of it or nothing. */
export async function aplicarEdicionRapida(edicion: EdicionRapida): Promise<void> {
  const { idUuid, articulo, recibidas, correccion, cambios } = edicion
  const antes = articulo.stock
  const despues = redondear3(antes + recibidas + correccion)
  const nota = `Ajuste desde ingreso rápido: ${formatearCantidad(antes)} → ${formatearCantidad(despues)}`
  const parte = unirPartes([
    ...(cambios ? [cambios] : []),
    ajusteExistencia(articulo, correccion, nota),
    { enEquipo: await gastarLotes([{ articulo, cantidad: -correccion }]), filas: [] },
  ])
  if (recibidas > 0) {
    const permiso = await pedirIngreso([`${formatearCantidad(recibidas)} de ${articulo.nombre}`])
    if (!permiso) throw new Error('Nadie autorizó ingresar mercancía')
    const ingreso = {
      idUuid,
      idProveedor: edicion.idProveedor,
      referencia: `Ingreso rápido ${articulo.sku}`.trim(),
      observaciones: `Ingreso rápido desde buscar productos — SKU ${articulo.sku}`,
      fecha: new Date(),
      folioProveedor: '',
      uuidCfdi: '',
      aCredito: false,
      conIva: false,
      lineas: [{ articulo, cantidad: recibidas, costo: edicion.costo, nota: 'Ingreso rápido' }],
      ademas: parte,
    }
    await obtenerIngresos().crearIngreso(ingreso, permiso)
  } else if (parte.filas.length || cambios) {
    await registrarOperacion({
      uuid: idUuid,
      registro: articulo.idUuid,
      tipo: correccion ? 'inventario.ajuste' : 'articulo.actualizar',
      descripcion: articulo.nombre,
      ...parte,
    })
  }
}
