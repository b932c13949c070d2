import { abrirEmergente } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { Campos } from '#ui/campos/Campos'
import { telefonoLocal } from '#ui/campos/leerTelefono'
import { mostrarAviso } from '#ui/dialogos/avisos'
import { PaginaFormulario } from '#ui/paginas/PaginaFormulario'
import { Seccion } from '#ui/paginas/Seccion'
import type { Proveedor } from '../Proveedor'
import { type DatosProveedor, nuevoFormularioProveedor } from './nuevoFormularioProveedor'

interface PropsFormulario {
  proveedor?: Proveedor
  /** What is already known of a new one. */
  inicial?: Partial<DatosProveedor>
  /** Over another page. */
  cerrar?: (proveedor?: Proveedor) => void
}

/** Adds or changes a supplier. */
export function FormularioProveedor({ proveedor, inicial, cerrar }: PropsFormulario) {
  const f = useControlador('FormularioProveedor', () => nuevoFormularioProveedor(proveedor, inicial))
  return (
    <PaginaFormulario
      de={f}
      titulo={proveedor ? 'Modificar proveedor' : 'Nuevo proveedor'}
      icono="local_shipping_outlined"
      etiqueta={proveedor ? 'Guardar cambios' : 'Guardar proveedor'}
      alGuardar={() => mostrarAviso('Proveedor', proveedor ? 'Proveedor actualizado' : 'Proveedor creado')}
      cerrar={cerrar}
      rutaAlterna="/listar-proveedores"
      columna1={
        <Seccion titulo="Datos principales" icono="storefront_outlined">
          <Campos
            de={f}
            campos={{
              nombre: {
                etiqueta: 'Nombre del proveedor',
                pista: 'Razón social o nombre comercial',
                mayusculas: 'todas',
                requerido: true,
                autoFocus: !proveedor,
              },
              telefono: {
                etiqueta: 'Teléfono (opcional)',
                pista: '10 dígitos',
                tipo: 'telefono',
                filtro: telefonoLocal,
              },
              contacto: { etiqueta: 'Contacto (opcional)', pista: 'Persona que atiende o agente' },
            }}
          />
        </Seccion>
      }
      columna2={
        <Seccion titulo="Fiscal, dirección y deuda" icono="receipt_long_outlined">
          <Campos
            de={f}
            campos={{
              rfc: { etiqueta: 'RFC (opcional)', pista: '12 o 13 caracteres SAT', tipo: 'rfc' },
              direccion: {
                etiqueta: 'Dirección (opcional)',
                pista: 'Calle, número, colonia y ciudad',
                lineas: 2,
              },
              deuda: {
                etiqueta: proveedor ? 'Deuda actual' : 'Deuda inicial',
                tipo: 'dinero',
                ayuda: 'Saldo pendiente con el proveedor en pesos',
              },
            }}
          />
        </Seccion>
      }
    />
  )
}

/** Adds a supplier without leaving what one is at; the answer is the new one. */
export const abrirFormularioProveedor = (inicial?: Partial<DatosProveedor>) =>
  abrirEmergente<Proveedor>(cerrar => <FormularioProveedor inicial={inicial} cerrar={cerrar} />, {
    tipo: 'modal',
    nombre: 'formulario-proveedor',
  })
