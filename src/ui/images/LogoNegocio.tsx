import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { buscarOpcional } from '#registry'
import { Imagen } from './Imagen'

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

/** The logo of the business: the copy on this device, else the one in the cloud. */
export const LogoNegocio = observer(
  ({ url, ancho, alto, ajuste = 'contain', radio, sustituto }: PropsLogo) => {
    const propio = buscarOpcional('MediaLocalStore')?.entrada('logo', 'negocio')
    const referencia = propio ? rutaMedia(propio) : url.trim().replace(/^local:.*/, '')
    if (!referencia) return sustituto
    return (
      <Caja style={{ width: ancho, height: alto, borderRadius: radio }}>
        <Imagen
          // A new logo has the path of the old one.
          key={propio?.hash}
          referencia={referencia}
          ajuste={ajuste}
          sustituto={sustituto}
          etiqueta="Logo del negocio"
        />
      </Caja>
    )
  },
)
