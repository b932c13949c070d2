import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { fechaDeUuid } from '#data/database/ids'

/** Its time was over when it was noted, as where nobody chose one: whoever did that needs no reminder. */
export const yaLoSabe = (creador: string, uuid: string, momento: Date): boolean =>
  creador !== '' && obtenerListaUsuarios().esMio(creador) && momento <= fechaDeUuid(uuid)
