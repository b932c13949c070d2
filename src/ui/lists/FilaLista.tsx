import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { MenuMasOpciones } from '../dialogs/MenuMasOpciones'
import { BotonIcono } from '../fields/BotonIcono'
import type { AccionEncabezado } from '../pages/accionesEncabezado'
import { porTema } from '../porTema'
import { InsigniaIcono } from '../text/InsigniaIcono'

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
  tono?: 'normal' | 'aviso' | 'error' | 'exito'
  /** No longer in force: struck through. */
  anulada?: boolean
  elegida?: boolean
  /** What can be done with it: buttons in sight … */
  botones?: readonly AccionEncabezado[]
  /** … and behind one that opens a menu. */
  menu?: readonly AccionEncabezado[]
  /** Other controls at its end. */
  final?: ReactNode
  /** Among few rows, each as high as its text: nothing is cut off. */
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
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 10,
    background: palette.background.paper,
    '&.pintada': { background: `color-mix(in srgb, var(--color) 10%, ${palette.background.paper})` },
    '@media (hover: hover)': { '&:hover': { borderColor: palette.marca.acento } },
    '&.elegida': { borderColor: palette.marca.acento, boxShadow: `inset 3px 0 0 ${palette.marca.acento}` },
    '& .textos': { flex: '1 1 0', minWidth: 0 },
    '& .titulo, & .datos': {
      display: 'block',
      overflow: 'hidden',
      textOverflow: 'ellipsis',
      whiteSpace: 'nowrap',
      lineHeight: 1.3,
    },
    '&.completa': { height: 'auto', padding: '6px 12px 6px 8px' },
    '&.completa .titulo, &.completa .datos': { whiteSpace: 'normal', overflowWrap: 'anywhere' },
    '& .titulo': { fontSize: 14, fontWeight: 600 },
    '& .datos': { fontSize: 13, color: palette.text.secondary },
    '& .lado': { flexShrink: 0, textAlign: 'right', lineHeight: 1.25 },
    '& .cifra': { display: 'block', fontSize: 15, fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
    '& .estado': { display: 'block', fontSize: 13, fontWeight: 500, color: palette.text.secondary },
    '&.aviso .estado': { color: palette.warning.main },
    '&.error .estado': { color: palette.error.main },
    '&.exito .estado': { color: palette.success.main },
    '&.anulada .cifra': { textDecoration: 'line-through', color: palette.text.secondary },
  })),
)

/** One record of a list in two lines: what it is on the left, the figure that matters on the right. */
export function FilaLista({
  icono,
  color,
  inicio,
  titulo,
  datos = [],
  cifra,
  estado,
  tono = 'normal',
  anulada,
  elegida,
  botones = [],
  menu = [],
  final,
  completa,
}: PropsFilaLista) {
  const clases = [
    tono,
    color && 'pintada',
    anulada && 'anulada',
    elegida && 'elegida',
    completa && 'completa',
  ]
  const detalle = datos.filter(Boolean).join(' · ')
  return (
    <Fila className={clases.filter(Boolean).join(' ')} style={{ ['--color' as string]: color }}>
      {inicio ?? (icono && <InsigniaIcono icono={icono} color={color} />)}
      <span className="textos">
        <span className="titulo">{titulo}</span>
        {detalle && <span className="datos">{detalle}</span>}
      </span>
      {(cifra || estado) && (
        <span className="lado">
          <span className="cifra">{cifra}</span>
          {estado && <span className="estado">{estado}</span>}
        </span>
      )}
      {botones.map(({ icono, etiqueta, alPresionar, habilitado = true }) => (
        <BotonIcono
          key={etiqueta}
          {...{ icono, etiqueta, alPresionar }}
          deshabilitado={!habilitado}
          tamano={20}
        />
      ))}
      {menu.length > 0 && (
        <MenuMasOpciones
          etiqueta={typeof titulo === 'string' ? `Acciones de ${titulo}` : undefined}
          opciones={menu}
        />
      )}
      {final}
    </Fila>
  )
}
