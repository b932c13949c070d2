import { interpretarEscaneo } from '#ui/scanner/lecturaEscaneo'

/** A label of our own on the shelf names a product: as the barcode of another one it would go on selling the first. */
export const fallaDeEtiqueta = (codigo: string, que = 'código de barras'): string | undefined =>
  interpretarEscaneo(codigo).esQrEtiqueta
    ? `Eso es un QR de etiqueta (nombre|clave), no un ${que}.`
    : undefined
