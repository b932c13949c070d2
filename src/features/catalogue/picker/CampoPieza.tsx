import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import type { Articulo } from '#business/article/Articulo'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import { enfocarSiguiente } from '#ui/fields/enfocarSiguiente'
import { cargarCodigos } from '../search/codigoEntero'
import { leerCodigo, tocayoDe } from '../search/leerCodigo'
import { ofrecerArticulos } from '../search/ofrecerArticulos'
import { elegirArticulo } from './elegirArticulo'

interface PropsPieza extends Pick<PropsCampoTexto, 'pista' | 'requerido' | 'error' | 'deshabilitado'> {
  etiqueta: string
  valor: string
  /** It is a product already. */
  elegida?: boolean
  /** What is typed is something that the catalogue may lack … */
  alEscribir: (texto: string) => void
  /** … and this is one of its products, or the size whose own code was read. `dePaso`: a price that somebody typed holds. */
  alElegir: (articulo: Articulo, variante?: VarianteProducto, dePaso?: boolean) => unknown
}

/** The one product whose whole code or name it is. */
function leerPieza(texto: string) {
  const { codigo, exacto, articulos, variante } = leerCodigo(texto)
  const [primero, otro] = articulos
  const unico = otro ? undefined : primero
  return { articulo: exacto ? unico : tocayoDe(codigo, articulos), variante, varios: exacto && Boolean(otro) }
}

/** What it is about: just as it is called, or a product that is looked up. */
export const CampoPieza = observer(({ valor, elegida, alEscribir, alElegir, ...campo }: PropsPieza) => {
  const refCampo = useRef<HTMLInputElement>(null)
  /** Since somebody last said what it is. */
  const escrito = useRef(false)
  const buscar = async () => {
    const articulo = await elegirArticulo(campo.etiqueta, valor, { conServicios: true })
    if (articulo) await alElegir(articulo)
  }
  /** A scanned code is its product. What the catalogue has is offered: as a mere name it would leave the shelf unnoticed. */
  const alEnviar = async (texto: string) => {
    escrito.current = false
    if (texto.trim() && !elegida) {
      await cargarCodigos()
      const { articulo, variante, varios } = leerPieza(texto)
      if (articulo) await alElegir(articulo, variante)
      else if (varios || ofrecerArticulos(texto, { maximo: 1, conServicios: true }).seguro) await buscar()
    }
    enfocarSiguiente(refCampo.current?.closest<HTMLElement>('[data-pasos]') ?? null)
  }
  /** Whoever goes on without Enter means the product that is called so, too. */
  const alSalir = async (texto: string) => {
    if (!escrito.current || elegida || !texto.trim()) return
    escrito.current = false
    await cargarCodigos()
    // Gone with its page, or typed over meanwhile.
    if (refCampo.current?.value !== texto) return
    const { articulo, variante } = leerPieza(texto)
    if (articulo) await alElegir(articulo, variante, true)
  }
  return (
    // The form would go on to its next field.
    <div data-enter-propio style={{ display: 'grid' }}>
      <CampoTexto
        {...campo}
        valor={valor}
        refCampo={refCampo}
        alCambiar={texto => {
          escrito.current = true
          alEscribir(texto)
        }}
        alEnviar={alEnviar}
        alSalir={alSalir}
        final={
          // Whoever leaves the field for it chooses there.
          <span role="none" onPointerDown={() => (escrito.current = false)}>
            <BotonIcono icono="search" etiqueta={`Buscar: ${campo.etiqueta}`} alPresionar={buscar} />
          </span>
        }
      />
    </div>
  )
})
