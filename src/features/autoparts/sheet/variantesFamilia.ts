/*
 * Makes the variants of a base article, such as its oversizes or sides, each an article with its
 * own name, numbers, sheet and vehicles. `FAMILIAS` says for each kind which column of the sheet
 * tells the members apart and how names and numbers are formed. A variant points to its base
 * through `id_producto_padre`, and by that it is found again later. All numbers are worked out and
 * checked first; then the articles and their records go to the article service in one call.
 */
import type { Articulo } from '#business/article/Articulo'
import type { DatosFicha as Columnas } from '#business/article/FichaRefaccion'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { articuloConCodigo } from '#features/catalogue/articuloConCodigo'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { buscar } from '#registry'
import { columnasDeFicha, SIN_FICHA } from '../DatosFicha'
import { idDeAplicacion, obtenerRefacciones } from '../IndiceRefacciones'
import type { AplicacionVehicular } from '../registrosRefacciones'
import { duenoDeParte, parteRepetida } from '../revisarFicha'
import { CALIDADES, POSICIONES } from '../vocabulario'

type Campo = 'medida_pieza' | 'posicion_pieza' | 'origen_calidad'

interface Familia {
  readonly etiqueta: string
  /** What tells the members apart, on their sheets. */
  readonly campo: Campo
  readonly opciones: readonly { readonly valor: string; readonly etiqueta: string }[]
  /** Mostly wanted. */
  readonly usuales: readonly string[]
  readonly nombre: (base: string, valor: string) => string
  /** What their numbers end in. */
  readonly final: (valor: string) => string
}

/**
 * `derecha` gives DER and `delantera` DEL. Options of one kind must differ within these three
 * letters, or two variants would get the same number.
 */
const tresLetras = (valor: string) => valor.slice(0, 3).toUpperCase()
const enPalabras = (valor: string) => valor.replaceAll('_', ' ').toUpperCase()

export const FAMILIAS = {
  sobremedida: {
    etiqueta: 'Sobremedidas de motor (STD / .010 / .020 / .030)',
    campo: 'medida_pieza',
    opciones: ['STD', '.010', '.020', '.030', '.040', '0.25 MM', '0.50 MM'].map(valor => ({
      valor,
      etiqueta: valor,
    })),
    usuales: ['.010', '.020', '.030'],
    nombre: (base, valor) => `${base} ${valor}`,
    // Numbers carry no spaces: `0.25 MM` ends in `0.25MM`.
    final: valor => valor.replaceAll(' ', ''),
  },
  posicion: {
    etiqueta: 'Posición (Izquierda / Derecha / Delantera / Trasera)',
    campo: 'posicion_pieza',
    opciones: POSICIONES.filter(({ valor }) =>
      ['izquierda', 'derecha', 'delantera', 'trasera'].includes(valor),
    ),
    usuales: ['izquierda', 'derecha'],
    nombre: (base, valor) => `${base} (${enPalabras(valor)})`,
    final: tresLetras,
  },
  calidad: {
    etiqueta: 'Gamas de calidad (Económica / Premium / OEM)',
    campo: 'origen_calidad',
    opciones: CALIDADES,
    usuales: ['economica', 'original_oem'],
    // The value `original_oem` reads [ORIGINAL OEM] in the name, but ends its number in ORI.
    nombre: (base, valor) => `${base} [${enPalabras(valor)}]`,
    final: tresLetras,
  },
} as const satisfies Record<string, Familia>

/**
 * Taken from the table, so a new kind there becomes part of this type, and the dialog's starting
 * ticks must then include it to compile.
 */
export type TipoFamilia = keyof typeof FAMILIAS

/** Members of the family that are there already: nobody makes them twice. */
export function variantesHechas({ idUuid }: Articulo, tipo: TipoFamilia): ReadonlySet<string> {
  const { campo } = FAMILIAS[tipo]
  const lista = buscar('ListaArticulos')
  // A sheet whose article the list no longer finds doesn't count, so that variant is offered
  // again.
  const hijas = obtenerRefacciones().fichas.todos.filter(
    ficha => ficha.id_producto_padre === idUuid && lista.porUuid(ficha.id_producto),
  )
  return new Set(hijas.map(ficha => ficha[campo]))
}

/** Why they can't be made: a number that another article has. Asked before the first one is made. */
export class ErrorVariante extends ErrorExplicado {}

