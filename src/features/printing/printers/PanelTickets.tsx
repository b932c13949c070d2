/*
 * Builds the ticket settings page from one ControladorImpresoras shared by its sections. Destino
 * sets impresoraTipo, and that value picks which one of the Bluetooth, network or system sections
 * follows, or none while it is empty. The cash drawer and the queue depend also on whether the
 * controller says that the printer speaks ESC/POS. The paper section fills the second column
 * whatever the destination. Edits go back through cambiar as partial objects, and the observers
 * redraw from ajustes.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Ajuste } from '#ui/pages/Ajuste'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { faltaImpresora } from '../impresora'
import { alcanzaImpresoras } from '../puertosImpresora'
import { impresoraBluetooth } from '../ServicioImpresoraBluetooth'
import { CamposRed } from './CamposRed'
import { ControladorImpresoras } from './ControladorImpresoras'
import { ElegirInstalada } from './ElegirInstalada'
import { ElegirPuerto } from './ElegirPuerto'
import { Nota } from './FilaAjuste'
import { SeccionCola } from './SeccionCola'
import { SeccionPapel } from './SeccionPapel'
import { tiposPosibles } from './tiposPosibles'

/**
 * Keyed by the estado of the Bluetooth service, so a new state there needs a text here. Being
 * disconnected is worded as the normal resting state, because the connection is made on printing.
 */
const ESTADOS = { conectada: 'Conectada', conectando: 'Conectando…', desconectada: 'Se conecta al imprimir' }

type Props = { controlador: ControladorImpresoras }

/**
 * The note shows while faltaImpresora finds no usable choice in the settings, and its advice
 * depends on whether this platform reaches printers itself. The switch is the reverse of what is
 * stored: on means deshabilitarImpresion is false, so the value is negated both when it is read
 * and when it is written.
 */
const Destino = observer(({ controlador }: Props) => {
  const { ajustes, cambiar } = controlador
  return (
    <Seccion
      titulo="Destino"
      icono="alt_route_rounded"
      subtitulo="Canal de salida para tickets de venta y corte."
    >
      <SelectorSegmentos
        etiqueta="Destino"
        valor={ajustes.impresoraTipo}
        opciones={tiposPosibles({ etiqueta: 'Sistema', icono: 'print_outlined' })}
        alCambiar={impresoraTipo => cambiar({ impresoraTipo })}
      />
      {faltaImpresora(ajustes) && (
        <Nota>
          Aún no eliges impresora: los tickets se ven en pantalla.{' '}
          {alcanzaImpresoras()
            ? 'Una USB se instala primero en este equipo; después aparece en "Sistema".'
            : 'Con "Sistema", cada uno se abre para imprimirlo o compartirlo.'}
        </Nota>
      )}
      <Ajuste nombre="deshabilitarImpresion">
        <Interruptor
          etiqueta="Imprimir el ticket de cada venta"
          detalle="Apagado, la venta se cobra igual y su ticket se puede abrir en PDF."
          valor={!ajustes.deshabilitarImpresion}
          alCambiar={imprimir => cambiar({ deshabilitarImpresion: !imprimir })}
        />
      </Ajuste>
    </Seccion>
  )
})

/**
 * Unlike its neighbours this is no observer: it just passes controlador.red on, so following
 * changes inside that object is up to CamposRed.
 */
const Red = ({ controlador }: Props) => (
  <Seccion titulo="Impresora de red" icono="lan_outlined" subtitulo="IP y puerto ESC/POS en la red local.">
    <CamposRed red={controlador.red} nota="Epson TM y la mayoría de térmicas de red usan el puerto 9100." />
  </Seccion>
)

/**
 * Joins two sources: the address and name come from the saved settings, the live state from the
 * Bluetooth service. Disconnecting is offered only in the state conectada, while clearing the
 * choice is offered in every state.
 */
