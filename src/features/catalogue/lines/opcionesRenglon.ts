import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'

/** What is wrong about its product is put right on the way. What it costs there from now on, it costs here. */
export async function corregirArticulo<R extends Renglon>(
  renglones: Renglones<R>,
  renglon: R,
): Promise<void> {
  const deCatalogo = () => renglones.valorDe({ ...renglon, precio: '' })
  const antes = deCatalogo()
  await abrirFormularioArticulo({ articulo: renglones.articuloDe(renglon) })
  if (deCatalogo() !== antes) await renglones.cambiar(renglon, { precio: '' } as Partial<R>)
}

/** One place up or down: by finger and by keys too. */
export function opcionesRenglon<R extends Renglon>(renglones: Renglones<R>, renglon: R) {
  const { todos } = renglones
  const { clave } = renglon
  const lugar = todos.findIndex(otro => otro.clave === clave)
  const articulo = renglones.articuloDe(renglon)
  const corregir = {
    icono: 'edit_outlined',
    etiqueta: 'Editar artículo',
    alPresionar: () => corregirArticulo(renglones, renglon),
  }
  const mover = (icono: string, etiqueta: string, vecino?: R) => ({
    icono,
    etiqueta,
    habilitado: vecino !== undefined,
    alPresionar: () => vecino && renglones.mover(clave, vecino.clave),
  })
  return [
    ...(articulo && puedeEditarArticulos() ? [corregir] : []),
    mover('arrow_upward', 'Subir', todos[lugar - 1]),
    mover('arrow_downward', 'Bajar', todos[lugar + 1]),
  ]
}
