/*
 * Puts entry, exit and the list of parked vehicles on one page, all sharing a single controller.
 * Choosing a row sets the ticket on that controller, the exit panel then shows its charge, and the
 * focus moves to the charge button. F4 and F6 do the same work from the keyboard, except that F6
 * charges at once when there is something to pay. A wide screen shows both panels and the list
 * together, while a narrow one shows the half that the controller's mode names.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { SinConexion } from '#features/sync-status/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { FilaLista } from '#ui/lists/FilaLista'
import { PanelLista } from '#ui/lists/PanelLista'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { ANCHO_PAGINA, usePantallaAncha } from '#ui/pantalla'
import { formatearDinero, formatearHora } from '#ui/text/formato'
import { type Boleto, ICONOS_VEHICULO, nombreVehiculo } from '../Boleto'
import { ControladorPatio } from './ControladorPatio'
import { PanelEntrada } from './PanelEntrada'
import { PanelSalida } from './PanelSalida'

/**
 * The repeated minHeight of 0 lets the nested flex boxes shrink below their content; without it a
 * long list would stretch the page instead of staying within its own area. From ANCHO_PAGINA on,
 * the panels become a fixed column of 400 pixels that scrolls by itself.
 */
const Area = styled('main')(({ theme: { palette } }) => ({
  flex: '1 1 0',
  display: 'flex',
  flexDirection: 'column',
  gap: 10,
  minHeight: 0,
  padding: '8px 10px 0',
  '& .cifras': { display: 'flex', flexWrap: 'wrap', gap: '4px 24px', margin: 0 },
  '& .cifras div': { display: 'flex', alignItems: 'baseline', gap: 8 },
  '& dt': { fontSize: 13, fontWeight: 600, color: palette.text.secondary },
  '& dd': { margin: 0, fontSize: 20, fontWeight: 800, fontVariantNumeric: 'tabular-nums' },
  '& .cuerpo': { flex: '1 1 0', display: 'flex', flexDirection: 'column', gap: 10, minHeight: 0 },
  '& .lado': { display: 'flex', flexDirection: 'column', gap: 10, flexShrink: 0 },
  '& .patio': { flex: '1 1 0', display: 'flex', minWidth: 0, minHeight: 0 },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    padding: '10px 16px 0',
    '& .cuerpo': { flexDirection: 'row', gap: 16 },
    '& .lado': { flex: '0 0 400px', overflowY: 'auto', paddingBottom: 10 },
  },
}))

/**
 * An observer of its own, so that a change in the figures can redraw them without the whole page.
 */
const Cifras = observer(({ patio }: { patio: ControladorPatio }) => (
  <dl className="cifras">
    {[
      ['En patio', patio.boletos.enPatio.length],
      ['Libres', patio.libres],
      ['Cobrado hoy', formatearDinero(patio.boletos.cobradoHoy)],
    ].map(([que, cuanto]) => (
      <div key={que}>
        <dt>{que}</dt>
        <dd>{cuanto}</dd>
      </div>
    ))}
  </dl>
))

/**
 * Being an observer, each row follows its own charge and the chosen ticket.
 */
const Fila = observer(({ boleto, patio }: { boleto: Boleto; patio: ControladorPatio }) => {
  // No lost-ticket mark is passed here, while the exit panel and the F6 check do pass it.
  const { duracion, importe } = patio.cobroDe(boleto)
  return (
    <FilaLista
      icono={ICONOS_VEHICULO[boleto.tipoVehiculo]}
      titulo={`#${boleto.folio} · ${nombreVehiculo(boleto)}`}
      datos={[`Entrada ${formatearHora(boleto.entrada)}`, duracion]}
      cifra={formatearDinero(importe)}
      elegida={boleto === patio.elegido}
    />
  )
})

const Patio = observer(({ patio, alElegir }: { patio: ControladorPatio; alElegir: () => void }) => (
  <PanelLista
    lista={patio.lista}
    registros={['vehículo', 'vehículos']}
    pista="Buscar boleto o placa en patio"
    nombre={boleto => `${boleto.folio} ${nombreVehiculo(boleto)}`}
    dibujar={boleto => <Fila boleto={boleto} patio={patio} />}
    alAbrir={boleto => {
      // The choice comes first, because the button that receives the focus is only drawn once a
      // ticket is chosen.
      patio.elegir(boleto)
      alElegir()
    }}
    alEscanear={patio.lista.buscar}
    vacio={{
      icono: 'local_parking',
      titulo: 'Patio vacío',
      mensaje: 'No hay vehículos en patio.',
    }}
  />
))

