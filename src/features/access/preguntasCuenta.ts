import type { PreguntasCuenta } from '#data/database/cuenta'
import { confirmar } from '#ui/dialogos/dialogos'

/** What the user is asked before an account opens its database on this device. */
export const preguntasCuenta: PreguntasCuenta = {
  pasarTrabajo: () =>
    confirmar(
      'Pasar tu trabajo a la cuenta',
      'Lo que capturaste sin cuenta pasa a este negocio y se sube a la nube.',
      {
        tituloDetalle: 'Tu trabajo local se une a esta cuenta nueva',
        detalles: [
          'Artículos, clientes y ventas locales viajan con la cuenta',
          'Se inicia la subida a la nube al confirmar',
          'Puedes cancelar y seguir sin cuenta',
        ],
        confirmar: 'Continuar y subir',
        icono: 'cloud_upload',
      },
    ),
  guardarTrabajoAparte: () =>
    confirmar(
      'Guardar tu trabajo sin cuenta',
      'No se mezcla con esta cuenta. Puedes volver a él con «Seguir sin cuenta» o al salir de la cuenta.',
      {
        tituloDetalle: 'Tu trabajo local queda guardado aparte',
        detalles: [
          'Se conserva en este equipo, encapsulado',
          'Esta cuenta abre su propia base local',
          'Nada se pierde al continuar',
        ],
        confirmar: 'Continuar',
        icono: 'folder',
      },
    ),
  otroNegocio: () =>
    confirmar(
      'Otra cuenta en este equipo',
      'Los datos locales del negocio anterior en este equipo se borrarán. En la nube solo queda lo que ya se subió.',
      {
        tituloDetalle: 'Vas a entrar con un negocio distinto',
        detalles: [
          'Se pierden cambios locales que no se sincronizaron',
          'El trabajo sin cuenta encapsulado se conserva',
          'Esta acción no se puede deshacer en el equipo',
        ],
        confirmar: 'Continuar y borrar',
        destructiva: true,
        icono: 'swap_horiz',
      },
    ),
}
