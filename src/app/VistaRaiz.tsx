import { styled } from '@mui/material/styles'
import { useEffect, useState } from 'react'
import { BarraSeccionesInferior } from '#shell/BarraSeccionesInferior'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { trasPrimeraPagina } from './trasPrimeraPagina'
import { VistaPaginas } from './VistaPaginas'

const CapaImpresion = vistaPerezosa(
  async () => (await import('#features/printing/CapaImpresion')).CapaImpresion,
  { deFondo: true },
)
export const CapaTeclado = vistaPerezosa(
  async () => (await import('#shell/keyboard/CapaTeclado')).CapaTeclado,
  {
    deFondo: true,
  },
)

const Marco = styled('div')({ position: 'fixed', inset: 0, display: 'flex', flexDirection: 'column' })

/** The window: theme and notices around the pages. */
export function VistaRaiz({ alMostrar }: { alMostrar: () => void }) {
  const [conImpresion, setConImpresion] = useState(false)
  useEffect(alMostrar, [alMostrar])
  useEffect(() => {
    const imprimir = () => setConImpresion(true)
    trasPrimeraPagina().then(imprimir, imprimir)
  }, [])
  return (
    <RaizInterfaz>
      <Marco>
        <VistaPaginas />
        <BarraSeccionesInferior />
        <CapaTeclado />
      </Marco>
      {conImpresion && <CapaImpresion />}
    </RaizInterfaz>
  )
}
