import { abrirPdf, textoDePagina } from '#business/paper/lector'
import { regimenesFiscales, usoCfdiCompatible } from '#business/sat/CatalogosSat'
import { sinAcentos } from '#ui/text/sinAcentos'

/** What a tax certificate says of its owner. What couldn't be found is empty. */
export interface DatosConstanciaFiscal {
  readonly rfc: string
  readonly nombre: string
  readonly codigoPostalFiscal: string
  readonly regimenFiscal: string
  readonly email: string
  readonly usoCfdiSugerido: string
}

const buscarEn = (texto: string, patron: RegExp) => patron.exec(texto)?.[1]?.trim() ?? ''

/** The certificate names regimes in words; of several the first one counts. */
function regimenDe(texto: string): string {
  const plano = sinAcentos(texto)
  const desde = Math.max(0, plano.lastIndexOf('regimenes'))
  const hallados = regimenesFiscales.flatMap(({ clave, descripcion }) => {
    const buscado = sinAcentos(descripcion.replace(/^Régimen (de las |de )?/, '').replace(/ \(.*/, ''))
    const lugar = plano.indexOf(buscado, desde)
    return lugar < 0 ? [] : [{ clave, lugar, largo: buscado.length }]
  })
  // One name may be part of a longer one.
  hallados.sort((a, b) => a.lugar - b.lugar || b.largo - a.largo)
  return hallados[0]?.clave ?? ''
}

/** From the text of the certificate. Nothing where it is none: it has no RFC of its owner. */
export function leerTextoConstancia(texto: string): DatosConstanciaFiscal | undefined {
  const seguido = texto.replace(/\s+/g, ' ')
  const rfc = buscarEn(seguido, /RFC:? *([A-ZÑ&]{3,4}\d{6}[A-Z0-9]{3})\b/)
  if (!rfc) return undefined
  const empresa = buscarEn(
    seguido,
    /Denominaci[oó]n ?\/ ?Raz[oó]n Social: *(.+?) *(?:R[eé]gimen Capital|Nombre Comercial|Fecha)/,
  )
  const persona = [
    buscarEn(seguido, /Nombre ?\(s\): *(.+?) *Primer Apellido/),
    buscarEn(seguido, /Primer Apellido: *(.+?) *Segundo Apellido/),
    buscarEn(seguido, /Segundo Apellido: *(.*?) *(?:Fecha|Estatus)/),
  ]
  const regimenFiscal = regimenDe(seguido)
  return {
    rfc,
    nombre: (empresa || persona.filter(Boolean).join(' ')).toLocaleUpperCase('es-MX'),
    codigoPostalFiscal: buscarEn(seguido, /C[oó]digo Postal: *(\d{5})\b/),
    regimenFiscal,
    email: buscarEn(seguido, /Correo Electr[oó]nico: *([^\s@]+@[^\s@]+\.[a-zA-Z]{2,})/).toLowerCase(),
    // Whoever has no tax obligations can't ask for the usual one.
    usoCfdiSugerido: usoCfdiCompatible('G03', regimenFiscal) ? 'G03' : 'S01',
  }
}

/** A scanned certificate has no text: nothing is known of it then either. */
export async function leerConstanciaFiscalPdf(bytes: Uint8Array): Promise<DatosConstanciaFiscal | undefined> {
  const { pdf, cerrar } = await abrirPdf(bytes)
  try {
    const paginas: string[] = []
    for (let numero = 1; numero <= Math.min(pdf.numPages, 4); numero++)
      paginas.push(await textoDePagina(await pdf.getPage(numero)))
    return leerTextoConstancia(paginas.join(' '))
  } finally {
    cerrar()
  }
}
