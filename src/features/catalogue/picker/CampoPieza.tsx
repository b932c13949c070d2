import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import { elegirArticulo } from './elegirArticulo'

interface PropsPieza extends Pick<PropsCampoTexto, 'pista' | 'requerido' | 'error' | 'deshabilitado'> {
  etiqueta: string
  valor: string
  /** What is typed is something that the catalogue may lack … */
  alEscribir: (texto: string) => void
  /** … and this is one of its products. */
  alElegir: (articulo: Articulo) => unknown
}

/** What it is about: just as it is called, or a product that is looked up. */
export const CampoPieza = observer(({ valor, alEscribir, alElegir, ...campo }: PropsPieza) => {
  const buscar = async () => {
    const articulo = await elegirArticulo(campo.etiqueta, valor)
    if (articulo) await alElegir(articulo)
  }
  return (
    <CampoTexto
      {...campo}
      valor={valor}
      alCambiar={alEscribir}
      final={<BotonIcono icono="search" etiqueta={`Buscar: ${campo.etiqueta}`} alPresionar={buscar} />}
    />
  )
})
