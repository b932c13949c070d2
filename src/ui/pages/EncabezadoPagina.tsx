import { styled } from '@mui/material/styles'
import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { isValidElement, type ReactNode, useContext } from 'react'
import { limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { BotonIcono } from '../fields/BotonIcono'
import { ACOSTADO } from '../pantalla'
import { velo } from '../temas'
import { Icono } from '../text/Icono'
import { enRenglones, enUnRenglon } from '../text/recorte'
import type { Acciones } from './accionesEncabezado'
import { BotonesEncabezado } from './BotonesEncabezado'
import { iconoPorTitulo } from './iconoPorTitulo'

export interface PropsEncabezado {
  titulo?: string
  /** Replaces the title and its icon. */
  tituloPropio?: ReactNode
  /** Where missing, the title's own (`iconoPorTitulo`). */
  icono?: string
  /** Buttons, folded into a menu on a phone; a view of the page's own is taken as it is. */
  acciones?: Acciones | ReactNode
  /** How many buttons a phone keeps outside the menu. */
  enLinea?: number
  /** What has to be seen on every screen; it stands before the buttons. */
  aviso?: ReactNode
  /** In place of the button that leads back or home; null for none. */
  inicio?: ReactNode
  /** A strip of tabs under the bar. */
  pestanas?: ReactNode
  /** A strong colour that tells a state; all that stands on it turns white. */
  fondo?: string
}

const Banda = styled('header')(({ theme: { palette } }) => ({
  position: 'relative',
  zIndex: 2,
  flexShrink: 0,
  background: `linear-gradient(to right, ${palette.marca.banda.join(', ')})`,
  borderBottom: `1px solid ${velo(palette.marca.acento, 0.14)}`,
  '& .barra': {
    display: 'flex',
    alignItems: 'center',
    gap: 4,
    minHeight: 50,
    padding: '3px 8px 3px 6px',
    paddingTop: 'max(3px, env(safe-area-inset-top))',
    '@media (pointer: coarse)': { minHeight: 56 },
    [ACOSTADO]: { minHeight: 44, paddingBlock: 0 },
    // In line with what stands under it.
    '@media (min-width: 768px)': { paddingRight: 16 },
  },
  '& .titulo': { display: 'flex', alignItems: 'center', gap: 10, flex: '1 1 0', minWidth: 0, marginLeft: 6 },
  '& .loseta': {
    display: 'grid',
    placeItems: 'center',
    flexShrink: 0,
    width: 30,
    height: 30,
    borderRadius: 9,
    background: velo(palette.marca.acento, 0.16),
    color: palette.marca.acento,
  },
  '& h1': {
    margin: 0,
    fontSize: 16,
    fontWeight: 700,
    letterSpacing: -0.2,
    ...enUnRenglon,
  },
  '& .acciones': { display: 'flex', alignItems: 'center', gap: 6, flexShrink: 0 },
  '&.pintada': { background: 'var(--fondo)', color: '#fff' },
  '&.pintada .loseta': { background: '#ffffff2e', color: '#fff' },
  '&.pintada .MuiButton-text, &.pintada .MuiButton-outlined': { color: '#fff', borderColor: '#ffffff99' },
  '& .acciones .MuiButton-root': { minHeight: 38, paddingTop: 6, paddingBottom: 6 },
  '@media (pointer: coarse)': { '& .acciones .MuiButton-root': { minHeight: 44 } },
  '@media (max-width: 599.95px)': {
    // Its room is worth more to the title, which goes on in a second line.
    '& .loseta': { display: 'none' },
    '& h1': {
      ...enRenglones(2),
      whiteSpace: 'normal',
      overflowWrap: 'anywhere',
      lineHeight: '18px',
    },
  },
}))

const SIN_INICIO = ['', '/', '/menu-principal-ventas', '/arranque', '/auth-usuarios']

/** Back where there is something to go back to, else home. */
const BotonRegreso = observer(() => {
  const entrada = useContext(ContextoEntrada)
  // The stack grows with each dialog, and that changes nothing here.
  const hayAntes = computed(() =>
    entrada ? navegador.pila.indexOf(entrada) > 0 : navegador.puedeRegresar,
  ).get()
  if (hayAntes)
    return (
      <BotonIcono
        icono="arrow_back_rounded"
        etiqueta="Volver (Esc)"
        alPresionar={() => void navegador.retroceder()}
      />
    )
  if (SIN_INICIO.includes(entrada?.nombre ?? '')) return null
  // A page that has something to ask first does so here too.
  const irAInicio = () => entrada?.alRegresar?.() || void limpiarYAbrirRuta('/')
  return <BotonIcono icono="home_outlined" etiqueta="Inicio" alPresionar={irAInicio} />
})

const sonAcciones = (acciones: PropsEncabezado['acciones']): acciones is Acciones =>
  Array.isArray(acciones) && !acciones.some(isValidElement)

/** The bar on top of every page. */
export function EncabezadoPagina({
  titulo = '',
  tituloPropio,
  icono,
  acciones,
  enLinea,
  aviso,
  inicio = <BotonRegreso />,
  pestanas,
  fondo,
}: PropsEncabezado) {
  return (
    <Banda className={fondo && 'pintada'} style={{ ['--fondo' as string]: fondo }}>
      <div className="barra">
        {inicio}
        <div className="titulo">
          {tituloPropio ?? (
            <>
              {titulo && (
                <span className="loseta">
                  <Icono nombre={icono ?? iconoPorTitulo(titulo)} tamano={17} />
                </span>
              )}
              <h1>{titulo}</h1>
            </>
          )}
        </div>
        <div className="acciones">
          {aviso}
          {sonAcciones(acciones) ? <BotonesEncabezado acciones={acciones} enLinea={enLinea} /> : acciones}
        </div>
      </div>
      {pestanas}
    </Banda>
  )
}
