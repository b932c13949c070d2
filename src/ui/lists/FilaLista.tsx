import { styled } from '@mui/material/styles'
import { createContext, type MouseEvent, type ReactNode, useContext } from 'react'
import { intentar } from '../dialogs/intentar'
import { MenuMasOpciones } from '../dialogs/MenuMasOpciones'
import { BotonIcono } from '../fields/BotonIcono'
import { type Acciones, accionesDe } from '../pages/accionesEncabezado'
import { usePantallaAngosta } from '../pantalla'
import { porTema } from '../porTema'
import { velo } from '../temas'
import { InsigniaIcono } from '../text/InsigniaIcono'
import { enRenglones, enUnRenglon } from '../text/recorte'

/** A list whose rows are as high as their text. */
export const FilasCompletas = createContext(false)

export interface PropsFilaLista {
  icono?: string
  /** Of the icon, and a breath of it behind the row. */
  color?: string
  /** In place of the icon: a photo. */
  inicio?: ReactNode
  titulo: ReactNode
  /** What else people know it by; what is empty is left out. */
  datos?: readonly (string | undefined | false)[]
  /** The one figure that matters … */
  cifra?: ReactNode
  /** … and what it means, or how things stand. */
  estado?: ReactNode
  tono?: 'normal' | 'aviso' | 'error' | 'exito' | 'dato'
  /** What stands below its title is a warning. */
  alerta?: boolean
  /** No longer in force: struck through. */
  anulada?: boolean
  elegida?: boolean
  /** What can be done with it: buttons that show in the row under the pointer … */
  botones?: Acciones
  /** … or in all, where they are what the list is for … */
  botonesFijos?: boolean
  /** … and behind one that opens a menu. */
  menu?: Acciones
  /** Its share of the largest one, from 0 to 1: a pale bar behind the row, to compare them at a glance. */
  parte?: number
  /** What a tap beside its buttons does, where no list opens it; unless it only reads the row out, one of them does the same for the keyboard. */
  alTocar?: () => unknown
  /** Other controls at its end … */
  final?: ReactNode
  /** … and, where only some rows have them, before the figure: it stays in line with the others. */
  antesDeCifra?: ReactNode
  /** As high as its text: nothing is cut off. A list says so itself, with `completas`. */
  completa?: boolean
}

const Fila = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 10,
    height: '100%',
    minWidth: 0,
    padding: '2px 12px 2px 8px',
    '--peligro': palette.error.main,
    // All rows together are one surface, parted by lines.
    '--fondo': `var(--superficie, ${palette.background.paper})`,
    borderBottom: `1px solid ${palette.divider}`,
    backgroundColor: 'var(--fondo)',
    '&.pintada': { '--fondo': `color-mix(in srgb, var(--color) 5%, ${palette.background.paper})` },
    '&.medida': {
      '--barra': velo(palette.marca.acento, 0.15),
      // On the bar the sign at its head would vanish.
      '--loseta': palette.background.paper,
      backgroundImage: 'linear-gradient(var(--barra), var(--barra))',
      backgroundSize: 'var(--parte) 100%',
      backgroundRepeat: 'no-repeat',
    },
    '&.elegida': { boxShadow: `inset 3px 0 0 ${palette.marca.acento}` },
    '& > .botones': { display: 'flex', alignItems: 'center', gap: 2 },
    '@media (hover: hover)': {
      '&:hover': { backgroundColor: `color-mix(in srgb, ${palette.marca.acento} 7%, var(--fondo))` },
      // Six in each row would hide what the list is about. `con-letras` is on the page while F8 shows its letters.
      '& > .botones:not(.fijos)': { opacity: 0 },
      '&:hover > .botones, &:focus-within > .botones, .elemento:focus & > .botones, .con-letras & > .botones':
        {
          opacity: 1,
        },
    },
    '& .textos': { flex: '1 1 0', minWidth: 0 },
    '& .titulo, & .datos': {
      display: 'block',
      ...enUnRenglon,
      lineHeight: 1.3,
    },
    '&.completa': { height: 'auto', padding: '6px 12px 6px 8px', '&:last-child': { borderBottom: 0 } },
    '&.abre': { cursor: 'pointer' },
    // What somebody wrote line by line is read so.
    '&.completa .titulo, &.completa .datos': {
      whiteSpace: 'pre-line',
      overflowWrap: 'anywhere',
      overflow: 'visible',
    },
    '& .textos > .lado': { float: 'right', marginLeft: 10 },
    '& .titulo': { fontSize: 14, fontWeight: 600 },
    '& .datos': { fontSize: 13, color: palette.text.secondary },
    '& .lado': { flexShrink: 0, textAlign: 'right', lineHeight: 1.25 },
    '@media (min-width: 768px)': { '& .lado': { minWidth: 96 } },
    '@media (max-width: 599.95px)': {
      // The same sign in every row only takes room from the names.
      '& > .insignia:not(.propia)': { display: 'none' },
      // Figures of different length would push them out of line.
      '& > .botones': { order: 1, marginRight: -8 },
    },
    // Beside a figure half a name is left, and half a name can be anybody's: a row for fingers has a second line for it.
    '@media (max-width: 599.95px) and (pointer: coarse)': {
      '&:not(.completa)': { paddingTop: 0, paddingBottom: 0 },
      '&:not(.completa) .titulo': {
        ...enRenglones(2),
        whiteSpace: 'normal',
        overflowWrap: 'anywhere',
        lineHeight: '17px',
      },
      '&:not(.completa) .datos': { lineHeight: '15px' },
    },
    '& .cifra': { display: 'block', fontSize: 15, fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
    '& .estado': { display: 'block', fontSize: 13, fontWeight: 500, color: palette.text.secondary },
    '&.aviso .estado': { color: palette.warning.main },
    '&.error .estado, &.alerta .datos': { color: palette.error.main },
    '&.dato .estado': { color: palette.info.main },
    // What says nothing of itself beside its figure shows it there: a payment among charges.
    '&.exito .estado, &.exito .cifra:last-child': { color: palette.success.main },
    '&.anulada .cifra': { textDecoration: 'line-through', color: palette.text.secondary },
  })),
)

