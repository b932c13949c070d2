/*
 * Turns a campaign as older versions stored it into the fields of a Promocion, still with the ids
 * of that device. leerPromocion picks the path by the keys in extra: structured data is read field
 * by field, anything else goes through leerPromocionDeTexto, which searches the text with
 * patterns. Odd values fall back to a default where one exists; a text without title or rule gives
 * undefined, and a bad product rule is dropped alone.
 */
import type { Promocion, ReglaProductoPromocion } from '#business/price/Promocion'
import {
  leerFechaFlexible,
  leerLista,
  leerObjeto,
  leerObjetos,
  leerRealFlexible,
  leerTexto,
} from '#data/database/valores'
import { ultimoInstante } from './vigencia'

/** Products and departments are named by their numbers on this device. */
type PromocionDeAntes = Omit<Promocion, 'idUuid'> & { readonly id: string }

const textosLimpios = (valores: readonly unknown[]) =>
  valores.map(valor => leerTexto(valor).trim()).filter(Boolean)
/**
 * Whole numbers only, with or without a sign: "-3" is -3, while "2.5" and an empty text give 0.
 */
const leerPrioridad = (valor: unknown) => (/^[+-]?\d+$/.test(leerTexto(valor).trim()) ? Number(valor) : 0)

/** A day without an hour is meant until it ends. */
function leerFin(valor: unknown): Date | undefined {
  const fecha = leerFechaFlexible(valor)
  // Ten characters or fewer can't hold an hour, so "2025-01-31" becomes 23:59:59.999 of that day.
  // A longer text keeps its own time, and an unreadable one stays undefined.
  return fecha && leerTexto(valor).trim().length <= 'aaaa-mm-dd'.length ? ultimoInstante(fecha) : fecha
}

/**
 * Whatever isn't "monto" or "nxm", an empty text included, counts as a percentage.
 */
function tipoPromocionDeTexto(texto: string): Promocion['tipo'] {
  const limpio = texto.trim().toLowerCase()
  return limpio === 'monto' || limpio === 'nxm' ? limpio : 'porcentaje'
}

const leerAlcance = (valor: unknown): Promocion['alcance'] =>
  valor === 'productos' || valor === 'departamento' ? valor : 'todos'

/**
 * Gives undefined for a rule that can't be applied, and the caller leaves it out.
 */
function leerReglaProducto(objeto: Record<string, unknown>): ReglaProductoPromocion | undefined {
  const id = leerTexto(objeto.id).trim()
  const idProducto = leerTexto(objeto.id_producto ?? objeto.idProducto).trim()
  // Two spellings mean a fixed price; any other mode, or none, is a percentage.
  const fijo = ['precio_fijo', 'precio'].includes(leerTexto(objeto.modo).trim().toLowerCase())
  const valor = leerRealFlexible(objeto.valor) ?? 0
  // A missing value was read as 0 and fails here. The limit of 100 holds for percentages only: a
  // fixed price of 120 is fine, 150 percent is not.
  if (!id || !idProducto || valor <= 0 || (!fijo && valor > 100)) return undefined
  return { id, idProducto, modo: fijo ? 'precioFijo' : 'porcentaje', valor }
}

/** Reads both stored shapes: the structured one, and the older one where a short text holds the rule. */
export function leerPromocion(objeto: Record<string, unknown>): PromocionDeAntes | undefined {
  const extra = leerObjeto(objeto.extra)
  const id = leerTexto(objeto.id)
  // It asks whether the keys are there, not what they hold: a "tipo" of null still means the
  // structured form.
  if (!('tipo' in extra) && !('items' in extra)) {
    return leerPromocionDeTexto(leerTexto(objeto.detalle), extra, id, leerTexto(objeto.titulo))
  }
  const reglas = leerObjetos(extra.items).flatMap(item => leerReglaProducto(item) ?? [])
  const ids = textosLimpios(leerLista(extra.ids_productos))
  const valor = leerRealFlexible(extra.valor) ?? 1
  // Rules decide over the stored scope: with one or more of them it is "productos". Their products
  // join the listed ids once each, so the ids 9 with rules for 9, 8 and 8 give 9, 8. A value of
  // zero or less becomes 1.
  return {
    id,
    titulo: leerTexto(objeto.titulo ?? objeto.nombre).trim(),
    tipo: tipoPromocionDeTexto(leerTexto(extra.tipo)),
    valor: valor > 0 ? valor : 1,
    alcance: reglas.length > 0 ? 'productos' : leerAlcance(extra.alcance),
    idDepartamento: leerTexto(extra.id_departamento),
    idsProductos: [
      ...ids,
      ...new Set(reglas.map(regla => regla.idProducto).filter(uno => !ids.includes(uno))),
    ],
    reglas,
    prioridad: leerPrioridad(extra.prioridad),
    desde: leerFechaFlexible(extra.desde),
    hasta: leerFin(extra.hasta),
    apagada: extra.activa === false,
  }
}

