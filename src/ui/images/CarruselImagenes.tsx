/*
 * Shows a list of pictures one at a time, with arrows and, on request, dots and a counter. The
 * wanted position and the zoom are held here and handed down to the pager, which reports swipes
 * and zooming back through callbacks. Arrows and pager both change the picture through the same
 * function, so the zoom is reset with every change. An enlarged picture holds the arrows still
 * until it is back to its normal size.
 */
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { BotonIcono } from '../fields/BotonIcono'
import { porTema } from '../porTema'
import { velo } from '../temas'
import { ImagenArticuloVacia } from './ImagenArticuloVacia'
import { PaginadorFotos } from './PaginadorFotos'
import { MenuImagen } from './viewer/MenuImagen'
import { estaAmpliada, SIN_ZOOM } from './zoom'

interface PropsCarrusel {
  /**
   * Their order is the order of the pages, and the position also numbers the saved files.
   */
  imagenes: readonly string[]
  alto: number
  alTocar?: (indice: number) => unknown
  /** Dots and "Imagen 1 de 3" below. */
  mostrarPie?: boolean
  /** What they show: the name of a saved file. */
  titulo: string
}

/**
 * The row of dots has a fixed height of 8, that of the current dot, so that a dot growing from 6
 * to 8 doesn't move the text below.
 */
const Marco = styled('div')(
  porTema(({ palette }) => ({
    '& .caja': {
      position: 'relative',
      overflow: 'hidden',
      borderRadius: 12,
      background: '#fff',
      color: '#3e596b',
    },
    '&.vacia': { display: 'grid', placeItems: 'center' },
    '& .flecha': {
      position: 'absolute',
      top: 'calc(50% - 22px)',
      '&:enabled, &:enabled:hover': {
        color: palette.text.primary,
        backgroundColor: velo(palette.background.paper, 0.82),
      },
    },
    '& .antes': { left: 2 },
    '& .despues': { right: 2 },
    '& .pie': { marginTop: 6, textAlign: 'center', fontSize: 13, color: palette.text.secondary },
    '& .puntos': {
      display: 'flex',
      justifyContent: 'center',
      alignItems: 'center',
      height: 8,
      marginBottom: 4,
    },
    '& .puntos i': {
      width: 6,
      height: 6,
      margin: '0 3px',
      borderRadius: '50%',
      backgroundColor: velo(palette.text.primary, 0.28),
      transition: 'all 180ms',
    },
    '& .puntos .actual': { width: 8, height: 8, backgroundColor: palette.primary.main },
  })),
)

/** The pictures of a product, one at a time. */
export function CarruselImagenes({ imagenes, alto, alTocar, mostrarPie, titulo }: PropsCarrusel) {
  // The position last asked for, which may lie past the end once the list gets shorter; drawing
  // goes by indice instead.
  const [pedido, setPedido] = useState(0)
  const [zoom, setZoom] = useState(SIN_ZOOM)
  const total = imagenes.length
  // This return has to stay below the hooks, which must run in the same order on every render. It
  // also keeps an empty list away from the remainder in flecha, where a total of 0 would give NaN.
  // Height and footer play no part here.
  if (total === 0)
    return (
      <Marco className="vacia">
        <ImagenArticuloVacia lado={64} />
      </Marco>
    )
  // Keeps the position inside the list: if the fifth picture was asked for (4) and three remain,
  // the third (2) is shown.
  const indice = Math.max(0, Math.min(pedido, total - 1))

  // The zoom belongs to the picture being left; kept, it would enlarge the next one and block the
  // arrows.
  const irA = (nuevo: number) => {
    setPedido(nuevo)
    setZoom(SIN_ZOOM)
  }
  // Goes round at both ends. With three pictures, back from the first is (0 + 3 - 1) % 3 = 2, and
  // on from the last is (2 + 3 + 1) % 3 = 0. Without adding the total, the first case would give
  // -1.
  const flecha = (paso: number) => {
    if (!estaAmpliada(zoom)) irA((indice + total + paso) % total)
  }

  // Saved files are numbered from 1 where there are several, as in "Gorra_2" for the second; a
  // single picture keeps the bare title. It also gets no arrows or dots, though the footer still
  // says "Imagen 1 de 1".
  return (
    <Marco>
      <div className="caja" style={{ height: alto }}>
        <PaginadorFotos
          imagenes={imagenes}
          indice={indice}
          alCambiarIndice={irA}
          zoom={zoom}
          alCambiarZoom={setZoom}
          alTocar={alTocar}
          margen="2px 4px"
          envolver={(imagen, n) => (
            <MenuImagen url={imagenes[n]!} nombre={total > 1 ? `${titulo}_${n + 1}` : titulo}>
              {imagen}
            </MenuImagen>
          )}
        />
        {total > 1 && (
          <>
            <BotonIcono
              className="flecha antes"
              icono="chevron_left"
              etiqueta="Imagen anterior"
              tamano={26}
              alPresionar={() => flecha(-1)}
            />
            <BotonIcono
              className="flecha despues"
              icono="chevron_right"
              etiqueta="Imagen siguiente"
              tamano={26}
              alPresionar={() => flecha(1)}
            />
          </>
        )}
      </div>
      {mostrarPie && (
        <div className="pie">
          {total > 1 && (
            <div className="puntos" aria-hidden>
              {imagenes.map((imagen, n) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
                <i key={`${imagen}-${n}`} className={n === indice ? 'actual' : undefined} />
              ))}
            </div>
          )}
          <span aria-live="polite">
            Imagen {indice + 1} de {total}
          </span>
        </div>
      )}
    </Marco>
  )
}
