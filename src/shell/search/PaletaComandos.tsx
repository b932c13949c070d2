/*
 * Draws the command palette as a dialog with a search field, the list of matches and a line of key
 * hints. One Sugerencias object holds the text, the results and the selected index: the field
 * writes into it, while the list and the key handler both work on it and hand a choice to the same
 * function. A chosen command normally leaves through `cerrar`, so whoever opened the dialog runs
 * it.
 */
import Dialog from '@mui/material/Dialog'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useId, useState } from 'react'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { type ComandoPaleta, comandosDeEntradas, entradasPaletaComandos } from './comandosPaleta'
import { idOpcion, ListaSugerencias } from './ListaSugerencias'
import { Sugerencias } from './Sugerencias'
import { useTeclasSugerencias } from './useTeclasSugerencias'

const Marco = styled(Dialog)(({ theme: { palette } }) => ({
  '& .papel': {
    margin: '28px 20px',
    width: 'min(560px, calc(100% - 40px))',
    height: 'min(480px, calc(100% - 56px))',
    maxWidth: 'none',
  },
  '& .campo': { padding: 12, borderBottom: `1px solid ${palette.divider}` },
  '& [role=listbox]': { flex: '1 1 0' },
  '& .leyenda': {
    padding: '8px 14px',
    borderTop: `1px solid ${palette.divider}`,
    fontSize: 13,
    color: palette.text.secondary,
    textAlign: 'center',
  },
}))

/** Jumps to any place of the program. Closes with what was chosen. */
export const PaletaComandos = observer(({ cerrar }: { cerrar: (comando?: ComandoPaleta) => void }) => {
  // Kept in state so that text, selection and cloud answer outlive each redraw; a new opening
  // starts empty.
  const [sugerencias] = useState(() => new Sugerencias(entradasPaletaComandos, comandosDeEntradas))
  const { texto, resultados, seleccion, escribir } = sugerencias
  // Joins field and list: the field names the selected option by an id built from this one.
  const id = useId()
  // Closing within the typing pause cancels the question still waiting. `soltar` can be handed
  // over bare because the class binds its methods.
  useEffect(() => sugerencias.soltar, [sugerencias])
  // A command with `seQueda`, such as the one that asks the cloud, runs with the palette open,
  // since its answer lands in this same list.
  const elegir = (comando: ComandoPaleta) => (comando.seQueda ? void comando.accion() : cerrar(comando))

  useTeclasSugerencias(sugerencias, {
    alElegir: elegir,
    // Called without an argument, so leaving is told apart from choosing and runs nothing.
    alSalir: () => cerrar(),
    salida: 'Cerrar paleta',
    titulo: 'Paleta de comandos',
    ocultaBarra: true,
  })

  return (
    <Marco
      open
      transitionDuration={100}
      onClose={() => cerrar()}
      slotProps={{ paper: { className: 'papel', 'aria-label': 'Paleta de comandos' } }}
    >
      <div className="campo" data-clave="paleta_comandos_input">
        <CampoTexto
          valor={texto}
          alCambiar={escribir}
          pista="Ir a cualquier pantalla o módulo…"
          icono="search"
          control="buscador"
          sinCorreccion
          autoFocus
          lista={{ id, actual: resultados.length > 0 ? idOpcion(id, seleccion) : undefined }}
        />
      </div>
      <ListaSugerencias id={id} sugerencias={sugerencias} alElegir={elegir} />
      <div className="leyenda">↑↓ Elegir · Enter Abrir · Esc Cerrar</div>
    </Marco>
  )
})