/** The till of a car park. */
export default observer(function PantallaPatio() {
  const patio = useControlador('ControladorPatio', () => new ControladorPatio())
  const ancha = usePantallaAncha()
  // Sits on the whole side column, not on the button, which comes and goes with the exit panel;
  // the button is looked up at the moment it is needed.
  const cobrar = useRef<HTMLDivElement>(null)
  const placa = useRef<HTMLInputElement>(null)
  // The timeout gives React time to draw the exit panel after a choice or a change of mode. If
  // there is still no button, the optional calls do nothing.
  const enfocarCobro = () =>
    setTimeout(() => cobrar.current?.querySelector<HTMLElement>('[data-cobrar] button')?.focus())
  const cobrarSalida = () => {
    // Taken before the mode changes, so the check is about the ticket that was chosen when the key
    // was pressed.
    const { elegido, perdido } = patio
    // On a narrow screen the exit panel may not be drawn, and both the focus and the amount to be
    // seen depend on it.
    patio.cambiarModo('salida')
    // Whoever has just come in is chosen, too: one key alone lets nobody out free, and nothing brings him back.
    const sinCobro = elegido && !patio.cobroDe(elegido, perdido).importe
    // An amount of 0 only focuses the button, so a second, deliberate press is needed; an amount
    // of 45 is charged right away. With nothing chosen sinCobro is falsy too, so the controller's
    // method is called without a ticket.
    return sinCobro ? enfocarCobro() : patio.cobrarSalida()
  }
  useAtajos(
    10,
    [
      {
        tecla: 'F4',
        etiqueta: 'Entrada',
        accion: () => {
          // In exit mode a narrow screen has no plate field, so the mode changes first and the
          // text is selected in a timeout, after the field has been drawn.
          patio.cambiarModo('entrada')
          setTimeout(() => placa.current?.select())
        },
        alEscribir: true,
      },
      { tecla: 'F6', etiqueta: 'Cobrar salida', accion: cobrarSalida, alEscribir: true },
    ],
    { titulo: 'Caja estacionamiento' },
  )
  // On a wide screen both are true whatever the mode says; on a narrow one exactly the matching
  // panel is drawn, and the list goes with the exit.
  const entrando = ancha || patio.modo === 'entrada'
  const saliendo = ancha || patio.modo === 'salida'
  const { length } = patio.boletos.enPatio
  // A header action appears only if paginaLista accepts its route; flatMap drops the others and
  // keeps the route itself out of the action's props.
  return (
    <>
      <EncabezadoPagina
        titulo="Caja estacionamiento"
        icono="local_parking"
        aviso={<SinConexion />}
        acciones={[
          { ruta: '/estacionamiento/tarifas', icono: 'price_change_outlined', etiqueta: 'Tarifas' },
          { ruta: '/estacionamiento/pensiones', icono: 'card_membership_outlined', etiqueta: 'Pensiones' },
        ].flatMap(({ ruta, ...accion }) =>
          paginaLista(ruta) ? [{ ...accion, alPresionar: () => abrirRuta(ruta) }] : [],
        )}
      />
      <Area>
        <Cifras patio={patio} />
        {!ancha && (
          <SelectorSegmentos
            etiqueta="Qué hacer"
            valor={patio.modo}
            opciones={[
              { valor: 'entrada', etiqueta: 'Entrada', icono: 'login' },
              { valor: 'salida', etiqueta: `Salida / cobro (${length})`, icono: 'logout' },
            ]}
            alCambiar={patio.cambiarModo}
          />
        )}
        <div className="cuerpo">
          <div className="lado" ref={cobrar}>
            {entrando && <PanelEntrada patio={patio} refPlaca={placa} />}
            {saliendo && <PanelSalida patio={patio} />}
          </div>
          {saliendo && (
            <div className="patio">
              <Patio patio={patio} alElegir={enfocarCobro} />
            </div>
          )}
        </div>
      </Area>
    </>
  )
})
