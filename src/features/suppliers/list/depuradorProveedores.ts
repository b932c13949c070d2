/*
 * Configures the `Depurador` for suppliers: where they come from, what to warn about each and
 * whose consent is needed. Deleting a supplier whose balance isn't zero asks through
 * `pedirPermisoDeuda`; any other case asks through `pedirProveedores`.
 */
import type { Proveedor } from '#business/supplier/Proveedor'
import { pedirPermisoDeuda } from '#features/accounts/pedirPermisoDeuda'
import { buscar } from '#registry'
import { Depurador } from '#ui/lists/Depurador'
import { formatearDinero } from '#ui/text/formato'
import { pedirProveedores } from '../permisoProveedores'

export const depuradorProveedores = new Depurador<Proveedor>({
  uno: 'proveedor',
  lista: () => buscar('ListaProveedores'),
  nombre: ({ nombre }) => nombre,
  // The sign picks the text: -80 reads as 80 owed to the shop, and 0 gives `false` instead of a
  // warning.
  advertencia: ({ deuda }) =>
    deuda > 0
      ? `Este proveedor tiene un saldo pendiente de ${formatearDinero(deuda)}.`
      : deuda < 0 && `Este proveedor te debe ${formatearDinero(-deuda)}.`,
  // What is owed goes with him.
  consentir: ({ nombre, deuda }, accion) =>
    accion === 'eliminar' && deuda !== 0
      ? pedirPermisoDeuda(nombre, deuda, 0)
      : pedirProveedores({
          titulo: `${accion === 'eliminar' ? 'Eliminar' : 'Ocultar'} proveedor`,
          lineas: [nombre],
        }),
})
