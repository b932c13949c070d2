import { plataforma } from '#platform/Plataforma'
import { avisoAdvertencia, avisoError } from '../dialogs/avisos'

/** What the user has copied elsewhere; where there is nothing to take he reads why. */
export async function pedirTextoPegado(): Promise<string | undefined> {
  let texto: string
  try {
    texto = await plataforma().sistema.pegar()
  } catch (error) {
    await avisoError('El navegador no deja leer lo que copiaste. Guárdalo en un archivo y elígelo aquí.', {
      titulo: 'Pegar',
      error,
    })
    return undefined
  }
  if (texto.trim()) return texto
  await avisoAdvertencia('Primero copia la lista: selecciona sus filas con los encabezados y cópialas.', {
    titulo: 'No hay nada que pegar',
  })
  return undefined
}
