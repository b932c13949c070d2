/*
 * Picks the light or dark theme and wraps the program in it, together with the base styles, the
 * effect flusher and the layer of notices.
 */
import CssBaseline from '@mui/material/CssBaseline'
import { ThemeProvider } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { buscarOpcional } from '#registry'
import { CapaAvisos } from './dialogs/CapaAvisos'
import { EfectosAlDia } from './EfectosAlDia'
import './fuentes.css'
import { useEquipoOscuro } from './pantalla'
import { temaClaro, temaOscuro } from './temas'

/** Around the whole program: theme by preference, fonts, and the place where notices appear. */
export const RaizInterfaz = observer(({ children }: { children: ReactNode }) => {
  // Called whatever the preference is, since a hook can't depend on a condition.
  const sistemaOscuro = useEquipoOscuro()
  // Light as long as no preferences are registered.
  const modo = buscarOpcional('PreferenciasApp')?.modoTema ?? 'light'
  // With "system" on a dark device this is true; with "light" the device doesn't matter.
  const oscuro = modo === 'dark' || (modo === 'system' && sistemaOscuro)
  return (
    <ThemeProvider theme={oscuro ? temaOscuro() : temaClaro()}>
      <CssBaseline enableColorScheme />
      <EfectosAlDia />
      {children}
      <CapaAvisos />
    </ThemeProvider>
  )
})
