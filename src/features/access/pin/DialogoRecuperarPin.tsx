/*
 * Leads whoever forgot the administrator's PIN through two steps: send the request code to
 * support, then enter the answer with a new PIN typed twice. `acceso()` supplies the request and
 * `restablecerPin` judges the answer; the dialog itself keeps just the fields and one failure. A
 * result that ends the request makes it fetch the next one, so the code on screen can change while
 * it is open.
 */
import { useEffect, useState } from 'react'
import { acceso } from '#data/access/acceso'
import { nombreDelNegocio } from '#data/settings/nombreDelNegocio'
import type { ResultadoRecuperacion } from '#platform/Acceso'
import { plataforma } from '#platform/Plataforma'
import { copiarTexto, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoPin } from '#ui/dialogs/questions/DialogoPin'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { restablecerPin } from './restablecerPin'
import { soporte } from './soporte'

/**
 * Leaving out 'ok' makes the compiler demand a text for each other result, so a new kind of
 * failure can't go without one.
 */
const TEXTOS: Record<Exclude<ResultadoRecuperacion, 'ok'>, string> = {
  pinInvalido: 'El PIN debe tener de 4 a 6 dígitos',
  sinSolicitud: 'La solicitud ya no existe. Se generó otra: envíala a soporte.',
  solicitudExpirada: 'La solicitud venció. Se generó otra: envíala a soporte.',
  codigoInvalido: 'El código de desbloqueo no es válido. Revisa que lo copiaste completo.',
  demasiadosIntentos: 'Demasiados intentos. Se generó otra solicitud: envíala a soporte.',
}

/**
 * Subject and body are encoded on their own, since a line break or an & in the shop's name would
 * otherwise cut or garble the mail link.
 */
function enlaceCorreo(codigo: string) {
  const negocio = nombreDelNegocio() || '(sin nombre)'
  const cuerpo = `Hola, olvidé el PIN del administrador de Tiendora.\n\nMi código de solicitud es: ${codigo}\nNegocio: ${negocio}\n\nGracias.`
  const asunto = encodeURIComponent('Recuperar PIN del administrador')
  return `mailto:${soporte.correo}?subject=${asunto}&body=${encodeURIComponent(cuerpo)}`
}

/**
 * It closes with true after a reset and with false when the user leaves.
 */
function DialogoRecuperarPin({ cerrar }: { cerrar: (restablecido?: boolean) => void }) {
  const [solicitud, setSolicitud] = useState('')
  const [codigo, setCodigo] = useState('')
  const [pin, setPin] = useState('')
  const [otro, setOtro] = useState('')
  // One failure at a time, tied to its field: setting the next one takes the message off the field
  // that had it before.
  const [falla, setFalla] = useState<{ en: 'codigo' | 'pin' | 'otro'; mensaje: string }>()
  const fallaDe = (campo: 'codigo' | 'pin' | 'otro') => (falla?.en === campo ? falla.mensaje : undefined)
  // Asked for once, when the dialog opens. Until it arrives the request is empty, which shows
  // "Generando…" and keeps both buttons disabled.
  useEffect(() => void acceso().solicitudRecuperacion().then(setSolicitud), [])

  const copiar = () => copiarTexto(solicitud, 'Código de solicitud copiado', 'Copiado')
  const enviar = async () => {
    // Where no mail program opens, the user is told the address and can still copy the code by
    // hand.
    if (await plataforma().sistema.abrirEnlace(enlaceCorreo(solicitud))) return
    mostrarAviso('Correo', `No se pudo abrir tu correo. Copia el código y escríbenos a ${soporte.correo}`)
  }
  const restablecer = async () => {
    // Only a wrong code uses up one of its few tries: support signs it for days.
    if (!codigo.trim()) return setFalla({ en: 'codigo', mensaje: 'Pega el código de desbloqueo' })
    // Compared here because `restablecerPin` gets a single PIN and couldn't notice a slip in the
    // second field.
    if (pin !== otro) return setFalla({ en: 'otro', mensaje: 'La confirmación no coincide con el nuevo PIN' })
    const resultado = await restablecerPin(pin, codigo)
    if (resultado === 'ok') {
      mostrarBannerAviso({
        titulo: 'OK',
        mensaje: 'PIN restablecido. Entra como «administrador» con el nuevo PIN.',
      })
      return cerrar(true)
    }
    // A bad PIN is reported at the PIN field, and the remaining failures at the code field, as
    // they concern the code or its request.
    setFalla({ en: resultado === 'pinInvalido' ? 'pin' : 'codigo', mensaje: TEXTOS[resultado] })
    // After these two the request still stands, so what was typed stays for correction. After the
    // others, such as 'solicitudExpirada', the pasted code belongs to a request that is gone: the
    // field is emptied and the new request shown.
    if (['pinInvalido', 'codigoInvalido'].includes(resultado)) return
    setCodigo('')
    setSolicitud(await acceso().solicitudRecuperacion())
  }
  return (
    <MarcoDialogo
      titulo="Recuperar PIN"
      icono="lock_reset"
      cerrar={() => cerrar(false)}
      principal={{ etiqueta: 'Restablecer PIN', alPresionar: restablecer }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        <div>1. Envía este código a {soporte.aDonde}. Soporte confirmará que eres el dueño del negocio.</div>
        <output style={{ font: '700 18px monospace', userSelect: 'all', textAlign: 'center' }}>
          {solicitud || 'Generando…'}
        </output>
        <div style={{ display: 'flex', gap: 8, flexWrap: 'wrap' }}>
          <Boton
            icono="content_copy"
            etiqueta="Copiar código"
            alPresionar={copiar}
            deshabilitado={!solicitud}
          />
          {soporte.correo && (
            <Boton
              variante="tonal"
              icono="mail_outline"
              etiqueta="Enviar a soporte"
              alPresionar={enviar}
              deshabilitado={!solicitud}
            />
          )}
        </div>
        <div>
          2. Cuando soporte te responda con el código de desbloqueo, pégalo aquí y elige tu nuevo PIN de 4 a 6
          dígitos. Cada código sirve una sola vez.
        </div>
        <CampoTexto
          etiqueta="Código de desbloqueo"
          pista="Pega el código de desbloqueo"
          valor={codigo}
          alCambiar={setCodigo}
          error={fallaDe('codigo')}
          sinCorreccion
          lineas={2}
        />
        <CampoPin
          etiqueta="Nuevo PIN"
          ayuda="De 4 a 6 dígitos"
          valor={pin}
          alCambiar={setPin}
          error={fallaDe('pin')}
        />
        <CampoPin etiqueta="Confirmar nuevo PIN" valor={otro} alCambiar={setOtro} error={fallaDe('otro')} />
      </div>
    </MarcoDialogo>
  )
}

/**
 * A dialog closed without a value counts as not reset.
 */
export const recuperarPin = async (): Promise<boolean> =>
  (await abrirDialogo<boolean>(cerrar => <DialogoRecuperarPin cerrar={cerrar} />)) === true
