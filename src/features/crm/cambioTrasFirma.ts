import { uuidDeNombre } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { camposVisibles } from './fichasTecnicas'
import { type Hoja, materialesDe } from './ListaHojas'

/** Markup and spaces change by themselves when a text is opened and saved. */
const palabras = (texto: string) =>
  texto
    .replace(/<[^>]*>|&nbsp;|\s+/g, ' ')
    .replace(/ +/g, ' ')
    .trim()

/** What the customer signs for, as one value: a different one once words, answers or materials are others. */
export function huellaDeHoja(hoja: Hoja): string {
  const { tipo, titulo, descripcion, cliente, lugar, informe, observaciones, idUuid } = hoja
  const textos = [titulo, descripcion, informe, observaciones].map(palabras)
  const respuestas = camposVisibles(tipo, hoja).flatMap(({ clave, forma }) => {
    const respuesta = forma === 'secreto' ? '' : palabras(hoja[clave] ?? '')
    return respuesta ? [[clave, respuesta]] : []
  })
  const materiales = materialesDe(idUuid).map(material => [
    palabras(material.descripcion),
    material.cantidad,
    redondear2(material.precio),
  ])
  return uuidDeNombre(JSON.stringify([tipo, cliente, lugar, textos, respuestas, materiales]))
}

export const CAMBIO_TRAS_FIRMA = 'Cambió después de firmarse'

/** Whether the sheet says something else by now than what the customer has signed for. */
export const cambioTrasFirma = (hoja: Hoja): boolean =>
  hoja.firmado !== '' &&
  hoja.firmado !== huellaDeHoja(hoja) &&
  // Signed as nobody's: whose work it is, the till has said since.
  hoja.firmado !== huellaDeHoja({ ...hoja, cliente: '', lugar: '' })
