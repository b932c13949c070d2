import { type Articulo, leerArticuloCache, normalizarTasaIva } from '#business/article/Articulo'
import { precioSinRedondeo } from '#business/price/precioConIva'
import { asignarNumero, uuidONulo } from '#data/database/ids'
import {
  leerBanderaDoble,
  leerDecimalOpcional,
  leerPositivoDecimal,
  leerPositivoEntero,
  leerTexto,
  redondear2,
  textoONulo,
} from '#data/database/valores'

/** Units of the cloud's rows, each with the record units that mean it; the first is what reading gives. */
const unidades: Record<string, string[]> = {
  kg: ['KG', 'KILOGRAMO'],
  g: ['G', 'GRAMO'],
  l: ['LITRO', 'L'],
  ml: ['ML'],
  m: ['METRO', 'M'],
  cm: ['CM'],
  caja: ['CAJA'],
  rollo: ['ROLLO'],
  bulto: ['PAQUETE', 'BULTO'],
}

const unidadDeFila = (unidad: string) => (Object.hasOwn(unidades, unidad) && unidades[unidad]?.[0]) || 'PIEZA'
const unidadParaFila = (unidad: string) =>
  Object.keys(unidades).find(u => unidades[u]!.includes(unidad.trim().toUpperCase())) ?? 'pza'

const validador =
  (patron: RegExp, preparar = (texto: string) => texto) =>
  (valor: unknown) => {
    const texto = preparar(leerTexto(valor).trim())
    return patron.test(texto) ? texto : undefined
  }
const mayusculas = (texto: string) => texto.toUpperCase()

/** The code as the cloud takes it, or nothing. */
const validarSku = validador(/^[0-9A-Z\-./_]{1,40}$/, mayusculas)
const validarCodigoBarras = validador(/^[0-9A-Za-z\-.]{4,64}$/)
const validarClaveProdServ = validador(/^[0-9]{8}$/)
const validarClaveUnidad = validador(/^[A-Z0-9]{2,3}$/, mayusculas)
/** Only pictures of the cloud's own media store. */
const validarUrlImagen = validador(/^https?:\/\/\S+\/v1\/medios\/imagen\/[a-fA-F0-9]{64}$/)
export const esFotoDeNube = (url: string): boolean => validarUrlImagen(url) !== undefined

type Fila = Record<string, unknown>
type Validador = (valor: unknown) => string | undefined
const decimal = (valor: unknown) => leerDecimalOpcional(valor) ?? 0

const UBICACION = 40
const DESCRIPCION = 2000

/** A row has no place for a code that the cloud refuses: then the one kept here stays. */
const siCabe = (deFila: string | undefined, guardado: string | undefined, validar: Validador) =>
  !deFila && guardado?.trim() && !validar(guardado) ? guardado : deFila

/** A row has only the beginning of a long text, and no pictures in it: then all of it stays. */
const siEsDe = (
  deFila: string | undefined,
  guardado: string | undefined,
  paraFila: (texto?: string) => string | undefined,
) => (paraFila(guardado) === deFila ? guardado : deFila)

const recortarUbicacion = (texto?: string) => textoONulo(textoONulo(texto)?.slice(0, UBICACION))

