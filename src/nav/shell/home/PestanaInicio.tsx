/*
 * Shows the home tab: greeting, date and cash register card on top, and below them the tiles that
 * lead to other areas, which can be dragged into another order. ControladorInicio supplies the
 * data, the clock and the tile actions; the views here only read it and hand moves back through
 * mover.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { buscar } from '#app/registry'
import { TarjetaCaja } from '#features/sales/TarjetaCaja'
import { useAtajosInicio } from '#nav/keyboard/useAtajosInicio'
import { useControlador } from '#nav/routes/pagina'
import { IconoWhatsApp } from '#ui/IconoWhatsApp'
import { PildoraCorreo } from '#ui/PildoraCorreo'
import { usePantallaAngosta } from '#ui/pantalla'
import { AreaMosaicos, RejillaMosaicos } from '#ui/RejillaMosaicos'
import { TarjetaMosaico } from '#ui/TarjetaMosaico'
import { BarraSuperiorShell } from '../BarraSuperiorShell'
import { useReordenar } from '../useReordenar'
import { ControladorInicio } from './ControladorInicio'

const ANCHO_ESCRITORIO = 1020

/**
 * Scrolls by itself: without minHeight 0 a flex item won't shrink below its content, and the
 * overflow would never apply.
 */
const Area = styled('main')({
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  '& > .centro': {
    display: 'grid',
    gap: 12,
    maxWidth: 1240,
    margin: '0 auto',
    padding: '12px 12px 20px',
  },
  '& .cabeza': { display: 'grid', gap: 10, alignItems: 'center' },
  '@media (min-width: 768px)': { '& > .centro': { gap: 18, padding: '18px 20px 28px' } },
  [`@media (min-width: ${ANCHO_ESCRITORIO}px)`]: {
    '& .cabeza': { gridTemplateColumns: 'minmax(0, 3fr) minmax(0, 3fr) minmax(0, 3fr)', gap: 20 },
  },
})

const Saludo = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: '4px 10px',
  minWidth: 0,
  '& h2': { margin: 0, fontSize: 19, fontWeight: 700, letterSpacing: -0.4, lineHeight: 1.2 },
  '& .fecha': { flexBasis: '100%', fontSize: 13.5, color: palette.text.secondary },
  '& .fecha::first-letter': { textTransform: 'uppercase' },
  '@media (min-width: 768px)': { '& h2': { fontSize: 26 } },
}))

/**
 * The cells are found by data-lugar, which TarjetasInicio sets. The held tile ignores the pointer,
 * so that the one beneath it can be hit.
 */
const Mosaicos = styled(RejillaMosaicos)(({ theme: { palette } }) => ({
  '& > [data-lugar]': {
    position: 'relative',
    display: 'grid',
    transition: 'opacity 120ms',
    userSelect: 'none',
  },
  '& > [data-en-mano]': {
    zIndex: 5,
    pointerEvents: 'none',
    opacity: 0.92,
    filter: 'drop-shadow(0 10px 18px #0005)',
  },
  '& > [data-destino]::after': {
    content: '""',
    position: 'absolute',
    inset: -3,
    borderRadius: 18,
    border: `2px solid ${palette.marca.acento}`,
    pointerEvents: 'none',
  },
  // The handle shows to whoever could take it.
  '& .asa': { opacity: 0, transition: 'opacity 120ms' },
  '& > :hover .asa, & > :focus-within .asa': { opacity: 0.7 },
}))

/**
 * Built once, as formatters are costly to create. Spanish weekdays come in lower case, hence the
 * first-letter rule in Saludo.
 */
const fechaLarga = new Intl.DateTimeFormat('es-MX', { weekday: 'long', day: 'numeric', month: 'long' })

/**
 * An observer of its own, so that a change of inicio.ahora redraws the header without redrawing
 * the tiles. Titles serve as keys and must be unique.
 */
const TarjetasInicio = observer(({ inicio }: { inicio: ControladorInicio }) => {
  // The method is passed detached from its object, so mover has to be bound to the controller.
  const reordenar = useReordenar<HTMLDivElement>(inicio.mover)
  return (
    <AreaMosaicos>
      <Mosaicos {...reordenar}>
        {inicio.mosaicos.map(({ titulo, icono, color, marca, accion }, lugar) => (
          <div key={titulo} data-lugar={lugar}>
            <TarjetaMosaico
              titulo={titulo}
              icono={icono}
              color={color}
              dibujo={marca === 'whatsapp' ? <IconoWhatsApp tamano={30} /> : undefined}
              alPresionar={accion}
              movible
            />
          </div>
        ))}
      </Mosaicos>
    </AreaMosaicos>
  )
})

/** The first thing that one sees in the morning: how the shop stands, and the way to everything else. */
export const PestanaInicio = observer(() => {
  const inicio = useControlador('ControladorInicio', () => new ControladorInicio())
  const angosta = usePantallaAngosta()
  // The arrow returns the result of seguirHora to React as the cleanup; with braces and no return,
  // it would be lost and the clock would not be stopped on leaving.
  useEffect(() => inicio.seguirHora(), [inicio])
  useAtajosInicio()
  return (
    <>
      <BarraSuperiorShell />
      <Area>
        <div className="centro">
          <div className="cabeza">
            <Saludo>
              <h2>{inicio.saludo}</h2>
              <PildoraCorreo correo={inicio.correo} />
              {!angosta && <span className="fecha">{fechaLarga.format(inicio.ahora)}</span>}
            </Saludo>
            <TarjetaCaja
              ahora={inicio.ahora}
              quien={inicio.deQuien}
              alPresionar={() => buscar('EstadoPestanasVentas').irAPestanaShell('venta')}
            />
          </div>
          <TarjetasInicio inicio={inicio} />
        </div>
      </Area>
    </>
  )
})
