/*
 * Draws the state of a scale link and the weight that lies on the scale, and keeps no state of its
 * own. The component is an observer, so it redraws when a service field that it has read changes,
 * and nothing here polls or subscribes by hand. Control goes back to the service by one button,
 * shown while porElegir is set, with which the user chooses the Bluetooth scale again.
 */
import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Boton } from '#ui/fields/Boton'
import type { EstadoBascula, ServicioBascula } from './ServicioBascula'

/**
 * A new EstadoBascula without an entry here doesn't compile.
 */
const ESTADOS: Record<EstadoBascula, [texto: string, color: string]> = {
  apagada: ['Sin báscula', '#757575'],
  conectando: ['Conectando...', '#f57c00'],
  conectada: ['Conectada', '#388e3c'],
  sinSenal: ['Sin señal', '#d32f2f'],
  error: ['Error', '#d32f2f'],
}

/**
 * The cast gives back the type of Card: styled() loses its component prop, which the panel needs
 * to be drawn as a section.
 */
const Marco = styled(Card)(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 8,
  padding: 16,
  backgroundColor: palette.marca.campo,
  '& .estado': { display: 'flex', alignItems: 'center', gap: 6, minHeight: 26 },
  '& .punto': { width: 12, height: 12, borderRadius: '50%' },
  '& .ficha': { marginLeft: 'auto', padding: '3px 10px', borderRadius: 20, fontSize: 13, fontWeight: 600 },
  '& .estable': { background: '#c8e6c9', color: '#1b5e20' },
  '& .moviendo': { background: '#ffe0b2', color: '#7a3500' },
  '& .sobrecarga': { fontWeight: 700, color: palette.error.main },
  '& output': {
    fontSize: 'clamp(40px, 12vw, 64px)',
    fontWeight: 800,
    lineHeight: 1.1,
    textAlign: 'center',
    fontVariantNumeric: 'tabular-nums',
    whiteSpace: 'nowrap',
  },
  '& output.moviendose': { color: palette.warning.main },
  '& p': { margin: 0, textAlign: 'center' },
  '& .falla': { color: palette.error.main },
})) as typeof Card

/** The link to the scale, and what lies on it. */
export const PanelLecturaBascula = observer(({ servicio }: { servicio: ServicioBascula }) => {
  // pesoNeto is already without the container: 1.5 kg with a tara of 0.35 shows 1.150, and no
  // reading shows dashes. An overload is never estable, so its figure takes the moving colour too.
  const { estado, lectura, pesoNeto, tara, mensaje, porElegir } = servicio
  const [texto, color] = ESTADOS[estado]
  return (
    <Marco component="section" aria-label="Lectura de la báscula">
      <div className="estado" role="status">
        <span className="punto" style={{ background: color }} />
        {texto}
        {lectura &&
          (lectura.sobrecarga ? (
            <span className="ficha sobrecarga">SOBRECARGA</span>
          ) : (
            <span className={`ficha ${lectura.estable ? 'estable' : 'moviendo'}`}>
              {lectura.estable ? 'Estable' : 'Moviendo'}
            </span>
          ))}
      </div>
      <output aria-label="Peso" className={lectura && !lectura.estable ? 'moviendose' : undefined}>
        {pesoNeto === undefined ? '--.---' : pesoNeto.toFixed(3)} kg
      </output>
      {tara > 0 && <p>Tara: {tara.toFixed(3)} kg</p>}
      {mensaje && <p className="falla">{mensaje}</p>}
      {porElegir && (
        <Boton icono="bluetooth" etiqueta="Volver a conectar" alPresionar={servicio.volverAElegir} />
      )}
    </Marco>
  )
})