/** Pictures inside the text would fill the row many times over, and those of this device nobody else has yet. */
export const sinImagenes = (texto?: string) =>
  textoONulo(texto)?.replace(/<img\b[^>]*\bsrc="(?!https?:)[^>]*>/gi, '')

/** A tag that is cut in two would show. */
function recortarDescripcion(texto?: string) {
  const propio = sinImagenes(texto)
  const cabe = !propio || propio.length <= DESCRIPCION
  return textoONulo(cabe ? propio : propio.slice(0, DESCRIPCION).replace(/<[^<>]*$/, ''))
}

/** A row has whole cents: without the rest, the price with VAT would come back a cent off. */
const siRedondea = (deFila: number, guardado = 0) => (redondear2(guardado) === deFila ? guardado : deFila)

/** The same price at each till, also where the product is new or has another price now. */
const precioDeFila = (deFila: number, guardado?: number) =>
  guardado !== undefined && redondear2(guardado) === deFila ? guardado : precioSinRedondeo(deFila)

/** From a row of the cloud table "productos". What such a row can't carry stays as `guardado` has it. */
export function leerArticuloFila(fila: Fila, guardado?: Articulo): Articulo {
  const idUuid = uuidONulo(fila.id) ?? leerTexto(fila.id).trim()
  const unidad = textoONulo(fila.unidad)?.toLowerCase() ?? 'pza'
  const mayoreo = leerPositivoDecimal(fila.precio_mayoreo)
  const mismaUnidad = guardado && unidadParaFila(guardado.unidadMedida) === unidad
  const imagen = (deFila: unknown, guardada?: string) =>
    siCabe(validarUrlImagen(deFila), guardada, validarUrlImagen)
  return {
    ...(guardado ?? leerArticuloCache({})),
    idArticulo: asignarNumero('articulo', idUuid),
    idUuid,
    soloEnEquipo: false,
    nombre: leerTexto(fila.nombre).trim(),
    descripcion: siEsDe(textoONulo(fila.descripcion), guardado?.descripcion, recortarDescripcion),
    sku: siCabe(leerTexto(fila.sku).trim().toUpperCase(), guardado?.sku, validarSku) ?? '',
    codigoBarras:
      siCabe(leerTexto(fila.codigo_barras).trim(), guardado?.codigoBarras, validarCodigoBarras) ?? '',
    claveProdServ:
      siCabe(leerTexto(fila.clave_prod_serv).trim(), guardado?.claveProdServ, validarClaveProdServ) ?? '',
    claveUnidad:
      siCabe(textoONulo(fila.clave_unidad)?.toUpperCase(), guardado?.claveUnidad, validarClaveUnidad) ??
      'H87',
    precioCompra: siRedondea(decimal(fila.costo), guardado?.precioCompra),
    precioVenta: precioDeFila(decimal(fila.precio), guardado?.precioVenta),
    precioMayoreo: mayoreo && precioDeFila(mayoreo, guardado?.precioMayoreo),
    cantidadMinMayoreo: leerPositivoDecimal(fila.cantidad_min_mayoreo),
    stockMinimo: decimal(fila.stock_minimo),
    esServicio: fila.es_servicio === true,
    ubicacion: siEsDe(textoONulo(fila.ubicacion), guardado?.ubicacion, recortarUbicacion) ?? '',
    unidadMedida: mismaUnidad ? guardado.unidadMedida : unidadDeFila(unidad),
    permiteDecimales: mismaUnidad ? guardado.permiteDecimales : unidad !== 'pza',
    controlaSerie: fila.requiere_serie === true,
    imagenUrl: imagen(fila.imagen_url ?? fila.imagenUrl, guardado?.imagenUrl),
    imagenUrl2: imagen(fila.imagen_url_2 ?? fila.imagenUrl2, guardado?.imagenUrl2),
    imagenUrl3: imagen(fila.imagen_url_3 ?? fila.imagenUrl3, guardado?.imagenUrl3),
    usaBascula: leerBanderaDoble(fila.usa_bascula, fila.usaBascula),
    perecedero: leerBanderaDoble(fila.perecedero),
    vidaUtilDias: leerPositivoEntero(fila.vida_util_dias ?? fila.vidaUtilDias),
    plu: leerPositivoEntero(fila.plu),
    kilosPorEmpaque: leerPositivoDecimal(fila.kilos_por_empaque ?? fila.kilosPorEmpaque),
    precioEmpaque: leerPositivoDecimal(fila.precio_empaque ?? fila.precioEmpaque),
    margenObjetivo: leerPositivoDecimal(fila.margen_objetivo ?? fila.margenObjetivo),
    calidad: leerTexto(fila.calidad).trim(),
    tasaIva: normalizarTasaIva(fila.tasa_iva ?? fila.tasaIva),
  }
}

/**
 * The columns of the cloud table "productos". Codes that the cloud wouldn't take are left out; of a product that is
 * there already, what `anterior` had and this one hasn't is emptied. Stock is no column: the cloud works it out from
 * what was sold, received and adjusted.
 */
export function articuloAFila(articulo: Articulo, anterior?: Articulo): Fila {
  const { precioMayoreo = 0, cantidadMinMayoreo = 0 } = articulo
  const conMayoreo = precioMayoreo > 0 && cantidadMinMayoreo > 0
  const fila: Fila = {
    nombre: articulo.nombre.trim() || 'Sin nombre',
    precio: redondear2(Math.max(articulo.precioVenta, 0)),
    unidad: unidadParaFila(articulo.unidadMedida),
    activo: true,
    costo: redondear2(Math.max(articulo.precioCompra, 0)),
    stock_minimo: Math.max(articulo.stockMinimo, 0),
    es_servicio: articulo.esServicio,
    tasa_iva: normalizarTasaIva(articulo.tasaIva),
    usa_bascula: articulo.usaBascula,
    perecedero: articulo.perecedero,
    vida_util_dias: articulo.vidaUtilDias ?? null,
    plu: articulo.plu ?? null,
    kilos_por_empaque: articulo.kilosPorEmpaque ?? null,
    precio_empaque: articulo.precioEmpaque ?? null,
    margen_objetivo: articulo.margenObjetivo ?? null,
    calidad: textoONulo(articulo.calidad) ?? null,
    imagen_url: validarUrlImagen(articulo.imagenUrl) ?? null,
    imagen_url_2: validarUrlImagen(articulo.imagenUrl2) ?? null,
    imagen_url_3: validarUrlImagen(articulo.imagenUrl3) ?? null,
  }
  const siHay: Fila = {
    sku: validarSku(articulo.sku),
    codigo_barras: validarCodigoBarras(articulo.codigoBarras),
    clave_prod_serv: validarClaveProdServ(articulo.claveProdServ),
    clave_unidad: validarClaveUnidad(articulo.claveUnidad),
    ubicacion: recortarUbicacion(articulo.ubicacion),
    descripcion: recortarDescripcion(articulo.descripcion),
    precio_mayoreo: conMayoreo ? redondear2(precioMayoreo) : undefined,
    cantidad_min_mayoreo: conMayoreo ? cantidadMinMayoreo : undefined,
    requiere_serie: articulo.controlaSerie || undefined,
  }
  const antes = anterior ? articuloAFila(anterior) : {}
  for (const [columna, valor] of Object.entries(siHay)) {
    if (valor !== undefined) fila[columna] = valor
    else if (columna in antes) fila[columna] = columna === 'requiere_serie' ? false : null
  }
  return fila
}
