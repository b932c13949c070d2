/*
 * Asks for an authorization code that is sent as a message to the owner, and reports through
 * `cerrar` whether the right one was typed. The caller provides `codigo`; `enviar` posts it with a
 * short text, and `validar` compares it with what is typed. Sending and checking don't depend on
 * each other, and a failed sending leaves the dialog open for another try.
 */
import { useRef, useState } from 'react'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi } from '#data/cloud/errores'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import type { SolicitudCodigo } from './autorizar'

const INTENTOS = 5

/**
 * Keyed by the `codigo` of an `ErrorApi`; other errors get the general text below.
 */
const FALLAS: Record<string, string> = {
  sin_destinos: 'Configura teléfono o correo de autorización en ventas.',
  avisos_no_disponibles: 'WhatsApp o correo de la plataforma no está disponible.',
  sin_consentimiento: 'El número de autorización no tiene consentimiento de WhatsApp.',
  sin_mensajes: 'No hay saldo de mensajes de WhatsApp.',
}

const mensajeErrorEnvioCodigo = (error: unknown) =>
  (error instanceof ErrorApi && FALLAS[error.codigo]) || 'No se pudo enviar el código.'

/** Three lines of a message: what for, and the code. */
function lineasMensaje(lineas: readonly string[], codigo: number): string[] {
  // Blank lines are dropped and the code always ends up last. One line gives the heading, that
  // line and the code; with three lines, the third is left out.
  const todas = [...lineas.filter(linea => linea.trim()), `Este es el Codigo de Autorizacion *_${codigo}_*`]
  while (todas.length < 3) todas.unshift('Autorización Tiendora')
  return [...todas.slice(0, 2), todas.at(-1)!]
}

interface PropsCodigo extends SolicitudCodigo {
  codigo: number
  cerrar: (autorizado?: boolean) => void
}

/** The owner gets a code as a message and passes it on to whoever asks. */
export function DialogoCodigoEnviado({ titulo, lineas, mensaje, codigo, cerrar }: PropsCodigo) {
  const [texto, setTexto] = useState('')
  const [falla, setFalla] = useState('')
  // Undefined until the first answer. Its `bien` is part of the code field's key, so the first
  // success mounts the field anew and focuses it; the typed text lives in this component and
  // survives that.
  const [envio, setEnvio] = useState<{ bien: boolean; texto: string }>()
  const enviar = async () => {
    try {
      await new ClienteApi().post('/v1/avisos/autorizacion', {
        codigo: String(codigo),
        lineas: lineasMensaje(lineas, codigo),
      })
      setEnvio({
        bien: true,
        texto: 'Código enviado. Pídeselo al dueño o al número/correo configurado y escríbelo aquí.',
      })
    } catch (error) {
      setEnvio({ bien: false, texto: mensajeErrorEnvioCodigo(error) })
    }
  }
  // A ref, since the count must last between renders and nothing on screen depends on it.
  const intentos = useRef(INTENTOS)
  const validar = () => {
    // Compared as numbers, so leading zeros and outer spaces don't matter: "0042" matches 42. A
    // match returns before a try is counted; the fifth wrong one closes the dialog as not
    // authorized.
    if (Number(texto.trim()) === codigo) return cerrar(true)
    setFalla('Código incorrecto')
    // Nobody gets there by trying: the next question has another code.
    if (--intentos.current === 0) cerrar(false)
  }
  return (
    <MarcoDialogo
      titulo={titulo}
      icono="verified_user_outlined"
      cerrar={() => cerrar(false)}
      principal={{ etiqueta: 'Validar', alPresionar: validar }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        {lineas.map(linea => (
          <div key={linea} style={{ fontWeight: 600 }}>
            {linea}
          </div>
        ))}
        <div>{mensaje}</div>
        <Boton
          icono="send"
          variante="tonal"
          etiqueta={envio?.bien ? 'Reenviar código' : 'Enviar código'}
          alPresionar={enviar}
          autoFocus
        />
        {envio && <div role="status">{envio.texto}</div>}
        <CampoTexto
          // Once it is sent, what comes next is typing it.
          key={`${envio?.bien}`}
          autoFocus={envio?.bien}
          tipo="cifras"
          etiqueta="Código de 4 dígitos"
          valor={texto}
          alCambiar={valor => {
            // Typing clears the error of the last try, but doesn't give tries back.
            setTexto(valor)
            setFalla('')
          }}
          maximo={4}
          error={falla || undefined}
          autocompletar="one-time-code"
        />
      </div>
    </MarcoDialogo>
  )
}
