import { v5, v7 } from 'uuid'
import { leerTexto } from './valores'

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/
const MAYOR = 0x7fffffff

/** A clock that is put right within that time goes on where it was; one that was further ahead has told wrong days. */
const MS_AJUSTE = 60_000
const ultimo = { ms: 0, orden: 0 }

/**
 * A record's identity from birth, the same here and in the cloud. Later ones sort after earlier ones, and tell when they were made:
 * also once a clock that was a year ahead has been set right.
 */
export function nuevoUuid(): string {
  const ahora = Date.now()
  if (ahora > ultimo.ms || ahora < ultimo.ms - MS_AJUSTE) {
    ultimo.ms = ahora
    ultimo.orden = Math.floor(Math.random() * MAYOR)
  } else ultimo.orden++
  return v7({ msecs: ultimo.ms, seq: ultimo.orden })
}

/** A new one that sorts after that, whatever the clock of the till that made it. */
export function uuidTras(anterior: string): string {
  const nuevo = nuevoUuid()
  return nuevo > anterior ? nuevo : v7({ msecs: fechaDeUuid(anterior).getTime() + 1 })
}

/** Trimmed and in lower case, as UUIDs are compared everywhere; nothing when it is none. */
export function uuidONulo(valor: unknown): string | undefined {
  if (typeof valor === 'string' && UUID.test(valor)) return valor
  const texto = leerTexto(valor).trim().toLowerCase()
  return UUID.test(texto) ? texto : undefined
}

export const esUuid = (valor: unknown): boolean => uuidONulo(valor) !== undefined

/** Nobody else can have made this record; one whose UUID follows from a name may be made on several stations. */
export const esUnico = (uuid: string): boolean => uuid[14] === '7'

/** The same name gives the same UUID on every station. */
export const uuidDeNombre = (nombre: string): string => v5(nombre, v5.URL)

export const COMUN = '00000000-0000-8'

/**
 * For what tills make alike before any account ties them together: there the same name gives the same record. In the cloud
 * each business has its own, see `NubeSyncApi`.
 */
export const uuidComun = (nombre: string): string => COMUN + uuidDeNombre(nombre).slice(COMUN.length)

const esComun = (uuid: string): boolean => uuid.startsWith(COMUN)

/**
 * What follows from these records, as a product's part sheet, has the same UUID on every station: two tills that make it
 * at once make one.
 */
export const uuidDerivado = (que: string, ...de: readonly string[]): string =>
  (de.some(esComun) ? uuidComun : uuidDeNombre)(`tiendorapv:${que}:${de.join(':')}`)

/** How such UUIDs begin here and in the cloud of a business. */
export const iniciosComunes = (negocio: string) => ({
  aqui: COMUN,
  enNube: `${uuidDeNombre(`tiendorapv:negocio:${negocio}`).slice(0, COMUN.length - 1)}8`,
})

/** The UUID under which the cloud knows a product that came without one. */
export function idSincronizacion(id: string): string {
  return uuidONulo(id) ?? uuidDeNombre(`tiendorapv:articulo:${id.trim()}`)
}

/** The same of a customer. */
export const uuidDeCliente = (id: string): string => uuidONulo(id) ?? uuidDeNombre(`tiendorapv:cliente:${id}`)

/** 31-bit hash of a text id: positive, and 0 only for an empty text. Unique it is not: see `asignarNumero`. */
export function idNumericoFila(valor: unknown): number {
  const texto = leerTexto(valor)
  let h = 0
  for (let i = 0; i < texto.length; i++) h = (Math.imul(h, 31) + texto.charCodeAt(i)) & MAYOR
  return texto === '' ? 0 : h || 1
}

/** Which record of a kind holds which number. Nearly all hold the hash of their UUID. */
class Numeros {
  private dueno = new Map<number, string>()
  private otros = new Map<string, number>()

  id = (numero: number) => this.dueno.get(numero)

  numero(id: string): number | undefined {
    const propio = idNumericoFila(id)
    return this.dueno.get(propio) === id ? propio : this.otros.get(id)
  }

  fijar(id: string, numero: number) {
    this.dueno.set(numero, id)
    if (numero !== idNumericoFila(id)) this.otros.set(id, numero)
  }

