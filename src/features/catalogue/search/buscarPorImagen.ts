import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { ClienteApi, CuerpoFormulario } from '#data/cloud/ClienteApi'
import { leerObjeto, leerObjetos, leerTexto, numeroReporte } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { reducirImagen } from '#ui/images/reducirImagen'
import { conDedo } from '#ui/pantalla'
import { tocayoDe } from './leerCodigo'

const LADO = 1024
/** A photo takes its time on a slow line. */
const ESPERA_MS = 45_000

export interface CoincidenciaImagen {
  readonly articulo: Articulo
  /** Of a hundred. */
  readonly porcentaje: number
  /** The photo of the product that looks alike. */
  readonly imagen?: string
}

export interface ResultadoBusquedaImagen {
  readonly coincidencias: readonly CoincidenciaImagen[]
  /** Not all photos of the catalogue are known yet. */
  readonly nota: string
}

/** Only what is still in this device's catalogue; the cloud may be ahead of it, or behind. */
export function leerResultadoBusquedaImagen(respuesta: unknown): ResultadoBusquedaImagen {
  const { articulos, indexados, pendientes, totalFotos } = leerObjeto(respuesta)
  const catalogo = buscar('ListaArticulos')
  const coincidencias = leerObjetos(articulos).flatMap((json): CoincidenciaImagen[] => {
    // The cloud may have numbers of its own.
    const articulo =
      catalogo.porUuid(leerTexto(json.id ?? json.idUuid)) ??
      catalogo.conClave(leerTexto(json.sku), ['sku'])[0] ??
      catalogo.porNumero(numeroReporte(json.idArticulo ?? json.id)) ??
      // … and many shops write no SKU.
      tocayoDe(leerTexto(json.nombre ?? json.nombreArticulo), catalogo.todos)
    if (!articulo) return []
    const { imagenUrl, imagenUrl2, imagenUrl3, imagenesExtra } = articulo
    const ranuras = [imagenUrl, imagenUrl2, imagenUrl3, ...imagenesExtra.map(({ url }) => url)]
    const imagen = ranuras[numeroReporte(json.slotCoincidente) - 1]?.trim() || imagenesArticulo(articulo)[0]
    const porcentaje = Math.min(100, Math.max(0, Math.round(numeroReporte(json.similitud) * 100)))
    return [{ articulo, porcentaje, imagen }]
  })
  const nota =
    numeroReporte(pendientes) > 0
      ? `Indexando catálogo: ${numeroReporte(indexados)} de ${numeroReporte(totalFotos)} fotos, los resultados pueden estar incompletos`
      : ''
  return { coincidencias, nota }
}

/** A photo that the user takes or picks; nothing when he thinks better of it. */
export async function elegirFotoBuscada(): Promise<ArchivoElegido | undefined> {
  const camara =
    conDedo() &&
    (await elegirOpcion('Buscar por imagen', [
      { valor: true, etiqueta: 'Tomar foto', icono: 'photo_camera' },
      { valor: false, etiqueta: 'Elegir de galería', icono: 'photo_library' },
    ]))
  if (camara === undefined) return undefined
  const [foto] = await plataforma().sistema.elegirArchivos({ tipos: ['image/*'], camara })
  return foto
}

/** Products that look like the one in the photo, the likeliest first. */
export async function buscarPorImagen({
  nombre,
  tipo,
  bytes,
}: ArchivoElegido): Promise<ResultadoBusquedaImagen> {
  const menor = await reducirImagen(bytes, LADO)
  const contentType = menor ? 'image/jpeg' : tipo
  const foto = {
    nombre: 'file',
    valor: menor ?? bytes,
    archivo: nombre.trim() ? nombre : 'foto.jpg',
    ...(contentType.startsWith('image/') && { contentType }),
  }
  const cliente = new ClienteApi({ envio: ESPERA_MS, recepcion: ESPERA_MS })
  const respuesta = await cliente.post('/v1/articulos/buscar-por-imagen', new CuerpoFormulario([foto]))
  await buscar('ListaArticulos').carga
  return leerResultadoBusquedaImagen(respuesta)
}
