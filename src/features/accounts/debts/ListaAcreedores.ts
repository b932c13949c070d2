import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscar, obtener } from '#registry'
import { mismoNombre } from '../ListaSubgrupos'

declare module '#registry' {
  interface Servicios {
    ListaAcreedores: ListaAcreedores
  }
}

const COLUMNAS = {
  nombre: columna.texto(),
  telefono: columna.texto(),
  notas: columna.texto(),
  oculto: columna.oculto(),
  deuda: columna.saldo('proveedor'),
}

/** Whom the shop owes without buying goods from him: the landlord, a lender. */
type Acreedor = RegistroDe<typeof COLUMNAS>

export class ListaAcreedores extends RegistrosNube<Acreedor> {
  constructor() {
    super({
      tabla: 'acreedores',
      tipo: 'acreedor',
      titulo: 'Acreedor',
      nombre: ({ nombre }) => nombre,
      es: ({ nombre }) => String(nombre ?? '').trim() !== '',
      ...describir(COLUMNAS),
    })
  }
}

export const obtenerAcreedores = (): ListaAcreedores =>
  obtener('ListaAcreedores', () => new ListaAcreedores())

/** Whoever was taken off the list and is owed again is in it again. */
export const leerAcreedores = (): readonly Acreedor[] =>
  obtenerAcreedores().todos.filter(({ oculto, deuda }) => !oculto || Math.abs(deuda) > 0.009)

/** Somebody new, or whoever was taken off the list and is named again: then it is his old account. Answers whose. */
export async function anotarAcreedor(
  datos: Pick<Acreedor, 'nombre' | 'telefono' | 'notas'>,
  idUuid: string,
): Promise<string> {
  const lista = obtenerAcreedores()
  await lista.carga
  const antes = lista.todos.find(({ oculto, nombre }) => oculto && mismoNombre(nombre, datos.nombre))
  if (!antes) {
    await lista.guardar({ ...datos, idUuid, oculto: false, deuda: 0 })
    return idUuid
  }
  const { telefono, notas } = datos
  const suyos = { telefono: telefono || antes.telefono, notas: notas || antes.notas }
  await lista.guardar({ ...antes, ...suyos, oculto: false }, antes)
  return antes.idUuid
}

/** Anybody whom the shop may owe. */
export interface Titular {
  readonly idUuid: string
  readonly nombre: string
  readonly telefono: string
  /** What was noted of somebody who is no supplier. */
  readonly notas?: string
  readonly deuda: number
  readonly esProveedor: boolean
}

/** What kind of holder it is, in a word. */
export const tipoTitular = ({ esProveedor }: Pick<Titular, 'esProveedor'>): string =>
  esProveedor ? 'Proveedor' : 'Otro'

const titulares = new WeakMap<object, Titular>()
/** The same record is the same holder: lists tell them apart by that. */
const titularDe = (registro: Omit<Titular, 'esProveedor'>, esProveedor: boolean): Titular => {
  const ya = titulares.get(registro)
  if (ya) return ya
  const { idUuid, nombre, telefono, notas, deuda } = registro
  const titular = { idUuid, nombre, telefono, notas, deuda, esProveedor }
  titulares.set(registro, titular)
  return titular
}

/** Those who are or were owed, and everybody else who was noted as such. */
export const leerTitulares = (): readonly Titular[] => [
  ...leerAcreedores().map(uno => titularDe(uno, false)),
  ...buscar('ListaProveedores')
    .todos.filter(({ deuda }) => Math.abs(deuda) > 0.009)
    .map(uno => titularDe(uno, true)),
]

/** Before this ends it looks as if nobody were owed anything. */
export const cargarTitulares = (): Promise<unknown> =>
  Promise.all([obtenerAcreedores().carga, buscar('ListaProveedores').carga])

export function titularPorUuid(uuid: string): Titular | undefined {
  const acreedor = obtenerAcreedores().porUuid(uuid)
  const proveedor = acreedor ? undefined : buscar('ListaProveedores').porUuid(uuid)
  return (acreedor && titularDe(acreedor, false)) ?? (proveedor && titularDe(proveedor, true))
}

/** What the shop has to pay to these; what somebody owes it pays nobody else. */
export function sumarPorPagar(titulares: readonly Titular[]) {
  const sumar = (aProveedores: boolean) =>
    titulares
      .filter(({ esProveedor }) => esProveedor === aProveedores)
      .reduce((suma, { deuda }) => suma + Math.max(0, deuda), 0)
  const [proveedores, otros] = [sumar(true), sumar(false)]
  return { proveedores, otros, total: proveedores + otros }
}
