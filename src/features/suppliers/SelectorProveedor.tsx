import { observer } from 'mobx-react-lite'
import { paginaLista } from '#nav/routes/lugares'
import { buscar } from '#registry'
import { Desplegable, type PropsDesplegable } from '#ui/fields/Desplegable'

type Props = Omit<PropsDesplegable<string>, 'opciones' | 'alta'>

/** Chooses a supplier, or adds the one that isn't there yet without leaving what one is at. */
export const SelectorProveedor = observer((props: Props) => {
  const crear = async (buscado: string) => {
    const { abrirFormularioProveedor } = await import('./form/FormularioProveedor')
    const nuevo = await abrirFormularioProveedor({ nombre: buscado.toUpperCase() })
    if (nuevo) props.alCambiar(nuevo.idUuid)
  }
  return (
    <Desplegable
      etiqueta="Proveedor"
      pista="Selecciona proveedor"
      {...props}
      opciones={buscar('ListaProveedores').opcionesCon(props.valor)}
      alta={
        paginaLista('/agregar-proveedor') ? { etiqueta: 'Nuevo proveedor', alPresionar: crear } : undefined
      }
    />
  )
})
