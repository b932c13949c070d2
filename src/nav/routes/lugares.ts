import type { ComponentType } from 'react'
import { moduloApagado } from '#nav/access/moduloEnUso'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { perfilActual, type Requisito, tieneAlguno } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import type { Guardia } from './guardias'
import type { VentasShellTab } from './pestanasVentas'
import { rutaBase } from './rutas'

/** Loads the code of a page when it first opens. */
type CargarPagina = () => Promise<{ default: ComponentType }>

/** How a place shows somewhere. What isn't said here is as the place itself has it. */
interface Muestra extends Requisito {
  titulo?: string
  icono?: string
}

/** A tile of the home screen, in the order of their numbers. Without a colour it has that of its module. */
interface Mosaico extends Muestra {
  orden: number
  color?: string
  /** Draws the sign of a brand in place of the icon. */
  marca?: 'whatsapp'
  /** Loads what counts the things that wait behind it. */
  insignia?: () => Promise<() => number>
  /** Whoever lacks this right comes to that page instead. */
  sinPermiso?: { readonly clave: string; readonly ruta: string }
}

/** What the searches find it by. */
interface Busqueda extends Muestra {
  seccion: string
  /** Other words for it, as people say them. */
  palabras: string
  /** The name of a setting there, see `Ajuste`: the page leads to it. */
  ajuste?: string
  /** The switch without which the page doesn't have it, where that isn't the page's own. */
  modulo?: string
}

/**
 * A page of the program, with all that leads to it. `abre` tells who gets in; its keys and flags, where they
 * differ from that, whom the ways there are offered.
 */
export interface Lugar extends Requisito {
  ruta: string
  /** What the user knows it as. */
  titulo?: string
  icono?: string
  /** Opens without a session. */
  libre?: true
  guardia?: Exclude<Guardia, 'sesion' | 'redLocal' | object>
  /** Any one of these permission keys opens it; none at all: administrators only. */
  abre?: string
  /** The switch of the business that must be on. Off, no road leads here. */
  modulo?: string
  /** It is about the other machines of the shop's network: nothing leads here where they are out of reach. */
  enRedLocal?: true
  /** The tab of the sales shell that is this place: there is one till, not a second one on top of it. */
  tab?: VentasShellTab
  /** Missing: the page isn't built yet, and nothing offers it. */
  pagina?: CargarPagina
  /** A key of the home screen. */
  atajo?: Muestra & { tecla: string; etiqueta: string }
  mosaico?: Mosaico
  /** Its card in the menu of the settings, in the order of their numbers. */
  ajustes?: Muestra & { orden: number; icono: string; color: string }
  busqueda?: Busqueda | readonly Busqueda[]
}

let todos: readonly Lugar[] = []
let porRuta: ReadonlyMap<string, Lugar> = new Map()

/** All places there are. Each area has a table of its own; the program joins them before it starts. */
export const lugares = (): readonly Lugar[] => todos

export function fijarLugares(lugares: readonly Lugar[]): void {
  todos = lugares
  porRuta = new Map(lugares.map(lugar => [lugar.ruta, lugar]))
}

export const buscarPagina = (ruta: string): Lugar | undefined => porRuta.get(rutaBase(ruta))

/** A place as a tile, a menu or a search shows it: what that one has of its own, and for the rest the place's. */
export const comoSeMuestra = <M extends Muestra>(lugar: Lugar, propia: M) => {
  const { ruta, titulo = '', icono = '', modulo, tab, banderas } = lugar
  const claves = lugar.claves ?? (banderas ? undefined : lugar.abre)
  const requisito = propia.claves !== undefined || propia.banderas ? {} : { claves, banderas }
  return { ruta, titulo, icono, modulo, tab, ...requisito, ...propia }
}

const conMosaico = () => todos.flatMap(lugar => (lugar.mosaico ? comoSeMuestra(lugar, lugar.mosaico) : []))

/** The tiles of the home screen in their first order, whoever may see them. */
export const mosaicos = () => conMosaico().sort((uno, otro) => uno.orden - otro.orden)

/** Whether the home screen has a tile for a module that is on. */
export const tieneMosaico = (modulo: string): boolean =>
  conMosaico().some(({ modulo: suyo, ruta }) => suyo === modulo && paginaLista(ruta))

/** What stands before a page, in this order. */
export function guardiasDe({ libre, guardia, abre, modulo, enRedLocal }: Partial<Lugar> = {}): Guardia[] {
  const guardias: Guardia[] = libre ? [] : ['sesion']
  if (enRedLocal) guardias.push('redLocal')
  if (guardia) guardias.push(guardia)
  if (abre !== undefined) guardias.push({ claves: abre.split(' ').filter(Boolean) })
  if (modulo) guardias.push({ modulo })
  return guardias
}

/**
 * Whether there is a page to open. Tiles, menus, shortcuts and searches ask here and offer nothing else, so that a
 * page shows up everywhere once its row has one.
 */
export function paginaLista(ruta: string): boolean {
  const { pagina, guardia, modulo, enRedLocal } = buscarPagina(ruta) ?? {}
  if (enRedLocal && plataforma().sinRedLocal) return false
  // These lead on to another page.
  const hay = Boolean(pagina) || guardia === 'impresora' || guardia === 'menuVentas'
  return hay && !moduloApagado(modulo)
}

/** Whether a profile passes the permission guards of a page, without opening it. The name must match exactly. */
export function rutaPermitidaPorGuardas(ruta: string, perfil: PerfilAcceso = perfilActual()): boolean {
  if (perfil.rol === 'ADMINISTRADOR') return true
  const { abre } = porRuta.get(ruta) ?? { abre: '' }
  return abre === undefined || tieneAlguno(abre.split(' '), perfil)
}

/** Whether to offer whoever works here the way to a page, or to one record on it. */
export const seLeOfrece = (ruta: string): boolean =>
  paginaLista(ruta) && rutaPermitidaPorGuardas(rutaBase(ruta))

/** What the user knows a page as. */
export function tituloDeRuta(ruta: string): string {
  const titulo = buscarPagina(ruta)?.titulo
  return titulo ?? rutaBase(ruta).split('/').findLast(Boolean)?.replaceAll('-', ' ') ?? 'Pantalla'
}
