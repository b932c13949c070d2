import { baseLocalAbierta } from '#data/database/BaseLocal'
import { leerJson, leerLista, leerObjeto, redondear2 } from '#data/database/valores'
import { recordarTabla } from '#data/sync/recordarTabla'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { plataforma } from '#platform/Plataforma'
import { leerPromocion, type ModoRegla, type Promocion, type ReglaProductoPromocion } from './Promocion'
import { enCentavos, precioConIva, precioSinIva } from './precioConIva'

interface ResultadoPromocion {
  readonly precio: number
  /** The unit price that the choice started from. */
  readonly precioLista: number
  readonly idPromocion?: string
  readonly modo?: ModoRegla
  readonly valorPromo?: number
  readonly etiqueta: string
}

/** What a promotion asks about an article. */
interface ArticuloEnPromocion {
  readonly idArticulo: number
  readonly idDepartamento?: number
}

export const promocionVigente = ({ activa, desde, hasta }: Promocion, ahora: Date) =>
  activa && (!desde || desde <= ahora) && (!hasta || hasta >= ahora)

const reglaDeProducto = (promocion: Promocion, idProducto: string) =>
  promocion.reglas.find(regla => regla.idProducto === idProducto)

function promocionAplicaA(promocion: Promocion, articulo: ArticuloEnPromocion): boolean {
  const id = String(articulo.idArticulo)
  if (promocion.reglas.length > 0) return reglaDeProducto(promocion, id) !== undefined
  if (promocion.alcance === 'departamento') {
    return (
      promocion.idDepartamento !== undefined && promocion.idDepartamento === String(articulo.idDepartamento)
    )
  }
  return promocion.alcance !== 'productos' || promocion.idsProductos.includes(id)
}

function etiquetaPromocion({ tipo, valor, titulo }: Promocion): string {
  const cifra = valor.toFixed(0)
  if (tipo === 'nxm') return `${cifra}x1 ${titulo}`
  return tipo === 'monto' ? `-$${cifra} ${titulo}` : `-${cifra}% ${titulo}`
}

const etiquetaRegla = ({ modo, valor }: ReglaProductoPromocion, titulo: string) =>
  modo === 'precioFijo' ? `$${valor.toFixed(2)} ${titulo}` : `-${valor.toFixed(0)}% ${titulo}`

const acotar = (valor: number, minimo: number, maximo: number) => Math.min(Math.max(valor, minimo), maximo)
const conDescuento = (lista: number, porcentaje: number) =>
  enCentavos(lista * (1 - acotar(porcentaje, 0, 100) / 100), lista)

/** The price that one promotion gives; nothing where it changes no unit price, as "3x1". Pesos are what the customer pays. */
function aplicar(promocion: Promocion, regla: ReglaProductoPromocion | undefined, lista: number) {
  const { tipo, valor, titulo } = promocion
  if (regla) {
    const precio = regla.modo === 'precioFijo' ? precioSinIva(regla.valor) : conDescuento(lista, regla.valor)
    return { precio, modo: regla.modo, valorPromo: regla.valor, etiqueta: etiquetaRegla(regla, titulo) }
  }
  if (tipo === 'nxm') return undefined
  const comun = { modo: 'porcentaje' as const, etiqueta: etiquetaPromocion(promocion) }
  if (tipo === 'porcentaje') return { ...comun, precio: conDescuento(lista, valor), valorPromo: valor }
  const pagado = precioConIva(lista)
  return {
    ...comun,
    precio: precioSinIva(redondear2(acotar(pagado - valor, 0, pagado))),
    valorPromo: pagado === 0 ? 0 : (valor / pagado) * 100,
  }
}

const PUNTOS_ALCANCE: Record<string, number> = { productos: 30, departamento: 20 }

/**
 * The promotion that saves most; on equal savings the one made for fewer articles, then the first. A fixed price
 * counts even when it saves nothing, and may then raise the price. Without a promotion the price stays to its last
 * decimal: in whole cents ten pieces of 7 pesos would come to 69.95.
 */
export function mejorPromocion(
  articulo: ArticuloEnPromocion,
  promociones: readonly Promocion[],
  lista: number,
  ahora = new Date(),
): ResultadoPromocion {
  let mejor: ResultadoPromocion = { precio: lista, precioLista: lista, etiqueta: '' }
  let mejorAhorro = -1
  let mejorPuntos = -1
  for (const promocion of promociones) {
    if (!promocionVigente(promocion, ahora) || !promocionAplicaA(promocion, articulo)) continue
    const regla = reglaDeProducto(promocion, String(articulo.idArticulo))
    const oferta = aplicar(promocion, regla, lista)
    if (!oferta) continue
    const ahorro = redondear2(acotar(lista - oferta.precio, 0, lista))
    if (ahorro === 0 && oferta.modo !== 'precioFijo') continue
    const puntos =
      (promocion.reglas.length > 0 ? 40 : (PUNTOS_ALCANCE[promocion.alcance] ?? 10)) + promocion.prioridad
    if (ahorro > mejorAhorro || (ahorro === mejorAhorro && puntos > mejorPuntos)) {
      mejor = { ...oferta, precioLista: lista, idPromocion: promocion.id }
      mejorAhorro = ahorro
      mejorPuntos = puntos
    }
  }
  return mejor
}

const leerTodas = (objetos: readonly unknown[]) =>
  objetos.flatMap(objeto => leerPromocion(leerObjeto(objeto)) ?? []).filter(promocion => promocion.titulo)

const guardadas = recordarTabla('promociones_local', async () => {
  const filas = await baseLocalAbierta()?.consultar<{ json: string }>(
    'SELECT json FROM promociones_local WHERE borradoEn IS NULL ORDER BY updatedAt DESC',
  )
  return filas?.length ? leerTodas(filas.map(fila => leerJson(fila.json))) : undefined
})

/** Those of the older list, while the database holds none. */
const deAntes = () => leerTodas(leerLista(leerJson(plataforma().preferencias.leer('vavo.promociones'))))

/** All stored campaigns. */
export const cargarCampanas = async (): Promise<Promocion[]> => (await guardadas()) ?? deAntes()

/** What counts for prices now, without waiting: `cargarCampanas` has read it once. */
export const promocionesEnUso = (): readonly Promocion[] =>
  moduloEnUso('promociones') ? (guardadas.ahora() ?? deAntes()) : []
