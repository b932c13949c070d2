/** Runs beside the page, and gives it the rows a few at a time: taking them all at once would hold it up, too. */

import { ArchivoIlegible } from './ArchivoIlegible'
import { leerTabla } from './leerTabla'
import type { PedidoTabla, RespuestaTabla } from './leerTablaAparte'

const POR_ENVIO = 1000

const responder = (respuesta: RespuestaTabla) => postMessage(respuesta)

addEventListener('message', ({ data: { bytes, nombre, hoja } }: MessageEvent<PedidoTabla>) => {
  try {
    const tabla = leerTabla(bytes, nombre, { hoja })
    for (let i = 0; i < tabla.length; i += POR_ENVIO) responder({ filas: tabla.slice(i, i + POR_ENVIO) })
    responder({})
  } catch (error) {
    responder(error instanceof ArchivoIlegible ? { ilegible: error.codigo } : { falla: String(error) })
  }
})
