/*
 * Builds the row of signature blocks that closes a printed sheet and hands it back as one
 * unbreakable piece. The technician's signature is fetched first, because whether it exists helps
 * to decide if the work counts as the authorizer's own. That decision then settles whether the
 * technician gets a block apart or is covered by the authorizing one. A quote leaves early with
 * the authorizing block alone, and neither of the sheet's signatures is loaded for it.
 */
import { bloqueFirmaAutorizada } from '#business/paper/firma'
import { fotosDeAdjuntos } from '#business/paper/fotosDeAdjuntos'
import { type ImagenPdf, imagenPdf } from '#business/paper/imagenes'
import type { Pieza } from '#business/paper/motor'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { urlAdjunto } from '#data/cloud/urls'
import { buscar } from '#registry'
import { sinAcentos } from '#ui/text/sinAcentos'
import type { Hoja } from '../ListaHojas'
import { type Firmante, firmaDe, firmaVigente, loHizoElDueno, nombresDeFirmas } from '../sheet/evidenciasHoja'

async function imagenFirma(hoja: string, quien: Firmante, lado: number): Promise<ImagenPdf | undefined> {
  // The signature's list has to be loaded before firmaVigente is asked, since that call isn't
  // awaited and can only answer from what is there.
  await firmaDe(hoja, quien).cargar()
  const { aqui, deOtro } = firmaVigente(hoja, quien)
  if (aqui) return (await fotosDeAdjuntos(firmaDe(hoja, quien), lado))[0]?.imagen
  return deOtro ? imagenPdf(urlAdjunto(deOtro), lado) : undefined
}

/**
 * Spaces, dots and digits fall away too, so "ana ruiz" is compared as "anaruiz".
 */
const enLetras = (nombre: string) => sinAcentos(nombre).replace(/[^a-zñ]/g, '')

/** Whether he is the one who answers for the shop's work, whose name may stand there with his title. */
function esQuienAutoriza(nombre: string, autoriza: string): boolean {
  const [suyo, otro] = [enLetras(nombre), enLetras(autoriza)]
  // An empty string is contained in any other, so a blank name would otherwise match everybody.
  if (!suyo || !otro) return false
  // "Ing. Ana Ruiz" contains "Ana Ruiz" and passes. The other way round takes at least two words,
  // so a lone "Ana" doesn't pass for "Ana Ruiz".
  return suyo.includes(otro) || (/\S\s+\S/.test(nombre.trim()) && otro.includes(suyo))
}

/** What somebody has written in his profile: "cedula: 123, 456". */
function cedulaDe(nombre: string): string {
  const { todos } = obtenerListaUsuarios()
  const suya = todos.find(persona => persona.cedula && enLetras(persona.nombre) === enLetras(nombre))
  // Blank pieces are dropped: "123, ;456" becomes "123, 456".
  const cedulas = (suya?.cedula ?? '').split(/[,;]+/).flatMap(una => una.trim() || [])
  return cedulas.length ? `cedula: ${cedulas.join(', ')}` : ''
}

/** At the foot of a sheet: who got the work, who did it, and who answers for it. */
export async function firmasHoja(hoja: Hoja, empresa: string, lado: number): Promise<Pieza> {
  const { idUuid, tipo } = hoja
  const nombres = nombresDeFirmas(hoja)
  const { firmaNombre, firmaCedula, firmaImagen } = buscar('PreferenciasApp')
  const firmaTecnico = tipo === 'COTIZACION' ? undefined : await imagenFirma(idUuid, 'tecnico', lado)
  // A matching name is enough by itself. The owner's work without such a match counts only while
  // no technician's signature was found, so that a signature once given keeps its own block.
  const loHizo =
    tipo !== 'COTIZACION' &&
    (esQuienAutoriza(nombres.tecnico, firmaNombre) || (!firmaTecnico && loHizoElDueno(hoja)))
  const autorizado = bloqueFirmaAutorizada({
    etiqueta: 'Autorizado',
    nombre: firmaNombre || empresa,
    detalle: (loHizo && cedulaDe(nombres.tecnico)) || firmaCedula,
    firma: firmaImagen || undefined,
    alDerecha: true,
  })
  if (tipo === 'COTIZACION') return { unbreakable: true, columns: [{ text: '', width: '*' }, autorizado] }
  const cliente = bloqueFirmaAutorizada({
    etiqueta: 'Cliente',
    nombre: nombres.cliente,
    firma: await imagenFirma(idUuid, 'cliente', lado),
  })
  if (loHizo) return { unbreakable: true, columns: [cliente, autorizado] }
  const tecnico = bloqueFirmaAutorizada({
    etiqueta: 'Realizó el servicio',
    nombre: nombres.tecnico,
    detalle: cedulaDe(nombres.tecnico),
    firma: firmaTecnico,
  })
  return { unbreakable: true, columnGap: 8, columns: [cliente, tecnico, autorizado] }
}
