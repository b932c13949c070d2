import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import { componerUbicacion, type Letra, parteUbicacion } from '#business/article/ubicacion'
import { CampoTexto } from '#ui/fields/CampoTexto'
import type { Formulario } from '#ui/forms/Formulario'

const LUGARES: readonly [letra: Letra, etiqueta: string, pista: string][] = [
  ['P', 'Pasillo', '2'],
  ['A', 'Anaquel', '4'],
  ['N', 'Nivel', '3'],
  ['G', 'Gaveta', '12'],
]

const Cuatro = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(4, minmax(0, 1fr))',
  gap: 8,
})

/** Aisle, shelf, level and drawer: four ways into the one text that says where an article lies. */
export const CamposUbicacion = observer(({ de }: { de: Formulario<{ ubicacion: string }> }) => {
  const { ubicacion } = de.datos
  /** As it is being typed: "CENTRAL " is on the way to "CENTRAL 2". */
  const [escrito, setEscrito] = useState<{ letra: Letra; texto: string }>()
  const lugares = Object.fromEntries(LUGARES.map(([letra]) => [letra, parteUbicacion(ubicacion, letra)]))
  /** A place that is told in other words, as "VITRINA": it is there again once these fields say nothing. */
  const enPalabras = useRef('')
  if (!Object.values(lugares).some(Boolean)) enPalabras.current = ubicacion
  const escribir = (letra: Letra, texto: string) => {
    setEscrito({ letra, texto })
    de.cambiar('ubicacion', componerUbicacion({ ...lugares, [letra]: texto }) || enPalabras.current)
  }
  return (
    <Cuatro>
      {LUGARES.map(([letra, etiqueta, pista]) => (
        <CampoTexto
          key={letra}
          etiqueta={etiqueta}
          pista={pista}
          valor={escrito?.letra === letra ? escrito.texto : lugares[letra]!}
          alCambiar={texto => escribir(letra, texto)}
          alSalir={() => setEscrito(undefined)}
          mayusculas="todas"
          sinCorreccion
          maximo={12}
          soloLectura={!de.puedeEditar}
        />
      ))}
    </Cuatro>
  )
})
