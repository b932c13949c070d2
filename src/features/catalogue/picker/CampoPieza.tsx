import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import type { Articulo } from '#business/article/Articulo'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import { enfocarSiguiente } from '#ui/fields/enfocarSiguiente'
import { cargarCodigos, hallarEntero, partirLectura } from '../search/codigoEntero'
import { ofrecerArticulos } from '../search/ofrecerArticulos'
import { elegirArticulo } from './elegirArticulo'

interface PropsPieza extends Pick<PropsCampoTexto, 'pista' | 'requerido' | 'error' | 'deshabilitado'> {
  etiqueta: string
  valor: string
  /** It is a product already. */
  elegida?: boolean
  /** What is typed is something that the catalogue may lack … */
  alEscribir: (texto: string) => void
  /** … and this is one of its products, or the size whose own code was read. */
  alElegir: (articulo: Articulo, variante?: VarianteProducto) => unknown
}

/** What it is about: just as it is called, or a product that is looked up. */
export const CampoPieza = observer(({ valor, elegida, alEscribir, alElegir, ...campo }: PropsPieza) => {
  const refCampo = useRef<HTMLInputElement>(null)
  const buscar = async () => {
    const articulo = await elegirArticulo(campo.etiqueta, valor, { conServicios: true })
    if (articulo) await alElegir(articulo)
  }
  /** A scanned code is its product. What the catalogue has is offered: as a mere name it would leave the shelf unnoticed. */
  const alEnviar = async (texto: string) => {
    if (texto.trim() && !elegida) {
      await cargarCodigos()
      const { articulos = [], variante } = hallarEntero(partirLectura(texto).codigo) ?? {}
      const [articulo, otro] = articulos
      if (articulo && !otro) await alElegir(articulo, variante)
      else if (articulo || ofrecerArticulos(texto, { maximo: 1, conServicios: true }).seguro) await buscar()
    }
    enfocarSiguiente(refCampo.current?.closest<HTMLElement>('[data-pasos]') ?? null)
  }
  return (
    // The form would go on to its next field.
    <div data-enter-propio style={{ display: 'grid' }}>
      <CampoTexto
        {...campo}
        valor={valor}
        refCampo={refCampo}
        alCambiar={alEscribir}
        alEnviar={alEnviar}
        final={<BotonIcono icono="search" etiqueta={`Buscar: ${campo.etiqueta}`} alPresionar={buscar} />}
      />
    </div>
  )
})
