import { normalizarTexto } from '../article/textosBusqueda'

/** "S.A. de C.V." and its kind, at the end of a company's name. */
const FORMA_LEGAL = / (s a p i|sapi|s a b|sab|s a|sa|s de r l|s de rl|s c|sc)( de (c v|cv))?( mi)?$/

/** By which two spellings are one supplier: "Ferre-Norte, S.A. de C.V." is "FERRE NORTE". */
export const claveProveedor = (nombre: string): string =>
  normalizarTexto(nombre)
    .replace(/[^a-z0-9ñ]+/g, ' ')
    .trim()
    .replace(FORMA_LEGAL, '')
