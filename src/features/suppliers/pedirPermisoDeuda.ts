import { pedirPermiso } from '#features/access/pedirPermiso'
import { formatearDinero } from '#ui/textos/formato'

/** Not everybody may say what the shop owes. */
export const pedirPermisoDeuda = (nombre: string, antes: number, ahora: number) =>
  pedirPermiso('acc.deudas.mutar', {
    titulo: 'Autorizar deuda a proveedor',
    lineas: [nombre, `${formatearDinero(antes)} → ${formatearDinero(ahora)}`],
  })
