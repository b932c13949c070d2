import { keyframes, styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useState } from 'react'
import { BotonIcono } from '../fields/BotonIcono'
import { ANCHO_PAGINA } from '../pantalla'
import { porTema } from '../porTema'
import { EleccionesLista, PeriodoYOrden } from './EleccionesLista'
import { FichaFiltro } from './FichaFiltro'
import type { ListaFiltrada } from './ListaFiltrada'
import { mostrarOcultos } from './NombreRegistros'

const FUNDIDO = '28px'
const mascara = (izquierda: string, derecha: string) =>
  `linear-gradient(90deg, transparent, #000 ${izquierda}, #000 calc(100% - ${derecha}), transparent)`

/** Fades out where more follows. */
const orillas = keyframes`
  0% { mask-image: ${mascara('0px', FUNDIDO)} }
  2%, 98% { mask-image: ${mascara(FUNDIDO, FUNDIDO)} }
  100% { mask-image: ${mascara(FUNDIDO, '0px')} }
`

/** A row that scrolls sideways where a finger can push it; a mouse would never find what is past the edge. */
export const Tira = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 6,
    flexShrink: 0,
    minHeight: 36,
    minWidth: 0,
    // Room for the focus ring.
    padding: 2,
    margin: '-2px -2px -4px',
    overflowX: 'auto',
    scrollbarWidth: 'none',
    fontSize: 13,
    color: palette.text.secondary,
    '& > *': { flexShrink: 0 },
    // It ends cut off otherwise, as if something were broken. Where all is in sight, this does nothing.
    '@supports (animation-timeline: scroll())': {
      animation: `${orillas} linear both`,
      animationTimeline: 'scroll(self inline)',
    },
    [`@media (min-width: ${ANCHO_PAGINA}px)`]: { flexWrap: 'wrap' },
  })),
)

/** The way to the boxes, for those who don't know of the long press. */
export const BotonMarcar = ({
  lista,
}: {
  lista: { fijarMarcando: (marcando: boolean) => void; opciones: { paraMarcar?: string } }
}) => (
  <BotonIcono
    icono="checklist"
    etiqueta={lista.opciones.paraMarcar ?? 'Marcar varios'}
    tamano={20}
    alPresionar={() => lista.fijarMarcando(true)}
  />
)

/** Whether there is anything to filter or order by beside the search. */
export const tieneFiltros = <T extends object, O extends string>(
  lista: ListaFiltrada<T, O>,
  angosta = false,
) => {
  const { filtros, eleccionesUtiles, otros, opciones, conOcultos } = lista
  return Boolean(
    filtros.length ||
      eleccionesUtiles.length ||
      otros.length ||
      conOcultos ||
      (angosta && (opciones.fecha || Object.keys(opciones.ordenes ?? {}).length > 1)),
  )
}

interface PropsBarra<T extends object, O extends string> {
  lista: ListaFiltrada<T, O>
  /** What one of its records is called. */
  uno?: string
  /** On a phone, where they have no room beside the search. */
  angosta?: boolean
  /** The way to the boxes stands here, not beside the search. */
  marcable?: boolean
  controles?: ReactNode
  /** Rarely wanted: with the choices behind "Más filtros" where all of them would take rows from the list. */
  masControles?: ReactNode
}

/** The filters that are one tap away, each with what it would show. */
export const BarraFiltros = observer(function Barra<T extends object, O extends string>({
  lista,
  uno = '',
  angosta,
  marcable,
  controles,
  masControles,
}: PropsBarra<T, O>) {
  const [todos, setTodos] = useState(false)
  const seGuardan = !angosta && Boolean(masControles)
  const { filtros, conteos, conOcultos, otros, eleccionesUtiles } = lista
  const hayMas = masControles !== true || eleccionesUtiles.length > 0 || filtros.some(({ raro }) => raro)
  if (!tieneFiltros(lista, angosta) && !controles) return null
  const puestos = otros.map(
    ({ etiqueta, quitar, seVe }) =>
      !seVe && <FichaFiltro key={etiqueta} etiqueta={etiqueta} activo seQuita alCambiar={quitar} />,
  )
  return (
    <Tira role="toolbar" aria-label="Filtros">
      {/* Past the edge of a phone nobody would see that the list is one customer's. */}
      {angosta && puestos}
      {filtros
        .filter(filtro => !filtro.raro || !seGuardan || todos || lista.tiene(filtro))
        .map(filtro => (
          <FichaFiltro
            key={filtro.clave}
            etiqueta={filtro.etiqueta}
            icono={filtro.icono}
            cuenta={lista.sinConteos ? undefined : conteos.get(filtro.clave)}
            activo={lista.tiene(filtro)}
            alCambiar={() => lista.alternar(filtro)}
          />
        ))}
      {!angosta && puestos}
      {controles}
      {conOcultos && (
        <FichaFiltro
          etiqueta={mostrarOcultos(uno)}
          icono="visibility_off"
          activo={lista.verOcultos}
          alCambiar={lista.fijarVerOcultos}
        />
      )}
      {seGuardan && hayMas && (
        <FichaFiltro etiqueta="Más filtros" icono="tune" activo={todos} alCambiar={setTodos} />
      )}
      {(todos || !seGuardan) && masControles}
      <EleccionesLista lista={lista} soloElegidas={seGuardan && !todos} />
      {angosta && <PeriodoYOrden lista={lista} />}
      {lista.conFiltros && (
        <BotonIcono
          icono="filter_alt_off_outlined"
          etiqueta="Limpiar búsqueda y filtros"
          tamano={20}
          alPresionar={lista.limpiar}
        />
      )}
      {marcable && <BotonMarcar lista={lista} />}
    </Tira>
  )
}) as <T extends object, O extends string>(props: PropsBarra<T, O>) => ReactNode
