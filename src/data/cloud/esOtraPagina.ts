import type { RespuestaHttp } from '#platform/Http'

/**
 * A hotel's network, or a notice of maintenance, answers to every address with a page of its own. Many servers call any text
 * HTML, so what it begins with counts, too.
 */
export const esOtraPagina = ({ estado, encabezados, cuerpo }: RespuestaHttp) =>
  estado < 400 &&
  (encabezados['content-type'] ?? '').includes('text/html') &&
  /^\s*</.test(new TextDecoder().decode(cuerpo.subarray(0, 100)))
