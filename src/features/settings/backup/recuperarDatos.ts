import { nombreArchivoBase } from '#data/database/archivosBase'
import type { CopiaBase, Recuperacion } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { formatearFechaHora } from '#ui/text/formato'

const cuando = (copia: CopiaBase) => formatearFechaHora(new Date(copia.creadaMs))

/** What is there to go on with, before anything is done. */
export async function explicarRecuperacion(): Promise<string> {
  const { claveDanada, claveEmpresa } = buscar('BaseLocal')
  const [copia] = await plataforma().bases.copias(nombreArchivoBase(claveDanada ?? claveEmpresa))
  return copia
    ? `Se conserva todo lo que aún se puede leer, y lo que falte sale de la copia del ${cuando(copia)}.`
    : 'En este equipo no hay ninguna copia. Se conserva lo que aún se puede leer; si no queda nada, la tienda empieza vacía.'
}

/** What was saved, and what the user had better look at. */
function explicarResultado({ leidas, deCopia, copia, ultimoDudoso }: Recuperacion): string {
  if (!leidas && !copia) return 'No quedaba nada que leer ni había copias: la tienda empieza vacía.'
  if (!leidas) return `La tienda está como en la copia del ${cuando(copia!)}. Revisa lo que vendiste después.`
  if (ultimoDudoso) return 'Se conservó lo que aún se podía leer. Revisa tus últimas ventas y cambios.'
  if (!copia) return 'Se conservó lo que aún se podía leer. Revisa tus productos, clientes y ventas.'
  return deCopia
    ? `Lo dañado se tomó de la copia del ${cuando(copia)}. Revisa lo que cambió después.`
    : 'Los datos están completos otra vez.'
}

export async function recuperarDatos(): Promise<string> {
  return explicarResultado(await buscar('BaseLocal').recuperar())
}