/** One record of a list in two lines: what it is on the left, the figure that matters on the right. */
export function FilaLista(fila: PropsFilaLista) {
  const deLista = useContext(FilasCompletas)
  const completa = fila.completa ?? deLista
  const Dibujo = completa && !fila.antesDeCifra ? FilaQueRodea : FilaDibujada
  return <Dibujo {...fila} completa={completa} />
}

/** Beside the figure a phone has half a line left: a long text goes on below it. */
const FilaQueRodea = (fila: PropsFilaLista) => <FilaDibujada {...fila} rodea={usePantallaAngosta()} />

function FilaDibujada({
  icono,
  color,
  inicio,
  titulo,
  datos = [],
  cifra,
  estado,
  tono = 'normal',
  alerta,
  anulada,
  elegida,
  botones: todos = [],
  botonesFijos,
  menu = [],
  parte,
  alTocar,
  final,
  antesDeCifra,
  completa,
  rodea,
}: PropsFilaLista & { rodea?: boolean }) {
  const clases = [
    tono,
    color && 'pintada',
    parte !== undefined && 'medida',
    alerta && 'alerta',
    anulada && 'anulada',
    elegida && 'elegida',
    completa && 'fila-seccion completa',
    alTocar && 'abre',
  ]
  /** A menu of the row is drawn elsewhere, and taps in it and beside it arrive here, too. */
  const tocar = ({ target, currentTarget }: MouseEvent) => {
    const en = target as Element
    if (currentTarget.contains(en) && !en.closest('button')) void intentar(alTocar)
  }
  const botones = accionesDe(todos)
  const detalle = datos.filter(Boolean).join(' · ')
  const botonera = botones.length > 0 && (
    <span className={botonesFijos ? 'botones fijos' : 'botones'}>
      {botones.map(({ icono, etiqueta, alPresionar, destructiva, habilitado = true }) => (
        <BotonIcono
          key={etiqueta}
          icono={icono}
          etiqueta={etiqueta}
          alPresionar={alPresionar}
          deshabilitado={!habilitado}
          color={destructiva && habilitado ? 'var(--peligro)' : undefined}
          tamano={20}
        />
      ))}
    </span>
  )
  // Without a figure it keeps the buttons in line with those of the other rows.
  const lado = (cifra || estado || (botonera && !botonesFijos)) && (
    <span className="lado">
      <span className="cifra">{cifra}</span>
      {estado && <span className="estado">{estado}</span>}
    </span>
  )
  return (
    <Fila
      className={clases.filter(Boolean).join(' ')}
      onClick={alTocar && tocar}
      style={{
        ['--color' as string]: color,
        ['--parte' as string]: parte !== undefined && `${parte * 100}%`,
      }}
    >
      {inicio ?? (icono && <InsigniaIcono icono={icono} color={color} />)}
      <span className="textos">
        {rodea && lado}
        <span className="titulo">{titulo}</span>
        {detalle && <span className="datos">{detalle}</span>}
      </span>
      {!botonesFijos && botonera}
      {antesDeCifra}
      {!rodea && lado}
      {/* What always shows stands in one line at the end, as menus do. */}
      {botonesFijos && botonera}
      {menu.some(Boolean) && (
        <MenuMasOpciones
          etiqueta={typeof titulo === 'string' ? `Acciones de ${titulo}` : undefined}
          opciones={menu}
        />
      )}
      {final}
    </Fila>
  )
}
