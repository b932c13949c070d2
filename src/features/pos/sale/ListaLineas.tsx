/*
 * Lists the lines of a sale as a table that folds into two or three rows per line when its own
 * width runs short. At each drawing the figures of all lines are worked out together, then
 * measured, and the widths go to the styles as a CSS variable and a class. Each FilaLinea gets its
 * figures by index, along with the drag state that all rows share. Without lines an invitation
 * takes the place of the table.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { cifrasVistas } from '#business/document/cifrasVistas'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { velo } from '#ui/temas'
import { anchoCifra } from '#ui/text/anchoCifra'
import { cantidadPesada, formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { enRenglones } from '#ui/text/recorte'
import type { LineaAbierta } from '../lines/lineas'
import { FilaLinea, type PropsLista } from './FilaLinea'

/** Below this width a line takes two rows. */
const ANCHO_TABLA = 640
/**
 * From here down a row without a photo also gives up the box for it.
 */
const ANCHO_TELEFONO = 480
/** … and three where its figures don't fit beside each other on a phone. */
const ANCHO_CIFRAS = 326
/** A small phone, or one that shows all of it larger: there that is so sooner. */
const ANCHO_CHICO = 310
/**
 * Figures that together exceed this, but not ANCHO_CIFRAS, make the list "medianas": three rows
 * only once it is as narrow as ANCHO_CHICO.
 */
const ANCHO_CIFRAS_CHICO = 280
/** With letters that large not even the shortest ones fit. */
const ANCHO_MINIMO = 290
/**
 * Pixels for each unit that anchoCifra counts. It belongs to the font size and weight of the
 * figures below; change those and this must follow.
 */
const ANCHO_DIGITO = 9.2

/**
 * The three-row form: text, then quantity, then price and amount. The columns stay those of the
 * two-row form, so it works only inside that one's width.
 */
const FILA_LARGA = {
  gridTemplateAreas:
    '"foto texto texto acciones" "cantidad cantidad cantidad cantidad" "precio precio importe importe"',
}

/**
 * Widths are asked of the list itself, not of the window, since it is the container. Order
 * matters: the rule for ANCHO_MINIMO has the same weight as the one for ANCHO_TABLA and wins only
 * by standing after it. "clip" rounds the corners without making a scroll box, so the head sticks
 * to whatever scrolls outside. On a wide page the list scrolls by itself, and its scroll padding
 * equals the height of the head, or a chosen row could end up hidden beneath it.
 */
