import { useMemo, useRef } from 'react'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { conDedo } from '#ui/pantalla'
import type { ResultadoBusquedaVenta } from '../BuscadorVenta'
import type { ControladorVenta } from '../ControladorVenta'
import { editarCantidad, editarPrecio, pedirProductoLibre } from '../preguntas'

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
      async agregarLibre() {
        const producto = await pedirProductoLibre(caja.actual.conIva)
        if (!producto) return
        // The sale before may still be on its way to the disk: what comes now is for the next customer.
        await caja.lista()
        caja.agregarLineaLibre(producto.descripcion, producto.cantidad, producto.precioUnitario)
        mostrarAviso('Producto libre', 'Línea agregada al documento')
      },
      precioDe: ({ articulo, kit }: ResultadoBusquedaVenta) =>
        articulo ? lineas.pagaPor(articulo) : conjuntos.pagaPor(kit),
      /** With nothing typed, the keys beside the numbers change the chosen line. */
      teclaDeLinea(tecla: string): boolean {
        const { elegida } = lineas
        if (!elegida) return false
        const acciones: Record<string, () => unknown> = {
          '+': () => lineas.incrementar(elegida),
          '-': () => lineas.decrementar(elegida),
          '*': () => editarCantidad(lineas, elegida),
          '/': () => editarPrecio(lineas, elegida),
          Delete: () => lineas.eliminar(elegida),
          ArrowUp: () => lineas.elegirVecina(-1),
          ArrowDown: () => lineas.elegirVecina(1),
        }
        const accion = acciones[tecla]
        void accion?.()
        return Boolean(accion)
      },
    }
  }, [caja])
}
