/*
 * Shows up to two dropdowns, one for size and one for colour, with choices gathered from the
 * variants it is given. It keeps no state: the chosen pair comes in as props, and a pick in either
 * dropdown hands back the whole pair through `alCambiar`. The caller has to pass the new pair in
 * again for the choice to show.
 */
import { Desplegable } from '#ui/fields/Desplegable'
import { compararNombres } from '#ui/text/compararNombres'
import type { VarianteProducto } from './VarianteProducto'

interface PropsFiltro {
  /** What there is to choose from. */
  variantes: readonly Pick<VarianteProducto, 'talla' | 'color'>[]
  talla: string
  color: string
  alCambiar: (talla: string, color: string) => unknown
}

/** As they are written, each once. */
function distintos(textos: readonly string[]): string[] {
  const vistos = new Map<string, string>()
  for (const texto of textos.map(uno => uno.trim())) {
    // Case doesn't tell two values apart, and the first spelling met is the one kept: "Rojo"
    // followed by "ROJO " gives only "Rojo".
    const clave = texto.toUpperCase()
    if (texto && !vistos.has(clave)) vistos.set(clave, texto)
  }
  return [...vistos.values()].sort(compararNombres)
}

/** The size and the colour that a product must have. */
export function FiltroTallaColor({ variantes, talla, color, alCambiar }: PropsFiltro) {
  const elecciones = [
    {
      pista: 'Talla',
      todas: 'Todas las tallas',
      valor: talla,
      valores: distintos(variantes.map(v => v.talla)),
      elegir: (valor: string) => alCambiar(valor, color),
    },
    {
      pista: 'Color',
      todas: 'Todos los colores',
      valor: color,
      valores: distintos(variantes.map(v => v.color)),
      elegir: (valor: string) => alCambiar(talla, valor),
    },
  ]
  // A dropdown without choices is left out, unless something is still chosen in it: hidden then,
  // that choice could no longer be cleared.
  return elecciones.map(
    ({ pista, todas, valor, valores, elegir }) =>
      (valores.length > 0 || valor) && (
        <div key={pista} style={{ maxWidth: 240, flexShrink: 0 }}>
          <Desplegable
            compacto
            pista={pista}
            valor={valor}
            opciones={[
              { valor: '', etiqueta: todas },
              ...valores.map(uno => ({ valor: uno, etiqueta: `${pista} ${uno}` })),
            ]}
            alCambiar={elegir}
          />
        </div>
      ),
  )
}
