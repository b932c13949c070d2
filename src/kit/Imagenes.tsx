/*
 * Shows photo slots, thumbnails, a carousel and the image viewers with pictures made in code, then
 * lets the user annotate a photo or sign. The display pieces take URLs, while the annotator takes
 * JPEG bytes, so there are two ways of making a picture. The bytes that come back from annotating
 * or signing go through ver, which turns them into an object URL and shows them below the buttons.
 */
import { useState } from 'react'
import { Boton } from '#ui/fields/Boton'
import { AppPhotoSlot } from '#ui/images/AppPhotoSlot'
import { CarruselImagenes } from '#ui/images/CarruselImagenes'
import { anotarImagen, pedirFirma } from '#ui/images/evidencias'
import { ImagenArticuloVacia } from '#ui/images/ImagenArticuloVacia'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { abrirVisorImagen, abrirVisorPantallaCompleta } from '#ui/images/visores'
import { IconoWhatsApp } from '#ui/text/IconoWhatsApp'
import { Muestra } from './Muestra'

/** A picture of one colour with its number on it. */
const foto = (numero: number, color: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="600"><rect width="800" height="600" fill="${color}"/><circle cx="400" cy="300" r="180" fill="#fff8"/><text x="400" y="380" font-size="240" text-anchor="middle">${numero}</text></svg>`,
  )}`
/**
 * Data URLs made once at load, so they show without a network. The encoding in foto matters: a
 * bare # in a colour such as '#e08a5b' would start a URL fragment and cut the SVG short.
 */
const FOTOS = [foto(1, '#e08a5b'), foto(2, '#5b9be0'), foto(3, '#6bbf73')]

/**
 * Makes a real JPEG of 800 by 600 in memory, off the page, each time the annotate button is
 * pressed.
 */
async function fotoJpeg(): Promise<Uint8Array> {
  const lienzo = new OffscreenCanvas(800, 600)
  const pluma = lienzo.getContext('2d')!
  // The blue goes first because canvas paint covers what is already there; painted last, it would
  // hide the white rectangle.
  pluma.fillStyle = '#5b9be0'
  pluma.fillRect(0, 0, 800, 600)
  pluma.fillStyle = '#fff'
  pluma.fillRect(100, 100, 200, 150)
  // Two waits are needed: one for the encoding to a blob, one to read its bytes. The type is given
  // because convertToBlob makes a PNG by default.
  return new Uint8Array(await (await lienzo.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())
}

export function Imagenes() {
  // An object URL, or an empty string while there is nothing to show. The empty string is falsy
  // and keeps the img element out of the page.
  const [resultado, setResultado] = useState('')
  // Undefined bytes clear the picture of an earlier run. The cast is for the type checker alone:
  // Blob wants an array over a plain ArrayBuffer, and Uint8Array by itself may also stand on a
  // shared one.
  const ver = (bytes: Uint8Array | undefined) =>
    setResultado(bytes ? URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>])) : '')
  // Gives the slots a handler to call where a tap has nothing to do.
  const nada = () => {}
  return (
    <>
      <Muestra titulo="AppPhotoSlot">
        <AppPhotoSlot numero={1} alTocar={nada} />
        <AppPhotoSlot numero={2} alTocar={nada} alQuitar={nada} remota={FOTOS[1]} />
        <AppPhotoSlot numero={3} alTocar={nada} remota="no/existe.avif" />
      </Muestra>
      <Muestra titulo="MiniaturaArticulo, ImagenArticuloVacia, IconoWhatsApp">
        <MiniaturaArticulo lado={48} url={FOTOS[0]} />
        <MiniaturaArticulo lado={48} url="data:image/png;base64,AAAA" />
        <MiniaturaArticulo lado={48} />
        <MiniaturaArticulo lado={48} nombre="Lenteja 500 g" grupo="Abarrotes" />
        <MiniaturaArticulo lado={48} nombre="Martillo de uña" grupo="Ferretería" />
        <ImagenArticuloVacia lado={96} />
        <IconoWhatsApp tamano={40} color="#25a055" />
      </Muestra>
      <Muestra titulo="CarruselImagenes, VisorImagen, VisorFotosPantallaCompleta" columnas>
        <CarruselImagenes
          imagenes={FOTOS}
          alto={220}
          mostrarPie
          titulo="Martillo de uña"
          alTocar={indice => abrirVisorPantallaCompleta(indice, 'Martillo de uña', FOTOS)}
        />
        <CarruselImagenes imagenes={[]} alto={220} mostrarPie titulo="" />
        <Boton
          etiqueta="Ver una imagen"
          alPresionar={() =>
            abrirVisorImagen({
              url: FOTOS[0]!,
              leyenda: 'Comprobante de abono A-12',
              nombre: 'Comprobante A-12',
            })
          }
        />
      </Muestra>
      <Muestra titulo="anotarImagen, pedirFirma">
        <Boton
          etiqueta="Anotar foto"
          alPresionar={async () => ver(await anotarImagen(await fotoJpeg(), 'Anotar evidencia'))}
        />
        <Boton etiqueta="Firmar" alPresionar={async () => ver(await pedirFirma())} />
        {resultado && <img src={resultado} alt="Resultado" style={{ maxWidth: 300, border: '1px dashed' }} />}
      </Muestra>
    </>
  )
}
