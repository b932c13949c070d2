import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { buscarOpcional } from '#app/registry'
import type {} from '#ui/FuenteImagenes'
import { Imagen } from '#ui/Imagen'

interface PropsLogo {
  /** As the settings keep it: a web address, or "local:…" for one that only this device has. */
  url: string
  ancho: number
  alto: number
  ajuste?: 'cover' | 'contain'
  radio?: number
  /** Where there is no logo. */
  sustituto: ReactNode
}

const Caja = styled('span')({ display: 'block', flexShrink: 0, overflow: 'hidden' })

const soloAqui = (url: string) => url.startsWith('local:')

/** The logo of the business: the copy on this device, else the one in the cloud. */
export function LogoNegocio({ url, ancho, alto, ajuste = 'contain', radio, sustituto }: PropsLogo) {
  const pedido = url.trim()
  const copia = pedido && buscarOpcional('FuenteImagenes')?.copiaLocal(pedido)
  const referencia = copia || (soloAqui(pedido) ? '' : pedido)
  if (!referencia) return sustituto
  return (
    <Caja style={{ width: ancho, height: alto, borderRadius: radio }}>
      <Imagen referencia={referencia} ajuste={ajuste} sustituto={sustituto} etiqueta="Logo del negocio" />
    </Caja>
  )
}
