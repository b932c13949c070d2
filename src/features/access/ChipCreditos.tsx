import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { useEstaALaVista } from '#nav/routes/pagina'
import { plataforma } from '#platform/Plataforma'
import { abrirPaginaWeb } from '#ui/text/abrirPaginaWeb'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'
import { leerSaldoCreditos } from './saldoCreditos'

const Chip = styled('button')(({ theme: { palette } }) => ({
  display: 'inline-flex',
  alignItems: 'center',
  gap: 5,
  minWidth: 0,
  minHeight: 24,
  padding: '3px 9px',
  borderRadius: 20,
  background: palette.action.selected,
  fontSize: 13,
  fontWeight: 600,
  '&:disabled': { cursor: 'default' },
  '&:focus-visible': { outline: '2px solid currentColor' },
  '& span': enUnRenglon,
}))

const CADA = 10 * 60_000

/**
 * What the account has left to spend in the cloud; nothing shows until there is an answer. Asked anew whenever somebody comes
 * back to it: meanwhile he may have invoiced.
 */
export const ChipCreditos = observer(() => {
  const [saldo, setSaldo] = useState('')
  const aLaVista = useEstaALaVista()
  useEffect(() => {
    if (!aLaVista) return
    let vigente = true
    const leer = () => void leerSaldoCreditos().then(texto => vigente && texto && setSaldo(texto))
    leer()
    const reloj = setInterval(leer, CADA)
    return () => {
      vigente = false
      clearInterval(reloj)
    }
  }, [aLaVista])
  const { cuenta } = plataforma().nube.direcciones
  return (
    saldo && (
      <Chip type="button" disabled={!cuenta} onClick={() => void abrirPaginaWeb(cuenta)}>
        <Icono nombre="monetization_on_outlined" tamano={14} />
        <span>Créditos · {saldo}</span>
        {cuenta && <Icono nombre="open_in_new" tamano={12} />}
      </Chip>
    )
  )
})
