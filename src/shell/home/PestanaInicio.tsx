import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useDeferredValue, useEffect } from 'react'
import { ChipCreditos } from '#features/access/ChipCreditos'
import { AvisoClientesListaSat } from '#features/customers/list/AvisoClientesListaSat'
import { TarjetaPrimerosPasos } from '#features/onboarding/first-steps/TarjetaPrimerosPasos'
import { abrirVentasDelCorte } from '#features/sales/cash/abrirCaja'
import { TarjetaCaja } from '#features/sales/cash/TarjetaCaja'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { useControlador, useEstaALaVista, useEstaArriba } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { BarraSuperiorShell } from '#shell/BarraSuperiorShell'
import { useAtajosInicio } from '#shell/keyboard/useAtajosInicio'
import { PildoraCorreo } from '#shell/PildoraCorreo'
import { BuscadorOpciones } from '#shell/search/BuscadorOpciones'
import { AreaMosaicos, CON_HOLGURA, RejillaMosaicos } from '#ui/pages/RejillaMosaicos'
import { TarjetaMosaico } from '#ui/pages/TarjetaMosaico'
import { ANCHO_MAXIMO, usePantallaAngosta } from '#ui/pantalla'
import { fechaConDia } from '#ui/text/formato'
import { IconoWhatsApp } from '#ui/text/IconoWhatsApp'
import { useReordenar } from '#ui/useReordenar'
import { ControladorInicio } from './ControladorInicio'

const ANCHO_ESCRITORIO = 1020

const Area = styled('main')({
  flex: '1 1 0',
  minHeight: 0,
  // Where all tiles just fit, Firefox would keep the bar for a sideways scroll, and with it the other one.
  overflow: 'hidden auto',
  '& > .centro': {
    display: 'grid',
    gap: 12,
    maxWidth: ANCHO_MAXIMO,
    margin: '0 auto',
    padding: '12px 10px 20px',
  },
  '& .cabeza': { display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 12 },
  '@media (min-width: 768px)': { '& > .centro': { gap: 16, padding: '16px 16px 24px' } },
  [`@media (min-width: ${ANCHO_ESCRITORIO}px)`]: {
    '& .cabeza': {
      gridTemplateAreas: '"saludo caja" "busqueda caja"',
      gridTemplateColumns: 'minmax(0, 3fr) minmax(0, 2fr)',
      columnGap: 24,
    },
    '& .caja': { gridArea: 'caja', display: 'grid' },
    '& .busqueda': { gridArea: 'busqueda' },
  },
})

/** On a phone the search is where the thumb is. */
const Pie = styled('div')(({ theme: { palette } }) => ({
  position: 'relative',
  zIndex: 1,
  flexShrink: 0,
  padding: '8px 10px',
  borderTop: `1px solid ${palette.divider}`,
  background: palette.background.default,
}))

const Saludo = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'baseline',
  gap: '4px 14px',
  minWidth: 0,
  '& h2': { margin: 0, fontSize: 19, fontWeight: 700, letterSpacing: -0.4, lineHeight: 1.2 },
  '& .fecha': { fontSize: 14, color: palette.text.secondary },
  '@media (min-width: 768px)': { '& h2': { fontSize: 26 } },
}))

const Mosaicos = styled(RejillaMosaicos)(({ theme: { palette } }) => ({
  // There may be forty of them.
  [CON_HOLGURA]: {
    gridTemplateColumns: 'repeat(auto-fill, minmax(144px, 1fr))',
    '&& > *': { aspectRatio: '1.14' },
  },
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
    borderRadius: 12,
    border: `2px solid ${palette.marca.acento}`,
    pointerEvents: 'none',
  },
  // The handle shows to whoever could take it.
  '&& .asa': { opacity: 0, transition: 'opacity 120ms' },
  '&& > :hover .asa, && > :focus-within .asa': { opacity: 0.7 },
}))

/** A finger rests on no tile before it presses: nothing would tell it. */
const ParaDedos = styled('p')(({ theme: { palette } }) => ({
  display: 'none',
  margin: '12px 0 0',
  textAlign: 'center',
  fontSize: 13,
  color: palette.text.secondary,
  '@media (pointer: coarse)': { display: 'block' },
}))

