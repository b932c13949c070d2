import { reaction } from 'mobx'
import { buscarOpcional } from '#registry'

/** Runs when somebody else than before works here, or the same person in another business; not when he unlocks the till. */
export function alCambiarPersona(hacer: () => void): () => void {
  let anterior = ''
  return reaction(
    () => {
      const sesion = buscarOpcional('EstadoSesion')
      if (!sesion?.tieneSesion) return ''
      const { idUsuario, usuario } = sesion.usuarioActual
      return `${buscarOpcional('BaseLocal')?.claveEmpresa} ${idUsuario} ${usuario}`
    },
    ahora => {
      if (!ahora) return
      if (anterior && anterior !== ahora) hacer()
      anterior = ahora
    },
    { fireImmediately: true },
  )
}
