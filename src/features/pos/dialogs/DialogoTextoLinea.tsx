import { useRef, useState } from 'react'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { avisoValidacion, mostrarAviso } from '#ui/dialogs/avisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import type { LineasVenta } from '../LineasVenta'
import type { LineaAbierta } from '../lineas'

const MAXIMO = 600

/** Ends in "S/N " with the cursor where the number goes. */
function conMarcaSerie(texto: string): string {
  const limpio = texto.trimEnd()
  if (!limpio) return 'S/N '
  return limpio.toUpperCase().endsWith('S/N') ? `${limpio} ` : `${limpio} S/N `
}

interface PropsTexto {
  lineas: LineasVenta
  linea: LineaAbierta
  cerrar: () => void
}

/** Name or description of a line as this document prints it. */
export function DialogoTextoLinea({ lineas, linea, cerrar }: PropsTexto) {
  const [texto, setTexto] = useState(() => textoVisibleLinea(linea).toUpperCase())
  const [error, setError] = useState<string>()
  const campo = useRef<HTMLTextAreaElement>(null)
  const catalogo = linea.nombreArticuloCatalogo?.trim()

  const escribir = (nuevo: string) => {
    setTexto(nuevo)
    setError(undefined)
  }
  const ponerSerie = () => {
    escribir(conMarcaSerie(texto))
    campo.current?.focus()
  }
  const restaurar = () => {
    if (catalogo) escribir(catalogo.toUpperCase())
    else mostrarAviso('Catálogo', 'No hay nombre de catálogo guardado en esta línea')
  }
  const guardar = async () => {
    const limpio = texto.trim().toUpperCase()
    const falta = !limpio
      ? 'El texto no puede quedar vacío'
      : limpio.length > MAXIMO
        ? `Máximo ${MAXIMO} caracteres`
        : undefined
    setError(falta)
    if (falta) return avisoValidacion(falta)
    lineas.cambiar(linea, { nombreArticulo: limpio, nombreArticuloEsHtml: false })
    cerrar()
  }

  return (
    <MarcoDialogo
      titulo="Texto en este documento"
      subtitulo={`Catálogo (no se modifica): ${catalogo || textoVisibleLinea(linea)}`}
      ancho={560}
      hoja
      cerrar={cerrar}
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
      otras={[{ etiqueta: 'Restaurar del catálogo', alPresionar: restaurar }]}
    >
      <div style={{ display: 'flex', alignItems: 'center', gap: 8, marginBottom: 8 }}>
        <Boton variante="texto" icono="qr_code_2" etiqueta="+ Serie (S/N)" alPresionar={ponerSerie} />
        <small>Para rastrear garantías desde el Historial</small>
      </div>
      <CampoTexto
        etiqueta="Nombre o descripción en PDF / ticket"
        pista="Nombre, número de serie (ej. S/N 65265424) o anotación en PDF / ticket"
        valor={texto}
        alCambiar={escribir}
        mayusculas="todas"
        tipo="codigo"
        lineas={2}
        lineasMaximas={6}
        error={error}
        refCampo={campo}
        autoFocus
      />
    </MarcoDialogo>
  )
}
