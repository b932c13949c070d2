import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { CampoTexto } from './CampoTexto'
import { Desplegable } from './Desplegable'
import { leerTelefono, type PaisTelefonoCliente } from './leerTelefono'
import { soloDigitos } from './textoCampo'

export type { PaisTelefonoCliente }

interface PropsCampoTelefono {
  /** The ten local digits, without the country's prefix. */
  valor: string
  alCambiar: (valor: string) => void
  pais: PaisTelefonoCliente
  alCambiarPais: (pais: PaisTelefonoCliente) => void
  etiqueta?: string
  error?: string
  ayuda?: ReactNode
  /** At the end of the field, for instance a button that opens a chat: before it, Tab would lead there and not to the number. */
  final?: ReactNode
  deshabilitado?: boolean
}

const PAISES = [
  { valor: 'mexico', bandera: '🇲🇽', siglas: 'MX', lada: '+52' },
  { valor: 'usa', bandera: '🇺🇸', siglas: 'US', lada: '+1' },
] as const

let banderas: boolean | undefined
/** Not every system has flags among its letters: there two more letters or empty boxes would stand before the name. */
function hayBanderas(): boolean {
  if (banderas !== undefined) return banderas
  const pincel = document.createElement('canvas').getContext('2d', { willReadFrequently: true })
  if (!pincel) return false
  pincel.font = '24px sans-serif'
  pincel.fillText(PAISES[0].bandera, 0, 24)
  const { data } = pincel.getImageData(0, 0, 32, 32)
  // Letters and boxes are black.
  banderas = data.some((color, i) => i % 4 < 3 && color > 60)
  return banderas
}

const Fila = styled('div')({
  display: 'grid',
  gridTemplateColumns: '108px minmax(0, 1fr)',
  gap: 8,
  width: '100%',
})

export function CampoTelefono({
  pais,
  alCambiar,
  alCambiarPais,
  etiqueta = 'Teléfono',
  deshabilitado,
  ...campo
}: PropsCampoTelefono) {
  const lada = PAISES.find(uno => uno.valor === pais)?.lada
  const opciones = PAISES.map(({ valor, bandera, siglas }) => ({
    valor,
    etiqueta: hayBanderas() ? `${bandera} ${siglas}` : siglas,
  }))
  const escribir = (texto: string) => {
    const { local, pais: suyo } = leerTelefono(texto)
    if (suyo && suyo !== pais) alCambiarPais(suyo)
    alCambiar(local)
  }
  return (
    <Fila>
      <Desplegable
        etiqueta="País"
        valor={pais}
        opciones={opciones}
        alCambiar={alCambiarPais}
        deshabilitado={deshabilitado}
      />
      <CampoTexto
        {...campo}
        etiqueta={`${etiqueta} (${lada})`}
        pista="10 dígitos"
        tipo="telefono"
        filtro={soloDigitos}
        alCambiar={escribir}
        deshabilitado={deshabilitado}
      />
    </Fila>
  )
}
