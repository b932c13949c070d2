import { styled } from '@mui/material/styles'
import { useEffect, useState } from 'react'
import { BarraSeccionesInferior } from '#shell/BarraSeccionesInferior'
import { CON_TECLADO, DE_ESCRITORIO } from '#ui/pantalla'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { LimiteErrorCapa } from './LimiteErrorCapa'
import { trasPrimeraPagina } from './trasPrimeraPagina'
import { VistaPaginas } from './VistaPaginas'

const CapaImpresion = vistaPerezosa(
  async () => (await import('#features/printing/CapaImpresion')).CapaImpresion,
  { deFondo: true },
)
const AvisoActualizacion = vistaPerezosa(
  async () => (await import('#system/updates/AvisoActualizacion')).AvisoActualizacion,
  { deFondo: true },
)
const CapaRecorrido = vistaPerezosa(
  async () => (await import('#system/help/tours/CapaRecorrido')).CapaRecorrido,
  { deFondo: true },
)
export const CapaTeclado = vistaPerezosa(
  async () => (await import('#shell/keyboard/CapaTeclado')).CapaTeclado,
  {
    deFondo: true,
  },
)

const Marco = styled('div')(({ theme: { palette } }) => ({
  position: 'fixed',
  // The card of a tour stands below where it would cover something everywhere else.
  inset: '0 0 var(--alto-recorrido, 0px)',
  display: 'flex',
  flexDirection: 'column',
  // A phone's rounded corners, its camera and the stripe it is swiped by get the colour of the bars, and nothing to read.
  border: `0 solid ${palette.marca.banda[1]}`,
  borderWidth:
    '0 env(safe-area-inset-right, 0px) env(safe-area-inset-bottom, 0px) env(safe-area-inset-left, 0px)',
  borderBottomWidth: 'max(0px, env(safe-area-inset-bottom, 0px) - var(--alto-recorrido, 0px))',
  '--borde-bajo': '0px',
  [CON_TECLADO]: { borderBottomWidth: 0 },
}))
/** Where to go, and the keys that work here: one bar where there is room for both. */
const Pie = styled('div')({ flexShrink: 0, [DE_ESCRITORIO]: { display: 'flex' } })

/** The window: theme and notices around the pages. */
export function VistaRaiz({ alMostrar }: { alMostrar: () => void }) {
  const [conFondo, setConFondo] = useState(false)
  useEffect(alMostrar, [alMostrar])
  useEffect(() => {
    const poner = () => setConFondo(true)
    trasPrimeraPagina().then(poner, poner)
  }, [])
  return (
    <RaizInterfaz>
      <Marco>
        {conFondo && (
          <LimiteErrorCapa>
            <AvisoActualizacion />
          </LimiteErrorCapa>
        )}
        <VistaPaginas />
        <Pie>
          <LimiteErrorCapa>
            <BarraSeccionesInferior />
          </LimiteErrorCapa>
          <LimiteErrorCapa>
            <CapaTeclado />
          </LimiteErrorCapa>
        </Pie>
      </Marco>
      {conFondo && (
        <>
          <LimiteErrorCapa>
            <CapaImpresion />
          </LimiteErrorCapa>
          <LimiteErrorCapa>
            <CapaRecorrido />
          </LimiteErrorCapa>
        </>
      )}
    </RaizInterfaz>
  )
}
