import ListItemButton from '@mui/material/ListItemButton'
import { styled, useTheme } from '@mui/material/styles'
import { type KeyboardEvent, useState } from 'react'
import { marca } from '#nav/keyboard/marcas'
import type { PorLeer } from '#nav/keyboard/useAtajos'
import { CampoBuscador } from '../../fields/CampoBuscador'
import { prepararBusqueda, textoBuscable } from '../../lists/textoBuscable'
import { Icono } from '../../text/Icono'
import { Iniciales } from '../../text/Iniciales'
import { traerAVista } from '../../traerAVista'
import { MarcoDialogo } from '../MarcoDialogo'
import type { Cerrar, OpcionLista } from '../preguntas'

const Opcion = styled(ListItemButton)(({ theme: { palette } }) => ({
  gap: 14,
  minHeight: 50,
  padding: '8px 20px',
  '& .icono': { color: palette.text.secondary },
  '& .textos': { flex: 1, minWidth: 0, overflowWrap: 'anywhere' },
  '& .detalle': { display: 'block', fontSize: 13, color: palette.text.secondary },
  '&.destructiva, &.destructiva .icono': { color: palette.error.main },
  '&.Mui-selected .icono': { color: palette.primary.main },
})) as typeof ListItemButton

const SALTOS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 }

/** The arrows go from one entry to the next, round the ends. */
function moverFoco(evento: KeyboardEvent<HTMLElement>) {
  const salto = SALTOS[evento.key]
  if (!salto) return
  evento.preventDefault()
  const botones = [...evento.currentTarget.querySelectorAll<HTMLElement>('.opciones button:not([disabled])')]
  const lugar = botones.indexOf(document.activeElement as HTMLElement)
  // From the search field up is the last one.
  botones.at(Math.max(lugar + salto, -1) % botones.length)?.focus()
}

/** More than anybody reads through: a group out of a whole catalogue, a template out of dozens. */
const MUCHAS = 12

/** What is called so; only without that what is said of it: "27" is a size, not a price of $270. */
function hallar<V>(opciones: readonly OpcionLista<V>[], texto: string): readonly OpcionLista<V>[] {
  const coincide = prepararBusqueda(texto)
  if (!coincide) return opciones
  const llamadas = opciones.filter(({ etiqueta }) => coincide(textoBuscable([etiqueta])))
  if (llamadas.length) return llamadas
  return opciones.filter(({ etiqueta, detalle }) => coincide(textoBuscable([etiqueta, detalle])))
}

/** It keeps its height, or the field would move while one types. */
const Muchas = styled('div')(({ theme: { palette } }) => ({
  '& > .busqueda': { padding: '0 20px 8px' },
  '& > .busqueda:focus-within + .opciones > .primera': { backgroundColor: palette.action.focus },
  '& > .opciones': { height: 'min(420px, 55dvh)', overflowY: 'auto' },
  '& p': { margin: 0, padding: 24, textAlign: 'center' },
}))

interface PropsOpciones<V> {
  titulo: string
  /** What has to be known before one chooses. */
  mensaje?: string
  opciones: readonly OpcionLista<V>[]
  actual?: V
  porLeer?: PorLeer
  cerrar: Cerrar<V>
}

/** Where one of them cancels or ends something, the way out isn't called the same; nor where there is only something to read. */
const salida = (opciones: readonly OpcionLista<unknown>[]) =>
  !opciones.length || opciones.some(({ etiqueta }) => /^(Cancelar|Terminar)\b/.test(etiqueta))
    ? 'Cerrar'
    : 'Cancelar'

export function DialogoOpciones<V>({ titulo, mensaje, opciones, actual, porLeer, cerrar }: PropsOpciones<V>) {
  const [texto, setTexto] = useState('')
  const noche = useTheme().palette.mode === 'dark'
  // Where nobody expects the question, the next scan would choose by its code.
  const muchas = opciones.length > MUCHAS && !porLeer
  const visibles = hallar(opciones, texto)
  const posibles = visibles.filter(({ deshabilitada }) => !deshabilitada)
  /** Enter takes it while one types, as it takes the one with the focus in a short list. */
  const primera = (actual !== undefined && posibles.find(({ valor }) => valor === actual)) || posibles[0]
  const Marco = muchas ? Muchas : 'div'
  return (
    <MarcoDialogo
      titulo={titulo}
      subtitulo={mensaje}
      cerrar={cerrar}
      cancelar={salida(opciones)}
      porLeer={porLeer}
      sinMargen
    >
      <Marco onKeyDown={moverFoco}>
        {muchas && (
          <div className="busqueda">
            <CampoBuscador
              valor={texto}
              alCambiar={setTexto}
              alEnviar={() => primera && cerrar(primera.valor)}
              pista="Buscar"
              compacto
            />
          </div>
        )}
        <div className="opciones">
          {visibles.map(opcion => {
            const { valor, etiqueta, icono, iniciales, detalle, destructiva, deshabilitada } = opcion
            const color = opcion.color?.[noche ? 1 : 0]
            return (
              <Opcion
                component="button"
                // Two may be called the same.
                key={opciones.indexOf(opcion)}
                {...marca('tarjeta', etiqueta, icono)}
                className={[destructiva && 'destructiva', opcion === primera && 'primera']
                  .filter(Boolean)
                  .join(' ')}
                disabled={deshabilitada}
                selected={actual !== undefined && valor === actual}
                aria-current={(actual !== undefined && valor === actual) || undefined}
                // The one that holds now may be far down in a long list.
                ref={muchas && actual !== undefined && valor === actual ? traerAVista : undefined}
                onClick={() => cerrar(valor)}
                sx={{ width: '100%' }}
              >
                {iniciales ? (
                  <Iniciales>{iniciales}</Iniciales>
                ) : (
                  icono && <Icono nombre={icono} tamano={22} color={color} />
                )}
                <span className="textos" style={{ color }}>
                  {etiqueta}
                  {detalle && <span className="detalle">{detalle}</span>}
                </span>
                {actual !== undefined && valor === actual && <Icono nombre="check_rounded" tamano={20} />}
              </Opcion>
            )
          })}
          {visibles.length === 0 && texto && <p>Nada coincide con «{texto.trim()}».</p>}
        </div>
      </Marco>
    </MarcoDialogo>
  )
}
