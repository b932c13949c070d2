/*
 * Draws the box for one list of recipients, bound to the "lista" field of the form it is given.
 */
import { useEffect } from 'react'
import { Campo } from '#ui/forms/Campo'
import type { ClaseDestino } from './leerRenglones'
import { type FormularioDestinos, seguirDestinos } from './nuevoFormularioDestinos'

interface PropsCampo {
  de: FormularioDestinos
  clase: ClaseDestino
  etiqueta: string
  ejemplo: readonly string[]
}

/** One recipient a line. */
export function CampoDestinos({ de, clase, etiqueta, ejemplo }: PropsCampo) {
  // What seguirDestinos returns becomes the effect's cleanup, which React runs on unmount and
  // before another form or clase is followed.
  useEffect(() => seguirDestinos(de, clase), [de, clase])
  return (
    <Campo
      de={de}
      campo="lista"
      etiqueta={etiqueta}
      pista={['Ejemplo:', ...ejemplo].join('\n')}
      lineas={5}
      lineasMaximas={8}
      sinCorreccion
      autoFocus
    />
  )
}
