/*
 * Asks for a quantity that can be typed, stepped by buttons or arrow keys, or ended by the next
 * scan. The field's text is the state, and it becomes a number only when stepped or answered.
 * Button and scan both go through `contestar`, so the same limits hold for either.
 */
import { useRef, useState } from 'react'
import { BotonIcono } from '../../fields/BotonIcono'
import { CampoTexto } from '../../fields/CampoTexto'
import { cantidadPesada, formatearCantidad, leerDinero } from '../../text/formato'
import { useSiguienteEscaneo } from '../entreEscaneos'
import { MarcoDialogo } from '../MarcoDialogo'
import type { Cerrar, OpcionesCantidad } from '../preguntas'

export function DialogoCantidad({
  titulo = 'Cantidad',
  subtitulo,
  inicial = 1,
  decimales = false,
  conCero = false,
  maximo = Number.POSITIVE_INFINITY,
  etiqueta = 'Aplicar',
  alEscanear,
  cerrar,
}: OpcionesCantidad & { cerrar: Cerrar<number> }) {
  const [texto, setTexto] = useState(cantidadPesada(inicial))
  const [error, setError] = useState<string>()
  const campo = useRef<HTMLInputElement>(null)

  // A fraction counts as unreadable unless `decimales` is set: 2.5 then gives `undefined`, as does
  // text without a number.
  const leer = (escrito: string) => {
    const valor = leerDinero(escrito)
    return valor !== undefined && (decimales || Number.isInteger(valor)) ? valor : undefined
  }
  const alcanza = (valor: number) => valor > 0 || (conCero && valor === 0)
  const escribir = (nuevo: string) => {
    setTexto(nuevo)
    setError(undefined)
  }
  // Unreadable text steps from `inicial`: with 1, plus gives 2. A step out of range leaves the
  // text alone, so minus at 1 does nothing unless `conCero` is set. Selecting waits a frame so
  // that the new text is already in the field.
  const sumar = (paso: number) => {
    const suma = (leer(texto) ?? inicial) + paso
    if (alcanza(suma) && suma <= maximo) escribir(cantidadPesada(suma))
    requestAnimationFrame(() => campo.current?.select())
  }
  const defectoDe = (valor: number | undefined) => {
    if (valor === undefined) return 'Ingresa una cantidad válida'
    if (!alcanza(valor)) return 'La cantidad debe ser mayor a 0'
    return valor > maximo ? `Solo son ${formatearCantidad(maximo)}` : undefined
  }
  // Closes only with a valid value; otherwise the dialog stays open and the caller gets the
  // reason, to show it in its own way.
  const contestar = (escrito: string) => {
    const valor = leer(escrito)
    const defecto = defectoDe(valor)
    if (!defecto) cerrar(valor)
    return defecto
  }
  const aplicar = () => {
    const defecto = contestar(texto)
    if (!defecto) return
    setError(defecto)
    campo.current?.select()
  }
  // `inicial` isn't passed on, so an untouched 1 is a real answer when the next scan arrives.
  useSiguienteEscaneo({
    titulo: subtitulo ?? titulo,
    campo,
    contestar,
    cerrar,
    alEscanear,
  })

  return (
    <MarcoDialogo
      titulo={titulo}
      subtitulo={subtitulo}
      ancho={380}
      cerrar={cerrar}
      principal={{ etiqueta, alPresionar: aplicar }}
      atajos={[
        { tecla: 'ArrowUp', accion: () => sumar(1), etiqueta: 'Sumar 1', alEscribir: true },
        { tecla: 'ArrowDown', accion: () => sumar(-1), etiqueta: 'Restar 1', alEscribir: true },
      ]}
    >
      <div style={{ display: 'flex', alignItems: 'start', gap: 8 }}>
        <BotonIcono icono="remove" etiqueta="Restar 1" estilo="tonal" alPresionar={() => sumar(-1)} />
        <CampoTexto
          valor={texto}
          alCambiar={escribir}
          pista="Cantidad"
          tipo={decimales ? 'decimal' : 'entero'}
          error={error}
          refCampo={campo}
        />
        <BotonIcono icono="add" etiqueta="Sumar 1" estilo="tonal" alPresionar={() => sumar(1)} />
      </div>
    </MarcoDialogo>
  )
}