/** On one side a part fits a vehicle once: whatever was noted of front and rear has to be looked at. */
function unaPorVehiculo(aplicaciones: readonly AplicacionVehicular[]): readonly AplicacionVehicular[] {
  // Keyed by vehicle: the first link sets the place in the order, and the last one gives all
  // fields but the notes.
  const suyas = new Map<string, AplicacionVehicular>()
  for (const una of aplicaciones) {
    const { notas = '' } = suyas.get(una.idVehiculo) ?? {}
    // Drops empty notes and a note equal to what is gathered so far: `Con ABS` and `Reforzado`
    // become `Con ABS · Reforzado`, while `Con ABS` twice stays single.
    const todas = new Set([notas, una.notas].filter(Boolean))
    suyas.set(una.idVehiculo, { ...una, notas: [...todas].join(' · ') })
  }
  return [...suyas.values()]
}

/** Makes an article of its own of each value, with the base's sheet and, if wanted, its vehicles: all of them or none. */
export async function crearVariantes(
  base: Articulo,
  tipo: TipoFamilia,
  valores: readonly string[],
  conVehiculos: boolean,
): Promise<Articulo[]> {
  const { campo, nombre, final }: Familia = FAMILIAS[tipo]
  const refacciones = obtenerRefacciones()
  await refacciones.cargar()
  // The ids of the base's own sheet are taken out, so that the copies don't carry them. A base
  // without a sheet starts from the columns of an empty one; its blank ids are there only to be
  // taken out as well.
  const {
    idUuid: _,
    id_producto,
    ...deBase
  } = refacciones.fichaDe(base) ?? {
    ...columnasDeFicha(SIN_FICHA),
    idUuid: '',
    id_producto: '',
  }
  const { numero_parte: parte = '', marca_pieza: marca = '' } = deBase
  // A base with number A1 gives A1-DER for `derecha`. Where the base has no SKU or part number the
  // variant has none either, rather than a bare ending.
  const nuevas = valores.map(valor => ({
    valor,
    sku: base.sku && `${base.sku}-${final(valor)}`,
    numero_parte: parte && `${parte}-${final(valor)}`,
  }))
  // Goes through all of them before anything is created, so a conflict at the last value leaves no
  // articles of the earlier ones behind.
  for (const { sku, numero_parte } of nuevas) {
    const suyo = sku && articuloConCodigo(sku)
    if (suyo) throw new ErrorVariante(`El SKU ${sku} ya lo usa «${suyo.nombre}».`)
    // The variants keep the base's maker, and a part number is only taken if the same maker has
    // it.
    const dueno = duenoDeParte({ numeroParte: numero_parte, marcaPieza: marca })
    if (dueno) throw new ErrorVariante(`${numero_parte}: ${parteRepetida(dueno)}.`)
  }
  const { claveProdServ, claveUnidad, objetoImp, tasaIva, permiteDecimales, unidadMedida } = base
  const { precioCompra, precioVenta, stockMinimo, ubicacion } = base
  const { idDepartamento, nombreDepartamento, idCategoriaArticulo, nombreCategoriaArticulo } = base
  // What each variant takes over from the base article. Name and SKU are left out, as each has its
  // own.
  const comunes = {
    claveProdServ,
    claveUnidad,
    objetoImp,
    tasaIva,
    permiteDecimales,
    unidadMedida,
    precioCompra,
    precioVenta,
    stockMinimo,
    ubicacion,
    idDepartamento,
    nombreDepartamento,
    idCategoriaArticulo,
    nombreCategoriaArticulo,
  }
  // The callback below receives only the created article, so its name is the way back to its
  // value. Names must therefore differ by value, and a value given twice yields one article.
  const porNombre = new Map(nuevas.map(nueva => [nombre(base.nombre, nueva.valor), nueva]))
  const deLaBase = conVehiculos ? refacciones.aplicacionesDe(base) : []
  // Every link will take the variant's side, so front and rear of one vehicle would end up as the
  // same link; they are merged first. Other kinds keep their positions and need no merging.
  const aplicaciones = tipo === 'posicion' ? unaPorVehiculo(deLaBase) : deLaBase
  return obtenerServicioArticulos().crearArticulosLocales(
    Array.from(porNombre, ([suyo, { sku }]) => ({ ...comunes, nombre: suyo, sku })),
    [],
    articulo => {
      const { valor, numero_parte } = porNombre.get(articulo.nombre)!
      const ficha: Partial<Columnas> = { ...deBase, numero_parte, id_producto_padre: base.idUuid }
      // The sheet and the links of one article as a flat list; where there is no change to write,
      // the empty array vanishes in `flat`.
      return [
        refacciones.cambioFicha(articulo, { ...ficha, [campo]: valor }) ?? [],
        ...aplicaciones.map(una => {
          const posicion = tipo === 'posicion' ? valor : una.posicion
          const suya = { ...una, idProducto: articulo.idUuid, posicion }
          // The id is worked out after article and position are replaced, and overrides the one
          // copied from the base's link, which would otherwise be written over.
          return refacciones.aplicaciones.cambio({ ...suya, idUuid: idDeAplicacion(suya) }) ?? []
        }),
      ].flat()
    },
  )
}
