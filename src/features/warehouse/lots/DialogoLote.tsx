import { useState } from 'react'
import { enSuUnidad, unidadDe } from '#business/article/enSuUnidad'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { leerDinero } from '#ui/text/formato'
import { CALIDADES } from './cambiosLotes'

export interface RespuestaLote {
  calidad: string
  kilos: number
}

interface PropsDialogo {
  titulo: string
  aceptar: string
  /** Missing: nobody asks for it. */
  calidad?: string
  kilos?: string
  /** How much the batch has. */
  hasta: number
  unidadMedida: string
  cerrar: (respuesta?: RespuestaLote) => void
}

const opciones = CALIDADES.map(valor => ({ valor, etiqueta: valor }))

/** Asks for the grade of a batch, for kilos of it, or for both. */
export function DialogoLote({ titulo, aceptar, hasta, unidadMedida, cerrar, ...inicial }: PropsDialogo) {
  const [calidad, setCalidad] = useState(inicial.calidad ?? '')
  const [texto, setTexto] = useState(inicial.kilos ?? '')
  const terminar = () => {
    const kilos = inicial.kilos === undefined ? 0 : leerDinero(texto)
    if (kilos === undefined) return avisoValidacion('Escribe cuánto.')
    if (kilos > hasta) return avisoValidacion(`El lote tiene ${enSuUnidad(hasta, { unidadMedida })}.`)
    cerrar({ calidad, kilos })
  }
  return (
    <MarcoDialogo
      titulo={titulo}
      cancelar="Cancelar"
      cerrar={() => cerrar()}
      principal={{ etiqueta: aceptar, alPresionar: terminar }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        {inicial.calidad !== undefined && (
          <Desplegable etiqueta="Calidad" valor={calidad} opciones={opciones} alCambiar={setCalidad} />
        )}
        {inicial.kilos !== undefined && (
          <CampoTexto
            tipo="decimal"
            etiqueta={`Cantidad (${unidadDe(2, unidadMedida || undefined)})`}
            valor={texto}
            alCambiar={setTexto}
            alEnviar={terminar}
            autoFocus
          />
        )}
      </div>
    </MarcoDialogo>
  )
}
