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
  /** At the start of the field, for instance a button that opens a chat. */
  inicio?: ReactNode
  deshabilitado?: boolean
}

const PAISES = [
  { valor: 'mexico', etiqueta: '🇲🇽 MX', lada: '+52' },
  { valor: 'usa', etiqueta: '🇺🇸 US', lada: '+1' },
] as const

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
        opciones={PAISES}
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
