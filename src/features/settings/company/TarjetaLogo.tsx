/*
 * Shows the current logo in a frame, with a button to replace it and a choice of what the top bar
 * displays. Both controls act at once on what this device keeps, apart from the form around the
 * card, and both are disabled without the permission to edit. As an observer the card is redrawn
 * when the logo address or the display mode changes.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { LogoNegocio } from '#ui/images/LogoNegocio'
import { Icono } from '#ui/text/Icono'
import { cargarLogo } from './cargarLogo'
import { puedeEditarEmpresa } from './formularioEmpresa'

/**
 * The values are what the preference stores, so they can't be renamed as freely as the labels.
 */
const MARCAS = [
  { valor: 'mixto', etiqueta: 'Logo y nombre' },
  { valor: 'solo_logo', etiqueta: 'Solo logotipo' },
  { valor: 'solo_nombre', etiqueta: 'Solo nombre' },
] as const

/**
 * Taken from both sides of the frame together, which leaves 8 px around the logo: 104 becomes 88,
 * and 210 × 78 becomes 194 × 62.
 */
const MARGEN = 16

/**
 * The text beside the frame asks for 220 px, and where the row hasn't that much left it wraps
 * below. The transition softens the change of size when another display mode is chosen.
 */
const Tarjeta = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 14,
  '& .vista': {
    display: 'grid',
    placeItems: 'center',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    color: palette.text.secondary,
    transition: 'width 180ms, height 180ms',
  },
  '& .cargar': { display: 'grid', justifyItems: 'start', gap: 6, flex: '1 1 220px' },
  '& small': { fontSize: 13, color: palette.text.secondary },
}))

const Rotulo = styled('div')(({ theme: { palette } }) => ({
  marginBottom: 4,
  fontSize: 13,
  fontWeight: 600,
  color: palette.text.secondary,
}))

/** The logo, and how the top bar shows the business. */
export const TarjetaLogo = observer(() => {
  const preferencias = buscar('PreferenciasApp')
  const { empresaLogoUrl, empresaModoMarca } = preferencias
  // A logo that stands alone gets a wide frame, while the other two modes share a square one.
  const [ancho, alto] = empresaModoMarca === 'solo_logo' ? [210, 78] : [104, 104]
  // The substitute icon tells two cases apart: a broken picture when there is an address, a
  // building when no logo was ever set.
  return (
    <>
      <Tarjeta data-campo="logo">
        <div className="vista" style={{ width: ancho, height: alto }}>
          <LogoNegocio
            url={empresaLogoUrl}
            ancho={ancho - MARGEN}
            alto={alto - MARGEN}
            sustituto={<Icono nombre={empresaLogoUrl ? 'broken_image_outlined' : 'business'} tamano={42} />}
          />
        </div>
        <div className="cargar">
          <Boton
            icono="upload_rounded"
            etiqueta={empresaLogoUrl ? 'Cambiar logotipo' : 'Cargar logotipo'}
            alPresionar={cargarLogo}
            deshabilitado={!puedeEditarEmpresa()}
          />
          <small>
            Sugerido para PDF y sitio/barra: PNG o WebP con fondo transparente. Cuadrado 512 × 512 px (logo +
            nombre) o horizontal hasta 600 × 200 px (solo logotipo).
          </small>
        </div>
      </Tarjeta>
      <div>
        <Rotulo>En la barra superior mostrar</Rotulo>
        <SelectorSegmentos
          etiqueta="En la barra superior mostrar"
          valor={empresaModoMarca}
          opciones={MARCAS}
          alCambiar={modo => preferencias.cambiar({ empresaModoMarca: modo })}
          deshabilitado={!puedeEditarEmpresa()}
        />
      </div>
    </>
  )
})
