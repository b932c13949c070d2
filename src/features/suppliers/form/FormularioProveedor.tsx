import { observer } from 'mobx-react-lite'
import { regresar } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { Campo } from '#ui/campos/Campo'
import { telefonoLocal } from '#ui/campos/leerTelefono'
import { useFormulario } from '#ui/campos/useFormulario'
import { mostrarAviso } from '#ui/dialogos/avisos'
import { BarraGuardar } from '#ui/paginas/BarraGuardar'
import { PaginaColumnas } from '#ui/paginas/PaginaColumnas'
import { Seccion } from '#ui/paginas/Seccion'
import type { Proveedor } from '../Proveedor'
import { type DatosProveedor, nuevoFormularioProveedor } from './nuevoFormularioProveedor'

interface PropsFormulario {
  proveedor?: Proveedor
  /** What is already known of a new one. */
  inicial?: Partial<DatosProveedor>
  /** With whoever was saved; a page goes back with him. */
  cerrar?: (proveedor?: Proveedor) => void
}

/** Adds or changes a supplier, as a page or over one. */
export const FormularioProveedor = observer(({ proveedor, inicial, cerrar }: PropsFormulario) => {
  const f = useControlador('FormularioProveedor', () => nuevoFormularioProveedor(proveedor, inicial))
  const titulo = proveedor ? 'Modificar proveedor' : 'Nuevo proveedor'
  const etiqueta = proveedor ? 'Guardar cambios' : 'Guardar proveedor'
  const { marco, guardar, salir } = useFormulario(f, {
    etiqueta,
    titulo,
    cerrar: cerrar && (() => cerrar()),
    alGuardar: guardado => {
      mostrarAviso('Proveedor', proveedor ? 'Proveedor actualizado' : 'Proveedor creado')
      if (cerrar) cerrar(guardado)
      else regresar(guardado, { rutaAlterna: '/listar-proveedores' })
    },
  })
  return (
    <PaginaColumnas
      titulo={titulo}
      icono="local_shipping_outlined"
      marco={marco}
      columna1={
        <Seccion titulo="Datos principales" icono="storefront_outlined">
          <Campo
            de={f}
            campo="nombre"
            etiqueta="Nombre del proveedor"
            pista="Razón social o nombre comercial"
            mayusculas="todas"
            requerido
            autoFocus={!proveedor}
          />
          <Campo
            de={f}
            campo="telefono"
            etiqueta="Teléfono (opcional)"
            pista="10 dígitos"
            tipo="telefono"
            filtro={telefonoLocal}
          />
          <Campo
            de={f}
            campo="contacto"
            etiqueta="Contacto (opcional)"
            pista="Persona que atiende o agente"
          />
        </Seccion>
      }
      columna2={
        <Seccion titulo="Fiscal, dirección y deuda" icono="receipt_long_outlined">
          <Campo
            de={f}
            campo="rfc"
            etiqueta="RFC (opcional)"
            pista="12 o 13 caracteres SAT"
            mayusculas="todas"
            sinCorreccion
          />
          <Campo
            de={f}
            campo="direccion"
            etiqueta="Dirección (opcional)"
            pista="Calle, número, colonia y ciudad"
            lineas={2}
          />
          <Campo
            de={f}
            campo="deuda"
            etiqueta={proveedor ? 'Deuda actual' : 'Deuda inicial'}
            tipo="dinero"
            ayuda="Saldo pendiente con el proveedor en pesos"
          />
        </Seccion>
      }
      barra={<BarraGuardar guardar={guardar} salir={salir} etiqueta={etiqueta} />}
    />
  )
})
