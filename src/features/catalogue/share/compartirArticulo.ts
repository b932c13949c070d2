import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { precioHoy } from '#business/price/precioHoy'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { descargarImagen } from '#ui/images/accionesImagen'
import { leerDinero } from '#ui/text/formato'
import { fotoConDatos } from './fotoConDatos'
import { type DatosCompartir, datosParaCompartir, textoCompartir } from './textoCompartir'

/** What the customer is told may be another price than the shelf's: this message alone has it. */
async function pedirPrecio(articulo: Articulo): Promise<number | undefined> {
  const texto = await ingresarTexto({
    titulo: `Compartir ${articulo.nombre}`,
    etiqueta: 'Precio c/IVA para este mensaje',
    inicial: precioHoy(articulo).pagado.toFixed(2),
    tipo: 'dinero',
    guardar: 'Compartir',
    validar: valor => ((leerDinero(valor) ?? 0) > 0 ? undefined : 'Ingresa un precio mayor a 0'),
  })
  return texto === undefined ? undefined : leerDinero(texto)
}

async function archivoDeFoto(url: string, datos: DatosCompartir): Promise<ArchivoElegido | undefined> {
  const foto = await descargarImagen(url, datos.nombre)
  if (!foto) return undefined
  const nombre = foto.nombre.replace(/\.\w+$/, '.jpg')
  return { nombre, tipo: 'image/jpeg', bytes: await fotoConDatos(foto.bytes, datos) }
}

/** Hands a product to a customer: its photo with name and price, and the same as a text. */
export async function compartirArticulo(articulo: Articulo, foto = imagenesArticulo(articulo)[0]) {
  const pagado = await pedirPrecio(articulo)
  if (pagado === undefined) return
  const ajustes = buscar('PreferenciasApp')
  const datos = datosParaCompartir(articulo, pagado, ajustes)
  const { sistema } = plataforma()
  try {
    const archivo = foto && ajustes.compartirAdjuntarImagen ? await archivoDeFoto(foto, datos) : undefined
    const texto = archivo && !ajustes.compartirIncluirTextoPlano ? undefined : textoCompartir(datos)
    if (await sistema.compartir({ texto, archivos: archivo && [archivo] })) return
    // This machine hands nothing on by itself: the user takes it to his chat.
    if (texto) await sistema.copiar(texto)
    const guardada = archivo && (await sistema.guardarArchivo(archivo.nombre, archivo.bytes, archivo.tipo))
    if (texto)
      avisarHecho(
        guardada ? 'Foto guardada y texto copiado: llévalos a tu chat.' : 'Texto copiado: pégalo en tu chat.',
        'Compartir',
      )
  } catch (error) {
    await avisoError('No se pudo compartir el artículo.', { titulo: 'Compartir', error })
  }
}
