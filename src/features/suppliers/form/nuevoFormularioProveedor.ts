import { buscar } from '#registry'
import { type Falla, Formulario } from '#ui/campos/Formulario'
import { soloDigitos } from '#ui/campos/textoCampo'
import { leerDinero } from '#ui/textos/formato'
import { esRfcValido, normalizarRfc, type Proveedor, proveedorNuevo } from '../Proveedor'
import { pedirPermisoDeuda } from '../pedirPermisoDeuda'

export interface DatosProveedor {
  nombre: string
  telefono: string
  contacto: string
  rfc: string
  direccion: string
  deuda: string
}

function revisar({ nombre, telefono, rfc, deuda }: DatosProveedor): Falla<DatosProveedor> | undefined {
  const falta = (campo: keyof DatosProveedor, mensaje: string) => ({ campo, mensaje, titulo: 'Validación' })
  if (!nombre.trim()) return falta('nombre', 'El nombre del proveedor es obligatorio')
  if (![0, 10].includes(soloDigitos(telefono).length))
    return falta('telefono', 'Si capturas teléfono, debe tener 10 dígitos')
  if (deuda.trim() && !((leerDinero(deuda) ?? -1) >= 0))
    return falta('deuda', 'La deuda debe ser un número mayor o igual a 0')
  if (rfc.trim() && !esRfcValido(normalizarRfc(rfc))) return falta('rfc', 'El RFC no tiene un formato válido')
}

const SIN_PERMISO = { campo: 'deuda', mensaje: 'Cambiar la deuda necesita el permiso del dueño' } as const

/** A supplier as he is typed, new or known. */
export function nuevoFormularioProveedor(proveedor?: Proveedor, inicial: Partial<DatosProveedor> = {}) {
  const { deuda: debida, ...visto } = proveedor ?? proveedorNuevo({})
  const f = new Formulario<DatosProveedor, Proveedor>(
    {
      ...{ nombre: visto.nombre, telefono: visto.telefono, contacto: visto.contacto },
      ...{ rfc: visto.rfc, direccion: visto.direccion, deuda: debida.toFixed(2) },
      ...inicial,
    },
    {
      revisar,
      async guardar({ nombre, telefono, rfc, deuda, ...datos }) {
        const proveedores = buscar('RepositorioProveedores')
        const monto = leerDinero(deuda) ?? 0
        const permiso = monto === debida ? 'igual' : await pedirPermisoDeuda(nombre, debida, monto)
        if (!permiso) return void f.marcar(SIN_PERMISO)
        const guardado = await proveedores.guardar(
          {
            ...{ ...visto, ...datos, deuda: debida, nombre: nombre.trim().toUpperCase() },
            ...{ telefono: soloDigitos(telefono), rfc: normalizarRfc(rfc) },
          },
          proveedor,
        )
        return permiso === 'igual' ? guardado : proveedores.ajustarDeuda(guardado, monto, permiso)
      },
      alFallar: 'No se pudo guardar el proveedor',
    },
  )
  return f
}
