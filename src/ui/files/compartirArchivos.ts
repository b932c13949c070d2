import { plataforma } from '#platform/Plataforma'
import type { Sistema } from '#platform/Sistema'
import { confirmar } from '../dialogs/dialogos'

type Datos = Parameters<Sistema['compartir']>[0]

/** What took long to make or to fetch may have to wait for another press, under `listo`. False when he doesn't want it any more. */
export async function esperarToque(datos: Datos, listo: string): Promise<boolean> {
  const tardo = plataforma().sistema.faltaToque(datos)
  return !tardo || !!(await confirmar('Compartir', listo, { confirmar: 'Compartir' }))
}

/** Hands files to a program that the user picks; false where this machine can't. */
export async function compartirArchivos(datos: Datos, listo: string): Promise<boolean> {
  return !(await esperarToque(datos, listo)) || plataforma().sistema.compartir(datos)
}
