import { useRef, useState } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { CampoTexto } from '../../fields/CampoTexto'
import { BotonEscanear } from '../../scanner/BotonEscanear'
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

  const escribir = (nuevo: string) => {
    setTexto(nuevo)
    setError(undefined)
  }
  const anotar = (leido: string) => escribir(lineas ? `${texto.trim()}\n${leido}\n`.trimStart() : leido)
  const terminar = (escrito = texto) => {
    const limpio = escrito.trim()
    const falta = validar?.(limpio)
    if (!falta) {
      cerrar(limpio)
      return true
    }
    // Nothing more to close: whoever reads it types on.
    setError(falta)
    campo.current?.focus()
    return false
  }
  const seguirCon = (codigo: string) => {
    // What the scanner had typed is gone from the field by now. Where nobody typed anything there is no answer.
    const escrito = campo.current?.value.trim() ?? ''
    if (escrito === inicial) cerrar()
    else if (!terminar(escrito)) return
    alEscanear?.(codigo)
  }
  useAtajos(20, [], { alEscanear: alEscanear && seguirCon })

  return (
    <MarcoDialogo
      titulo={titulo}
      cerrar={cerrar}
      principal={{ etiqueta: guardar, alPresionar: () => void terminar() }}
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
