import type { Articulo } from '#business/article/Articulo'
import {
  baseMegapixeles,
  compactarCodigo,
  distanciaEdicion,
  esUnidadMegapixel,
  normalizarTexto,
  terminosDeConsulta,
  tokenizarBusqueda,
  UNIDADES_MEGAPIXEL,
  variantesMegapixeles,
} from './textosBusqueda'

const SIGNOS_DE_CODIGO = /[-_.()]/

/** "DS-2CE16D0T", "hfw1230s 2mp": letters and digits, and no plain word. */
export function pareceModelo(texto: string): boolean {
  const limpio = texto.trim().toLowerCase()
  const compacto = compactarCodigo(limpio)
  if (compacto.length < 4 || !/[a-z]/.test(compacto) || !/\d/.test(compacto)) return false
  return !limpio.split(/\s+/).some(palabra => {
    const letras = compactarCodigo(palabra)
    return letras.length >= 3 && !/\d/.test(letras)
  })
}

/** A search that looks like a code is compared with codes alone. */
export function pareceCodigo(consulta: string): boolean {
  const texto = consulta.trim()
  const q = normalizarTexto(texto)
  if (!q) return false
  if (SIGNOS_DE_CODIGO.test(texto) && !/\s/.test(texto)) {
    const largo = compactarCodigo(texto).length
    return !/^\d+-\d+\/\d+/.test(texto) && largo >= 2 && largo <= 80
  }
  const tokens = tokenizarBusqueda(q)
  const token = tokens[0]
  if (tokens.length !== 1 || !token) return false
  if (/^\d{8}$/.test(token) || pareceModelo(texto)) return true
  if (token.length < 2) return false
  if (/^\d+$/.test(token)) return token.length >= 3
  return SIGNOS_DE_CODIGO.test(consulta) || (/[a-z]/.test(token) && /\d/.test(token))
}

/** Are two words the same but for an ending or a slip? The longer they are, the more slips pass. */
export function coincidenPalabras(a: string, b: string): boolean {
  if (a === b) return true
  if (!a || !b) return false
  if (a.startsWith(b) || b.startsWith(a)) return true
  const [larga, corta] = a.length >= b.length ? [a, b] : [b, a]
  const largo = larga.length
  if (corta.length >= Math.max(4, Math.floor(0.72 * largo)) && larga.includes(corta)) return true
  const tolerancia = largo <= 4 ? 1 : largo <= 8 ? 2 : 3
  return largo - corta.length <= tolerancia && distanciaEdicion(a, b) <= tolerancia
}

/** "4mp" in "Domo 4 MP": the number and the unit may stand apart. */
export function coincideMegapixeles(termino: string, texto: string): boolean {
  const base = baseMegapixeles(termino)
  if (base === undefined) return false
  const t = normalizarTexto(texto)
  if (variantesMegapixeles(termino).some(variante => t.includes(variante))) return true
  const tokens = tokenizarBusqueda(t)
  if (!t.includes(base) && !tokens.some(token => token.startsWith(base))) return false
  return tokens.some(
    token => esUnidadMegapixel(token) || UNIDADES_MEGAPIXEL.some(unidad => token.startsWith(base + unidad)),
  )
}

/** Is a word of a search written apart in a text: "crv" in "Honda CR-V", "1kg" in "Azúcar 1 kg"? */
export function estaJunta(texto: string, termino: string): boolean {
  if (termino.length < 2 || !compactarCodigo(texto).includes(termino)) return false
  const piezas = normalizarTexto(texto)
    .split(/[^a-z0-9]+/)
    .filter(Boolean)
  return piezas.some((_, desde) => {
    let juntas = piezas[desde]!
    for (let i = desde + 1; juntas.length < termino.length && i < piezas.length; i++) juntas += piezas[i]
    return juntas === termino
  })
}

/** Can each term have a word of its own? `candidatas[i]` are the words that would do for term i. */
export function hayAsignacion(candidatas: readonly (readonly number[])[]): boolean {
  const duenos = new Map<number, number>()
  const colocar = (termino: number, vistas: Set<number>): boolean =>
    candidatas[termino]!.some(palabra => {
      if (vistas.has(palabra)) return false
      vistas.add(palabra)
      const dueno = duenos.get(palabra)
      if (dueno !== undefined && !colocar(dueno, vistas)) return false
      duenos.set(palabra, termino)
      return true
    })
  return candidatas.every((_, termino) => colocar(termino, new Set()))
}

/** Does each word of a search begin a word of this name? No synonyms, no slips, and no number by itself. */
export function empiezaAsi(consulta: string, nombre: string): boolean {
  const terminos = terminosDeConsulta(consulta)
  const palabras = tokenizarBusqueda(nombre)
  const empieza = (termino: string, palabra: string) =>
    palabra.startsWith(termino) ||
    (palabra.length >= 3 && termino.startsWith(palabra) && termino.length <= palabra.length + 2)
  return (
    terminos.some(termino => /[a-z]/.test(termino)) &&
    terminos.every(
      termino => palabras.some(palabra => empieza(termino, palabra)) || estaJunta(nombre, termino),
    )
  )
}

/**
 * Is the first of `cuantos` results what somebody means who typed this, and saw it? Its words begin so, or it is the only
 * one whose code does. A short number may be the money in the customer's hand.
 */
export function seRefiereA(texto: string, articulo: Articulo, cuantos: number): boolean {
  if (empiezaAsi(texto, articulo.nombre)) return true
  const inicio = compactarCodigo(texto)
  if (cuantos !== 1 || inicio.length < 3 || /^\d{1,5}$/.test(texto.trim())) return false
  const { codigoBarras, sku, skuProveedor, claveProveedor } = articulo
  return [codigoBarras, sku, skuProveedor, claveProveedor].some(codigo =>
    compactarCodigo(codigo).startsWith(inicio),
  )
}
