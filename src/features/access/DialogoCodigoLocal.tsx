/*
 * Shows a number and asks for it to be typed back before an operation is authorized. The typed
 * text stays in local state until the main button compares it with that number. A match closes the
 * dialog with `true`, leaving it closes with `false`, and a mismatch raises an error notice and
 * keeps the dialog open.
 */
import { useState } from 'react'
import { avisoError } from '#ui/dialogs/avisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import type { SolicitudCodigo } from './autorizar'

interface PropsCodigo extends SolicitudCodigo {
  codigo: number
  cerrar: (autorizado?: boolean) => void
}

export function DialogoCodigoLocal({ titulo, lineas, mensaje, codigo, cerrar }: PropsCodigo) {
  const [texto, setTexto] = useState('')
  const validar = async () => {
    // Compared as numbers, so a leading zero doesn't matter: "07" passes for 7.
    if (Number(texto) === codigo) return cerrar(true)
    await avisoError('Código incorrecto')
  }
  return (
    <MarcoDialogo
      titulo={titulo}
      icono="verified_user_outlined"
      cerrar={() => cerrar(false)}
      principal={{ etiqueta: 'Autorizar', alPresionar: validar }}
    >
      {lineas.map(linea => (
        <div key={linea} style={{ fontWeight: 600 }}>
          {linea}
        </div>
      ))}
      <p>{mensaje}</p>
      <div style={{ textAlign: 'center', margin: '12px 0' }}>
        Código local
        <div style={{ fontSize: 44, fontWeight: 800, letterSpacing: 10, lineHeight: 1.2 }}>{codigo}</div>
      </div>
      <CampoTexto
        tipo="cifras"
        etiqueta="Escribe el código"
        valor={texto}
        alCambiar={setTexto}
        maximo={2}
        autoFocus
      />
    </MarcoDialogo>
  )
}
