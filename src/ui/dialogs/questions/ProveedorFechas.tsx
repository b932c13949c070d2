import { AdapterDateFns } from '@mui/x-date-pickers/AdapterDateFns'
import { LocalizationProvider } from '@mui/x-date-pickers/LocalizationProvider'
import { esES } from '@mui/x-date-pickers/locales'
import { es } from 'date-fns/locale/es'
import type { ReactNode } from 'react'

const TEXTOS = esES.components.MuiLocalizationProvider.defaultProps.localeText

/** Calendars and clocks in Spanish; the week begins on Sunday, as it does on a wall in Mexico. */
const mexicano = { ...es, options: { ...es.options, weekStartsOn: 0 as const } }

export const ProveedorFechas = ({ children }: { children: ReactNode }) => (
  <LocalizationProvider dateAdapter={AdapterDateFns} adapterLocale={mexicano} localeText={TEXTOS}>
    {children}
  </LocalizationProvider>
)
