import type { TimbreLeido } from '#business/invoice/CfdiLeido'
import type { Pieza } from '#business/paper/motor'
import { type EstiloTexto, textoPdf } from '#business/paper/piezas'
import { cadenaOriginalTimbre } from './textosCfdi'

/** What every printed invoice has to show beside its folio. */
export const sellosCfdi = (timbre: TimbreLeido, titulo: EstiloTexto, valor: EstiloTexto): Pieza[] =>
  [
    ['Sello digital del CFDI', timbre.selloCfd],
    ['Sello del SAT', timbre.selloSat],
    ['Cadena original del complemento de certificación digital del SAT', cadenaOriginalTimbre(timbre)],
  ].map(([etiqueta = '', sello = '']) => ({
    stack: [
      textoPdf(etiqueta, { ...titulo, negrita: true }),
      // A seal has no blanks at which it could be broken.
      textoPdf(sello.replace(/(.{12})/g, '$1\u200b'), valor),
    ],
    margin: [0, 0, 0, 2],
  }))
