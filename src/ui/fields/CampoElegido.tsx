import type { KeyboardEvent } from 'react'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { abrirConLetra } from '#nav/keyboard/retenerTeclas'
import { intentar } from '../dialogs/intentar'
import { BotonIcono } from './BotonIcono'
import { CampoTexto, type PropsCampoTexto } from './CampoTexto'

interface PropsElegido
  extends Pick<
    PropsCampoTexto,
    | 'valor'
    | 'pista'
    | 'icono'
    | 'ayuda'
    | 'error'
    | 'deshabilitado'
    | 'requerido'
    | 'conTeclas'
    | 'ilegible'
    | 'alCambiar'
    | 'alSalir'
    | 'alTeclear'
  > {
  etiqueta: string
  /** Opens what it is chosen from: by tap, Enter, blank, or the first letter of what is sought. */
  alElegir: () => unknown
  /** Takes it out again, where it may be left out. */
  alQuitar?: () => unknown
}

/** It tells what was chosen elsewhere; with `conTeclas` that may be typed, too. */
export function CampoElegido({ alElegir, alQuitar, ...campo }: PropsElegido) {
  const { conTeclas, deshabilitado } = campo
  const buscarDesde = (evento: KeyboardEvent) => {
    const { nativeEvent, key, ctrlKey, altKey, metaKey } = evento
    if (deshabilitado || ctrlKey || altKey || metaKey || !/^\p{L}$/u.test(key)) return
    // One that comes back has opened nothing, and won't the next time.
    if (!nativeEvent.isTrusted) return
    evento.preventDefault()
    // Where another one follows at once, a scanner is at work: what it reads isn't looked for here.
    teclado.rafaga.tomar(key, () => abrirConLetra(nativeEvent, () => intentar(alElegir)))
  }
  return (
    <CampoTexto
      {...campo}
      soloLectura
      deNuevo={conTeclas}
      alTocar={alElegir}
      alTeclear={conTeclas ? campo.alTeclear : buscarDesde}
      final={
        alQuitar &&
        campo.valor &&
        !deshabilitado && (
          <BotonIcono
            icono="close"
            etiqueta={`Quitar ${campo.etiqueta}`}
            tamano={18}
            alPresionar={alQuitar}
          />
        )
      }
    />
  )
}
