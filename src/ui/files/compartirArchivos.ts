import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido, Sistema } from '#platform/Sistema'
import { confirmar } from '../dialogs/dialogos'

type Datos = Parameters<Sistema['compartir']>[0]

/** An iPhone shares any file. Other browsers refuse all but these, and only once they are asked to share them. */
const SE_COMPARTE = /^(audio|image|text|video)\/|\/pdf$/

const puedeCompartirse = (archivos: readonly ArchivoElegido[] = []) =>
  'share' in navigator && ('standalone' in navigator || archivos.every(({ tipo }) => SE_COMPARTE.test(tipo)))

/**
 * A browser lets the user pick a program only right after a press: what took long to make or to fetch waits for another one,
 * under `listo`. False when he doesn't want it any more.
 */
export async function esperarToque({ archivos }: Datos, listo: string): Promise<boolean> {
  const tardo = globalThis.navigator?.userActivation?.isActive === false && puedeCompartirse(archivos)
  return !tardo || !!(await confirmar('Compartir', listo, { confirmar: 'Compartir' }))
}

/** Hands files to a program that the user picks; false where this machine can't. */
export async function compartirArchivos(datos: Datos, listo: string): Promise<boolean> {
  return !(await esperarToque(datos, listo)) || plataforma().sistema.compartir(datos)
}
