import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { unaVez } from '#platform/unaVez'

/** Its reader is as large as a page of the program: it comes with the first code that the camera looks for. */
const lector = unaVez(async () => {
  const [{ prepareZXingModule, readBarcodes }, { default: wasm }] = await Promise.all([
    import('zxing-wasm/reader'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  // Ours, and never a foreign server's.
  await prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })
  return readBarcodes
})

/** Ready before the camera shows its first picture. */
export const prepararLector = () => void lector().catch(() => {})

/** The eight digits of a small can or a chewing gum as they stand there, and as scanners type them: not the twelve that they are short for. */
export const textoImpreso = ({ text, extra }: { text: string; extra: string }): string =>
  leerTexto(leerObjeto(leerJson(extra)).UPCE) || text.trim()

/** The first code in a picture: those of goods, and QR. */
export async function leerImagen(imagen: ImageData): Promise<string | undefined> {
  const leer = await lector()
  const hallados = await leer(imagen, {
    formats: ['QRCode', 'Code128', 'Code39', 'Code93', 'EAN13', 'EAN8', 'UPCA', 'UPCE', 'ITF14', 'Codabar'],
    maxNumberOfSymbols: 4,
  })
  return hallados.map(textoImpreso).find(Boolean)
}
