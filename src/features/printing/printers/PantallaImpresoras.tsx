import { observer } from 'mobx-react-lite'
import { paginaLista } from '#nav/routes/lugares'
import { Pestanas } from '#ui/pages/Pestanas'
import { PanelEtiquetas } from './PanelEtiquetas'
import { PanelTickets } from './PanelTickets'

const TICKETS = {
  clave: 'tickets',
  etiqueta: 'Tickets',
  icono: 'receipt_long_outlined',
  contenido: () => <PanelTickets />,
}
const ETIQUETAS = {
  clave: 'etiquetas',
  etiqueta: 'Etiquetas',
  icono: 'label_outlined',
  contenido: () => <PanelEtiquetas />,
}

/** The printers of this device: one for tickets, one for labels where the shop prints them. */
export default observer(function PantallaImpresoras() {
  return (
    <Pestanas titulo="Impresoras" pestanas={paginaLista('/etiquetas') ? [TICKETS, ETIQUETAS] : [TICKETS]} />
  )
})
