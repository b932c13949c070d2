/*
 * Asks for a text, typed or scanned, and answers with it trimmed once the validation has no
 * objection. The button and the scan hook share one function that checks and closes, while the
 * field, the catalogue value and the scan button all write through another.
 */
import { useRef, useState } from 'react'
import { CampoTexto } from '../../fields/CampoTexto'
import { BotonEscanear } from '../../scanner/BotonEscanear'
import { useSiguienteEscaneo } from '../entreEscaneos'
import { MarcoDialogo } from '../MarcoDialogo'
import type { Cerrar, OpcionesTexto } from '../preguntas'

export function DialogoTextoValor({
  titulo,
  etiqueta,
  pista,
  inicial = '',
  valorCatalogo,
  validar,
  tipo,
  lineas,
  lineasMaximas,
  maximo,
  escanear,
  ayuda,
  guardar = 'Guardar',
  alEscanear,
  cerrar,
}: OpcionesTexto & { cerrar: Cerrar<string> }) {
  const [texto, setTexto] = useState(inicial)
  const [error, setError] = useState<string>()
  const campo = useRef<HTMLInputElement>(null)

  // An error belongs to the text that was refused, so any change removes it.
  const escribir = (nuevo: string) => {
    setTexto(nuevo)
    setError(undefined)
  }
  // With several lines a scan is added on a line of its own: "A1" and then "B2" gives "A1", "B2"
  // and an empty line for the next. In an empty field trimStart drops the leading break. With a
  // single line the scan replaces the text.
  const anotar = (leido: string) => escribir(lineas ? `${texto.trim()}\n${leido}\n`.trimStart() : leido)
  // Takes the text as an argument rather than from the state, so the scan hook can use it as well.
  // It returns the objection, or nothing once the dialog is closed.
  const contestar = (escrito: string) => {
    const limpio = escrito.trim()
    const falta = validar?.(limpio)
    if (!falta) cerrar(limpio)
    return falta
  }
  const terminar = () => {
    const falta = contestar(texto)
    if (!falta) return
    // Nothing more to close: whoever reads it types on.
    setError(falta)
    campo.current?.focus()
  }
  useSiguienteEscaneo({ titulo, campo, inicial, contestar, cerrar, alEscanear })

  return (
    <MarcoDialogo
      titulo={titulo}
      cerrar={cerrar}
      principal={{ etiqueta: guardar, alPresionar: terminar }}
      otras={
        valorCatalogo === undefined
          ? []
          : [{ etiqueta: 'Restaurar catálogo', alPresionar: () => escribir(valorCatalogo) }]
      }
    >
      <CampoTexto
        valor={texto}
        deNuevo={!lineas}
        alCambiar={escribir}
        etiqueta={etiqueta}
        pista={pista}
        tipo={tipo}
        lineas={lineas}
        lineasMaximas={lineasMaximas}
        maximo={maximo}
        error={error}
        ayuda={ayuda?.(texto)}
        refCampo={campo}
        final={escanear && <BotonEscanear titulo={escanear} alLeer={anotar} />}
      />
    </MarcoDialogo>
  )
}
