import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { cargarApartadas } from '#business/goods/apartadas'
import { nombresDePapel } from '#business/paper/base'
import { precioHoy } from '#business/price/precioHoy'
import { urlImagenArticulo } from '#data/cloud/urls'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisoError, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { compartirArchivos } from '#ui/files/compartirArchivos'
import { traerImagen } from '#ui/images/accionesImagen'
import { esRutaLocal } from '#ui/images/FuenteImagenes'
import { reducirImagen } from '#ui/images/reducirImagen'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { EleccionCompartir } from './DialogoCompartir'
import { fotoConDatos } from './fotoConDatos'
import { type DatosCompartir, datosParaCompartir, textoCompartir } from './textoCompartir'

const DialogoCompartir = vistaPerezosa(async () => (await import('./DialogoCompartir')).DialogoCompartir)

const LADO = 1600
const aviso = (mensaje: string) => mostrarAviso('Compartir', mensaje)

/** The photos as files that any chat shows; under the last one stands what the customer wants to know. */
async function prepararFotos(urls: readonly string[], datos: DatosCompartir): Promise<ArchivoElegido[]> {
  const halladas = (await Promise.all(urls.map(url => traerImagen(url, datos.nombre)))).filter(
    foto => foto !== undefined,
  )
  return Promise.all(
    halladas.map(async ({ nombre, tipo, bytes }, i) => {
      const jpeg =
        i === halladas.length - 1
          ? await fotoConDatos(bytes, datos).catch(() => reducirImagen(bytes, LADO))
          : await reducirImagen(bytes, LADO)
      if (!jpeg) return { nombre, tipo, bytes }
      const numero = halladas.length > 1 ? `_${i + 1}` : ''
      return { nombre: nombre.replace(/\.\w+$/, `${numero}.jpg`), tipo: 'image/jpeg', bytes: jpeg }
    }),
  )
}

/** This machine hands nothing on by itself: the user takes it to his chat. */
async function llevarAMano(texto: string | undefined, archivos: readonly ArchivoElegido[]) {
  const { sistema } = plataforma()
  if (texto) await sistema.copiar(texto)
  let guardadas = 0
  for (const { nombre, bytes, tipo } of archivos)
    if (await sistema.guardarArchivo(nombre, bytes, tipo)) guardadas++
  const foto = guardadas > 1 ? 'Fotos guardadas' : guardadas === 1 && 'Foto guardada'
  const falta =
    foto && texto
      ? `${foto} y texto copiado: llévalos a tu chat.`
      : foto
        ? `${foto}: adjúntala en tu chat.`
        : texto && 'Texto copiado: pégalo en tu chat.'
  // He comes back from the window that asked where to save them, and has to do the rest himself.
  if (falta) mostrarBannerAviso({ titulo: 'Compartir', mensaje: falta, tono: 'exito', segundos: 8 })
}

async function enviar(articulo: Articulo, { pagado, fotos, conTexto }: EleccionCompartir) {
  const datos = datosParaCompartir(articulo, pagado, buscar('PreferenciasApp'))
  const archivos = fotos.length
    ? await ejecutarConProgreso('Preparando imágenes…', () => prepararFotos(fotos, datos))
    : []
  if (fotos.length && !archivos.length) return aviso('No se pudo descargar la imagen para adjuntarla.')
  const faltan = fotos.length - archivos.length
  if (faltan) aviso(`No se pudieron descargar ${faltan} foto(s); se envían las demás.`)
  const [foto = ''] = imagenesArticulo(articulo)
  // A photo that only this device has can be seen nowhere else.
  const enlace = !archivos.length && !esRutaLocal(foto) ? urlImagenArticulo(foto) : ''
  const texto = archivos.length && !conTexto ? undefined : textoCompartir(datos, enlace)
  // A mail has it as its subject.
  const titulo = `Artículo ${datos.nombre}`
  const paquete = { titulo, texto, archivos }
  const compartido = archivos.length
    ? await compartirArchivos(paquete, 'Las fotos están listas.')
    : await plataforma().sistema.compartir(paquete)
  if (!compartido) await llevarAMano(texto, archivos)
}

interface OpcionesCompartir {
  /** The one in view; else all of them are chosen at first. */
  foto?: string
  /** What a customer was charged, for instance; else today's price. */
  pagado?: number
}

/** Hands a product to a customer: photos, the last one with name and price, and the same as a text. */
export async function compartirArticulo(
  articulo: Articulo,
  { foto, pagado: cobrado }: OpcionesCompartir = {},
): Promise<void> {
  // Before the campaigns have been read, it costs more than at the till.
  await Promise.all([nombresDePapel(), cargarApartadas()])
  const pagado = cobrado ?? precioHoy(articulo).pagado
  const ajustes = buscar('PreferenciasApp')
  const fotos = ajustes.compartirAdjuntarImagen ? imagenesArticulo(articulo) : []
  const inicial = { pagado, fotos: foto ? [foto] : fotos, conTexto: ajustes.compartirIncluirTextoPlano }
  const eleccion = await abrirDialogo<EleccionCompartir>(cerrar =>
    createElement(DialogoCompartir, { nombre: articulo.nombre, inicial, fotos, cerrar }),
  )
  if (!eleccion) return
  if (eleccion.conTexto !== ajustes.compartirIncluirTextoPlano)
    void ajustes.cambiar({ compartirIncluirTextoPlano: eleccion.conTexto })
  try {
    await enviar(articulo, eleccion)
  } catch (error) {
    await avisoError('No se pudo completar el envío', { titulo: 'Compartir', error })
  }
}
