import { plataforma } from '#platform/Plataforma'
import { avisoAdvertencia, avisoError } from '../dialogs/avisos'
import { conDedo } from '../pantalla'

/** What the user has copied elsewhere; where there is nothing to take he reads why. */
export async function pedirTextoPegado(): Promise<string | undefined> {
  let texto: string
  try {
    texto = await plataforma().sistema.pegar()
  } catch (error) {
    // Keys need nobody's leave, see `usePegarLista`.
    const salida = conDedo() ? 'Guárdalo en un archivo y elígelo aquí.' : 'Cierra este aviso y pulsa Ctrl+V.'
    await avisoError(`El navegador no deja leer lo que copiaste. ${salida}`, { titulo: 'Pegar', error })
    return undefined
  }
  if (texto.trim()) return texto
  await avisoAdvertencia('Primero copia la lista: selecciona sus filas con los encabezados y cópialas.', {
    titulo: 'No hay nada que pegar',
  })
  return undefined
}