const Bluetooth = observer(({ controlador }: Props) => {
  // The methods are taken off the controller and handed over as plain callbacks, so they must stay
  // bound to it; an unbound one would lose its this when the button is pressed.
  const { ajustes, cambiar, usarBluetooth, desconectar, olvidarBluetooth } = controlador
  // Read while rendering, so that the observer follows the state: the text and the disconnect
  // button then change when the connection does, with no edit to the settings.
  const { estado } = impresoraBluetooth()
  return (
    <Seccion
      titulo="Impresora Bluetooth o de cable"
      icono="bluetooth"
      subtitulo="Las que este equipo conoce por Bluetooth o puerto serial (COM)."
    >
      <ElegirPuerto
        direccion={ajustes.impresoraDireccion}
        nombre={ajustes.impresoraNombre}
        estado={ESTADOS[estado]}
        alCambiar={impresoraDireccion => cambiar({ impresoraDireccion })}
        usar={usarBluetooth}
      >
        <div style={{ display: 'flex', gap: 8 }}>
          {estado === 'conectada' && <Boton etiqueta="Desconectar" alPresionar={desconectar} />}
          <Boton variante="texto" etiqueta="Limpiar" alPresionar={olvidarBluetooth} />
        </div>
      </ElegirPuerto>
    </Seccion>
  )
})

/**
 * The thermal switch needs a named printer, since the direct ESC/POS mode belongs to that one
 * printer. While impresoraSistemaTicketNombre is empty the switch is hidden, but the stored
 * impresoraWindowsDirecto isn't touched here.
 */
const Sistema = observer(({ controlador }: Props) => {
  const { ajustes, cambiar } = controlador
  return (
    <Seccion
      titulo="Impresora del sistema"
      icono="print_outlined"
      subtitulo={
        alcanzaImpresoras()
          ? 'Usa las impresoras instaladas en este equipo.'
          : 'Cada ticket se abre para imprimirlo o compartirlo.'
      }
    >
      <ElegirInstalada etiqueta="Impresora de tickets" ajuste="impresoraSistemaTicketNombre" />
      {ajustes.impresoraSistemaTicketNombre && (
        <Interruptor
          etiqueta="Es una impresora térmica de tickets"
          detalle="Recibe el ticket en su propio lenguaje (ESC/POS): imprime más rápido, corta el papel y abre el cajón."
          valor={ajustes.impresoraWindowsDirecto}
          alCambiar={impresoraWindowsDirecto => cambiar({ impresoraWindowsDirecto })}
        />
      )}
    </Seccion>
  )
})

/**
 * The switch decides about opening on a cash sale, whereas the button below it calls probarCajon
 * directly and doesn't look at the switch, so the drawer can be tried before the setting is turned
 * on.
 */
const Cajon = observer(({ controlador }: Props) => (
  <Seccion
    titulo="Cajón de dinero"
    icono="point_of_sale_rounded"
    subtitulo="Apertura automática al cobrar en contado."
  >
    <Ajuste nombre="impresoraAbrirCajon">
      <Interruptor
        etiqueta="Abrir cajón al cobrar"
        detalle="Se abre al cerrar una venta de contado. A crédito no se abre."
        valor={controlador.ajustes.impresoraAbrirCajon}
        alCambiar={impresoraAbrirCajon => controlador.cambiar({ impresoraAbrirCajon })}
      />
    </Ajuste>
    <Boton etiqueta="Probar cajón" icono="lock_open_rounded" alPresionar={controlador.probarCajon} />
  </Seccion>
))

/** Where tickets go, and how they look there. */
export const PanelTickets = observer(() => {
  const controlador = useControlador('ControladorImpresoras', () => new ControladorImpresoras())
  const { impresoraTipo, impresoraAbrirCajon } = controlador.ajustes
  // An empty type means that no destination has been chosen yet. It matches none of the three
  // sections below, so the column then starts with Destino and its note.
  const conImpresora = impresoraTipo !== ''
  // Both conditions are needed for the queue: a chosen printer, and one that takes ESC/POS. With
  // the type empty and impresoraAbrirCajon still true, conCola is false, so the drawer section
  // shows and the queue doesn't.
  const conCola = conImpresora && controlador.hablaEscPos
  return (
    <CuerpoColumnas
      peso1={11}
      peso2={10}
      columna1={
        <>
          <Destino controlador={controlador} />
          {impresoraTipo === 'BLUETOOTH' && <Bluetooth controlador={controlador} />}
          {impresoraTipo === 'RED' && <Red controlador={controlador} />}
          {impresoraTipo === 'SISTEMA' && <Sistema controlador={controlador} />}
          {/* Left on by another printer it can still be switched off. */}
          {(conCola || impresoraAbrirCajon) && <Cajon controlador={controlador} />}
          {conCola && <SeccionCola />}
        </>
      }
      columna2={<SeccionPapel controlador={controlador} />}
    />
  )
})
