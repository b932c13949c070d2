/*
 * Shows in a button how the signed-in account stands with its cloud, and gives the top bar a
 * matching tint. Both start from the same lookup, which yields nothing without a session token or
 * a registered connection monitor, so button and tint are then missing together. Pressing the
 * button opens the sync page.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import {
  COLORES_NUBE,
  colorEstadoSync,
  describirSync,
  type EstadoNube,
} from '#features/sync-status/estadoSync'
import { marca } from '#nav/keyboard/marcas'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { useCabenEtiquetas } from '#ui/pantalla'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'

/** Only an account has a cloud to be in step with. */
const nubeEnUso = (): EstadoNube | undefined =>
  buscar('EstadoSesion').token ? buscarOpcional('MonitorConexion') : undefined

/** The colour that the top bar takes from it. */
export function tinteBarraSync(): string | undefined {
  const nube = nubeEnUso()
  // A missing cloud state passes through as undefined, so the bar gets no tint; the same happens
  // when no colour is returned for the state.
  const color = nube && colorEstadoSync(nube, buscarOpcional('ServicioActualizaciones'))
  return color && COLORES_NUBE[color].color
}

/**
 * Without its label the button shrinks to little more than the icon, so touch screens get a
 * minimum of 44 by 44 pixels.
 */
const Boton = styled('button')(({ theme: { palette } }) => ({
  position: 'relative',
  display: 'flex',
  alignItems: 'center',
  gap: 6,
  minHeight: 38,
  padding: '6px 10px',
  borderRadius: 19,
  fontSize: 13,
  fontWeight: 600,
  '&:hover': { background: palette.action.hover },
  '&:focus-visible': { outline: '2px solid currentColor' },
  '& small': { fontSize: 10, fontWeight: 700 },
  '@media (pointer: coarse)': { minWidth: 44, minHeight: 44, justifyContent: 'center' },
}))

/** How this device stands with the cloud, and the way to the details. */
export const IndicadorSync = observer(() => {
  // This hook has to run before the early return below, because React needs the same hooks in the
  // same order at each render.
  const conPalabras = useCabenEtiquetas()
  const nube = nubeEnUso()
  if (!nube) return null
  const { icono, etiqueta, pista: texto, insignia } = describirSync(nube)
  return (
    <Boton
      type="button"
      {...marca('botonIcono', 'Sincronización', icono)}
      {...pista(texto)}
      aria-label={texto}
      onClick={() => void abrirRuta('/sincronizacion')}
    >
      <Icono nombre={icono} tamano={20} />
      {insignia && <small>{insignia}</small>}
      {conPalabras && etiqueta}
    </Boton>
  )
})
