/*
 * Warns of customers with a blocked RFC on a card that opens the customer list already filtered to
 * them. avisoListaSat decides whether there is anything to say and words it, apart from the
 * drawing, so it can be tested without a screen. The card is an observer, so it follows the
 * observable data read in that function and vanishes once it returns undefined.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { bloqueadoPorListaSat, estaOculto } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { tieneAlguno } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { RADIO_TARJETA, velo } from '#ui/temas'
import { Icono } from '#ui/text/Icono'

const Tarjeta = styled(ButtonBase)(({ theme: { palette } }) => ({
  justifyContent: 'start',
  gap: 12,
  padding: '10px 16px',
  border: `1px solid ${palette.error.main}`,
  borderRadius: RADIO_TARJETA,
  background: velo(palette.error.main, 0.1),
  fontSize: 14,
  lineHeight: 1.35,
  textAlign: 'start',
  '&.Mui-focusVisible': { outline: `2px solid ${palette.error.main}`, outlineOffset: 1 },
  '& .icono': { color: palette.error.main },
  '& strong': { display: 'block' },
}))

/** Of the customers whose RFC the tax authority has blocked, as far as the shop has learned of it. */
export function avisoListaSat(): { titulo: string; detalle: string } | undefined {
  // Both must hold: one of the two permissions, and the list being offered, as the card leads
  // there. Asked first, so the customers aren't read for somebody who may not see them.
  if (!tieneAlguno(['mod.clientes', 'pag.clientes.listar']) || !seLeOfrece('/listar-clientes')) return
  const bloqueados = buscar('ListaClientes').todos.filter(c => bloqueadoPorListaSat(c) && !estaOculto(c))
  const [primero] = bloqueados
  if (!primero) return
  // A blank name or RFC is left out together with its separator.
  const quien = [nombreVisible(primero), primero.rfcCliente.trim()].filter(Boolean).join(' · ')
  return {
    titulo: `RFC en lista SAT (${bloqueados.length})`,
    detalle: `${quien}. No facturar ni vender a crédito. Revise el caso.`,
  }
}

/** Whom one mustn't invoice or sell to on credit, for the home screen; leads to all of them. */
export const AvisoClientesListaSat = observer(() => {
  const aviso = avisoListaSat()
  if (!aviso) return null
  return (
    <Tarjeta
      {...marca('tarjeta', aviso.titulo, 'gpp_maybe')}
      onClick={() => void abrirRuta('/listar-clientes', { consulta: { filtro: 'efos' } })}
    >
      <Icono nombre="gpp_maybe" tamano={24} />
      <span>
        <strong>{aviso.titulo}</strong>
        {aviso.detalle}
      </span>
    </Tarjeta>
  )
})
