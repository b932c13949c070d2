import type { Proveedor } from '#business/supplier/Proveedor'
import { buscar } from '#registry'
import { Depurador } from '#ui/lists/Depurador'
import { formatearDinero } from '#ui/text/formato'

export const depuradorProveedores = new Depurador<Proveedor>({
  uno: 'proveedor',
  lista: () => buscar('ListaProveedores'),
  nombre: ({ nombre }) => nombre,
  advertencia: ({ deuda }) =>
    deuda > 0
      ? `Este proveedor tiene un saldo pendiente de ${formatearDinero(deuda)}.`
      : deuda < 0 && `Este proveedor te debe ${formatearDinero(-deuda)}.`,
})
