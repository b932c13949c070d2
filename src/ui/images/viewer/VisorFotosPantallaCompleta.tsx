/*
 * Shows a list of pictures full screen, one in view at a time, with a bar of actions above and a
 * text and count below. It owns the index and the zoom; swipes in the paginator and the arrow keys
 * of the frame both end in `irA`, which changes the two together. Menu, buttons and count follow
 * from that index.
 */
import { useState } from 'react'
import { BotonIcono } from '../../fields/BotonIcono'
import { TextoHtml } from '../../text/TextoHtml'
import { PaginadorFotos } from '../PaginadorFotos'
import { SIN_ZOOM } from '../zoom'
import { BotonesImagen } from './BotonesImagen'
import { MarcoVisor } from './MarcoVisor'
import { MenuImagen } from './MenuImagen'

export interface OpcionesVisorFotos {
  /** What the thing is, below its pictures; it may have formats. */
  texto?: string
  /** Sends more than the picture in view. */
  alCompartir?: (url: string) => Promise<void>
}

interface PropsVisorFotos extends OpcionesVisorFotos {
  /**
   * Must hold at least one picture, since the one at `indice` is used without a check.
   */
  imagenes: readonly string[]
  /**
   * From 0 and within the list; read on the first render only, as later changes don't reach the
   * state.
   */
  indiceInicial: number
  /** What they show; also the name of a saved file. */
  titulo: string
  cerrar: () => void
}

/** All pictures of a thing, one at a time, as large as the screen. */
export function VisorFotosPantallaCompleta({
  imagenes,
  indiceInicial,
  titulo,
  texto,
  alCompartir,
  cerrar,
}: PropsVisorFotos) {
  const [indice, setIndice] = useState(indiceInicial)
  const [zoom, setZoom] = useState(SIN_ZOOM)
  const varias = imagenes.length > 1
  // Numbered from 1, so that pictures of one thing get different names: with three pictures titled
  // "Silla", index 1 gives "Silla_2", while a single one is just "Silla".
  const nombreDe = (n: number) => (varias ? `${titulo}_${n + 1}` : titulo)

  const irA = (nuevo: number) => {
    // Stops at both ends without wrapping: -1 or the length of the list finds nothing, and index
    // and zoom stay as they are.
    if (imagenes[nuevo] === undefined) return
    setIndice(nuevo)
    // Without this the next picture would open enlarged and shifted like the last.
    setZoom(SIN_ZOOM)
  }
  return (
    <MarcoVisor
      titulo={titulo || 'Imágenes'}
      cerrar={cerrar}
      zoom={zoom}
      alCambiarZoom={setZoom}
      alPasar={varias ? paso => irA(indice + paso) : undefined}
    >
      <div className="foto">
        <PaginadorFotos
          imagenes={imagenes}
          indice={indice}
          alCambiarIndice={irA}
          zoom={zoom}
          alCambiarZoom={setZoom}
          rueda
          colorError="#ffffff8a"
          colorProgreso="#ffffffb3"
          envolver={(imagen, n) => (
            <MenuImagen url={imagenes[n]!} nombre={nombreDe(n)}>
              {imagen}
            </MenuImagen>
          )}
        />
      </div>
      {/* A notice keeps off the buttons of a header. */}
      <header>
        <div className="barra">
          <span className="leyenda">{titulo}</span>
          <BotonesImagen
            url={imagenes[indice]!}
            nombre={nombreDe(indice)}
            leyenda={titulo}
            alCompartir={
              alCompartir &&
              (async () => {
                // The viewer closes before sharing begins. The address is still the one in view,
                // because this closure keeps its own `imagenes` and `indice`.
                cerrar()
                await alCompartir(imagenes[indice]!)
              })
            }
          />
          <BotonIcono icono="close" etiqueta="Cerrar" alPresionar={cerrar} />
        </div>
      </header>
      {(varias || texto) && (
        <div className="cuenta">
          {texto && <TextoHtml className="texto" texto={texto} />}
          {varias && (
            <span aria-live="polite">
              Imagen {indice + 1} de {imagenes.length}
            </span>
          )}
        </div>
      )}
    </MarcoVisor>
  )
}
