import { buscar } from '#registry'
import { Formulario } from '#ui/campos/Formulario'
import { esRfc, leerRfc } from '#ui/campos/leerRfc'
import { primeraFalla } from '#ui/campos/primeraFalla'
import { soloDigitos } from '#ui/campos/textoCampo'
import { leerDinero } from '#ui/textos/formato'
import { ajustarDeuda, pedirPermisoDeuda } from '../debt/deudas'
import type { Proveedor } from '../Proveedor'

export type DatosProveedor = Record<
  'nombre' | 'telefono' | 'contacto' | 'rfc' | 'direccion' | 'deuda',
  string
>

const revisar = ({ nombre, telefono, rfc, deuda }: DatosProveedor) =>
  primeraFalla<DatosProveedor>(
    [
      [!nombre.trim(), 'nombre', 'El nombre del proveedor es obligatorio'],
      [
        ![0, 10].includes(soloDigitos(telefono).length),
        'telefono',
        'Si capturas teléfono, debe tener 10 dígitos',
      ],
      [(leerDinero(deuda || '0') ?? -1) < 0, 'deuda', 'La deuda debe ser un número mayor o igual a 0'],
      [rfc.trim() !== '' && !esRfc(leerRfc(rfc)), 'rfc', 'El RFC no tiene un formato válido'],
    ],
    'Validación',
  )

/** A supplier as he is typed, new or known. */
export function nuevoFormularioProveedor(proveedor?: Proveedor, inicial: Partial<DatosProveedor> = {}) {
  const proveedores = buscar('RepositorioProveedores')
  const visto = proveedor ?? proveedores.nuevo()
  const { nombre, telefono, contacto, rfc, direccion, deuda: debida } = visto
  const f = new Formulario<DatosProveedor, Proveedor>(
    { nombre, telefono, contacto, rfc, direccion, deuda: debida.toFixed(2), ...inicial },
    {
      revisar,
      async guardar({ deuda, ...datos }) {
        const monto = leerDinero(deuda) ?? 0
        const permiso = monto !== debida && (await pedirPermisoDeuda(datos.nombre, debida, monto))
        if (permiso === undefined)
          return void f.marcar({ campo: 'deuda', mensaje: 'Cambiar la deuda necesita el permiso del dueño' })
        const limpios = {
          nombre: datos.nombre.toUpperCase(),
          telefono: soloDigitos(datos.telefono),
          rfc: leerRfc(datos.rfc),
        }
        const guardado = await proveedores.guardar({ ...visto, ...datos, ...limpios }, proveedor)
        return permiso ? ajustarDeuda(guardado, monto, permiso) : guardado
      },
      alFallar: 'No se pudo guardar el proveedor',
    },
  )
  return f
}
