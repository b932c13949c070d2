import { styled } from '@mui/material/styles'
import { useEffect, useState } from 'react'
import { plataforma } from '#platform/Plataforma'
import { abrirEnlaceExterno } from '#ui/text/abrirEnlaceExterno'
import { Icono } from '#ui/text/Icono'
import { leerSaldoCreditos } from './saldoCreditos'

const Chip = styled('button')(({ theme: { palette } }) => ({
  display: 'inline-flex',
  alignItems: 'center',
  gap: 5,
  minWidth: 0,
  minHeight: 24,
  padding: '3px 9px',
  border: 0,
  borderRadius: 20,
  background: palette.action.selected,
  color: 'inherit',
  font: 'inherit',
  fontSize: 13,
  fontWeight: 600,
  cursor: 'pointer',
  '&:disabled': { cursor: 'default' },
  '&:focus-visible': { outline: '2px solid currentColor' },
  '& span': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
}))

/** What the account has left to spend in the cloud. Asked once; nothing shows until there is an answer. */
export function ChipCreditos() {
  const [saldo, setSaldo] = useState('')
  useEffect(() => {
    let vigente = true
    void leerSaldoCreditos().then(texto => vigente && setSaldo(texto))
    return () => {
      vigente = false
    }
  }, [])
  const { cuenta } = plataforma().nube.direcciones
  return (
    saldo && (
      <Chip type="button" disabled={!cuenta} onClick={() => void abrirEnlaceExterno(cuenta)}>
        <Icono nombre="monetization_on_outlined" tamano={14} />
        <span>Créditos · {saldo}</span>
        {cuenta && <Icono nombre="open_in_new" tamano={12} />}
      </Chip>
    )
  )
}
