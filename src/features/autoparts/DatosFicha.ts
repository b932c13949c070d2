/*
 * Turns what is stored of an article as a part into the texts of a form, and the form back into
 * the parts of a save operation. `datosDeFicha` gives the form its first state; the same state
 * comes back to `partesFicha` as `vistos`, beside the edited data, and the difference between them
 * decides what is written. Vehicles and codes are compared as lists, the other fields one by one
 * through `ESCRITORES`. `heredarFicha` takes the same way when two articles are merged, with an
 * empty sheet as the state that was seen.
 */
import { compareStructural } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import type { DatosFicha as Columnas, FichaRefaccion } from '#business/article/FichaRefaccion'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import type { ParteOperacion } from '#data/records/Registros'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { idDeAplicacion, idDeEquivalente, obtenerRefacciones } from './IndiceRefacciones'
import type { AplicacionVehicular, CodigoEquivalente } from './registrosRefacciones'

/**
 * The product is left out because the article being saved supplies it; a new element has no id
 * until `partesFicha` derives one.
 */
type DeLista<T> = Omit<T, 'idUuid' | 'idProducto'> & {
  /** Of one that is stored already. */
  readonly idUuid?: string
}
export type VehiculoFicha = DeLista<AplicacionVehicular>
export type CodigoFicha = DeLista<CodigoEquivalente>

/** A part's sheet with its vehicles and codes, as a form has them: texts as they are typed. */
export interface DatosFicha {
  numeroParte: string
  oemPrincipal: string
  marcaPieza: string
  medidaPieza: string
  posicionPieza: string
  origenCalidad: string
  esUniversal: boolean
  medidas: Readonly<Record<string, string>>
  /** Of the article itself. */
  ubicacion: string
  unidadCompra: string
  factorConversion: string
  /** All prices and the deposit are what the customer pays. */
  precioMecanico: string
  precioTaller: string
  precioFlotilla: string
  requiereCasco: boolean
  importeCasco: string
  tipoGarantia: string
  diasGarantia: string
  vehiculos: readonly VehiculoFicha[]
  codigosPieza: readonly CodigoFicha[]
}

/**
 * Also the measure of "left empty": it fills in where nothing is stored, and `heredarFicha`
 * compares against it. A position of 'unica' or a factor of '1' therefore counts as no change
 * there.
 */
export const SIN_FICHA: DatosFicha = {
  numeroParte: '',
  oemPrincipal: '',
  marcaPieza: '',
  medidaPieza: '',
  posicionPieza: 'unica',
  origenCalidad: 'aftermarket',
  esUniversal: false,
  medidas: {},
  ubicacion: '',
  unidadCompra: '',
  factorConversion: '1',
  precioMecanico: '',
  precioTaller: '',
  precioFlotilla: '',
  requiereCasco: false,
  importeCasco: '',
  tipoGarantia: 'normal',
  diasGarantia: '',
  vehiculos: [],
  codigosPieza: [],
}

/**
 * Stored prices are without tax, the form shows them with it. No price and a price of 0 both give
 * an empty text.
 */
const textoPagado = (precio: number | undefined) => (precio ? precioConIva(precio).toFixed(2) : '')
const leerPagado = (texto: string) => {
  const pagado = leerDinero(texto)
  // A missing or zero amount is returned as it is; only a real one has its tax taken off.
  return pagado && precioSinIva(pagado)
}

/**
 * The `idUuid` stays, so that saving recognises the stored row.
 */
const sinProducto = <T extends { idProducto: string }>({ idProducto: _, ...resto }: T) => resto

/**
 * One of these modules in use is enough for sheets to be read and merged.
 */
const MODULOS = ['compatibilidad', 'ubicacion_gavetas', 'niveles_precio_cliente', 'cascos_cambio']

/** Whether the shop keeps anything of what a sheet holds. */
export const seUsanFichas = (): boolean => MODULOS.some(moduloEnUso)

