/*
 * Draws one payment terminal as a row with its name, its mode, a menu and a switch for charging
 * with it. The row keeps no state: it reads the terminal it is given and the controller's
 * `terminalOcupada`, and hands each change to the controller together with the terminal. While any
 * terminal is being changed, the menu and switch of all rows are locked.
 */
import CircularProgress from '@mui/material/CircularProgress'
import { observer } from 'mobx-react-lite'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { Interruptor } from '#ui/fields/Interruptor'
import { FilaLista } from '#ui/lists/FilaLista'
import { esModoPdv, nombreTerminal, type TerminalPoint } from '../ConfigMercadoPago'
import type { ControladorConfigMercadoPago } from './ControladorConfigMercadoPago'

interface PropsTerminal {
  terminal: TerminalPoint
  de: ControladorConfigMercadoPago
}

/** One terminal: whether it charges for us, what it is called, and how it works. */
export const TarjetaTerminal = observer(({ terminal, de }: PropsTerminal) => {
  const { terminalId, alias, modoOperacion, activo } = terminal
  const integrada = esModoPdv(terminal)
  const nombre = nombreTerminal(terminal)
  // An empty id means that no terminal is being changed. This asks about any of them; the spinner
  // further down compares with this row's own id.
  const ocupada = de.terminalOcupada !== ''
  const renombrar = async () => {
    const nuevo = await ingresarTexto({
      titulo: 'Nombre de la terminal',
      pista: 'Ej. Mostrador 1',
      inicial: alias,
    })
    // `undefined` means that the dialog gave no answer, and nothing is changed. An empty text is
    // an answer and goes on to the controller.
    if (nuevo !== undefined) await de.renombrar(terminal, nuevo)
  }
  // The id is listed below the title just where the title isn't the id already. A terminal outside
  // PDV mode shows its mode as it came, and 'desconocido' where that is empty.
  return (
    <FilaLista
      icono="point_of_sale"
      titulo={nombre}
      datos={[
        nombre !== terminalId && terminalId,
        `Modo: ${integrada ? 'integrado (PDV)' : modoOperacion || 'desconocido'}`,
      ]}
      completa
      // In words: two arrows don't say that the terminal takes no more charges from here.
      menu={[
        { icono: 'edit_outlined', etiqueta: 'Nombre', alPresionar: renombrar, habilitado: !ocupada },
        {
          icono: 'swap_horiz',
          etiqueta: integrada ? 'Pasar a modo normal' : 'Activar modo PDV',
          // The same entry goes both ways: its label follows `integrada`, and the controller gets
          // the terminal as it stands now.
          alPresionar: () => de.cambiarModo(terminal),
          habilitado: !ocupada,
        },
      ]}
      final={
        de.terminalOcupada === terminalId ? (
          // As wide as the switch.
          <CircularProgress size={24} aria-label={`Cambiando ${nombre}`} sx={{ margin: '7px 14px' }} />
        ) : (
          <Interruptor
            solo
            etiqueta={`Cobrar con ${nombre}`}
            valor={activo}
            deshabilitado={ocupada}
            alCambiar={valor => de.cambiarActivo(terminal, valor)}
          />
        )
      }
    />
  )
})
