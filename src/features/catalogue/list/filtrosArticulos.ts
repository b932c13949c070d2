import type { Articulo, EtiquetaArticulo } from '#business/article/Articulo'
import { parteUbicacion } from '#business/article/ubicacion'
import { seVeCosto } from '#business/article/visibilidad'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import type { EleccionLista, FiltroLista, FiltroPropio } from '#ui/lists/ListaFiltrada'
import { FILTROS_STOCK, type FiltroStock, rangoPrecio } from '../consultaLista'
import { obtenerListaVariantes } from '../ListaVariantes'

interface DatosLista {
  /** How many products of the catalogue each stock filter holds. */
  readonly conteosStock: Readonly<Record<FiltroStock, number>>
}

/** Stock: only what the catalogue has any of. */
export const filtrosStock = (datos: () => DatosLista): FiltroLista<Articulo>[] =>
  (Object.keys(FILTROS_STOCK) as FiltroStock[]).map(clave => ({
    clave,
    grupo: 'stock',
    etiqueta: FILTROS_STOCK[clave].etiqueta,
    pasa: clave === 'todos' ? undefined : FILTROS_STOCK[clave].pasa,
    visible: () =>
      clave === 'todos' || (datos().conteosStock[clave] > 0 && (clave !== 'sin_costo' || seVeCosto())),
  }))

/** Department, price, and where it lies in the shop. */
export const eleccionesArticulos: readonly EleccionLista<Articulo>[] = [
  {
    clave: 'departamento',
    etiqueta: 'Departamento',
    todos: 'Todos los deptos',
    ninguno: 'Sin depto',
    valor: articulo => articulo.nombreDepartamento ?? '',
  },
  {
    clave: 'precio',
    etiqueta: 'Precio',
    todos: 'Precio: Todos',
    valor: rangoPrecio,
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
    visible: () => moduloEnUso('ubicacion_gavetas'),
    valor: articulo => nombrado('Anaquel', parteUbicacion(articulo.ubicacion, 'A')),
  },
]

const nombrado = (que: string, lugar: string) => lugar && `${que} ${lugar}`
const enMayusculas = (texto: string) => texto.trim().toUpperCase()

interface FiltrosPropios {
  readonly etiquetas: ReadonlyMap<number, EtiquetaArticulo>
  readonly soloBascula: boolean
  readonly soloPerecedero: boolean
  readonly talla: string
  readonly color: string
  quitarEtiquetas(): void
  fijarFiltroFrescos(soloBascula: boolean, soloPerecedero: boolean): void
  fijarFiltroVariante(talla: string, color: string): void
}

/** Tags, what is weighed or perishes, sizes and colours: those in force. */
export function filtrosPropios(lista: FiltrosPropios): FiltroPropio<Articulo>[] {
  const { etiquetas, soloBascula, soloPerecedero } = lista
  const [talla, color] = [lista.talla, lista.color].map(enMayusculas)
  const filtros: FiltroPropio<Articulo>[] = []
  if (etiquetas.size > 0) {
    const nombres = [...etiquetas.values()].map(e =>
      [e.nombreGrupo, e.nombreEtiqueta].filter(Boolean).join(': '),
    )
    filtros.push({
      etiqueta: nombres.join(', '),
      pasa: articulo => articulo.etiquetas.some(e => etiquetas.has(e.idEtiqueta)),
      quitar: lista.quitarEtiquetas,
    })
  }
  if (moduloEnUso('precios_dia') && (soloBascula || soloPerecedero))
    filtros.push({
      etiqueta: [soloBascula && 'Báscula', soloPerecedero && 'Perecedero'].filter(Boolean).join(' y '),
      pasa: articulo => (!soloBascula || articulo.usaBascula) && (!soloPerecedero || articulo.perecedero),
      quitar: () => lista.fijarFiltroFrescos(false, false),
    })
  if (moduloEnUso('variantes') && (talla || color)) {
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
  return filtros
}
