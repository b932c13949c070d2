/*
 * Shows the credit balance as a small button that opens the account's web page. The text comes
 * from `textoCreditos` and the address from the platform.
 */
import { styled } from '@mui/material/styles'
import { plataforma } from '#platform/Plataforma'
import { abrirPaginaWeb } from '#ui/text/abrirPaginaWeb'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'
import { type Creditos, textoCreditos } from './saldoCreditos'

/**
 * `minWidth: 0` lets the chip become narrower than its text inside a flex row.
 */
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

/** What the account has left to spend in the cloud, and the way to buy more; nothing shows until there is an answer. */
export const ChipCreditos = ({ creditos }: { creditos: Creditos }) => {
  const saldo = textoCreditos(creditos)
  // Without an address the chip still shows the balance, but is disabled and loses the icon that
  // announces a page.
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
}
