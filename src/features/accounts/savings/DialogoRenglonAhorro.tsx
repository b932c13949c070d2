/*
 * Corrects a line that was typed into a pot's tape: its amount, its note and where the money came
 * from or went to. The dialog saves nothing itself; it hands the parsed line to the caller, who
 * does. Each text is checked against the balance that the pot would have without the old line.
 */
import { observer } from 'mobx-react-lite'
import { FUENTES, type Fuente } from '#business/drawer/DineroMovido'
import { useControlador } from '#nav/routes/pagina'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero } from '#ui/text/formato'
import type { MovimientoCuenta } from '../CuentaMovimientos'
import { type CargoCapturado, leerCargoCapturado } from '../tape/leerCargo'
import type { Ahorro } from './ListaAhorros'

interface RenglonCorregido extends CargoCapturado {
  readonly fuente: Fuente
}

interface Props {
  ahorro: Ahorro
  uno: MovimientoCuenta
  cerrar: (corregido?: RenglonCorregido) => void
}

/** Why a line can't say this: it has no amount, or more would be taken out than there is without it. */
export function fallaDeRenglon(texto: string, sinEste: number): string | undefined {
  const monto = leerCargoCapturado(texto)?.monto
  // Catches both a text without an amount and an amount of 0.
  if (!monto) return 'El renglón debe empezar con un monto'
  // Half a cent is allowed for rounding. In a pot of 300 with a line of 500, the rest is -200:
  // that line may become 200, but not 100.
  if (sinEste + monto >= -0.005) return undefined
  // Below 0, the other lines took out more than they put in, so the message names that sum instead
  // of a balance.
  return sinEste < -0.005
    ? `No alcanza: ya se retiraron ${formatearDinero(-sinEste)}`
    : `No alcanza: el ahorro tiene ${formatearDinero(sinEste)}`
}

const DialogoRenglonAhorro = observer(({ ahorro, uno, cerrar }: Props) => {
  // A line whose source is not among `FUENTES` starts as CAJA.
  const de = useControlador(
    'FormularioRenglonAhorro',
    () =>
      new Formulario<{ texto: string; fuente: Fuente }, RenglonCorregido>(
        { texto: uno.captura, fuente: FUENTES.find(({ valor }) => valor === uno.fuente)?.valor ?? 'CAJA' },
        {
          revisar({ texto }) {
            // The balance includes the old amount, so that is taken off first; a withdrawal of
            // -200 is thereby added back.
            const mensaje = fallaDeRenglon(texto, ahorro.saldo - uno.cantidad)
            return mensaje ? { campo: 'texto', mensaje } : undefined
          },
          // The `!` relies on `revisar`, which refuses a text that can't be read.
          guardar: async ({ texto, fuente }) => ({ ...leerCargoCapturado(texto)!, fuente }),
        },
      ),
  )
  return (
    <DialogoFormulario de={de} titulo="Editar renglón" icono="edit_outlined" cerrar={cerrar}>
      <Campo de={de} campo="texto" etiqueta="Monto primero, luego la nota" requerido autoFocus />
      <SelectorSegmentos
        etiqueta="Salió de, o va a"
        conRotulo
        valor={de.datos.fuente}
        opciones={FUENTES}
        alCambiar={fuente => de.cambiar('fuente', fuente)}
      />
    </DialogoFormulario>
  )
})

/** What a typed line should say, and where its money came from or went to; nothing when the user leaves it. */
export const pedirRenglonAhorro = (
  ahorro: Ahorro,
  uno: MovimientoCuenta,
): Promise<RenglonCorregido | undefined> =>
  abrirDialogo<RenglonCorregido>(cerrar => <DialogoRenglonAhorro ahorro={ahorro} uno={uno} cerrar={cerrar} />)
