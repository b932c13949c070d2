import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { buscar } from '#registry'
import { copiarCampo } from '#ui/dialogs/avisos'
import { textoClaveSat } from './ClavesSat'

const Copiar = styled('button')({
  padding: 0,
  verticalAlign: 'top',
  cursor: 'copy',
  '&:hover': { textDecoration: 'underline' },
})

/** Whoever scrolls past asks nobody. */
const MS_A_LA_VISTA = 400

/** In the row of a product: its key for the tax authority, and what that stands for. A click copies it. */
export const ChipClaveSat = observer(({ articulo }: { articulo: Articulo }) => {
  const claves = buscar('ClavesSat')
  const clave = articulo.claveProdServ.trim()
  const completa = /^\d{8}$/.test(clave)
  useEffect(() => {
    if (!completa) return
    const espera = setTimeout(() => void claves.preguntar('prodServ', clave), MS_A_LA_VISTA)
    return () => clearTimeout(espera)
  }, [claves, clave, completa])
  if (!completa) return null
  return (
    <span>
      <Copiar
        type="button"
        aria-label={`Copiar clave SAT ${clave}`}
        title="Copiar clave SAT"
        tabIndex={-1}
        onClick={() => copiarCampo('Clave SAT', clave)}
      >
        SAT {textoClaveSat({ clave, descripcion: claves.nombreDe('prodServ', clave) ?? '' })}
      </Copiar>
    </span>
  )
})
