import type { RespuestaHttp } from '#platform/Http'

/** A hotel's network, or a notice of maintenance, answers to every address with a page of its own. */
export const esOtraPagina = ({ estado, encabezados }: RespuestaHttp) =>
  estado < 400 && (encabezados['content-type'] ?? '').includes('text/html')
