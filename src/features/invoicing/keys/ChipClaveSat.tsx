import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { buscar } from '#registry'
import { copiarCampo } from '#ui/dialogs/avisos'
import { type CatalogoSat, textoClaveSat } from './ClavesSat'

const Copiar = styled('button')({
  padding: 0,
  verticalAlign: 'top',
  cursor: 'copy',
  '&:hover': { textDecoration: 'underline' },
})

/** Whoever scrolls past asks nobody. */
const MS_A_LA_VISTA = 400

/** In the row of a product: its keys for the tax authority, and what they stand for. A click copies the first one. */
export const ChipClaveSat = observer(({ articulo }: { articulo: Articulo }) => {
  const claves = buscar('ClavesSat')
  const clave = articulo.claveProdServ.trim()
  const unidad = articulo.claveUnidad.trim()
  const completa = /^\d{8}$/.test(clave)
  useEffect(() => {
    if (!completa) return
    const espera = setTimeout(() => {
      void claves.preguntar('prodServ', clave)
      void claves.preguntar('unidad', unidad)
    }, MS_A_LA_VISTA)
    return () => clearTimeout(espera)
  }, [claves, clave, unidad, completa])
  if (!completa) return null
  const nombrar = (catalogo: CatalogoSat, clave: string) =>
    textoClaveSat({ clave, descripcion: claves.nombreDe(catalogo, clave) ?? '' })
  return (
    <span>
      <Copiar
        type="button"
        aria-label={`Copiar clave SAT ${clave}`}
        title="Copiar clave SAT"
        tabIndex={-1}
        onClick={() => copiarCampo('Clave SAT', clave)}
      >
        SAT {nombrar('prodServ', clave)}
        {unidad && ` · ${nombrar('unidad', unidad)}`}
      </Copiar>
    </span>
  )
})
