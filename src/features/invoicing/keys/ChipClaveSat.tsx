import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { buscar } from '#registry'
import { copiarCampo } from '#ui/dialogs/avisos'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'
import { nombrarClaveSat } from './ClavesSat'

/** Beside the key, not all of it: whoever clicks on the row means the product. */
const Copiar = styled('button')({
  flexShrink: 0,
  marginLeft: 4,
  padding: 0,
  lineHeight: 0,
  opacity: 0,
  cursor: 'copy',
  'article:hover &': { opacity: 0.8 },
  // No finger would hit it: the product's page copies its keys, too.
  '@media (hover: none)': { display: 'none' },
})

/** Whoever scrolls past asks nobody. */
const MS_A_LA_VISTA = 400

interface PropsChip {
  articulo: Articulo
  /** The key alone, and only to be read. */
  corta?: boolean
}

/** In the row of a product: its keys for the tax authority, and what they stand for. The sign beside them copies the first one. */
export const ChipClaveSat = observer(({ articulo, corta }: PropsChip) => {
  const claves = buscar('ClavesSat')
  const clave = articulo.claveProdServ.trim()
  const unidad = articulo.claveUnidad.trim()
  const completa = /^\d{8}$/.test(clave)
  useEffect(() => {
    if (!completa || corta) return
    const espera = setTimeout(() => {
      void claves.preguntar('prodServ', clave)
      void claves.preguntar('unidad', unidad)
    }, MS_A_LA_VISTA)
    return () => clearTimeout(espera)
  }, [claves, clave, unidad, completa, corta])
  if (!completa) return null
  return (
    <span style={corta ? undefined : { display: 'inline-flex', minWidth: '18ch' }}>
      <span style={enUnRenglon}>
        SAT {corta ? clave : nombrarClaveSat('prodServ', clave)}
        {!corta && unidad && ` · ${nombrarClaveSat('unidad', unidad)}`}
      </span>
      {!corta && (
        <Copiar
          type="button"
          aria-label={`Copiar clave SAT ${clave}`}
          title="Copiar clave SAT"
          tabIndex={-1}
          onClick={() => copiarCampo('Clave SAT', clave)}
        >
          <Icono nombre="content_copy" tamano={14} />
        </Copiar>
      )}
    </span>
  )
})
