import type { Articulo } from '#business/article/Articulo'
import { compactarCodigo, raizDe } from '#business/article/textosBusqueda'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { obtenerListaVariantes } from '../ListaVariantes'
import { anioEntero, terminosDeConsulta } from './leerPalabras'
import { palabrasTalla } from './palabrasTalla'

/** Codes that begin like such a search come first, and alone. */
export function pareceCodigo(consulta: string): boolean {
  const texto = consulta.trim()
  const codigo = compactarCodigo(texto)
  if (/[\s/"]/.test(texto) || codigo.length < 2 || codigo.length > 80) return false
  return /[-_.()]/.test(texto) || (/\d/.test(codigo) && (codigo.length > 2 || /[a-z]/.test(codigo)))
}

/** What was asked for in words: no code, nor the money in somebody's hand. */
export const esNombre = (texto: string): boolean => /\p{L}/u.test(texto) && !pareceCodigo(texto)

/** Does each word of a search begin a word of this name? No synonyms, no slips, and no number by itself. */
export function empiezaAsi(consulta: string, nombre: string): boolean {
  const terminos = terminosDeConsulta(consulta)
  const palabras = terminosDeConsulta(nombre).flatMap(({ clave, partes }) => [clave, ...partes])
  const raices = new Set(palabras.map(raizDe))
  return (
    terminos.some(({ clave }) => /^[a-z]/.test(clave)) &&
    terminos.every(
      ({ clave }) => raices.has(raizDe(clave)) || palabras.some(palabra => palabra.startsWith(clave)),
    )
  )
}

/** The cars that a part is for, as far as the text may speak of them: "balata tsuru 98". */
function autosDe(articulo: Articulo, texto: string): string {
  const refacciones = obtenerRefacciones()
  const anios = texto.match(/(?<![\d.])(?:\d\d)?\d\d(?![\d.])/g) ?? []
  return refacciones
    .aplicacionesDe(articulo)
    .flatMap(({ idVehiculo, anioDesde, anioHasta }) => {
      const vehiculo = refacciones.vehiculos.porUuid(idVehiculo)
      if (!vehiculo) return []
      const [desde, hasta] = [anioDesde ?? vehiculo.anioDesde, anioHasta ?? vehiculo.anioHasta]
      const suyos = anios.filter(anio => anioEntero(anio) >= desde && anioEntero(anio) <= hasta)
      return [vehiculo.marca, vehiculo.modelo, ...suyos]
    })
    .join(' ')
}

/**
 * Is the first of `cuantos` results what somebody means who typed this, and saw it? Its words begin so, or it is the only
 * one whose code does. A short number may be the money in the customer's hand.
 */
export function seRefiereA(texto: string, articulo: Articulo, cuantos: number): boolean {
  const tallas = moduloEnUso('variantes') ? obtenerListaVariantes().deArticulo(articulo.idUuid) : []
  const nombre = `${articulo.nombre} ${palabrasTalla(tallas)}`
  if (empiezaAsi(texto, nombre)) return true
  const autos = moduloEnUso('compatibilidad') ? autosDe(articulo, texto) : ''
  // Who says only his car hasn't said which part.
  if (autos && !empiezaAsi(texto, autos) && empiezaAsi(texto, `${nombre} ${autos}`)) return true
  const inicio = compactarCodigo(texto)
  if (cuantos !== 1 || inicio.length < 3 || /^\d{1,5}$/.test(texto.trim())) return false
  const { codigoBarras, sku, skuProveedor, claveProveedor } = articulo
  const dePieza = moduloEnUso('compatibilidad') ? obtenerRefacciones().codigosDe(articulo) : []
  return [codigoBarras, sku, skuProveedor, claveProveedor, ...dePieza].some(codigo =>
    compactarCodigo(codigo).startsWith(inicio),
  )
}
