/*
 * Shows the products that go with a given one, grouped under headings of which one is open at a
 * time, either as a bare panel or inside a card. Both outer components work out the sections
 * through the same memoised computation and hand them to `Compatibles`, which draws the list and
 * keeps only the chosen heading as state. Opening or adding a product is left to the caller's
 * callbacks.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useMemo, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { precioHoy } from '#business/price/precioHoy'
import { textoPorMedida } from '#business/price/textoPorMedida'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { marca } from '#nav/keyboard/marcas'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { TarjetaSeccion } from '#ui/pages/TarjetaSeccion'
import { ChipStock } from '../ChipStock'
import { mensajeSinCompatibles, type PestanaCompatibles, seccionesCompatibles } from './compatibles'

/**
 * `minWidth: 0` on the button and the name lets them shrink below their content, and
 * `overflowWrap` breaks long words; otherwise a long name could push the price and the add button
 * out of the row.
 */
const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 8,
  '& .pestanas': { display: 'flex', flexWrap: 'wrap', gap: 6 },
  '& .nada': { margin: 0, fontSize: 13.5, color: palette.text.secondary },
  '& ul': { margin: 0, padding: 0, listStyle: 'none' },
  '& li': { display: 'flex', alignItems: 'center', gap: 4 },
  '& li + li': { borderTop: `1px solid ${palette.divider}` },
  '& .articulo': {
    flex: '1 1 0',
    minWidth: 0,
    gap: 10,
    padding: '6px 4px',
    fontSize: 14,
    textAlign: 'start',
    justifyContent: 'start',
    borderRadius: 8,
    '&.Mui-focusVisible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
  },
  '& .nombre': { flex: '1 1 0', minWidth: 0, overflowWrap: 'anywhere', lineHeight: 1.25 },
  '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
  '& strong': { fontVariantNumeric: 'tabular-nums' },
}))

interface PropsCompatibles {
  articulo: Articulo
  alAgregar: (articulo: Articulo) => unknown
  alAbrir: (articulo: Articulo) => unknown
}

/** The whole catalogue is looked through: once for each change of it. */
const useCompatibles = (articulo: Articulo) =>
  useMemo(() => computed(() => seccionesCompatibles(articulo)), [articulo]).get()

/** What goes with a product, one heading at a time; where nothing does, why. */
export const PanelCompatibles = observer((props: PropsCompatibles) => (
  <Compatibles {...props} secciones={useCompatibles(props.articulo)} />
))

/**
 * The sections come in from outside because the card must know whether there are any before it
 * decides to draw itself.
 */
interface PropsSecciones extends PropsCompatibles {
  secciones: readonly PestanaCompatibles[]
}

const Compatibles = observer(({ articulo, secciones, alAgregar, alAbrir }: PropsSecciones) => {
  // Holds the label, not the section, so it still matches after the sections have been worked out
  // again.
  const [elegida, setElegida] = useState('')
  // Nothing chosen yet, or a label that no longer exists, falls back to the first section; only an
  // empty list leaves `seccion` undefined.
  const seccion = secciones.find(({ etiqueta }) => etiqueta === elegida) ?? secciones[0]
  if (!seccion)
    return (
      <Marco>
        <p className="nada">{mensajeSinCompatibles(articulo)}</p>
      </Marco>
    )
  // With a single section there is nothing to switch between, so its label serves only as the
  // accessible name of the list.
  return (
    <Marco>
      {secciones.length > 1 && (
        <div className="pestanas">
          {secciones.map(({ etiqueta, articulos }) => (
            <FichaFiltro
              key={etiqueta}
              etiqueta={etiqueta}
              cuenta={articulos.length}
              activo={etiqueta === seccion.etiqueta}
              alCambiar={() => setElegida(etiqueta)}
            />
          ))}
        </div>
      )}
      <ul aria-label={seccion.etiqueta}>
        {seccion.articulos.map(otro => (
          <li key={otro.idUuid}>
            <ButtonBase
              {...marca('tarjeta', otro.nombre)}
              className="articulo"
              onClick={() => void alAbrir(otro)}
            >
              <RetratoArticulo articulo={otro} lado={34} />
              <span className="nombre">
                {otro.nombre}
                <small>
                  <ChipStock articulo={otro} />
                </small>
              </span>
              <strong>{textoPorMedida(precioHoy(otro).pagado, otro)}</strong>
            </ButtonBase>
            <BotonIcono
              icono="add_shopping_cart_outlined"
              etiqueta={`Agregar ${otro.nombre}`}
              tamano={20}
              alPresionar={() => alAgregar(otro)}
            />
          </li>
        ))}
      </ul>
    </Marco>
  )
})

const Cuerpo = styled('div')({ padding: '10px 10px 10px 14px' })

interface PropsTarjeta extends PropsCompatibles {
  /** Beside a list there is no room to tell why nothing does; and most shops don't ask. */
  siHay?: boolean
}

/** The same as a card on the product's own page, and beside the list. */
export const TarjetaCompatibles = observer((props: PropsTarjeta) => {
  // Unless the caller says otherwise, the card hides when empty only while the `compatibilidad`
  // module is not in use; with the module in use it stays and tells the reason. `siHay` is taken
  // out here so that it isn't passed on to `Compatibles`.
  const { siHay = !moduloEnUso('compatibilidad'), ...deCompatibles } = props
  // Must stay above the early return: hooks have to run in the same order on every render, also
  // when the card draws nothing.
  const secciones = useCompatibles(props.articulo)
  if (siHay && secciones.length === 0) return null
  return (
    <TarjetaSeccion
      icono="hub_outlined"
      titulo="Compatible con este producto"
      cuerpo={
        <Cuerpo>
          <Compatibles {...deCompatibles} secciones={secciones} />
        </Cuerpo>
      }
    />
  )
})