/** What is known of the article as a part. */
export function datosDeFicha(articulo: Articulo): DatosFicha {
  // A new article, or a shop without these modules, gets an empty sheet and never touches the
  // index. The location belongs to the article, so it is shown all the same.
  if (!articulo.idUuid || !seUsanFichas()) return { ...SIN_FICHA, ubicacion: articulo.ubicacion }
  const refacciones = obtenerRefacciones()
  const ficha = refacciones.fichaDe(articulo)
  // Numbers become texts, so that a stored measure of 4 is shown as '4'. An empty position or
  // quality takes its default, and without a sheet nothing is laid over `SIN_FICHA`.
  const deFicha: Partial<DatosFicha> = ficha
    ? {
        numeroParte: ficha.numero_parte,
        oemPrincipal: ficha.oem_principal,
        marcaPieza: ficha.marca_pieza,
        medidaPieza: ficha.medida_pieza,
        posicionPieza: ficha.posicion_pieza || SIN_FICHA.posicionPieza,
        origenCalidad: ficha.origen_calidad || SIN_FICHA.origenCalidad,
        esUniversal: ficha.es_universal,
        medidas: Object.fromEntries(
          Object.entries(ficha.especificaciones_tecnicas).map(([clave, medida]) => [clave, String(medida)]),
        ),
        unidadCompra: ficha.unidad_compra,
        factorConversion: formatearCantidad(ficha.factor_conversion),
        precioMecanico: textoPagado(ficha.precio_mecanico),
        precioTaller: textoPagado(ficha.precio_taller),
        precioFlotilla: textoPagado(ficha.precio_mayoreo_refac),
        requiereCasco: ficha.requiere_casco,
        importeCasco: textoPagado(ficha.importe_casco),
        tipoGarantia: ficha.tipo_garantia,
        diasGarantia: ficha.dias_garantia ? String(ficha.dias_garantia) : '',
      }
    : {}
  // Later entries win: defaults, then the sheet, then the location and the two lists.
  return {
    ...SIN_FICHA,
    ...deFicha,
    ubicacion: articulo.ubicacion,
    vehiculos: refacciones.aplicacionesEnOrden(articulo).map(sinProducto),
    codigosPieza: refacciones.equivalentesEnOrden(articulo).map(sinProducto),
  }
}

/** "4" is a number, "5W-30" a text. */
const leerMedida = (texto: string) => {
  const limpia = texto.trim()
  // Only digits with an optional decimal part count: ' 4.50 ' becomes 4.5, while '-3', '1,5' and
  // '.5' stay texts.
  return /^\d+(\.\d+)?$/.test(limpia) ? Number(limpia) : limpia
}

/**
 * The keys are form fields, so that a changed field finds its column. `ubicacion`, `vehiculos` and
 * `codigosPieza` have no writer: the lists go through `partesDeLista`, and the location isn't a
 * column of the sheet.
 */
const ESCRITORES: { readonly [C in keyof DatosFicha]?: (datos: DatosFicha) => Partial<Columnas> } = {
  numeroParte: d => ({ numero_parte: d.numeroParte }),
  oemPrincipal: d => ({ oem_principal: d.oemPrincipal }),
  marcaPieza: d => ({ marca_pieza: d.marcaPieza }),
  medidaPieza: d => ({ medida_pieza: d.medidaPieza }),
  posicionPieza: d => ({ posicion_pieza: d.posicionPieza }),
  origenCalidad: d => ({ origen_calidad: d.origenCalidad }),
  esUniversal: d => ({ es_universal: d.esUniversal }),
  // The measures are one column, written whole when one of them changes. Blank ones are left out:
  // { pines: '4', rosca: ' ' } gives { pines: 4 }.
  medidas: d => ({
    especificaciones_tecnicas: Object.fromEntries(
      Object.entries(d.medidas).flatMap(([clave, texto]) =>
        texto.trim() ? [[clave, leerMedida(texto)]] : [],
      ),
    ),
  }),
  unidadCompra: d => ({ unidad_compra: d.unidadCompra }),
  // An empty or zero factor becomes 1, so that 0 is never written.
  factorConversion: d => ({ factor_conversion: leerDinero(d.factorConversion) || 1 }),
  precioMecanico: d => ({ precio_mecanico: leerPagado(d.precioMecanico) }),
  precioTaller: d => ({ precio_taller: leerPagado(d.precioTaller) }),
  precioFlotilla: d => ({ precio_mayoreo_refac: leerPagado(d.precioFlotilla) }),
  requiereCasco: d => ({ requiere_casco: d.requiereCasco }),
  // Unlike the prices, a missing deposit is written as 0.
  importeCasco: d => ({ importe_casco: leerPagado(d.importeCasco) ?? 0 }),
  tipoGarantia: d => ({ tipo_garantia: d.tipoGarantia }),
  diasGarantia: d => ({ dias_garantia: leerDinero(d.diasGarantia) }),
}

