/*
 * Turns a stored picture into an upload job: nothing is sent until subir runs, which uploads the
 * file, hands its address to alSubir and then marks the entry.
 */
import { urlMedio } from '#data/cloud/urls'
import { buscar } from '#registry'
import { type EntradaMedia, rutaMedia } from './MediaLocalStore'
import type { MedioPorSubir } from './SincronizadorMedia'
import { subirMedio } from './subirMedio'

interface ComoSube {
  titulo: string
  descripcion?: string
  /** The business learns where its cloud has it. */
  alSubir: (url: string) => Promise<unknown>
}

/** A picture of `MediaLocalStore` on its way to the cloud. */
export function medioPorSubir(
  entrada: EntradaMedia,
  { titulo, descripcion = '', alSubir }: ComoSube,
): MedioPorSubir {
  const ruta = rutaMedia(entrada)
  const medios = buscar('MediaLocalStore')
  const dejarAqui = () => medios.dejarAqui(entrada)
  return {
    clave: `${ruta} ${entrada.hash}`,
    titulo,
    descripcion,
    dejarAqui,
    async subir() {
      const token = await subirMedio({ ruta, nombre: ruta.split('/').at(-1)!, tipo: tipoDe(ruta) })
      // No token means the file is missing or empty, so there is no address to tell.
      if (!token) return void (await dejarAqui())
      const url = urlMedio(token)
      await alSubir(url)
      // Comes last, so that a failing alSubir leaves the entry unmarked.
      await medios.anotarEnNube(entrada, url)
    },
  }
}

/**
 * "a/b.jpg" gives image/jpg, then image/jpeg; "a/b.png" stays image/png.
 */
const tipoDe = (ruta: string) => `image/${ruta.split('.').at(-1)}`.replace('/jpg', '/jpeg')
