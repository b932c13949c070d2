/*
 * Shows how `TextoHtml` draws a text that can be edited beside it, and a second, fixed text
 * without tags. The field and the preview share the `html` state, so each change in the field
 * redraws the preview.
 */
import { useState } from 'react'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { TextoHtml } from '#ui/text/TextoHtml'
import { Muestra } from './Muestra'

/**
 * Mixes formatting, a link and a list with a script, inline handlers and an image that doesn't
 * exist.
 */
const DE_FUERA = `<h3>Martillo de uña</h3>
<p style="color: #9a3412">Mango de <b>fibra</b>, 16 oz. <a href="https://example.com">Ficha del fabricante</a></p>
<ul><li onclick="alert(1)">Cabeza forjada</li><li>Garantía de por vida</li></ul>
<script>alert(2)</script><img src="no-existe.png" onerror="alert(3)">`

export function Textos() {
  const [html, setHtml] = useState(DE_FUERA)
  return (
    <>
      <Muestra titulo="TextoHtml" columnas>
        <CampoTexto
          etiqueta="Texto de fuera"
          valor={html}
          alCambiar={setHtml}
          lineas={6}
          lineasMaximas={14}
        />
        <div data-prueba="html">
          <TextoHtml texto={html} />
        </div>
      </Muestra>
      <Muestra titulo="TextoHtml sin etiquetas">
        <TextoHtml texto={'Si 5 < 6, todo va bien.\nSegunda línea.'} />
      </Muestra>
    </>
  )
}
