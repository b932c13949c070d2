/*
 * Draws two number fields for the size of a label and reports one side at a time, in millimetres.
 * Each field keeps what is typed to itself, and hands it on when the field is left or sent, if it
 * lies within the limits. After that it shows the value of its parent again.
 */
import { useState } from 'react'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Par } from '#ui/fields/Par'
import { leerDinero } from '#ui/text/formato'
import { formatearMm } from './ConfigEtiquetas'

type Limites = readonly [minimo: number, maximo: number]

interface PropsTamano {
  anchoMm: number
  altoMm: number
  limites: { readonly ancho: Limites; readonly alto: Limites }
  /** Only with a size that a label can have. */
  alCambiar: (tamano: { anchoMm?: number; altoMm?: number }) => unknown
}

/** How wide and how high a label is; what is typed holds when its field is left. */
export function CamposTamano({ anchoMm, altoMm, limites, alCambiar }: PropsTamano) {
  return (
    <Par>
      <Medida
        etiqueta="Ancho (mm)"
        valor={anchoMm}
        limites={limites.ancho}
        alCambiar={mm => alCambiar({ anchoMm: mm })}
      />
      <Medida
        etiqueta="Alto (mm)"
        valor={altoMm}
        limites={limites.alto}
        alCambiar={mm => alCambiar({ altoMm: mm })}
      />
    </Par>
  )
}

interface PropsMedida {
  etiqueta: string
  valor: number
  limites: Limites
  alCambiar: (mm: number) => unknown
}

function Medida({ etiqueta, valor, limites: [minimo, maximo], alCambiar }: PropsMedida) {
  // Undefined means that nothing is being typed, which differs from an emptied field, ''. An
  // untouched field counts with `valor` itself, not with the rounded text on show: 62.25 reads
  // "62.3", but leaving the field doesn't store 62.3.
  const [escrita, setEscrita] = useState<string>()
  /** While somebody types "60", a 6 is no fault. */
  const [dejada, setDejada] = useState(false)
  const mm = escrita === undefined ? valor : leerDinero(escrita)
  const cabe = mm !== undefined && mm >= minimo && mm <= maximo
  // With limits of 25 to 120, a typed "6" stays in the field and gets its error on leaving; "60"
  // is reported and the draft dropped. A number equal to `valor` isn't reported, but its text is
  // still tidied, as "60.0" to "60".
  const asentar = () => {
    setDejada(true)
    if (!cabe) return
    if (mm !== valor) void alCambiar(mm)
    setEscrita(undefined)
  }
  return (
    <CampoTexto
      etiqueta={etiqueta}
      tipo="decimal"
      valor={escrita ?? formatearMm(valor)}
      alCambiar={texto => {
        setEscrita(texto)
        // Typing again hides the error until the field is left once more.
        setDejada(false)
      }}
      alSalir={asentar}
      alEnviar={asentar}
      error={cabe || !dejada ? undefined : `De ${minimo} a ${maximo} mm`}
    />
  )
}
