/*
 * Shows a form field for choosing a place whose value belongs to the parent: `valor` comes in, and
 * choices go out through `alCambiar`. One `SelectorLugar`, made at the first render, is shared by
 * the search box, the map and the location button. Effects hand it each new `valor` and the latest
 * callback. The enlarged map runs on a selector of its own and passes its choices to this one
 * through `elegirResultado`, so they reach the parent the same way.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useId, useState } from 'react'
import { mostrarModalPantallaCompleta } from '../dialogs/dialogos'
import { Boton } from '../fields/Boton'
import { BotonIcono } from '../fields/BotonIcono'
import { MarcoCampo } from '../fields/MarcoCampo'
import { porTema } from '../porTema'
import { enRenglones } from '../text/recorte'
import { vistaPerezosa } from '../vistaPerezosa'
import { BotonMiUbicacion } from './BotonMiUbicacion'
import { BusquedaLugar } from './BusquedaLugar'
import { CENTRO_DE_SIEMPRE, type Lugar, textoCoordenadas } from './lugar'
import { Mapa } from './Mapa'
import { PinMapa } from './PinMapa'
import { SelectorLugar } from './SelectorLugar'

const SelectorCentro = vistaPerezosa(async () => (await import('./SelectorCentro')).SelectorCentro)

const Marco = styled('div')(
  porTema(({ palette }) => ({
    display: 'grid',
    gap: 8,
    '& > .mapa': {
      display: 'flex',
      overflow: 'hidden',
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: 12,
    },
    '& > .elegido': { display: 'flex', alignItems: 'center', gap: 8, minHeight: 36, fontSize: 13 },
    '& > .elegido > span': {
      flex: 1,
      minWidth: 0,
      ...enRenglones(4),
      color: palette.text.secondary,
    },
  })),
)

interface PropsCampoLugar {
  /**
   * Undefined stands for no place: no pin, a hint instead of a name, and no "Quitar".
   */
  valor: Lugar | undefined
  /**
   * Gets undefined when the user presses "Quitar", so a parent has to accept a field that becomes
   * empty.
   */
  alCambiar: (lugar: Lugar | undefined) => void
  /** Above the field, and on the screen on which the map is enlarged. */
  etiqueta: string
  ayuda?: string
  error?: string
  /**
   * Takes away the search, the map's own buttons and "Quitar", and holds the map still; a place
   * already chosen stays in sight.
   */
  deshabilitado?: boolean
  /** Of the map. */
  alto?: number
}

/** On the whole screen. What is chosen there stands in the field afterwards, whatever was typed before. */
const ampliar = ({ valor, etiqueta }: PropsCampoLugar, selector: SelectorLugar) =>
  mostrarModalPantallaCompleta<void>(
    etiqueta,
    cerrar => (
      <SelectorCentro
        lugar={valor}
        inicio={valor ?? CENTRO_DE_SIEMPRE}
        alElegir={selector.elegirResultado}
        cerrar={() => cerrar()}
      />
    ),
    { icono: 'place_outlined' },
  )

/** Where something is: a place on a map, with its name. */
export const CampoLugar = observer((props: PropsCampoLugar) => {
  const { valor, alCambiar, etiqueta, ayuda, error, deshabilitado, alto = 220 } = props
  const id = useId()
  // A box that stays the same object through all renders. The selector is made once and would
  // otherwise go on calling the `alCambiar` of the first render.
  const [actual] = useState(() => ({ alCambiar }))
  // The function runs at the first render, so `lugar` is the first `valor`; later ones arrive
  // through `recibir` below.
  const [selector] = useState(
    () =>
      new SelectorLugar({
        lugar: valor,
        alElegir: lugar => actual.alCambiar(lugar),
        cerca: 15,
        lejos: 11,
        sinInternet:
          'Sin internet: usa GPS o toca el mapa. La búsqueda de dirección requiere red (las coordenadas sí se guardan offline).',
      }),
  )
  // Without a dependency list this runs after every render. It stands first because effects run in
  // their order: whatever the next ones set off meets the new callback.
  useEffect(() => {
    actual.alCambiar = alCambiar
  })
  useEffect(() => selector.recibir(valor), [selector, valor])
  // What `abrir` returns becomes the clean-up of the effect, so the selector is closed when the
  // field goes away.
  useEffect(() => selector.abrir(), [selector])
  // The pin lies over the middle of the map, not at a coordinate. It is therefore drawn only with
  // a `valor`, and `centrado` then makes zooming keep the middle where it is. A place with an
  // empty name is shown by its coordinates.
  return (
    <MarcoCampo id={id} etiqueta={etiqueta} ayuda={ayuda} error={error}>
      <Marco id={id} role="group" aria-label={etiqueta}>
        {!deshabilitado && <BusquedaLugar selector={selector} />}
        <div className="mapa" style={{ height: alto }}>
          <Mapa
            mando={selector.mando}
            etiqueta={`Mapa de ${etiqueta.toLocaleLowerCase('es')}`}
            alTocar={deshabilitado ? undefined : selector.tocar}
            quieto={deshabilitado}
            enFormulario
            centrado={Boolean(valor)}
            botones={
              !deshabilitado && (
                <>
                  <BotonIcono
                    icono="fullscreen"
                    etiqueta="Ampliar mapa"
                    tamano={22}
                    alPresionar={() => ampliar(props, selector)}
                  />
                  <BotonMiUbicacion selector={selector} />
                </>
              )
            }
          >
            {valor && <PinMapa tamano={44} />}
          </Mapa>
        </div>
        <div className="elegido">
          <span>
            {valor
              ? valor.etiqueta || textoCoordenadas(valor)
              : 'Sin destino: toca el mapa, busca o amplía para colocar el pin'}
          </span>
          {valor && !deshabilitado && (
            <Boton variante="texto" etiqueta="Quitar" alPresionar={() => alCambiar(undefined)} />
          )}
        </div>
      </Marco>
    </MarcoCampo>
  )
})
