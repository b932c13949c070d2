/*
 * Edits the name that one line carries in this document, as plain capitals or as HTML. Both drafts
 * are held side by side, and esHtml says which one is shown and saved; cambiarFormato carries the
 * content across when the switch is moved. Saving shrinks the images, checks the result and only
 * then writes name and format together through lineas.cambiar and closes. The catalogue's name is
 * only read, to show it or to start again from it.
 */
import { useRef, useState } from 'react'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { avisoValidacion, mostrarAviso } from '#ui/dialogs/avisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { EditorHtml } from '#ui/rich-text/EditorHtml'
import type { LineasVenta } from '../lines/LineasVenta'
import type { LineaAbierta } from '../lines/lineas'
import { conFormato, conImagenesChicas, faltaEnTexto, sinFormato } from './textoConFormato'

/** Ends in "S/N " with the cursor where the number goes. */
function conMarcaSerie(texto: string): string {
  const limpio = texto.trimEnd()
  if (!limpio) return 'S/N '
  // 'TALADRO' becomes 'TALADRO S/N ', while 'Taladro s/n' only gets its space back, so pressing
  // twice adds no second mark.
  return limpio.toUpperCase().endsWith('S/N') ? `${limpio} ` : `${limpio} S/N `
}

interface PropsSimple {
  texto: string
  alCambiar: (texto: string) => void
  error?: string
}

function TextoSimple({ texto, alCambiar, error }: PropsSimple) {
  const campo = useRef<HTMLTextAreaElement>(null)
  // The press took the focus to the button; it goes back so that the number can be typed or
  // scanned at once.
  const ponerSerie = () => {
    alCambiar(conMarcaSerie(texto))
    campo.current?.focus()
  }
  return (
    <>
      <div
        style={{
          display: 'grid',
          gridTemplateColumns: 'max-content minmax(0, 1fr)',
          alignItems: 'center',
          gap: 8,
          marginBottom: 8,
        }}
      >
        <Boton variante="texto" icono="qr_code_2" etiqueta="+ Serie (S/N)" alPresionar={ponerSerie} />
        <small>Para rastrear garantías desde el Historial</small>
      </div>
      <CampoTexto
        etiqueta="Nombre o descripción en PDF / ticket"
        nombre="Serie"
        pista="Nombre, número de serie (ej. S/N 65265424) o anotación en PDF / ticket"
        valor={texto}
        alCambiar={alCambiar}
        mayusculas="todas"
        tipo="codigo"
        lineas={2}
        lineasMaximas={6}
        error={error}
        refCampo={campo}
        autoFocus
      />
    </>
  )
}

interface PropsTexto {
  lineas: LineasVenta
  linea: LineaAbierta
  cerrar: () => void
}

/** Name or description of a line as this document prints it. */
export function DialogoTextoLinea({ lineas, linea, cerrar }: PropsTexto) {
  const [esHtml, setEsHtml] = useState(linea.nombreArticuloEsHtml)
  // A plain line starts without HTML; the first switch finds that it differs from the text and
  // builds it then.
  const [html, setHtml] = useState(esHtml ? linea.nombreArticulo : '')
  // What is typed or scanned behind it is a word of its own.
  const [texto, setTexto] = useState(() => `${textoVisibleLinea(linea).toUpperCase()} `)
  const [error, setError] = useState<string>()
  // Missing and blank names both end up falsy, which restaurar and the subtitle treat alike.
  const catalogo = linea.nombreArticuloCatalogo?.trim()

  const escribir = (nuevo: string) => {
    setTexto(nuevo)
    setError(undefined)
  }
  const cambiarFormato = (si: boolean) => {
    setEsHtml(si)
    setError(undefined)
    // The HTML itself is left alone here, since the way back compares with it.
    if (!si) setTexto(sinFormato(html))
    // Whoever only had a look at the plain text finds the format again.
    else if (sinFormato(html) !== texto.trim()) setHtml(conFormato(texto))
  }
  const restaurar = () => {
    if (!catalogo) mostrarAviso('Catálogo', 'No hay nombre de catálogo guardado en esta línea')
    else if (esHtml) setHtml(conFormato(catalogo))
    else escribir(catalogo.toUpperCase())
  }
  // Images are embedded in the HTML and count towards its limit, so they are shrunk before the
  // check. For plain text the trim also drops the space that was put behind it on opening.
  const guardar = async () => {
    const nombreArticulo = esHtml ? await conImagenesChicas(html.trim()) : texto.trim().toUpperCase()
    const falta = faltaEnTexto(nombreArticulo, esHtml)
    // Without a fault this clears the previous one. The notice below is needed as well, because
    // the HTML editor isn't given the error.
    setError(falta)
    if (falta) return avisoValidacion(falta)
    lineas.cambiar(linea, { nombreArticulo, nombreArticuloEsHtml: esHtml })
    cerrar()
  }

  return (
    <MarcoDialogo
      titulo="Texto en este documento"
      subtitulo={`Catálogo (no se modifica): ${catalogo || textoVisibleLinea(linea)}`}
      ancho={560}
      cerrar={cerrar}
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
      otras={[{ etiqueta: 'Restaurar del catálogo', alPresionar: restaurar }]}
    >
      <Interruptor
        etiqueta="Usar formato HTML"
        detalle={esHtml ? 'Editor enriquecido (como hoja de trabajo)' : 'Texto normal, máximo 600 caracteres'}
        valor={esHtml}
        alCambiar={cambiarFormato}
      />
      {esHtml ? (
        <EditorHtml
          valor={html}
          alCambiar={setHtml}
          etiqueta="Nombre o descripción en PDF / ticket"
          autoFocus
        />
      ) : (
        <TextoSimple texto={texto} alCambiar={escribir} error={error} />
      )}
    </MarcoDialogo>
  )
}
