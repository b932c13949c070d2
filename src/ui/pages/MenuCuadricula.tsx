import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Fragment, type ReactNode } from 'react'
import { tieneAlguno } from '#nav/access/permisos'
import { type AtajoTeclado, teclado } from '#nav/keyboard/ControladorTeclado'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { seLeOfrece } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { ANCHO_MAXIMO } from '../pantalla'
import { abrirLugar } from './abrirLugar'
import { EncabezadoPagina, type PropsEncabezado } from './EncabezadoPagina'
import { AreaMosaicos, RejillaMosaicos } from './RejillaMosaicos'
import { TarjetaMosaico } from './TarjetaMosaico'

export interface OpcionMenuCuadricula {
  titulo: string
  descripcion?: string
  icono: string
  /** Draws a sign of its own in place of the icon, for instance a logo. */
  dibujo?: ReactNode
  /** Any CSS colour. */
  color: string
  /** The page it leads to. The tile shows only while there is one. */
  ruta?: string
  /** Any one of these rights shows it; several are separated by a space. */
  claves?: string
  /** What it does where opening `ruta` isn't all. */
  accion?: () => unknown
  destacada?: boolean
  /** Its work is running: neither tap nor key opens it again. */
  ocupada?: boolean
}

interface SeccionMenuCuadricula {
  titulo?: string
  opciones: readonly OpcionMenuCuadricula[]
}

interface PropsMenu extends Pick<PropsEncabezado, 'acciones'> {
  titulo: string
  introduccion?: ReactNode
  secciones: readonly SeccionMenuCuadricula[]
}

const CON_TECLA = 9

const Area = styled('main')(({ theme: { palette, breakpoints } }) => ({
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  '& > div': { maxWidth: ANCHO_MAXIMO, margin: '0 auto', padding: '12px 12px 24px' },
  [breakpoints.up(768)]: { '& > div': { paddingLeft: 16, paddingRight: 16 } },
  '& .introduccion': { marginBottom: 12, color: palette.text.secondary },
  '& h2': { display: 'flex', alignItems: 'center', gap: 8, margin: '16px 0 10px', fontSize: 15 },
  '& h2:first-of-type': { marginTop: 4 },
  '& h2::before': { content: '""', width: 4, height: 16, borderRadius: 2, background: palette.marca.acento },
  '& .rejilla + .rejilla': { marginTop: 14 },
}))

const seOfrece = ({ ruta, claves }: OpcionMenuCuadricula) =>
  (!ruta || seLeOfrece(ruta)) && (!claves || tieneAlguno(claves.split(' ')))

const abrir = ({ ruta, accion }: OpcionMenuCuadricula) => (accion ? accion() : ruta && abrirLugar(ruta))

/** A menu of large tiles. The first nine open by their number, Escape leaves. */
export const MenuCuadricula = observer(({ titulo, introduccion, secciones, acciones }: PropsMenu) => {
  const visibles = secciones
    .map(({ titulo, opciones }) => ({ titulo, opciones: opciones.filter(seOfrece) }))
    .filter(({ opciones }) => opciones.length > 0)
  const numeradas = visibles.flatMap(({ opciones }) => opciones).slice(0, CON_TECLA)
  const volver = { accion: () => navegador.retroceder(), etiqueta: 'Volver', alEscribir: true }

  useAtajos(
    10,
    [
      ...numeradas.map(
        (opcion, lugar): AtajoTeclado => ({
          tecla: String(lugar + 1),
          etiqueta: opcion.titulo,
          accion: () => !opcion.ocupada && abrir(opcion),
          // It stands on the tile.
          enBarra: false,
        }),
      ),
      { tecla: 'Escape', ...volver },
      { tecla: 'ArrowLeft', alt: true, enBarra: false, ...volver },
    ],
    { titulo },
  )

  return (
    <>
      <EncabezadoPagina titulo={titulo} acciones={acciones} />
      <Area>
        <AreaMosaicos>
          {introduccion && <div className="introduccion">{introduccion}</div>}
          {visibles.map(({ titulo: seccion, opciones }, lugar) => (
            <Fragment key={seccion ?? `seccion-${lugar}`}>
              {seccion?.trim() && <h2>{seccion}</h2>}
              <RejillaMosaicos className="rejilla descrita">
                {opciones.map(opcion => {
                  const numero = numeradas.indexOf(opcion) + 1
                  return (
                    <TarjetaMosaico
                      key={opcion.titulo}
                      {...opcion}
                      alPresionar={() => abrir(opcion)}
                      numero={teclado.habilitado && numero > 0 ? numero : undefined}
                    />
                  )
                })}
              </RejillaMosaicos>
            </Fragment>
          ))}
        </AreaMosaicos>
      </Area>
    </>
  )
})
