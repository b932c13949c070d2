import { leerJson, leerLista, leerObjeto, leerObjetos } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'

const BORRADORES = 'app.ventas.borrador.'

/** Where the open tickets of a user are kept. */
export const claveBorrador = (idUsuario: number) => `${BORRADORES}${idUsuario}`

/** How many tickets of the open business have something on them, whoever sells there. */
export function ticketsPorCobrar(): number {
  const { preferencias } = plataforma()
  return preferencias
    .claves(BORRADORES)
    .map(clave => leerObjeto(leerJson(preferencias.leer(clave))))
    .flatMap(borrador => [borrador, ...leerObjetos(borrador.otras)])
    .filter(({ lineas }) => leerLista(lineas).length > 0).length
}