/** The till, of a shop or of a car park. */
const PRINCIPALES: readonly unknown[] = ['/crear-venta', '/caja-estacionamiento']

const TarjetasInicio = observer(({ inicio }: { inicio: ControladorInicio }) => {
  const reordenar = useReordenar<HTMLDivElement>(inicio.mover)
  useEffect(() => inicio.contar(), [inicio])
  return (
    <AreaMosaicos>
      <Mosaicos {...reordenar}>
        {inicio.mosaicos.map((mosaico, lugar) => (
          <div key={mosaico.titulo} data-lugar={lugar}>
            <TarjetaMosaico
              titulo={mosaico.titulo}
              icono={mosaico.icono}
              color={mosaico.color}
              dibujo={mosaico.marca === 'whatsapp' ? <IconoWhatsApp tamano={30} /> : undefined}
              alPresionar={mosaico.accion}
              principal={PRINCIPALES.includes(mosaico.ruta)}
              insignia={inicio.insigniaDe(mosaico)}
              movible
            />
          </div>
        ))}
      </Mosaicos>
      <ParaDedos>Mantén pulsado para reordenar</ParaDedos>
    </AreaMosaicos>
  )
})

/** Terms, news, the way to the first sale. Where the program has lost its host meanwhile, that is what the page says. */
const recibir = async () => (await import('#system/help/recibir').catch(() => undefined))?.recibir()

const SUELTO = 'body, [tabindex="-1"]'

/** Whoever just starts to type here means the search; on a page above he scans, or means what has no cursor yet. */
function useTeclearBusca() {
  const arriba = useEstaArriba()
  useEffect(() => {
    if (!arriba) return
    const escuchar = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) => {
      if (
        /^[\p{L}\d]$/u.test(key) &&
        !ctrlKey &&
        !altKey &&
        !metaKey &&
        document.activeElement?.matches(SUELTO)
      )
        teclado.ganchos.buscar?.()
    }
    window.addEventListener('keydown', escuchar)
    return () => window.removeEventListener('keydown', escuchar)
  }, [arriba])
}

/** The first thing that one sees in the morning: how the shop stands, and the way to everything else. */
export const PestanaInicio = observer(() => {
  const inicio = useControlador('ControladorInicio', () => new ControladorInicio())
  const angosta = usePantallaAngosta()
  // How the shop stands is there first; dozens of tiles follow right behind.
  const conTarjetas = useDeferredValue(true, false)
  useEffect(() => {
    return inicio.seguirHora()
  }, [inicio])
  const arriba = useEstaArriba()
  useEffect(() => {
    if (arriba) void recibir()
  }, [arriba])
  const sigueCreditos = useEstaALaVista() && Boolean(buscar('EstadoSesion').token)
  useEffect(() => (sigueCreditos ? inicio.seguirCreditos() : undefined), [inicio, sigueCreditos])
  useAtajosInicio()
  useTeclearBusca()
  return (
    <>
      <BarraSuperiorShell />
      <Area>
        <div className="centro">
          <div className="cabeza">
            <Saludo>
              <h2>{inicio.saludo}</h2>
              {!angosta && <span className="fecha">{fechaConDia(inicio.ahora)}</span>}
              <PildoraCorreo correo={inicio.correo} />
              {buscar('EstadoSesion').token && <ChipCreditos creditos={inicio.creditos} />}
            </Saludo>
            <div className="caja">
              <TarjetaCaja ahora={inicio.ahora} quien={inicio.deQuien} alPresionar={abrirVentasDelCorte} />
            </div>
            {!angosta && (
              <div className="busqueda">
                <BuscadorOpciones />
              </div>
            )}
          </div>
          <AvisoClientesListaSat />
          <TarjetaPrimerosPasos />
          {conTarjetas && <TarjetasInicio inicio={inicio} />}
        </div>
      </Area>
      {angosta && (
        <Pie>
          <BuscadorOpciones abrirHaciaArriba compacto />
        </Pie>
      )}
    </>
  )
})
