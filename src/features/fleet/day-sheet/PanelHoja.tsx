import { observer } from 'mobx-react-lite'
import { administraFlota } from '../ListaHojasDia'
import { HojasFlotilla } from './HojasFlotilla'
import { MiDia } from './MiDia'

/** The office sees all sheets, a driver his own day. */
export const PanelHoja = observer(() => (administraFlota() ? <HojasFlotilla /> : <MiDia />))