const Tabla = styled('ul')(({ theme: { palette } }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  containerType: 'inline-size',
  overflow: 'clip',
  borderRadius: 12,
  border: `1px solid ${palette.marca.contorno}`,
  backgroundColor: palette.background.paper,
  '& .fila, & .cabeza': {
    display: 'grid',
    gridTemplateColumns: '40px minmax(0, 1fr) var(--cifras) 76px',
    gridTemplateAreas: '"foto texto cantidad precio importe acciones"',
    alignItems: 'center',
    columnGap: 10,
    padding: '6px 6px 6px 12px',
  },
  '& .cabeza': {
    position: 'sticky',
    top: 0,
    zIndex: 1,
    minHeight: 36,
    fontSize: 13,
    fontWeight: 800,
    letterSpacing: 0.2,
    color: palette.text.secondary,
    backgroundColor: palette.marca.campo,
  },
  '& .cabeza .numero': { textAlign: 'right', paddingRight: 8 },
  '& .cabeza .centro': { textAlign: 'center' },
  // What a swipe uncovers mustn't shine through.
  '& .fila': { borderTop: `1px solid ${palette.divider}`, backgroundColor: palette.background.paper },
  '& .fila.elegida': {
    backgroundImage: `linear-gradient(${velo(palette.marca.acento, 0.1)} 0 0)`,
    boxShadow: `inset 4px 0 0 ${palette.marca.acento}`,
  },
  '& .fila.destino': { boxShadow: `inset 0 3px 0 ${palette.primary.main}` },
  '& .foto': { gridArea: 'foto', cursor: 'pointer' },
  '& .texto': { gridArea: 'texto', minWidth: 0 },
  '& .plano': {
    padding: 0,
    textAlign: 'start',
  },
  '& .nombre': { display: 'block', fontWeight: 600, lineHeight: 1.25, overflowWrap: 'anywhere' },
  // One long name would fill the ticket; the chosen line shows all of its own.
  '& .fila:not(.elegida) .nombre > span': {
    ...enRenglones(3),
  },
  '& .detalle': { fontSize: 13, color: palette.text.secondary },
  '& .variante': { textDecoration: 'underline dotted', textUnderlineOffset: 3 },
  '& .promo': { color: palette.success.main, fontWeight: 600 },
  '& .perdida': { color: palette.error.main, fontWeight: 700 },
  '& .cantidad': { gridArea: 'cantidad', display: 'flex', alignItems: 'center', justifyContent: 'center' },
  '& .cifra': {
    minHeight: 36,
    minWidth: 44,
    padding: '0 8px',
    fontWeight: 600,
    fontVariantNumeric: 'tabular-nums',
    textAlign: 'right',
    textDecoration: 'underline dotted',
    textUnderlineOffset: 4,
    borderRadius: 8,
  },
  '@media (pointer: coarse)': { '& .cifra': { minHeight: 44 } },
  '& .cantidad .cifra': { textAlign: 'center', fontSize: 16, fontWeight: 700 },
  '& .precio': { gridArea: 'precio' },
  '& .importe': {
    gridArea: 'importe',
    textAlign: 'right',
    fontWeight: 700,
    fontSize: 16,
    fontVariantNumeric: 'tabular-nums',
    paddingRight: 8,
  },
  '& .acciones': { gridArea: 'acciones', display: 'flex', justifyContent: 'end' },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    flex: '1 1 0',
    minHeight: 0,
    overflow: 'hidden auto',
    scrollPaddingTop: 36,
  },
  [`@container (max-width: ${ANCHO_TABLA}px)`]: {
    '& .cabeza': { display: 'none' },
    '& .fila': {
      gridTemplateColumns: '40px auto 1fr auto',
      gridTemplateAreas: '"foto texto texto acciones" "cantidad cantidad precio importe"',
      rowGap: 2,
      padding: '8px 4px 6px 10px',
    },
    '&.largas .fila': FILA_LARGA,
    '& .cabeza + li .fila': { borderTop: 0 },
    '& .cantidad': { justifyContent: 'start', marginLeft: -6 },
    '& .precio': { textAlign: 'left', justifySelf: 'start' },
  },
  [`@container (max-width: ${ANCHO_CHICO}px)`]: { '&.medianas .fila': FILA_LARGA },
  [`@container (max-width: ${ANCHO_MINIMO}px)`]: { '& .fila': FILA_LARGA },
  // On a phone the name needs the room of what only stands for a photo.
  [`@container (max-width: ${ANCHO_TELEFONO}px)`]: {
    '& .fila': { paddingLeft: 16 },
    '& .fila:not(.con-foto)': {
      '& .foto': { display: 'none' },
      '& .texto': { gridColumnStart: 1 },
    },
  },
}))

/**
 * Grows to fill its column on a larger screen; on a phone it takes only its own height, with the
 * icon beside both lines of text.
 */
const Vacia = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  placeItems: 'center',
  alignContent: 'center',
  gap: 8,
  flex: '1 1 0',
  minHeight: 160,
  padding: 24,
  textAlign: 'center',
  borderRadius: 12,
  border: `2px dashed ${palette.marca.contorno}`,
  color: palette.text.secondary,
  // On a phone it lies down: who buys stands below it, and over the total.
  '@media (max-width: 599.95px)': {
    gridTemplateColumns: 'auto minmax(0, 1fr)',
    placeItems: 'center start',
    gap: '0 12px',
    flex: 'none',
    minHeight: 0,
    padding: '10px 16px',
    textAlign: 'start',
    fontSize: 14,
    '& .icono': { gridRow: 'span 2' },
  },
}))

