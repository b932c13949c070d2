import { reaction } from 'mobx'
import { CLAVE_SIN_CUENTA } from '#data/database/archivosBase'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { leerJson, leerLista, leerTexto } from '#data/database/valores'
import type { ValorPreferencia } from '#platform/AlmacenClaveValor'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { ajustes, nombresAjustes } from './ajustes'

declare module '#registry' {
  interface Servicios {
    PreferenciasNegocio: PreferenciasNegocio
  }
}

const EN_USO = 'negocio.en_uso'
const APARTADAS = 'negocio.apartadas.'
const CONFIGURADO = 'onboarding.completado'

/**
 * What belongs to this machine and the people before it, whatever business is open: printers, scales, the look, who may come
 * in. Everything else is the business's, also what nobody has thought of yet, and what is sealed.
 */
const DEL_EQUIPO = new RegExp(
  `^(${[
    'negocio\\.',
    'datos\\.',
    'tdra\\.(?!enc\\.v1\\.(?!acceso|red_local|orvan|storage))',
    'red_local\\.',
    'onboarding\\.(rol_red|canal_plancito)',
    'orvan',
    'auth_',
    'bloqueo_',
    'recuperacion_clave',
    'legal\\.',
    'app_console',
    'app\\.(impresora|bascula|theme|telemetria|notificaciones|etiquetas|articulos\\.lector)',
    'niimbot_',
    'telemetria\\.',
    'ux\\.novedades',
    'vavo\\.recorridos',
  ].join('|')})`,
)

/** Whose settings, photos and papers are in use, also while its database is closed. */
export const negocioEnUso = (): string =>
  leerTexto(plataforma().preferencias.leer(EN_USO)) || CLAVE_SIN_CUENTA

/**
 * Keeps the settings of each business apart: names, module switches, notice numbers, drafts. When another one comes
 * into this device the former's are put aside, and come back with it.
 */
export class PreferenciasNegocio {
  readonly alCerrar = reaction(
    () => buscar('BaseLocal').claveEmpresa,
    clave => clave && cambiarA(clave) && releer(),
  )
}

function cambiarA(clave: string): boolean {
  const { preferencias } = plataforma()
  const antes = preferencias.leer(EN_USO)
  if (antes === clave) return false
  void preferencias.guardar(EN_USO, clave)
  // The first business of this device has what stands there.
  if (antes === undefined) return false
  const suyas = preferencias.claves().filter(una => !DEL_EQUIPO.test(una))
  void preferencias.guardar(
    APARTADAS + antes,
    JSON.stringify(suyas.map(una => [una, preferencias.leer(una)])),
  )
  for (const una of suyas) void preferencias.quitar(una)
  const guardadas = leerLista(leerJson(preferencias.leer(APARTADAS + clave)))
  for (const [una, valor] of guardadas as [string, ValorPreferencia][]) void preferencias.guardar(una, valor)
  void preferencias.quitar(APARTADAS + clave)
  return true
}

function releer() {
  buscarOpcional('MediaLocalStore')?.recargar()
  buscarOpcional('CopiasImagenes')?.recargar()
  buscarOpcional('PreferenciasApp')?.recargar()
  buscarOpcional('ServicioModulos')?.cargar()
  buscarOpcional('PrimerosPasos')?.recargar()
}

const suyos = nombresAjustes.filter(nombre => !DEL_EQUIPO.test(ajustes[nombre].clave))

/** The settings of the business by the keys under which they are stored, for a backup. */
export function ajustesDelNegocio(): Record<string, unknown> {
  const preferencias = buscarOpcional('PreferenciasApp')
  return Object.fromEntries(suyos.map(nombre => [ajustes[nombre].clave, preferencias?.[nombre]]))
}

/** The branch where this till was told to stand, if the open business has it. */
async function sucursalPropia(): Promise<string | undefined> {
  const elegida = buscarOpcional('PreferenciasApp')?.sucursalOperativa
  const filas = await baseLocalAbierta()?.consultar(
    "SELECT 1 FROM sync_hecho WHERE tabla = 'sucursales' AND id = ? AND borradoEn IS NULL",
    [elegida?.toLowerCase() ?? ''],
  )
  return filas?.length ? elegida : undefined
}

/** A copy may be old: what all tills share comes with its rows. It may be another till's, too, and this one stays where it stands. */
export async function adoptarAjustes(guardados: Readonly<Record<string, unknown>>): Promise<void> {
  const seQueda = await sucursalPropia()
  const conocidos = suyos.filter(
    nombre => ajustes[nombre].clave in guardados && !(seQueda && nombre === 'sucursalOperativa'),
  )
  const cambios = Object.fromEntries(conocidos.map(nombre => [nombre, guardados[ajustes[nombre].clave]]))
  await buscarOpcional('PreferenciasApp')?.cambiar(cambios, { subir: false })
}

/** The settings go along with the work: they are the new business's from now on. */
export const adoptarPreferencias = (clave: string): Promise<void> =>
  plataforma().preferencias.guardar(EN_USO, clave)

/**
 * It has been set up on another device, and nobody is asked once more here. To be called before it opens: its settings come in
 * one step, which nothing can cut in two.
 */
export function darPorConfigurado(clave: string): Promise<void> {
  const { preferencias } = plataforma()
  if ([clave, undefined].includes(preferencias.leer(EN_USO) as string | undefined))
    return preferencias.guardar(CONFIGURADO, true)
  const apartadas = leerLista(leerJson(preferencias.leer(APARTADAS + clave)))
  return preferencias.guardar(APARTADAS + clave, JSON.stringify([...apartadas, [CONFIGURADO, true]]))
}

/** What was put aside for businesses whose data are gone from this device. */
export async function olvidarOtrosNegocios(conservar: readonly string[]): Promise<void> {
  const { preferencias } = plataforma()
  for (const clave of preferencias.claves(APARTADAS))
    if (!conservar.includes(clave.slice(APARTADAS.length))) await preferencias.quitar(clave)
}
