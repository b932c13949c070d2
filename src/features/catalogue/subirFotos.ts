import type { Articulo } from '#business/article/Articulo'
import { type EntradaMedia, rutaMedia } from '#data/media/MediaLocalStore'
import { medioPorSubir } from '#data/media/medioPorSubir'
import type { MedioPorSubir } from '#data/media/SincronizadorMedia'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar, buscarOpcional } from '#registry'
import { cambioArticulo } from './partesArticulo'

const PRIMERAS = ['imagenUrl', 'imagenUrl2', 'imagenUrl3'] as const
/** The pictures that a description names. */
const EN_TEXTO = /(?<=<img\b[^>]*\ssrc=")[^"]+/gi

const fotosDe = (a: Articulo) => [
  ...PRIMERAS.map(campo => a[campo]),
  ...a.imagenesExtra.map(i => i.url),
  ...(a.descripcion?.match(EN_TEXTO) ?? []),
]

/** Photos that were taken here and that a product names. It names them as all stations can see them once they are sent. */
export async function fotosPorSubir(): Promise<MedioPorSubir[]> {
  const pendientes = buscar('MediaLocalStore').pendientes('productos')
  if (!pendientes.length) return []
  // One that the cloud has lost is still known by its address there.
  const porNombre = new Map<string | undefined, EntradaMedia>(
    pendientes.flatMap(entrada => nombresDe(entrada).map(nombre => [nombre, entrada] as const)),
  )
  const lista = buscar('ListaArticulos')
  await lista.carga
  const productos = new Map<EntradaMedia, Articulo[]>()
  for (const articulo of lista.todos)
    for (const foto of fotosDe(articulo)) {
      const entrada = porNombre.get(foto)
      if (entrada) productos.set(entrada, [...(productos.get(entrada) ?? []), articulo])
    }
  return [...productos].map(([entrada, suyos]) =>
    medioPorSubir(entrada, {
      titulo: 'Foto de producto',
      descripcion: suyos[0]!.nombre,
      async alSubir(url) {
        const nombres = nombresDe(entrada)
        for (const { idUuid } of suyos)
          await cambiarFoto(idUuid, foto => (nombres.includes(foto) ? url : foto))
      },
    }),
  )
}

/** As all stations can see it, where it was sent since somebody opened the form that names it. */
export const fotoEnviada = (foto: string): string => buscarOpcional('MediaLocalStore')?.nombreDe(foto) ?? foto

export const conFotosEnviadas = (descripcion: string): string =>
  descripcion.replace(EN_TEXTO, foto => fotoEnviada(foto))

const nombresDe = (entrada: EntradaMedia) => [
  rutaMedia(entrada),
  ...(entrada.urlNube ? [entrada.urlNube] : []),
]

/** Sending takes its time: the user may have changed the photos meanwhile. */
async function cambiarFoto(idUuid: string, otra: (foto: string) => string) {
  const articulo = buscar('ListaArticulos').porUuid(idUuid)
  const cambio =
    articulo &&
    cambioArticulo(articulo, {
      ...Object.fromEntries(PRIMERAS.map(campo => [campo, articulo[campo] && otra(articulo[campo])])),
      imagenesExtra: articulo.imagenesExtra.map(imagen => ({ ...imagen, url: otra(imagen.url) })),
      descripcion: articulo.descripcion?.replace(EN_TEXTO, otra),
    })
  if (!cambio) return
  await registrarOperacion({
    tipo: 'articulo.actualizar',
    descripcion: `Foto de ${articulo.nombre}`,
    registro: idUuid,
    ...cambio,
  })
}
