/*
 * Asks for a password in a dialog, either to encrypt a new backup or to open an existing one. The
 * flag crear picks the wording and adds a second field for repeating the password. Both inputs
 * live in local state until aceptar finds them valid and hands the password to whoever opened the
 * dialog through cerrar.
 */
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { CARACTERES_MINIMOS } from '#data/backup/respaldoLocal'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import type { Cerrar } from '#ui/dialogs/preguntas'
import { CampoTexto } from '#ui/fields/CampoTexto'

const Campos = styled('div')({ display: 'grid', gap: 14 })

/**
 * The text for a new backup spells out the length that aceptar takes from CARACTERES_MINIMOS, so
 * the two have to change together.
 */
const TEXTOS = {
  crear: {
    titulo: 'Contraseña del respaldo',
    detalle: 'Elige una contraseña de al menos 8 caracteres. Sin ella nadie puede abrir el archivo.',
    boton: 'Crear',
  },
  abrir: {
    titulo: 'Abrir respaldo',
    detalle: 'Escribe la contraseña con la que se cifró este respaldo.',
    boton: 'Abrir',
  },
}

/** Asks for the password of a backup; for a new one, twice. */
export function DialogoContrasenaRespaldo({ crear, cerrar }: { crear: boolean; cerrar: Cerrar<string> }) {
  const [contrasena, setContrasena] = useState('')
  const [repetida, setRepetida] = useState('')
  const { titulo, detalle, boton } = TEXTOS[crear ? 'crear' : 'abrir']

  // A failed check shows its notice and returns before cerrar, so the dialog stays open with what
  // was typed.
  const aceptar = () => {
    if (contrasena.length < CARACTERES_MINIMOS)
      return avisoValidacion(`La contraseña debe tener al menos ${CARACTERES_MINIMOS} caracteres`, {
        titulo: 'Respaldo',
      })
    // Only a new backup has the second field. Without the check of crear, repetida would keep its
    // initial value and no backup could be opened.
    if (crear && repetida !== contrasena)
      return avisoValidacion('Las contraseñas no coinciden', { titulo: 'Respaldo' })
    cerrar(contrasena)
  }

  return (
    <MarcoDialogo
      titulo={titulo}
      subtitulo={detalle}
      cerrar={cerrar}
      principal={{ etiqueta: boton, alPresionar: aceptar }}
    >
      <Campos>
        <CampoTexto
          requerido
          valor={contrasena}
          alCambiar={setContrasena}
          etiqueta="Contraseña"
          tipo="secreto"
        />
        {crear && (
          <CampoTexto
            requerido
            valor={repetida}
            alCambiar={setRepetida}
            etiqueta="Repetir contraseña"
            tipo="secreto"
          />
        )}
      </Campos>
    </MarcoDialogo>
  )
}
