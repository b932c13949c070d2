import { nombreArchivoBase } from '#data/database/archivosBase'
import type { ErrorNegocioDanado } from '#data/database/BaseLocal'
import type { CopiaBase, Recuperacion } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearFechaHora } from '#ui/text/formato'

const cuando = (copia: CopiaBase) => formatearFechaHora(new Date(copia.creadaMs))

/** What is there to go on with, before anything is done. Without `clave` it is about the open business. */
export async function explicarRecuperacion(clave = buscar('BaseLocal').claveEmpresa): Promise<string> {
  const [copia] = await plataforma().bases.copias(nombreArchivoBase(clave))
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

export async function recuperarDatos(clave?: string): Promise<string> {
  return explicarResultado(await buscar('BaseLocal').recuperar(clave))
}

/** For whoever couldn't come in because of it. What came of it, or nothing where he would rather wait. */
export async function ofrecerRecuperacion({
  message,
  clave,
}: ErrorNegocioDanado): Promise<string | undefined> {
  const si = await confirmar('Tiendora no pudo abrir', `${message} ${await explicarRecuperacion(clave)}`, {
    confirmar: 'Recuperar los datos',
    cancelar: 'Ahora no',
    icono: 'healing_rounded',
  })
  if (!si) return undefined
  const base = buscar('BaseLocal')
  const { claveEmpresa } = base
  const hecho = await recuperarDatos(clave)
  // He isn't in yet, and somebody else may be.
  await (claveEmpresa === undefined ? base.cerrar() : base.abrir(claveEmpresa))
  return hecho
}
