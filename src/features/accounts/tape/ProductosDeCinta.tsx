/*
 * Finds the products that a text typed on a tape may mean and offers them as a list to tap.
 * `leerProducto` first settles whether a leading number is a quantity or part of a name, and the
 * search, the list and the choice by Enter all go through it, so they agree on what was typed. The
 * component then prices each match for the typed quantity.
 */
import { styled } from '@mui/material/styles'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { existenciaDe } from '#business/goods/apartadas'
import type { PrecioDe } from '#features/autoparts/preciosDelCliente'
import { buscarEscrito, separarCantidad } from '#features/catalogue/puertas'
import { marca } from '#nav/keyboard/marcas'
import { FilaLista } from '#ui/lists/FilaLista'
import { ALTO_FILA_DEDO } from '#ui/lists/medidasLista'
import { conCantidad, formatearDinero } from '#ui/text/formato'
import { sinAcentos } from '#ui/text/sinAcentos'
import { importeDeArticulo } from './articuloDeRenglon'

const MAXIMO = 12

/** "6 tornillo", "6 3m cinta" and "6 4410" are six of them, as elsewhere on a tape; "7 up" is a drink, "1 1/2 codo" a size. */
export function leerProducto(texto: string): string {
  // Matches a number, a space and a name: "6 tornillo" gives 6 and "tornillo". With a star, as in
  // "3* foco", it doesn't match, and the text is returned as it is because the quantity is already
  // marked.
  const [, cuantos, nombre = ''] = /^\s*(\d+(?:[.,]\d+)?)\s+([^\s*].*)$/.exec(texto) ?? []
  if (!cuantos) return texto
  const escrito = sinAcentos(texto.trim())
  // In "1 1/2 codo" the name part is "1/2 codo", so the size is "1/2" and the names are searched
  // for "1 1/2".
  const medida = /^\d+\/\d+/.exec(nombre)?.[0]
  const seLlamaAsi = ({ nombre }: Articulo) =>
    sinAcentos(nombre).startsWith(escrito) || (medida && nombre.includes(`${cuantos} ${medida}`))
  // A single article that is called so is enough to keep the text, as with "7 up". Otherwise the
  // star is put in: "6 4410" becomes "6* 4410".
  return buscarEscrito(texto).articulos.some(seLlamaAsi) ? texto : `${cuantos}* ${nombre}`
}

/** What "3* tornillo" may mean. */
export function hallarProductos(escrito: string): readonly Articulo[] {
  const texto = leerProducto(escrito)
  // Length is measured without the quantity, so "3* t" finds nothing yet, however long the whole
  // text is.
  return separarCantidad(texto).codigo.length < 2
    ? []
    : buscarEscrito(texto, { paraVender: true }).articulos.slice(0, MAXIMO)
}

/** The one that Enter takes: what a search has only guessed is tapped. */
export function hallarProducto(escrito: string): Articulo | undefined {
  // This search only tells how the match was made. The article comes from `hallarProductos`, which
  // looks among those for sale, so there may be none even after a match by code.
  const { como } = buscarEscrito(leerProducto(escrito))
  return como === 'codigo' || como === 'palabras' ? hallarProductos(escrito)[0] : undefined
}

/**
 * The focus ring is drawn inwards, because the scrolling box would cut off one that lies outside
 * the button.
 */
const Lista = styled('div')(({ theme: { palette } }) => ({
  gridColumn: '1 / -1',
  maxHeight: 240,
  overflowY: 'auto',
  border: `1px solid ${palette.marca.contorno}`,
  borderRadius: 12,
  '& button': { display: 'block', width: '100%', padding: 0, textAlign: 'start' },
  '& button:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
  '@media (pointer: coarse)': { '& button': { height: ALTO_FILA_DEDO } },
}))

interface PropsProductos {
  texto: string
  /** What this customer pays for one. */
  precioDe: PrecioDe
  alElegir: (articulo: Articulo) => unknown
}

/** One tap makes a line of it. */
export function ProductosDeCinta({ texto, precioDe, alElegir }: PropsProductos) {
  const articulos = hallarProductos(texto)
  // The quantity is read from the same rewritten text that was searched, so "6 tornillo" counts as
  // 6 here too.
  const { cantidad } = separarCantidad(leerProducto(texto))
  if (!articulos.length) return null
  // What so many of them come to, as its line will say.
  const cifraDe = (articulo: Articulo) => {
    // The price is asked for with the quantity, as it may depend on it. Where no amount can be
    // given the row stays, without a figure, and can still be tapped.
    const importe = importeDeArticulo({ articulo, piezas: cantidad, pagado: precioDe(articulo, cantidad) })
    return importe === undefined ? undefined : formatearDinero(importe)
  }
  return (
    <Lista role="group" aria-label="Productos">
      {articulos.map(articulo => (
        <button
          key={articulo.idUuid}
          type="button"
          {...marca('tarjeta', articulo.nombre)}
          onClick={() => void alElegir(articulo)}
        >
          <FilaLista
            inicio={<RetratoArticulo articulo={articulo} lado={34} />}
            titulo={conCantidad(cantidad, articulo.nombre)}
            datos={[
              articulo.sku && `SKU ${articulo.sku}`,
              articulo.esServicio ? 'Servicio' : `Stock ${existenciaDe(articulo)}`,
            ]}
            cifra={cifraDe(articulo)}
          />
        </button>
      ))}
    </Lista>
  )
}
