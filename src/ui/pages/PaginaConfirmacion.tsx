/*
 * Asks a yes-or-no question in a full-screen modal and hands the answer to `cerrar`: true for yes,
 * false for no. Buttons and keys share the same two functions, so each way out gives the same
 * answer as its counterpart. The labels that the caller passes name the buttons as well as the
 * shortcuts.
 */
import { useAtajos } from '#nav/keyboard/useAtajos'
import { CuerpoConfirmacion } from '../dialogs/CuerpoConfirmacion'
import { ModalPantallaCompleta } from '../dialogs/ModalPantallaCompleta'
import type { OpcionesConfirmar } from '../dialogs/preguntas'
import { Boton } from '../fields/Boton'

interface PropsConfirmacion extends OpcionesConfirmar {
  titulo: string
  mensaje: string
  cerrar: (si?: unknown) => void
}

export function PaginaConfirmacion({
  titulo,
  mensaje,
  cerrar,
  confirmar = 'Confirmar',
  cancelar = 'Cancelar',
  icono = 'help_outline_rounded',
  destructiva,
  tituloDetalle,
  detalles,
}: PropsConfirmacion) {
  const si = () => cerrar(true)
  // The modal's own way of closing gets this one, too, so leaving it that way counts as a no.
  const no = () => cerrar(false)
  // Enter and F2 both confirm, Escape declines. The confirming button also takes the focus when
  // the modal opens.
  useAtajos(
    25,
    [
      { tecla: 'Enter', accion: si, etiqueta: confirmar },
      { tecla: 'F2', accion: si, etiqueta: confirmar },
      { tecla: 'Escape', accion: no, etiqueta: cancelar },
    ],
    { titulo, porLeer: 'trasEnter' },
  )
  return (
    <ModalPantallaCompleta
      titulo={titulo}
      cerrar={no}
      ancho={560}
      ventana
      barra={
        <>
          <Boton variante="texto" etiqueta={cancelar} alPresionar={no} />
          <Boton
            variante="relleno"
            autoFocus
            etiqueta={confirmar}
            icono={destructiva ? 'delete_outline_rounded' : 'arrow_forward_rounded'}
            destructivo={destructiva}
            alPresionar={si}
          />
        </>
      }
    >
      <CuerpoConfirmacion
        mensaje={mensaje}
        icono={icono}
        titulo={tituloDetalle}
        detalles={detalles}
        destructiva={destructiva}
      />
    </ModalPantallaCompleta>
  )
}
