/*
 * Describes how a list of articles can be narrowed: by stock, by what the part sheets say, by
 * one-value choices such as department or aisle, and by the filters in force that are taken away
 * one at a time. Each description pairs a test or a value for an article with, where needed, a
 * `visible` function that reads modules and data when it is called. The part filters and choices
 * share one computed map from product to sheet, read through `fichaDe`. `filtrosPropios` instead
 * builds its array from the list's present state, so it has to be called again when that changes.
 */
import { computed } from 'mobx'
import type { Articulo, EtiquetaArticulo } from '#business/article/Articulo'
import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import { parteUbicacion } from '#business/article/ubicacion'
import { seVeCosto } from '#business/article/visibilidad'
import { lineaVehiculo } from '#business/document/textosDocumento'
import { SIN_VEHICULO, type VehiculoVenta } from '#business/document/VehiculoVenta'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import type { BusquedaVehiculo } from '#features/autoparts/puertas'
import { CALIDADES, etiquetaDe } from '#features/autoparts/vocabulario'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import type { EleccionLista, FiltroLista, FiltroPropio, ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { FILTROS_STOCK, type FiltroStock, rangoPrecio } from '../consultaLista'
import { obtenerListaVariantes } from '../ListaVariantes'

interface DatosLista {
  /** How many products of the catalogue each stock filter holds. */
  readonly conteosStock: Readonly<Record<FiltroStock, number>>
  readonly lista: Pick<ListaFiltrada<Articulo>, 'tiene'>
}

/** Stock: only what the catalogue has any of, and what was chosen until then. */
export const filtrosStock = (datos: () => DatosLista): FiltroLista<Articulo>[] =>
  (Object.keys(FILTROS_STOCK) as FiltroStock[]).map(clave => {
    // Held in a constant so that `visible` can hand this same object to `tiene`.
    const filtro: FiltroLista<Articulo> = {
      clave,
      grupo: 'stock',
      fijo: true,
      etiqueta: FILTROS_STOCK[clave].etiqueta,
      pasa: clave === 'todos' ? undefined : FILTROS_STOCK[clave].pasa,
      // A chosen filter stays on offer when its count falls to 0, so that it can still be taken
      // off. The two conditions after it hold even for a chosen one.
      visible: () =>
        clave === 'todos' ||
        ((datos().conteosStock[clave] > 0 || datos().lista.tiene(filtro)) &&
          (clave !== 'sin_costo' || seVeCosto()) &&
          // Whoever makes no invoices has nothing to put right.
          (clave !== 'sat_error' || moduloEnUso('cfdi'))),
    }
    return filtro
  })

/** By what the part sheets say; each is read once, however many rows are looked at. */
const fichas = computed(
  () => new Map(obtenerRefacciones().fichas.todos.map(ficha => [ficha.id_producto, ficha])),
)
/**
 * Gives undefined for a product without a sheet. MobX keeps the computed map only while something
 * reactive observes it; read outside of that, each call builds it anew.
 */
export const fichaDe = ({ idUuid }: Articulo): FichaRefaccion | undefined => fichas.get().get(idUuid)
/**
 * Looks at all sheets, not at the rows shown. It may name `esElectrica` before its declaration
 * because the body first runs on `get`.
 */
const hay = computed(() => {
  const todas = [...fichas.get().values()]
  return { electricas: todas.some(esElectrica), cascos: todas.some(ficha => ficha.requiere_casco) }
})

export const esElectrica = (ficha?: FichaRefaccion) => ficha?.tipo_garantia === 'sin_garantia_electrica'
const conCompatibilidad = () => moduloEnUso('compatibilidad')

/** Each is offered once there is such a part. */
export const filtrosRefacciones: readonly FiltroLista<Articulo>[] = [
  {
    clave: 'electricas',
    etiqueta: 'Eléctricas',
    icono: 'bolt_outlined',
    raro: true,
    // An article without a sheet gives false here, as `esElectrica` takes undefined.
    pasa: articulo => esElectrica(fichaDe(articulo)),
    visible: () => conCompatibilidad() && hay.get().electricas,
  },
  {
    clave: 'conStock',
    etiqueta: 'Con stock',
    icono: 'inventory_2_outlined',
    pasa: ({ stock }) => stock > 0,
    // One of the three modules is enough, and unlike its neighbours it does not ask whether there
    // is such a part.
    visible: () => ['compatibilidad', 'ubicacion_gavetas', 'cascos_cambio'].some(moduloEnUso),
  },
  {
    clave: 'casco',
    etiqueta: 'Con casco',
    icono: 'battery_charging_full_outlined',
    raro: true,
    pasa: articulo => fichaDe(articulo)?.requiere_casco === true,
    visible: () => moduloEnUso('cascos_cambio') && hay.get().cascos,
  },
]

export const DEPARTAMENTO: EleccionLista<Articulo> = {
  clave: 'departamento',
  etiqueta: 'Departamento',
  todos: 'Todos los deptos',
  ninguno: 'Sin depto',
  valor: articulo => articulo.nombreDepartamento ?? '',
}

/** Department, price, and where it lies in the shop. */
export const eleccionesArticulos: readonly EleccionLista<Articulo>[] = [
  DEPARTAMENTO,
  {
    clave: 'precio',
    etiqueta: 'Precio',
    todos: 'Precio: Todos',
    valor: rangoPrecio,
  },
  {
    clave: 'marcaPieza',
    etiqueta: 'Marca pieza',
    todos: 'Todas las marcas',
    visible: conCompatibilidad,
    valor: articulo => fichaDe(articulo)?.marca_pieza ?? '',
  },
  {
    clave: 'gama',
    etiqueta: 'Gama / Calidad',
    todos: 'Todas las gamas',
    visible: conCompatibilidad,
    // The value is the label and not the stored code, in the same terms as `enOrden`, which takes
    // its labels from the same table.
    valor: articulo => etiquetaDe(CALIDADES, fichaDe(articulo)?.origen_calidad ?? ''),
    enOrden: CALIDADES.map(({ etiqueta }) => etiqueta),
  },
  {
    clave: 'pasillo',
    etiqueta: 'Pasillo',
    todos: 'Todos los pasillos',
    visible: () => moduloEnUso('ubicacion_gavetas'),
    valor: articulo => nombrado('Pasillo', parteUbicacion(articulo.ubicacion, 'P')),
  },
  {
    clave: 'anaquel',
    etiqueta: 'Anaquel',
    todos: 'Todos los anaqueles',
    de: 'pasillo',
    // The same condition as for `pasillo`, which `de` names by its key: the two are offered
    // together.
    visible: () => moduloEnUso('ubicacion_gavetas'),
    valor: articulo => nombrado('Anaquel', parteUbicacion(articulo.ubicacion, 'A')),
  },
]

/**
 * An empty place stays empty, so articles without one do not get the value "Pasillo " with nothing
 * behind it; "3" becomes "Pasillo 3".
 */
const nombrado = (que: string, lugar: string) => lugar && `${que} ${lugar}`
/**
 * Used on both sides of a comparison, so that " m " and "M" are the same size.
 */
const enMayusculas = (texto: string) => texto.trim().toUpperCase()

/**
 * The state that `filtrosPropios` reads, and the setters its `quitar` functions call to undo it.
 * An empty size or colour means that none is chosen.
 */
interface FiltrosPropios {
  readonly etiquetas: ReadonlyMap<number, EtiquetaArticulo>
  readonly soloBascula: boolean
  readonly soloPerecedero: boolean
  readonly talla: string
  readonly color: string
  readonly vehiculo: VehiculoVenta
  readonly paraVehiculo: BusquedaVehiculo
  quitarEtiquetas(estas: readonly EtiquetaArticulo[]): void
  fijarFiltroFrescos(soloBascula: boolean, soloPerecedero: boolean): void
  fijarFiltroVariante(talla: string, color: string): void
  fijarVehiculo(vehiculo: VehiculoVenta): void
}

/** "Marca: Truper", which several departments may have. */
function porNombre(etiquetas: readonly EtiquetaArticulo[]): ReadonlyMap<string, EtiquetaArticulo[]> {
  const nombres = new Map<string, EtiquetaArticulo[]>()
  for (const una of etiquetas) {
    // A missing group name is dropped along with its colon, leaving "Truper".
    const nombre = [una.nombreGrupo, una.nombreEtiqueta].filter(Boolean).join(': ')
    // Tags that read alike share one entry, and so one filter whose removal takes them all away.
    nombres.set(nombre, [...(nombres.get(nombre) ?? []), una])
  }
  return nombres
}

/** Tags, what is weighed or perishes, sizes and colours: those in force. */
export function filtrosPropios(lista: FiltrosPropios): FiltroPropio<Articulo>[] {
  const { etiquetas, soloBascula, soloPerecedero } = lista
  const [talla, color] = [lista.talla, lista.color].map(enMayusculas)
  const filtros: FiltroPropio<Articulo>[] = []
  // One of them is enough, and each can be taken away by itself.
  const conAlguna = (articulo: Articulo) => articulo.etiquetas.some(e => etiquetas.has(e.idEtiqueta))
  // All tag filters carry the same test over every chosen tag: with tags 3 and 8 chosen, an
  // article with only 8 passes both. A separate test for each would demand both tags wherever
  // filters add up.
  for (const [etiqueta, suyas] of porNombre([...etiquetas.values()]))
    filtros.push({ etiqueta, pasa: conAlguna, quitar: () => lista.quitarEtiquetas(suyas) })
  if (moduloEnUso('precios_dia') && (soloBascula || soloPerecedero))
    filtros.push({
      etiqueta: [soloBascula && 'Báscula', soloPerecedero && 'Perecedero'].filter(Boolean).join(' y '),
      // A flag that is off asks nothing; with both on, the article must be weighed and perishable.
      pasa: articulo => (!soloBascula || articulo.usaBascula) && (!soloPerecedero || articulo.perecedero),
      quitar: () => lista.fijarFiltroFrescos(false, false),
    })
  if (moduloEnUso('variantes') && (talla || color)) {
    // One variant must match in both: a product in M red and L blue does not pass for M blue. The
    // set is built once, so each row costs a single lookup.
    const conVariante = new Set(
      obtenerListaVariantes()
        .todos.filter(
          v => (!talla || enMayusculas(v.talla) === talla) && (!color || enMayusculas(v.color) === color),
        )
        .map(v => v.idProducto),
    )
    filtros.push({
      etiqueta: [talla && `Talla ${talla}`, color && `Color ${color}`].filter(Boolean).join(' · '),
      pasa: articulo => conVariante.has(articulo.idUuid),
      quitar: () => lista.fijarFiltroVariante('', ''),
    })
  }
  if (conCompatibilidad() && lista.vehiculo.idVehiculo)
    filtros.push({
      etiqueta: lineaVehiculo(lista.vehiculo),
      // `paraVehiculo` is read at each test, not when the filter is built.
      pasa: articulo => lista.paraVehiculo.fit.admite(articulo),
      quitar: () => lista.fijarVehiculo(SIN_VEHICULO),
      seVe: true,
    })
  return filtros
}
