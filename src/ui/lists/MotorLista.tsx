// biome-ignore-all lint/a11y/useSemanticElements: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/useFocusableInteractive: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/useAriaPropsSupportedByRole: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/noStaticElementInteractions: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/noNoninteractiveTabindex: a table of divs, since only the rows in view exist
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type Ref, useRef } from 'react'
import { porTema } from '../porTema'
import { ElementoLista } from './ElementoLista'
import { useAlto, useColumnas } from './medidasLista'
import type { PropsMotor } from './PropsLista'
import { useMandos } from './useMandos'
import { useRecorrido } from './useRecorrido'

const Marco = styled('div')(
  porTema(({ palette }) => ({
    position: 'relative',
    flex: '1 1 0',
    minHeight: 0,
    height: '100%',
    width: '100%',
    overflow: 'auto',
    overscrollBehavior: 'contain',
    // The browser must not correct the place of rows that are placed by us.
    overflowAnchor: 'none',
    '&.crece': { flex: 'none', height: 'auto' },
    '& .lienzo': { position: 'relative', width: '100%' },
    '& .lienzo > .renglon': {
      position: 'absolute',
      left: 0,
      right: 0,
      top: 0,
      display: 'grid',
      contain: 'layout style',
    },
    '& .elemento': { position: 'relative', minWidth: 0, outline: 'none' },
    '& .elemento.abre': { cursor: 'pointer' },
    // Over whatever the element draws.
    '& .elemento:focus-visible::after, &.guiada .elemento[data-actual]::after': {
      content: '""',
      position: 'absolute',
      inset: 0,
      borderRadius: 'var(--redondeo, 8px)',
      boxShadow: `inset 0 0 0 2px ${palette.marca.acento}`,
      pointerEvents: 'none',
    },
  })),
)

/**
 * What `ListaVirtual` and `TablaVirtual` have in common: draws the elements in view, and is one stop of the Tab key
 * in which arrows, Home, End, page keys and Enter do what they do in any list.
 */
function Motor<T>(props: PropsMotor<T>) {
  const { etiqueta, elementos, clave, nombre, dibujar, alto, medir, anchoColumna, separacion = 0 } = props
  const { alAbrir, alMarcar, marcado, vacio, encabezado, pie, altoMaximo, tabla } = props
  const marco = useRef<HTMLDivElement>(null)
  const [refEncabezado, altoMedido] = useAlto(!tabla && Boolean(encabezado))
  const altoEncabezado = tabla?.altoEncabezado ?? altoMedido
  const columnas = useColumnas(marco, anchoColumna, separacion)
  const recorrido = useRecorrido(props, { marco, columnas, altoEncabezado })
  const { id, indice, guiada, renglones, virtual } = recorrido
  const { antes, despues, entrar, deMarco } = useMandos(props, recorrido)
  const total = elementos.length

  const borde = (refBorde: Ref<HTMLDivElement>) => <div ref={refBorde} tabIndex={0} onFocus={entrar} />

  const renglon = ({ index, start }: { index: number; start: number }) => {
    const desde = index * columnas
    return (
      <div
        key={clave(elementos[desde]!)}
        ref={medir ? virtual.measureElement : undefined}
        data-index={index}
        role={tabla ? 'presentation' : 'row'}
        aria-rowindex={tabla ? undefined : index + 1}
        className="renglon"
        style={{
          transform: `translateY(${start - altoEncabezado}px)`,
          height: medir ? undefined : alto,
          gridTemplateColumns: `repeat(${columnas}, minmax(0, 1fr))`,
          columnGap: separacion,
        }}
      >
        {elementos.slice(desde, desde + columnas).map((elemento, n) => (
          <ElementoLista
            key={clave(elemento)}
            id={`${id}-${desde + n}`}
            elemento={elemento}
            indice={desde + n}
            actual={desde + n === indice}
            enTabla={Boolean(tabla)}
            abre={Boolean(alAbrir || alMarcar)}
            marcado={marcado?.(elemento)}
            nombre={nombre}
            dibujar={dibujar}
          />
        ))}
      </div>
    )
  }

  return (
    <Marco
      ref={marco}
      className={`${guiada ? 'guiada' : ''}${altoMaximo === undefined ? '' : ' crece'}`}
      style={altoMaximo === undefined ? undefined : { maxHeight: altoMaximo }}
      {...deMarco}
    >
      {encabezado && !tabla && <div ref={refEncabezado}>{encabezado}</div>}
      {total > 0 && borde(antes)}
      {(total > 0 || tabla) && (
        <div
          role="grid"
          aria-label={etiqueta}
          aria-rowcount={tabla ? total + 1 : renglones}
          aria-colcount={tabla?.columnas ?? columnas}
          aria-multiselectable={alMarcar && true}
          style={tabla?.estilo}
        >
          {tabla && encabezado}
          <div role="presentation" className="lienzo" style={{ height: virtual.getTotalSize() }}>
            {total > 0 && virtual.getVirtualItems().map(renglon)}
          </div>
          {tabla && pie}
        </div>
      )}
      {total > 0 && borde(despues)}
      {total === 0 && vacio}
      {!tabla && pie}
    </Marco>
  )
}

export const MotorLista = observer(Motor) as typeof Motor
