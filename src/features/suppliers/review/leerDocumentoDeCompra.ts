/*
 * Takes a purchase document from the user's choice of files to lines matched with our products.
 * leerDocumentoDeCompra lets the user pick, `leer` reads an XML on the device or sends photos and
 * PDFs to the cloud, and `reconocer` then finds the supplier and the products. `reconocer` can
 * also be called alone, with a document that was read before. Failures end in a dialog and
 * undefined, so a caller of leerDocumentoDeCompra only has to tell a result from nothing.
 */
import { claveProveedor } from '#business/supplier/claveProveedor'
import type { Proveedor } from '#business/supplier/Proveedor'
import { mensajeDeError } from '#data/cloud/errores'
import { cargarCodigos, conNumeroDeParte, leerCodigoDeProveedor } from '#features/catalogue/puertas'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar, buscarOpcional } from '#registry'
import { avisoAdvertencia, avisoError } from '#ui/dialogs/avisos'
import { ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { decodificarXml } from '#ui/files/leerXml'
import { analizarDocumentoCompra } from './analizarDocumentoCompra'
import type { DocumentoCompra } from './DocumentoCompra'
import { elegirArchivosPrecarga, type OrigenArchivoPrecarga } from './elegirArchivosPrecarga'
import { aliasProveedores } from './ListaAliasProveedores'
import { CfdiNoSirve, leerCfdiCompra } from './leerCfdiCompra'
import { igualar, reconocerLinea } from './reconocerLineas'

interface DocumentoLeido {
  documento: DocumentoCompra
  /** Who sent it, where he is known. */
  proveedor?: Proveedor
  /**
   * Empty when it comes straight from `reconocer`, which sees no files; leerDocumentoDeCompra puts
   * the chosen ones in.
   */
  archivos: readonly ArchivoElegido[]
}

const esXml = ({ nombre, tipo }: ArchivoElegido) => /xml$/.test(tipo) || /\.xml$/i.test(nombre)

/** By RFC or, where the paper tells none, by his name; else whom the cloud knows behind it. */
function proveedorDe({
  rfcEmisor,
  proveedorTexto,
  idProveedorSugerido,
}: DocumentoCompra): Proveedor | undefined {
  // The order is the rule: RFC, name, then the cloud's suggestion. The name is also tried when the
  // RFC finds nobody, but not when its key is empty, for that would match a supplier whose key is
  // empty too.
  const proveedores = buscar('ListaProveedores')
  const clave = claveProveedor(proveedorTexto)
  return (
    (rfcEmisor && proveedores.porRfc(rfcEmisor)) ||
    proveedores.activos.find(({ nombre }) => clave && claveProveedor(nombre) === clave) ||
    proveedores.activos.find(({ idProveedor }) => idProveedor === idProveedorSugerido)
  )
}

/** Finds our products behind the supplier's words. */
export async function reconocer(documento: DocumentoCompra): Promise<DocumentoLeido> {
  // The lookups handed to reconocerLinea answer at once, so suppliers and codes have to be loaded
  // before.
  await Promise.all([buscar('ListaProveedores').carga, cargarCodigos()])
  const proveedor = proveedorDe(documento)
  const articulos = buscar('ListaArticulos')
  // Of products whose names become equal under `igualar`, the last one stays in the map.
  const porNombre = new Map(articulos.todos.map(articulo => [igualar(articulo.nombre), articulo]))
  const conocidos = {
    porNumero: (numero: number) => articulos.porNumero(numero),
    porCodigo: leerCodigoDeProveedor,
    porParte: conNumeroDeParte,
    porNombre: (nombre: string) => porNombre.get(nombre),
    alias: await aliasProveedores().deProveedor([documento.rfcEmisor, proveedor?.rfc, proveedor?.idUuid]),
  }
  const lineas = documento.lineas.map(linea => reconocerLinea(linea, conocidos))
  return { documento: { ...documento, lineas }, proveedor, archivos: [] }
}

async function leer(archivos: readonly ArchivoElegido[]): Promise<DocumentoCompra | undefined> {
  // Checked before the kind of file matters, so an empty photo is refused here as well and isn't
  // sent.
  if (archivos.some(({ bytes }) => !bytes.length))
    throw new CfdiNoSirve('El archivo está vacío: quizá no terminó de descargarse. Bájalo otra vez.')
  const [xml, ...otros] = archivos.filter(esXml)
  if (otros.length)
    throw new CfdiNoSirve(
      'Elige una factura (XML) a la vez: cada una es un ingreso. Su PDF puede ir con ella.',
    )
  // An XML wins over a PDF or photo chosen with it, which then isn't read. This comes before the
  // session check because it needs no cloud.
  if (xml) return leerCfdiCompra(decodificarXml(xml.bytes))
  if (!buscarOpcional('EstadoSesion')?.token) {
    await avisoAdvertencia(
      'Las fotos y los PDF los lee la nube: inicia sesión para usarla. El XML de la factura se lee aquí, sin conexión.',
      { titulo: 'Precarga' },
    )
    return undefined
  }
  return ejecutarConProgreso(
    'En cola…',
    progreso =>
      analizarDocumentoCompra(archivos, { alProgreso: progreso.decir, cancelado: () => progreso.cancelado }),
    { cancelable: true },
  )
}

/** A supplier's ticket or invoice, chosen by the user and read; nothing when he went back or it couldn't be. */
export async function leerDocumentoDeCompra(
  origen: OrigenArchivoPrecarga,
): Promise<DocumentoLeido | undefined> {
  let archivos: ArchivoElegido[]
  try {
    archivos = await elegirArchivosPrecarga(origen)
  } catch (error) {
    await avisoError('No se pudo abrir la cámara o el archivo', { titulo: 'Precarga', error })
    return undefined
  }
  if (!archivos.length) return undefined
  try {
    const documento = await leer(archivos)
    // `archivos` has to come last to replace the empty list. Without a document, as after a
    // cancelled reading, there is nothing to recognise and undefined goes out without an error.
    return documento && { ...(await reconocer(documento)), archivos }
  } catch (error) {
    // The messages of CfdiNoSirve are written for the user and are shown as they are; other errors
    // are put into words first.
    const mensaje =
      error instanceof CfdiNoSirve ? error.message : mensajeDeError(error, 'No se pudo leer el documento')
    await avisoError(mensaje, { titulo: 'No se pudo leer el documento', error })
    return undefined
  }
}
