import { reaction } from 'mobx'
import { buscarOpcional } from '#registry'

/** Runs when somebody else than before works here, and not when the same person unlocks the till. */
export function alCambiarPersona(hacer: () => void): () => void {
  let anterior = ''
  return reaction(
    () => {
      const sesion = buscarOpcional('EstadoSesion')
      return sesion?.tieneSesion ? `${sesion.usuarioActual.idUsuario} ${sesion.usuarioActual.usuario}` : ''
    },
    ahora => {
      if (!ahora) return
      if (anterior && anterior !== ahora) hacer()
      anterior = ahora
    },
    { fireImmediately: true },
  )
}
