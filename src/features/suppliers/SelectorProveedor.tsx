import { observer } from 'mobx-react-lite'
import { useId } from 'react'
import { paginaLista } from '#nav/routes/lugares'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Desplegable, type PropsDesplegable } from '#ui/fields/Desplegable'
import { MarcoCampo } from '#ui/fields/MarcoCampo'

interface Props extends Omit<PropsDesplegable<string>, 'opciones' | 'alta'> {
  /** Nothing can be saved without one: where the shop has none yet, the way to the first one stands in its place. */
  indispensable?: boolean
}

/** Chooses a supplier, or adds the one that isn't there yet without leaving what one is at. */
export const SelectorProveedor = observer(({ indispensable, ...props }: Props) => {
  const id = useId()
  const proveedores = buscar('ListaProveedores')
  const crear = async (buscado: string) => {
    const { abrirFormularioProveedor } = await import('./form/FormularioProveedor')
    const nuevo = await abrirFormularioProveedor({ nombre: buscado.toUpperCase() })
    if (nuevo) props.alCambiar(nuevo.idUuid)
  }
  const seAgregan = paginaLista('/agregar-proveedor')
  if (indispensable && seAgregan && proveedores.sinNinguno)
    return (
      <MarcoCampo
        id={id}
        etiqueta="Proveedor"
        requerido
        ayuda="Sin proveedores registrados"
        error={props.error}
      >
        <Boton ancho icono="add" etiqueta="Agregar proveedor" alPresionar={() => crear('')} />
      </MarcoCampo>
    )
  return (
    <Desplegable
      etiqueta="Proveedor"
      pista="Selecciona proveedor"
      requerido={indispensable}
      {...props}
      opciones={proveedores.opcionesCon(props.valor)}
      alta={seAgregan ? { etiqueta: 'Nuevo proveedor', alPresionar: crear } : undefined}
    />
  )
})
