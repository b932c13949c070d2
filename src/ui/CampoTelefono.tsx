import type { ReactNode } from 'react'

export type PaisTelefonoCliente = 'mexico' | 'usa'

export interface PropsCampoTelefono {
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

export function CampoTelefono(_props: PropsCampoTelefono) {
  return null
}
