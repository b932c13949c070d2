import { pedirPermiso } from '#business/consent/pedirPermiso'
import { formatearDinero } from '#ui/text/formato'

/** Not everybody may say what the shop owes. */
export const pedirPermisoDeuda = (nombre: string, antes: number, ahora: number) =>
  pedirPermiso('acc.deudas.mutar', {
    titulo: 'Autorizar deuda',
    lineas: [nombre, `${formatearDinero(antes)} → ${formatearDinero(ahora)}`],
  })
