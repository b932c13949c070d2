import { useState } from 'react'
import { CampoTexto } from '#ui/campos/CampoTexto'
import { Desplegable } from '#ui/campos/Desplegable'
import { avisoValidacion } from '#ui/dialogos/avisos'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import { leerDinero } from '#ui/textos/formato'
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
  cerrar: (respuesta?: RespuestaLote) => void
}

const opciones = CALIDADES.map(valor => ({ valor, etiqueta: valor }))

/** Asks for the grade of a batch, for kilos of it, or for both. */
export function DialogoLote({ titulo, aceptar, cerrar, ...inicial }: PropsDialogo) {
  const [calidad, setCalidad] = useState(inicial.calidad ?? '')
  const [texto, setTexto] = useState(inicial.kilos ?? '')
  const terminar = () => {
    const kilos = inicial.kilos === undefined ? 0 : leerDinero(texto)
    if (kilos === undefined) return avisoValidacion('Escribe los kilos.')
    cerrar({ calidad, kilos })
  }
  return (
    <MarcoDialogo
      titulo={titulo}
      cancelar="Cancelar"
      cerrar={() => cerrar()}
      principal={{ etiqueta: aceptar, alPresionar: terminar }}
    >
      {inicial.calidad !== undefined && (
        <Desplegable etiqueta="Calidad" valor={calidad} opciones={opciones} alCambiar={setCalidad} />
      )}
      {inicial.kilos !== undefined && (
        <CampoTexto
          tipo="decimal"
          etiqueta="Kilos"
          valor={texto}
          alCambiar={setTexto}
          alEnviar={terminar}
          autoFocus
        />
      )}
    </MarcoDialogo>
  )
}