  libreDesde(numero: number): number {
    while (this.dueno.has(numero)) numero = (numero % MAYOR) + 1
    return numero
  }
}

export interface NumeroAsignado {
  tipo: string
  id: string
  numero: number
}

let porTipo = new Map<string, Numeros>()
let sinGuardar: NumeroAsignado[] = []

function numerosDe(tipo: string): Numeros {
  const numeros = porTipo.get(tipo) ?? new Numeros()
  porTipo.set(tipo, numeros)
  return numeros
}

const normalizar = (id: string) => id.trim().toLowerCase()

/**
 * The number of a record, for life: the hash of its UUID or, where another record of that kind ("articulo",
 * "cliente", "venta" …) holds it, the next free one. The next operation that is saved keeps it.
 */
export function asignarNumero(tipo: string, uuid: string): number {
  const id = normalizar(uuid)
  if (!id) return 0
  return numerosDe(tipo).numero(id) ?? guardarIdServidor(tipo, id, idNumericoFila(id))
}

/** A record without a number takes this one, or the next free one when another record holds it. */
function guardarIdServidor(tipo: string, uuid: string, deseado: number): number {
  const id = normalizar(uuid)
  const numeros = numerosDe(tipo)
  const actual = numeros.numero(id)
  if (actual !== undefined) return actual
  const numero = numeros.libreDesde(deseado)
  numeros.fijar(id, numero)
  sinGuardar.push({ tipo, id, numero })
  return numero
}

/** The number of a record whose row has a place for it; an older row may lack one. */
export function numeroDeFila(tipo: string, uuid: string, numero: number | null | undefined): number {
  if (!numero || numero < 0) return asignarNumero(tipo, uuid)
  const numeros = numerosDe(tipo)
  const dueno = numeros.id(numero)
  if (dueno !== undefined && dueno !== uuid) return guardarIdServidor(tipo, uuid, numero)
  if (dueno === undefined) numeros.fijar(uuid, numero)
  return numero
}

export const buscarLocalId = (tipo: string, numero: number): string | undefined => numerosDe(tipo).id(numero)

/** Another business's numbers are forgotten. */
export function vaciarNumeros(): void {
  porTipo = new Map()
  sinGuardar = []
}

/** What this device keeps of earlier times. */
export function cargarNumeros(asignados: Iterable<NumeroAsignado>): void {
  for (const { tipo, id, numero } of asignados) numerosDe(tipo).fijar(id, numero)
}

/** The latest numbers that aren't in `id_map` yet; `confirmar` once they are. */
export function numerosSinGuardar(cuantos = Number.POSITIVE_INFINITY) {
  const lista = sinGuardar
  const desde = Math.max(0, lista.length - cuantos)
  const numeros: readonly NumeroAsignado[] = lista.slice(desde)
  return { numeros, confirmar: () => void lista.splice(desde, numeros.length) }
}

let ultimoMicro = 0
/** Microseconds since 1970, never the same twice. */
function microsegundos(): number {
  ultimoMicro = Math.max(ultimoMicro + 1, Math.trunc((performance.timeOrigin + performance.now()) * 1000))
  return ultimoMicro
}

let contador = 0
export function generarIdLocal(prefijo: string): string {
  contador = (contador + 1) % 10_000
  return `${prefijo}-${microsegundos()}-${contador}`
}

/** The day, and four digits of the second: "1230-4821". */
function momentoCorto(momento: Date): string {
  const dos = (n: number) => String(n).padStart(2, '0')
  const resto = String(momento.getTime() % 10_000).padStart(4, '0')
  return `${dos(momento.getMonth() + 1)}${dos(momento.getDate())}-${resto}`
}

/** When a record of ours was born. */
export const fechaDeUuid = (uuid: string): Date =>
  new Date(Number.parseInt(uuid.replace('-', '').slice(0, 12), 16) || 0)

/** The same for one that may have come from another program, whose UUIDs tell no time. */
export const nacimientoDe = (uuid: string): Date | undefined =>
  uuid[14] === '7' ? fechaDeUuid(uuid) : undefined

/** The same for a record without a name of its own, on whatever station somebody asks for it. */
export const folioDeUuid = (uuid: string): string =>
  uuid[14] === '7' ? momentoCorto(fechaDeUuid(uuid)) : String(idNumericoFila(uuid))
