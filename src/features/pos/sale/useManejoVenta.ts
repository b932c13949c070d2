import { useMemo, useRef } from 'react'
import { conDedo } from '#ui/pantalla'
import { agregarProductoLibre } from '../agregarProductoLibre'
import type { ResultadoBusquedaVenta } from '../BuscadorVenta'
import type { ControladorVenta } from '../ControladorVenta'
import type { LineaAbierta } from '../lines/lineas'
import { editarCantidad, editarPrecio } from '../preguntas'

/** What is done in the till, the same all day: a field that is given something new draws itself anew. */
export function useManejoVenta(caja: ControladorVenta) {
  const campo = useRef<HTMLInputElement>(null)
  const campoCliente = useRef<HTMLInputElement>(null)
  return useMemo(() => {
    const { lineas, conjuntos } = caja
    const enfocar = () => campo.current?.focus()
    return {
      campo,
      campoCliente,
      enfocar,
      /** Where there is no other ticket either, what is typed next is an article. */
      hojear(paso: number) {
        caja.cambiarPestana(caja.indice + paso)
        enfocar()
      },
      /** What is typed next takes the place of the name that stands there. */
      buscarCliente() {
        campoCliente.current?.focus()
        campoCliente.current?.select()
      },
      trasCliente() {
        if (conDedo()) campoCliente.current?.blur()
        else enfocar()
      },
      agregarLibre: () => agregarProductoLibre(caja),
      precioDe: ({ articulo, kit }: ResultadoBusquedaVenta) =>
        articulo ? lineas.pagaPor(articulo) : conjuntos.pagaPor(kit),
      /**
       * With nothing typed, the keys beside the numbers change the chosen line. Where there is none they do nothing: left in the field, a
       * "+" would spoil the "3*" that comes next.
       */
      teclaDeLinea(tecla: string): boolean {
        const acciones: Record<string, (elegida: LineaAbierta) => unknown> = {
          '+': lineas.incrementar,
          '-': lineas.decrementar,
          '*': elegida => editarCantidad(lineas, elegida),
          '/': elegida => editarPrecio(lineas, elegida),
          Delete: lineas.eliminar,
          ArrowUp: () => lineas.elegirVecina(-1),
          ArrowDown: () => lineas.elegirVecina(1),
        }
        const accion = acciones[tecla]
        const { elegida } = lineas
        if (elegida) void accion?.(elegida)
        return Boolean(accion)
      },
    }
  }, [caja])
}
