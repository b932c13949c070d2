import { avisarHecho } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { esSecreto, guardarSecretoDespacho } from '../secretoDespacho'

/** From now on this till reads the codes of whoever has that secret; false where somebody went back. */
export async function emparejar(): Promise<boolean> {
  const secreto = await ingresarTexto({
    titulo: 'Emparejar con el despachador',
    etiqueta: 'Secreto que copiaste en el despachador',
    tipo: 'secreto',
    validar: texto => (esSecreto(texto) ? undefined : 'Tiene de 32 a 128 letras'),
  })
  if (!secreto) return false
  await guardarSecretoDespacho(secreto)
  avisarHecho('Esta caja ya lee los códigos de ese despachador')
  return true
}
