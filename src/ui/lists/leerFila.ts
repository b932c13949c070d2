import { elegirOpcion } from '../dialogs/dialogos'
import type { PropsFilaLista } from './FilaLista'

/** For a tap on a row that leads nowhere: on a phone its line ends before it has said all, and is read whole here. */
export const leerFila = (titulo: string, datos: PropsFilaLista['datos'] = []): Promise<unknown> =>
  elegirOpcion(titulo, [], undefined, { mensaje: datos.filter(Boolean).join('\n') })
