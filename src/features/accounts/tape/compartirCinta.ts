/** A tape as text or as a picture, for a chat. */
import { generarPdfYAbrir } from '#features/documents/puertas'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { plataforma } from '#platform/Plataforma'
import { copiarTexto as alPortapapeles, avisarHecho, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { compartirArchivos } from '#ui/files/compartirArchivos'
import { guardarArchivo } from '#ui/files/entregarArchivo'
import { type CintaCliente, conSigno, type LineaCinta, lineasCinta, tituloRenglon } from './CintaCliente'
import type { RenglonCinta } from './RenglonCinta'

/** Marks of chat programs, in a name or a line, would make the rest bold. */
const sinMarcas = (texto: string) => texto.replaceAll('*', '∗').replaceAll('_', '＿')

/**
 * Names and concepts lose their own marks before the line gets its pair, so just the pair set here
 * formats it. A line that is both faint and strong comes out as faint.
 */
function enTexto({ monto, texto, fuerte, tenue }: LineaCinta): string {
  // Compared with undefined, so that an amount of 0 is still written.
  const linea = monto === undefined ? sinMarcas(texto) : `${conSigno(monto)}  ${sinMarcas(texto)}`
  if (tenue) return `_${linea}_`
  return fuerte ? `*${linea}*` : linea
}

export const textoCinta = (cinta: CintaCliente): string => lineasCinta(cinta).map(enTexto).join('\n')

export const copiarTexto = (cinta: CintaCliente): Promise<unknown> =>
  alPortapapeles(textoCinta(cinta), 'Copiado al portapapeles', 'Cinta')

/**
 * Without a customer or a telephone the number goes on as an empty text.
 */
export const enviarPorWhatsApp = (cinta: CintaCliente): Promise<void> =>
  abrirWhatsApp(cinta.cliente?.telefonoCliente ?? '', textoCinta(cinta))

/** Into the clipboard; where it takes no pictures, to whatever shares them, or into a file. */
export async function copiarImagen(cinta: CintaCliente): Promise<void> {
  // Covers the drawing and all the ways out, so a failure in an awaited step ends in one notice
  // and the caller gets no error.
  try {
    const { sistema } = plataforma()
    // The drawing code is loaded on first use, inside the progress message, so the user sees the
    // wait for that as well.
    const png = await ejecutarConProgreso('Preparando imagen…', async () => {
      const { imagenCinta } = await import('./imagenCinta')
      return imagenCinta(lineasCinta(cinta))
    })
    // No picture without an error gets its own message and ends here, before anything is offered
    // to the clipboard.
    if (!png) return await avisoError('No se pudo generar la imagen', { titulo: 'Cinta' })
    // False leads on to sharing; an error thrown here goes to the catch instead, and the other
    // ways aren't tried.
    if (await sistema.copiarImagen(png)) return avisarHecho('Imagen copiada al portapapeles', 'Cinta')
    // The time in milliseconds keeps pictures of the same customer from getting the same name.
    const nombre = `cinta_${cinta.cliente?.idCliente ?? ''}_${Date.now()}.png`
    const archivo = { nombre, tipo: 'image/png', bytes: png }
    // False again means going on, this time to a plain file.
    if (await compartirArchivos({ titulo: 'Cinta', archivos: [archivo] }, 'La imagen está lista.'))
      return avisarHecho('Imagen lista para compartir', 'Cinta')
    await guardarArchivo(archivo, 'Imagen guardada')
  } catch (error) {
    await avisoError('No se pudo capturar la imagen', { titulo: 'Cinta', error })
  }
}

/**
 * The subtitle is the first line of the tape, so lineasCinta has to give at least one. The rows
 * keep the order in which they are handed over.
 */
const papelDePagados = (cinta: CintaCliente, renglones: readonly RenglonCinta[]) => ({
  titulo: 'RENGLONES PAGADOS',
  subtitulo: lineasCinta(cinta)[0]!.texto,
  nombreArchivo: `cinta_pagada_${cinta.cliente?.idCliente ?? ''}`,
  secciones: [
    {
      columnas: [
        { etiqueta: 'Fecha', clave: 'fecha', formato: 'fecha' as const, ancho: 1.2 },
        { etiqueta: 'Subgrupo', clave: 'grupo', formato: 'texto' as const, ancho: 1.6 },
        { etiqueta: 'Concepto', clave: 'concepto', formato: 'texto' as const, ancho: 3.4 },
        { etiqueta: 'Monto', clave: 'monto', formato: 'moneda' as const, ancho: 1.2 },
      ],
      filas: renglones.map(uno => ({
        fecha: uno.fecha,
        grupo: uno.grupo,
        concepto: tituloRenglon(uno),
        monto: uno.monto,
      })),
    },
  ],
})

/** Puts away what is paid, and keeps it on paper. */
export async function limpiarPagados(cinta: CintaCliente): Promise<void> {
  const { saldados, subgrupos } = cinta
  if (!saldados.size) return mostrarAviso('Cinta', 'No hay cuentas saldadas para archivar')
  // Gathered before anything is put away, so the paper doesn't depend on what the tape still holds
  // afterwards. The order is that of the subgroups, not that of the set of ids.
  const renglones = subgrupos.flatMap(({ todos }) => todos.filter(({ id }) => saldados.has(id)))
  const acepta = await confirmar(
    'Limpiar cinta',
    `Se archivarán ${saldados.size} renglones ya pagados. Quedarán en un PDF de historial y la cinta se limpia para las cuentas nuevas.`,
    { confirmar: 'Archivar y PDF' },
  )
  // Saving comes first: if the user declines or guardarSaldados gives back false, there is no PDF
  // that lists lines as archived while they still stand on the tape.
  if (acepta && (await cinta.guardarSaldados())) await generarPdfYAbrir(papelDePagados(cinta, renglones))
}
