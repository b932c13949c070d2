import CircularProgress from '@mui/material/CircularProgress'
import { type KeyboardEvent, type Ref, type RefObject, useState } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import type { ManejoLista } from '../lists/ManejoLista'
import { BotonEscanear } from '../scanner/BotonEscanear'
import { BotonIcono } from './BotonIcono'
import { CampoTexto } from './CampoTexto'

interface PropsCampoBuscador {
  valor: string
  alCambiar: (valor: string) => void
  /** What is sought: "Buscar cliente". */
  pista: string
  /** Arrow keys, page keys and Enter work on this list while the cursor stays in the field. */
  lista?: RefObject<Pick<ManejoLista, 'tecla'> | null>
  /** Enter where the list takes none. */
  alEnviar?: (valor: string) => unknown
  /** What a scanner reads here; the camera reads it, too. */
  alEscanear?: (codigo: string) => unknown
  /** It stands among the fields of a form: what is scanned there is for that. */
  enFormulario?: boolean
  autoFocus?: boolean
  compacto?: boolean
  ocupado?: boolean
  refCampo?: Ref<HTMLInputElement | HTMLTextAreaElement>
}

/** The search field over a list; F3 finds it, Esc empties it. */
export function CampoBuscador({
  lista,
  ocupado,
  alCambiar,
  alEscanear,
  enFormulario,
  ...campo
}: PropsCampoBuscador) {
  const [dentro, setDentro] = useState(false)
  const limpiar = () => alCambiar('')
  useAtajos(
    30,
    [{ tecla: 'Escape', accion: limpiar, etiqueta: 'Limpiar', enBarra: false, alEscribir: true }],
    { titulo: 'Buscador', activo: dentro && campo.valor !== '' },
  )
  const teclear = (evento: KeyboardEvent) => {
    const usada = lista?.current?.tecla(evento)
    if (usada) evento.preventDefault()
  }
  return (
    <CampoTexto
      {...campo}
      alCambiar={alCambiar}
      alTeclear={teclear}
      alEntrar={() => setDentro(true)}
      alSalir={() => setDentro(false)}
      icono="search"
      control={enFormulario ? undefined : 'buscador'}
      sinCorreccion
      // Whoever comes back from what was found looks for something else.
      deNuevo
      final={
        ocupado ? (
          <CircularProgress size={18} thickness={5} aria-label="Buscando" sx={{ margin: 1 }} />
        ) : (
          <>
            {campo.valor && (
              <BotonIcono icono="close" etiqueta="Limpiar búsqueda" tamano={20} alPresionar={limpiar} />
            )}
            {alEscanear && <BotonEscanear tamano={20} alLeer={alEscanear} />}
          </>
        )
      }
    />
  )
}
