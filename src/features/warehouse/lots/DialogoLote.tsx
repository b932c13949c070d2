/*
 * Shows a dialog whose fields depend on which initial values it is given, and hands back one
 * answer with both grade and kilos. The amount is checked when it is accepted; a wrong one brings
 * up a notice and leaves the dialog open for correction.
 */
import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { enSuUnidad, unidadDe } from '#business/article/enSuUnidad'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { leerDinero } from '#ui/text/formato'
import { leerCantidadArticulo } from '../cantidadArticulo'
import { CALIDADES } from './cambiosLotes'

export interface RespuestaLote {
  /**
   * Empty when the grade wasn't asked for.
   */
  calidad: string
  /**
   * 0 when no amount was asked for.
   */
  kilos: number
}

interface PropsDialogo {
  titulo: string
  aceptar: string
  /** Missing: nobody asks for it. */
  calidad?: string
  /**
   * An empty string does ask, starting with a blank field; only leaving it out hides the field.
   */
  kilos?: string
  /** How much the batch has. */
  hasta: number
  /** Of which it is. */
  articulo: Articulo
  /**
   * Called without an answer when the dialog is cancelled.
   */
  cerrar: (respuesta?: RespuestaLote) => void
}

const opciones = CALIDADES.map(valor => ({ valor, etiqueta: valor }))

/** Asks for the grade of a batch, for kilos of it, or for both. */
export function DialogoLote({ titulo, aceptar, hasta, articulo, cerrar, ...inicial }: PropsDialogo) {
  const [calidad, setCalidad] = useState(inicial.calidad ?? '')
  const [texto, setTexto] = useState(inicial.kilos ?? '')
  const terminar = () => {
    // Half a piece that is left over from before goes out whole, or it would stay for ever.
    const todo = leerDinero(texto) === hasta ? hasta : undefined
    // The whole batch is accepted before the rule on decimals applies: with 0.5 left, "0.5" passes
    // for a product sold by the piece, while "1.5" out of 5 doesn't. The comparison is exact, so
    // hasta has to come rounded to what somebody can type.
    const kilos = inicial.kilos === undefined ? 0 : (todo ?? leerCantidadArticulo(texto, articulo))
    if (kilos === undefined)
      return avisoValidacion(articulo.permiteDecimales ? 'Escribe cuánto.' : 'Escribe una cantidad entera.')
    // Runs after the check for undefined, so there is a number to compare; taking exactly what the
    // batch has is allowed.
    if (kilos > hasta) return avisoValidacion(`El lote tiene ${enSuUnidad(hasta, articulo)}.`)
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
            tipo={articulo.permiteDecimales || !Number.isInteger(hasta) ? 'decimal' : 'entero'}
            etiqueta={`Cantidad (${unidadDe(2, articulo.unidadMedida || undefined)})`}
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
