/*
 * Fills a screen with a map that moves below a fixed pin. The `SelectorLugar` made here serves the
 * search, the map and the location button, and hands places to `alElegir` while the user is still
 * looking. "Listo", by button or by F2, settles on the centre and closes the screen.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { Boton } from '../fields/Boton'
import { BotonMiUbicacion } from './BotonMiUbicacion'
import { BusquedaLugar } from './BusquedaLugar'
import { type Lugar, type Punto, textoCoordenadas } from './lugar'
import { Mapa } from './Mapa'
import { PinMapa } from './PinMapa'
import { SelectorLugar } from './SelectorLugar'

const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexDirection: 'column',
  flex: 1,
  minHeight: 0,
  '& > .busca': { padding: '8px 12px' },
  '& > .busca > small': { display: 'block', marginTop: 6, fontSize: 13, color: palette.text.secondary },
  '& > footer': {
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    padding: '8px 12px max(12px, env(safe-area-inset-bottom))',
  },
  '& > footer > span': { flex: 1, minWidth: 0, fontSize: 14, overflowWrap: 'anywhere' },
}))

interface PropsSelector {
  /**
   * The place chosen so far, if there is one; without it the footer starts with the coordinates of
   * `inicio`.
   */
  lugar: Lugar | undefined
  inicio: Punto
  /** Each place on the way to the last one. */
  alElegir: (lugar: Lugar) => void
  /**
   * Called by `listo` once the centre has been accepted; it takes no place, as that travels
   * through `alElegir`.
   */
  cerrar: () => void
}

/** A whole screen to choose a place: the pin stays in the middle, and the map moves below it. */
export const SelectorCentro = observer(({ lugar, inicio, alElegir, cerrar }: PropsSelector) => {
  // Unlike the field in the form, this screen draws its pin without any condition, hence `conPin`.
  const selector = useControlador(
    'SelectorCentro',
    () =>
      new SelectorLugar({
        lugar,
        inicio,
        alElegir,
        conPin: true,
        cerca: 16,
        lejos: 14,
        sinInternet: 'Sin internet: mueve el mapa o usa GPS para coordenadas.',
      }),
  )
  // Returns what `abrir` gives back, so that leaving the screen also closes the selector.
  useEffect(() => selector.abrir(), [selector])
  // The order matters: the centre is accepted while the selector is still open, and closing comes
  // after. Button and key share this function, so both end the same way.
  const listo = () => {
    selector.aceptarCentro()
    cerrar()
  }
  useAtajos(21, [{ tecla: 'F2', accion: listo, etiqueta: 'Listo' }])
  return (
    <Marco>
      <div className="busca">
        <BusquedaLugar selector={selector} />
        <small>Mueve el mapa: el pin queda en el centro. Busca o usa GPS.</small>
      </div>
      <Mapa
        mando={selector.mando}
        etiqueta="Mapa: muévelo con las flechas hasta el lugar"
        alTocar={selector.tocar}
        centrado
        botones={<BotonMiUbicacion selector={selector} />}
      >
        <PinMapa tamano={52} />
      </Mapa>
      <footer>
        <span>{selector.lugar?.etiqueta || textoCoordenadas(selector.lugar ?? inicio)}</span>
        <Boton variante="relleno" icono="check" etiqueta="Listo" alPresionar={listo} />
      </footer>
    </Marco>
  )
})
