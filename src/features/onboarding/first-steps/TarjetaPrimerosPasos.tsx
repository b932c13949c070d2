/*
 * Draws the card of the steps still open, with a progress bar and one button for each step. State
 * comes from the object that obtenerPrimerosPasos gives; as a MobX observer, the card draws itself
 * again when the values it read change. While mounted it keeps that object following events
 * through seguir. A click opens the step's route if it has one, else runs the step's own action,
 * in both cases inside intentar.
 */
import ButtonBase from '@mui/material/ButtonBase'
import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { intentar } from '#ui/dialogs/intentar'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { abrirLugar } from '#ui/pages/abrirLugar'
import { Icono } from '#ui/text/Icono'
import { obtenerPrimerosPasos } from '../PrimerosPasos'

/**
 * The cast gives back the type of Card, because styled loses the component prop that turns the
 * card into a section below. In the grid, min(250px, 100%) keeps a column from growing wider than
 * a narrow card: at 200 px there is one column of 200.
 */
const Marco = styled(Card)(({ theme: { palette } }) => ({
  padding: '6px 8px 8px 14px',
  '& .cabeza': { display: 'flex', alignItems: 'center', gap: 12 },
  '& h2': { margin: 0, fontSize: 15, fontWeight: 700 },
  '& .MuiLinearProgress-root': { flex: 1, maxWidth: 160, height: 6, borderRadius: 3 },
  '& .cuenta': { flex: 1, fontSize: 13, color: palette.text.secondary },
  '& .pasos': {
    display: 'grid',
    gridTemplateColumns: 'repeat(auto-fit, minmax(min(250px, 100%), 1fr))',
    gap: 6,
    marginLeft: -6,
  },
  '& .paso': {
    justifyContent: 'start',
    alignItems: 'start',
    gap: 10,
    padding: 8,
    borderRadius: 12,
    textAlign: 'start',
    '&:hover': { background: palette.action.hover },
    '&.Mui-focusVisible': { outline: `2px solid ${palette.marca.acento}` },
  },
  '& .paso .icono': { color: palette.primary.main },
  '& .titulo': { fontWeight: 600, fontSize: 14, lineHeight: 1.3 },
  '& .descripcion': { fontSize: 13, lineHeight: 1.3, color: palette.text.secondary },
})) as typeof Card

/** What a new business does first, each with the way to it. Nothing once it is done. */
export const TarjetaPrimerosPasos = observer(() => {
  const pasos = obtenerPrimerosPasos()
  // The arrow hands React the function that seguir returns, so following stops on unmount. The
  // hook must stay above the early return, as hooks have to run in the same order on each render;
  // events are therefore followed even while the card shows nothing.
  useEffect(() => pasos.seguir(), [pasos])
  if (!pasos.visible) return null
  const total = pasos.posibles.length
  // Counted from what is pending, so that count, bar and buttons agree: with 6 possible and 4
  // pending it reads 2 of 6, and the bar stands at a third.
  const hechos = total - pasos.pendientes.length
  return (
    <Marco component="section" aria-label="Primeros pasos">
      <div className="cabeza">
        <h2>Primeros pasos</h2>
        <BarraAvance etiqueta="Primeros pasos" fraccion={hechos / total} aria-hidden />
        <span className="cuenta">
          {hechos} de {total}
        </span>
        <BotonIcono icono="close" etiqueta="Ocultar primeros pasos" tamano={20} alPresionar={pasos.ocultar} />
      </div>
      <div className="pasos">
        {pasos.pendientes.map(({ clave, titulo, descripcion, icono, ruta, ajuste, abrir }) => (
          <ButtonBase
            key={clave}
            className="paso"
            {...marca('tarjeta', titulo, icono)}
            onClick={() => void intentar(() => (ruta ? abrirLugar(ruta, ajuste) : abrir?.()))}
          >
            <Icono nombre={icono} tamano={22} />
            <span>
              <div className="titulo">{titulo}</div>
              <div className="descripcion">{descripcion}</div>
            </span>
          </ButtonBase>
        ))}
      </div>
    </Marco>
  )
})