/** All that the sheet holds of it. */
export const columnasDeFicha = (datos: DatosFicha): Partial<Columnas> =>
  Object.assign({}, ...Object.values(ESCRITORES).map(escribir => escribir(datos)))

/** The list as it is to be: what is gone is deleted, what is new or has changed is written. */
function partesDeLista<T extends { idUuid?: string }, R extends { idUuid: string }>(
  lista: { cambio(registro: R): ParteOperacion | undefined; baja(registros: readonly R[]): ParteOperacion },
  vistos: readonly T[],
  ahora: readonly T[],
  registro: (elemento: T) => R,
): ParteOperacion[] {
  // Both sides pass through `registro` first, so that elements without an id have one before they
  // are compared.
  const [antes, quedan] = [vistos.map(registro), ahora.map(registro)]
  // Compared by id alone: a row that was edited is still there and must not be deleted.
  const sobran = antes.filter(({ idUuid }) => !quedan.some(otro => otro.idUuid === idUuid))
  // Compared by content: with A and B seen and an edited A and a new C now, B is deleted, and A
  // and C are written.
  const nuevos = quedan.filter(uno => !antes.some(otro => compareStructural(otro, uno)))
  // Deletions go first, and a `cambio` that gives undefined adds nothing.
  return [...(sobran.length ? [lista.baja(sobran)] : []), ...nuevos.flatMap(uno => lista.cambio(uno) ?? [])]
}

/**
 * For the operation that saves the article: only what the user changed since he saw it. A sheet that he left empty isn't
 * written. `vista`: the stored one, as it was then.
 */
export function partesFicha(
  articulo: Articulo,
  datos: DatosFicha,
  vistos: DatosFicha,
  vista?: FichaRefaccion,
): ParteOperacion[] {
  const refacciones = obtenerRefacciones()
  const idProducto = articulo.idUuid
  // Compares the form's values, not the columns: a text typed back to what it was is no change.
  const cambios = Object.entries(ESCRITORES).flatMap(([campo, escribir]) => {
    const clave = campo as keyof DatosFicha
    return compareStructural(datos[clave], vistos[clave]) ? [] : [escribir(datos)]
  })
  // Another till may have written it meanwhile: what this user left empty says nothing against that.
  const yaEsta = vista ?? refacciones.fichaDe(articulo)
  // An existing sheet gets only the changed columns, a new one all of them, with their defaults.
  const columnas = yaEsta ? Object.assign({}, ...cambios) : columnasDeFicha(datos)
  // Without a changed field `cambioFicha` isn't called, so changing only vehicles or codes begins
  // no sheet.
  return [
    ...(cambios.length ? [refacciones.cambioFicha(articulo, columnas, vista) ?? []].flat() : []),
    ...partesDeLista(refacciones.aplicaciones, vistos.vehiculos, datos.vehiculos, una => {
      // A stored row keeps its id even if its vehicle or position is edited. A new one gets an id
      // derived from product, vehicle and position, which is why the product must be filled in
      // first.
      const suya = { ...una, idProducto }
      return { ...suya, idUuid: una.idUuid ?? idDeAplicacion(suya) }
    }),
    ...partesDeLista(refacciones.equivalentes, vistos.codigosPieza, datos.codigosPieza, uno => {
      // The same for codes, whose id comes from product, type and compacted code.
      const suyo = { ...uno, idProducto }
      return { ...suyo, idUuid: uno.idUuid ?? idDeEquivalente(suyo) }
    }),
  ]
}

/** Where two records of one article become one: what only the other one knew of it as a part. */
export function heredarFicha(queda: Articulo, sobra: Articulo): ParteOperacion[] {
  const { vehiculos, codigosPieza, ...suyos } = datosDeFicha(sobra)
  // A sheet that `queda` already has wins whole. `SIN_FICHA` then equals the state passed as seen,
  // so no column counts as changed.
  const ficha = seUsanFichas() && !obtenerRefacciones().fichaDe(queda) ? suyos : SIN_FICHA
  // The old ids belong to rows of the other article; without them `partesFicha` derives new ones
  // for `queda`.
  const nueva = <T extends { idUuid?: string }>({ idUuid: _, ...resto }: T) => resto
  const datos = {
    ...ficha,
    vehiculos: vehiculos.map(nueva) as VehiculoFicha[],
    codigosPieza: codigosPieza.map(nueva) as CodigoFicha[],
  }
  // Nothing counts as seen, so no row is deleted and each inherited vehicle and code is offered
  // for writing.
  return partesFicha(queda, datos, SIN_FICHA)
}
