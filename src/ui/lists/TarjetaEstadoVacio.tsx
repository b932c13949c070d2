/*
 * Draws a centred card for a place with nothing to show: an icon in a round seal, a title, a
 * message and up to two buttons. The card keeps no state; its props alone decide what appears, and
 * a press goes straight to the handler that was passed in.
 */
import { styled } from '@mui/material/styles'
import { Boton } from '../fields/Boton'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'

export interface PropsEstadoVacio {
  titulo: string
  mensaje: string
  icono: string
  /**
   * Decides whether the main button exists: where it is missing or empty, `iconoBoton` and
   * `alPulsar` have no effect. `otra` doesn't depend on it and may stand alone.
   */
  textoBoton?: string
  iconoBoton?: string
  alPulsar?: () => unknown
  /** Another way to it, as a list that somebody has already. */
  otra?: { readonly etiqueta: string; readonly icono: string; readonly alPresionar: () => unknown }
}

/**
 * The left margin applies only to a button that follows another, so a single one stays centred.
 */
const Lugar = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    justifyContent: 'center',
    padding: '24px 20px',
    '& > div': {
      width: '100%',
      maxWidth: 420,
      padding: '16px 0',
      textAlign: 'center',
    },
    '& .sello': {
      display: 'inline-flex',
      padding: 18,
      marginBottom: 18,
      borderRadius: '50%',
      backgroundColor: palette.marca.suave,
      color: palette.marca.enSuave,
    },
    '& h2': { margin: 0, fontSize: 18, fontWeight: 700, letterSpacing: -0.2, lineHeight: 1.25 },
    '& p': { margin: '8px 0 0', fontSize: 14, lineHeight: 1.35, color: palette.text.secondary },
    '& .MuiButton-root': { marginTop: 22 },
    '& .MuiButton-root + .MuiButton-root': { marginLeft: 8 },
  })),
)

/** Says why there is nothing to see, and offers what to do about it. */
export function TarjetaEstadoVacio({
  titulo,
  mensaje,
  icono,
  textoBoton,
  iconoBoton,
  alPulsar,
  otra,
}: PropsEstadoVacio) {
  return (
    <Lugar data-vacio>
      <div>
        <span className="sello">
          <Icono nombre={icono} tamano={36} />
        </span>
        <h2>{titulo}</h2>
        <p>{mensaje}</p>
        {textoBoton && (
          <Boton etiqueta={textoBoton} icono={iconoBoton} variante="relleno" alPresionar={alPulsar} />
        )}
        {otra && <Boton variante="texto" {...otra} />}
      </div>
    </Lugar>
  )
}