/** "3x1", "15%", "monto 50", "15 descuento". */
function leerRegla(detalle: string): Pick<Promocion, 'tipo' | 'valor'> | undefined {
  // The order of the patterns matters, for the first that fits wins: "3x1" is tried before any
  // sign, and "monto 15%" is a percentage.
  const texto = detalle.trim().toLowerCase()
  const piezas = /(\d+)\s*x\s*1/.exec(texto)
  if (piezas) return { tipo: 'nxm', valor: Number(piezas[1]) }
  const porcentaje = /(\d+(?:\.\d+)?)\s*%/.exec(texto)
  if (porcentaje) return { tipo: 'porcentaje', valor: Number(porcentaje[1]) }
  // The word or the sign may stand anywhere; the first number in the text is the amount, so "$ 20"
  // and "20 monto" both give 20.
  const monto = /monto|\$/.test(texto) ? /(\d+(?:\.\d+)?)/.exec(texto) : null
  if (monto) return { tipo: 'monto', valor: Number(monto[1]) }
  // Only the first word is left to try: "15 descuento" gives 15, "descuento" gives no rule.
  const primera = leerRealFlexible(texto.split(/\s+/)[0])
  return primera !== undefined && primera > 0 ? { tipo: 'porcentaje', valor: primera } : undefined
}

/** A keyword ends at a blank or ":", so that "10% en productos" isn't a rule for the product "uctos". */
const trasPalabra = (palabra: string, valor: string, texto: string) =>
  new RegExp(`${palabra}(?:\\s*:\\s*|\\s+)(${valor})`, 'i').exec(texto)?.[1]

function leerPromocionDeTexto(
  detalle: string,
  extra: Record<string, unknown>,
  id: string,
  titulo: string,
): PromocionDeAntes | undefined {
  const regla = leerRegla(detalle)
  // Both are needed: a rule nobody can name is as little use as a name without a rule.
  if (!titulo.trim() || !regla) return undefined

  let alcance: Promocion['alcance'] = 'todos'
  let idDepartamento = ''
  let idsProductos: string[] = []
  const departamento = trasPalabra('depto', '[a-z0-9_-]+', detalle)
  // What the text says goes before extra, which fills in only where the keyword is missing.
  if (departamento !== undefined || extra.alcance === 'departamento') {
    alcance = 'departamento'
    idDepartamento = departamento ?? leerTexto(extra.id_departamento)
  }
  // Read after the department, so products win the scope where both are named; the department's id
  // is kept beside them.
  const productos = trasPalabra('prod', '[a-z0-9_,-]+', detalle)
  if (productos !== undefined || extra.alcance === 'productos') {
    alcance = 'productos'
    const guardados = Array.isArray(extra.ids_productos)
      ? extra.ids_productos
      : leerTexto(extra.ids_productos).split(',')
    // Stored ids may be a list or one text with commas. Blanks around them and empty pieces go.
    idsProductos = textosLimpios(productos?.split(',') ?? guardados)
  }
  // Just the day is caught, so an end given in the text lasts until the last instant of that day.
  const dia = '\\d{4}-\\d{2}-\\d{2}'
  return {
    id,
    titulo: titulo.trim(),
    ...regla,
    alcance,
    idDepartamento,
    idsProductos,
    reglas: [],
    prioridad: leerPrioridad(extra.prioridad),
    desde: leerFechaFlexible(trasPalabra('desde', dia, detalle)),
    hasta: leerFin(trasPalabra('hasta', dia, detalle) ?? extra.hasta),
    apagada: extra.activa === false,
  }
}
