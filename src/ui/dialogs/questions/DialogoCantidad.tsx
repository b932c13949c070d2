import { useRef, useState } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { BotonIcono } from '../../fields/BotonIcono'
import { CampoTexto } from '../../fields/CampoTexto'
import { cantidadPesada, formatearCantidad, leerDinero } from '../../text/formato'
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

  const leer = (escrito = texto) => {
    const valor = leerDinero(escrito)
    return valor !== undefined && (decimales || Number.isInteger(valor)) ? valor : undefined
  }
  const alcanza = (valor: number) => valor > 0 || (conCero && valor === 0)
  const escribir = (nuevo: string) => {
    setTexto(nuevo)
    setError(undefined)
  }
  const sumar = (paso: number) => {
    const suma = (leer() ?? inicial) + paso
    if (alcanza(suma) && suma <= maximo) escribir(cantidadPesada(suma))
    requestAnimationFrame(() => campo.current?.select())
  }
  const defectoDe = (valor: number | undefined) => {
    if (valor === undefined) return 'Ingresa una cantidad válida'
    if (!alcanza(valor)) return 'La cantidad debe ser mayor a 0'
    return valor > maximo ? `Solo son ${formatearCantidad(maximo)}` : undefined
  }
  const aplicar = (escrito = texto) => {
    const valor = leer(escrito)
    const defecto = defectoDe(valor)
    if (!defecto) {
      cerrar(valor)
      return true
    }
    setError(defecto)
    campo.current?.select()
    return false
  }
  useAtajos(20, [], {
    // What the scanner had typed is gone from the field by now.
    alEscanear: alEscanear && (codigo => aplicar(campo.current?.value ?? '') && alEscanear(codigo)),
  })

  return (
    <MarcoDialogo
      titulo={titulo}
      subtitulo={subtitulo}
      ancho={380}
      cerrar={cerrar}
      principal={{ etiqueta, alPresionar: () => void aplicar() }}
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
