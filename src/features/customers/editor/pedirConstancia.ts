/*
 * Lets the user pick a PDF and reads the tax data in it; undefined when he picks none or it can't
 * be read.
 */
import { plataforma } from '#platform/Plataforma'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import type { DatosConstanciaFiscal } from './constanciaFiscal'

/** What the tax certificate says that the user picks. */
export async function pedirConstancia(): Promise<DatosConstanciaFiscal | undefined> {
  const [archivo] = await plataforma().sistema.elegirArchivos({ tipos: ['.pdf'] })
  if (!archivo) return undefined
  const { leerConstanciaFiscalPdf } = await import('./constanciaFiscal')
  // A file that fails to parse ends like one without data: with the warning below, not an
  // exception.
  const datos = await leerConstanciaFiscalPdf(archivo.bytes).catch(() => undefined)
  if (!datos)
    await avisoAdvertencia(
      'No se encontró un RFC en ese PDF. Usa la constancia que se descarga del SAT, no una foto escaneada.',
      { titulo: 'Constancia fiscal' },
    )
  return datos
}
