/*
 * One form serves for adding and for changing a supplier, as a page or over another page. What is
 * typed, checked and saved lives in the form object from `nuevoFormularioProveedor`; here its
 * fields are laid out in two columns and the wording is chosen. Whether a `proveedor` was given
 * decides between the two uses.
 */
import type { Proveedor } from '#business/supplier/Proveedor'
import { abrirEmergente } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Campos } from '#ui/forms/Campos'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { nuevoFormularioProveedor } from './nuevoFormularioProveedor'

/**
 * `proveedor` is a record that exists and is being changed; `nuevo` just fills in the start of one
 * that doesn't. Where both are given, `proveedor` wins.
 */
interface PropsFormulario {
  proveedor?: Proveedor
  /** What is already known of a new one. */
  nuevo?: Partial<Proveedor>
  /** Over another page. */
  cerrar?: (proveedor?: Proveedor) => void
}

/** Adds or changes a supplier. */
export function FormularioProveedor({ proveedor, nuevo, cerrar }: PropsFormulario) {
  const f = useControlador('FormularioProveedor', () => nuevoFormularioProveedor(proveedor, nuevo))
  // The fields are picked by name from the form's own definition, so a name here must exist there.
  // `cerrar` is passed on as it came, and is undefined when the form is a page of its own.
  return (
    <PaginaFormulario
      de={f}
      titulo={proveedor ? 'Modificar proveedor' : 'Nuevo proveedor'}
      icono="local_shipping_outlined"
      etiqueta={proveedor ? 'Guardar cambios' : 'Guardar proveedor'}
      alGuardar={() => avisarHecho(proveedor ? 'Proveedor actualizado' : 'Proveedor creado')}
      cerrar={cerrar}
      rutaAlterna="/listar-proveedores"
      columna1={
        <Seccion titulo="Datos principales" icono="storefront_outlined">
          <Campos de={f} nombres={['nombre', 'telefono', 'contacto']} />
        </Seccion>
      }
      columna2={
        <Seccion titulo="Fiscal, dirección y deuda" icono="receipt_long_outlined">
          <Campos de={f} nombres={['rfc', 'direccion', 'deuda']} />
        </Seccion>
      }
    />
  )
}

/** Adds a supplier without leaving what one is at; the answer is the new one. */
export const abrirFormularioProveedor = (nuevo?: Partial<Proveedor>) =>
  abrirEmergente<Proveedor>(cerrar => <FormularioProveedor nuevo={nuevo} cerrar={cerrar} />, {
    tipo: 'modal',
    nombre: 'formulario-proveedor',
  })