/** A figure that runs into the next reads as another one: each column is as wide as its longest. */
function anchosDeCifras(
  lineas: readonly LineaAbierta[],
  { importes, precios }: ReturnType<typeof cifrasVistas>,
) {
  // The 0 covers an empty list, for which Math.max alone would give -Infinity.
  const mayor = (textos: readonly string[]) => ANCHO_DIGITO * Math.max(0, ...textos.map(anchoCifra))
  // Measures the text as the row will show it, with the same formatter, not the bare number.
  const dinero = (montos: readonly number[]) => montos.map(monto => formatearDinero(monto))
  // With the buttons beside it, and the air around each.
  const cantidad = Math.max(136, 108 + mayor(lineas.map(({ cantidad }) => cantidadPesada(cantidad))))
  // The 16 is the padding of .cifra on both sides; the 8 for the amount is its padding on the
  // right.
  const precio = 16 + mayor(dinero(precios))
  const importe = 8 + mayor(dinero(importes))
  // Adds what the figures really need, without the minimums of 104 and 116, which serve only the
  // columns of the wide table. Longest texts of 3, 8 and 9 units give 136, 89.6 and 90.8, together
  // 316.4: above 280 but not above 326, so "medianas", with columns of 136, 104 and 116 pixels.
  const ancho = cantidad + precio + importe
  return {
    clase: ancho > ANCHO_CIFRAS ? 'largas' : ancho > ANCHO_CIFRAS_CHICO ? 'medianas' : undefined,
    columnas: `${cantidad}px ${Math.max(104, precio)}px ${Math.max(116, importe)}px`,
  }
}

interface PropsLineas extends PropsLista {
  /**
   * Takes the place of the usual hint while there are no lines.
   */
  invitacion?: string
}

/** What is being sold, one line each; changed where it stands. */
export const ListaLineas = observer(({ lineas, piezas, conPerdida, invitacion }: PropsLineas) => {
  // Kept here because the row being dragged and the row under the pointer are different ones and
  // both must know. As a hook it has to stay above the early return, or the count of hooks would
  // change with the first article.
  const [arrastre, setArrastre] = useState<{ desde?: number; hacia?: number }>({})
  if (lineas.todas.length === 0)
    return (
      <Vacia>
        <Icono nombre="barcode_reader" tamano={44} />
        <strong>Aún no agregas artículos</strong>
        <span>{invitacion ?? 'Escanea un código o escribe lo que buscas.'}</span>
      </Vacia>
    )
  const { subtotal, iva: ivaMonto } = lineas.documento.totales
  // Worked out for the whole sale at once and not by each row, since the amounts must agree with
  // the totals of the document. Its lists follow the order of lineas.todas.
  const cifras = cifrasVistas(lineas.todas, { subtotal, ivaMonto })
  const { conIva, importes, precios } = cifras
  // One set of widths for all rows keeps the columns aligned; a single long amount widens its
  // column in every row.
  const { clase, columnas } = anchosDeCifras(lineas.todas, cifras)
  return (
    <Tabla aria-label="Partidas" className={clase} style={{ ['--cifras' as string]: columnas }}>
      <li className="cabeza" aria-hidden>
        <span />
        <span>DESCRIPCION</span>
        <span className="centro">CANT</span>
        <span className="numero">{conIva ? 'P.U c/IVA' : 'P.U'}</span>
        <span className="numero">{conIva ? 'IMPORTE' : 'SUBTOTAL'}</span>
        <span />
      </li>
      {lineas.todas.map((linea, lugar) => (
        <FilaLinea
          key={linea.clave}
          lineas={lineas}
          piezas={piezas}
          conPerdida={conPerdida}
          linea={linea}
          importe={importes[lugar] ?? 0}
          precio={precios[lugar] ?? 0}
          conIva={conIva}
          lugar={lugar}
          arrastre={arrastre}
          alArrastrar={setArrastre}
        />
      ))}
    </Tabla>
  )
})
