import { confirmar } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { MAXIMO_PAGINAS } from './partirEnDocumentos'

export const ETIQUETAS = ['etiqueta', 'etiquetas'] as const

interface PorPartes<P> {
  /** Labels, all in all. */
  total: number
  /** Goes straight to a printer: then only the first question is asked. */
  sinPreguntar?: boolean
  /** Its number is given where there are several. False where the user went back: then the others aren't printed, either. */
  hacer: (parte: P, numero?: number) => Promise<boolean>
}

/** Prints what is too much for one document, if the user agrees; true once all of it was printed. */
export async function imprimirPorPartes<P>(
  partes: readonly P[],
  { total, sinPreguntar, hacer }: PorPartes<P>,
): Promise<boolean> {
  const cuantas = partes.length
  if (cuantas < 2) return hacer(partes[0]!)
  const dialogos = sinPreguntar ? '' : ' (un diálogo de impresión por parte)'
  const acepta = await confirmar(
    'Muchas etiquetas',
    `Son ${contar(total, ETIQUETAS)}. El PDF admite ${MAXIMO_PAGINAS} por documento, así que se imprimirán en ${cuantas} partes${dialogos}.`,
    { confirmar: `Imprimir en ${cuantas} partes` },
  )
  if (!acepta) return false
  for (const [i, parte] of partes.entries()) {
    // A browser drops a dialog that would open over another one: each part waits until it is asked for.
    const sigue =
      i === 0 ||
      sinPreguntar ||
      (await confirmar(
        `Parte ${i + 1} de ${cuantas}`,
        'Cuando la parte anterior esté en la impresora, sigue con esta.',
        { confirmar: 'Imprimir esta parte', cancelar: 'Terminar aquí' },
      ))
    if (!sigue || !(await hacer(parte, i + 1))) return false
  }
  return true
}
