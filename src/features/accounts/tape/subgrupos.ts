/** What is done with the lines of a tape together: their order, their subgroup, their VAT, and putting them away. */

import type { Permiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type Parte, type ParteOperacion, unirPartes } from '#data/records/Registros'
import { conLoQueHabia } from '#data/sync/espejo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { obtenerCargosAuto, sigue } from '../charges/ListaCargosAuto'
import { mismoNombre, obtenerSubgrupos } from '../ListaSubgrupos'
import { pasarACinta } from '../pagarCinta'
import { exigirLibres } from './candado'
import { ivaDe, leerRenglones, llevaIva, type RenglonCinta } from './RenglonCinta'

/** Lines that one looks at and pays together. */
export interface Subgrupo {
  readonly nombre: string
  readonly renglones: readonly RenglonCinta[]
  /** With those that were put away. */
  readonly todos: readonly RenglonCinta[]
  readonly total: number
  /** How much of that was owed before there were lines. */
  readonly deAntes: number
  /** How much of it is VAT on top of what was typed. */
  readonly iva: number
  /** VAT comes on top of what is typed next. */
  readonly conIva: boolean
}

type Campos = CambioFila['campos']

async function cambiar(
  cliente: Pick<Cliente, 'idUuid'>,
  descripcion: string,
  filas: readonly (readonly [id: string, campos: Campos])[],
  ademas: readonly Parte[] = [],
): Promise<void> {
  if (!filas.length && !ademas.some(Boolean)) return
  await registrarOperacion({
    tipo: 'cliente.cargo',
    registro: filas[0]?.[0] ?? cliente.idUuid,
    descripcion,
    ...unirPartes([
      {
        enEquipo: () => {},
        filas: await conLoQueHabia(
          exigirBase(),
          filas.map(([id, campos]) => ({ tabla: 'abonos', id, campos })),
        ),
      },
      ...ademas,
    ]),
  })
}

/** Puts one line where another one stands. Mostly only that one changes: two tills may do so at once. */
export async function moverRenglon(
  cliente: Cliente,
  renglones: readonly RenglonCinta[],
  desde: number,
  hasta: number,
): Promise<void> {
  const renglon = renglones[desde]
  if (!renglon || desde === hasta || !renglones[hasta]) return
  const orden = renglones.toSpliced(desde, 1).toSpliced(hasta, 0, renglon)
  const [antes, despues] = [orden[hasta - 1]?.orden, orden[hasta + 1]?.orden]
  const entre = ((antes ?? despues! - 2) + (despues ?? antes! + 2)) / 2
  const cabe = entre > (antes ?? -Infinity) && entre < (despues ?? Infinity)
  // Lines of one moment have no room between them: then all get a place of their own, and later ones still come after them.
  const ultimo = Math.max(...renglones.map(uno => uno.orden))
  const filas = cabe
    ? [[renglon.id, { orden: entre }] as const]
    : orden.map((uno, i) => [uno.id, { orden: ultimo - (orden.length - 1 - i) }] as const)
  await cambiar(cliente, `Orden de la cinta · ${nombreVisible(cliente)}`, filas)
}

/** What is charged into it by itself, also where that is paused. */
export const cargosDe = (cliente: Cliente, grupo: string) =>
  obtenerCargosAuto().todos.filter(
    cargo => cargo.cliente === cliente.idUuid && mismoNombre(cargo.grupo, grupo) && !cargo.cancelado,
  )

/** The lines get another name, and what is charged into them by itself follows. */
export async function renombrarSubgrupo(
  cliente: Cliente,
  { nombre, todos }: Subgrupo,
  nuevo: string,
): Promise<void> {
  const cargos = obtenerCargosAuto()
  await cargos.carga
  await cambiar(
    cliente,
    `Subgrupo ${nuevo}`,
    todos.map(({ id }) => [id, { grupo: nuevo }]),
    [
      ...(await obtenerSubgrupos().alRenombrar(cliente.idUuid, nombre, nuevo)),
      ...cargosDe(cliente, nombre).flatMap(cargo => cargos.cambio({ ...cargo, grupo: nuevo }, cargo) ?? []),
    ],
  )
}

/** What is charged into it by itself waits until somebody says where it goes on. */
export async function eliminarSubgrupo(cliente: Cliente, nombre: string): Promise<void> {
  const [cargos, subgrupos] = [obtenerCargosAuto(), obtenerSubgrupos()]
  await Promise.all([cargos.carga, subgrupos.carga])
  const propio = subgrupos.llamado(cliente.idUuid, nombre)
  const ultimo = (await leerRenglones(cliente)).findLast(({ grupo }) => grupo === nombre)
  await cambiar(
    cliente,
    `Eliminar subgrupo ${nombre}`,
    // All tills read there that it is gone.
    ultimo ? [[ultimo.id, { subgrupo_eliminado: true }]] : [],
    [
      ...(propio ? [subgrupos.baja([propio])] : []),
      ...cargosDe(cliente, nombre)
        .filter(sigue)
        .flatMap(cargo => cargos.cambio({ ...cargo, pausado: true }, cargo) ?? []),
    ],
  )
}

/** VAT on top of all that was typed into a subgroup, or none. Without it he owes less: that needs consent. */
interface CambioIva {
  readonly con: boolean
  readonly permiso: Permiso<'acc.ventas.ajustar_saldo'> | 'sube'
}

async function filasDeIva(
  renglones: readonly RenglonCinta[],
  { con, permiso }: CambioIva,
): Promise<(readonly [id: string, campos: Campos])[]> {
  const cambian = renglones.filter(uno => !uno.guardado && (con ? llevaIva(uno) && !uno.iva : uno.iva > 0))
  if (!con && permiso === 'sube' && cambian.length)
    throw new ErrorExplicado('Quitar el IVA baja la deuda: necesita permiso.')
  await exigirLibres(cambian)
  return cambian.map(uno => {
    const neto = redondear2(uno.monto - uno.iva)
    const iva = con ? ivaDe(neto) : 0
    return [uno.id, { tipo: 'cargo', monto: redondear2(neto + iva), iva }]
  })
}

export async function cambiarIva(
  cliente: Cliente,
  nombre: string,
  con: boolean,
  permiso: CambioIva['permiso'],
): Promise<void> {
  // As they stand now: another till may have added some.
  const suyos = (await leerRenglones(cliente)).filter(({ grupo }) => grupo === nombre)
  const elegido = { conIva: con, ivaDesde: isoUtc() }
  const cargos = obtenerCargosAuto()
  await cargos.carga
  const filas = await filasDeIva(suyos, { con, permiso })
  await cambiar(cliente, `${con ? 'Agregar' : 'Quitar'} IVA en ${nombre}`, filas, [
    ...cargosDe(cliente, nombre).map(cargo => cargos.cambio({ ...cargo, ...elegido }, cargo)),
    await obtenerSubgrupos().alApartar(cliente.idUuid, nombre, elegido),
  ])
}

/** Puts lines away that come to nothing together. Their subgroups stay. */
export async function guardarPagados(cliente: Cliente, ids: ReadonlySet<string>): Promise<number> {
  const suyos = (await leerRenglones(cliente)).filter(({ id }) => ids.has(id))
  const suma = redondear2(suyos.reduce((total, { monto }) => total + monto, 0))
  if (!suyos.length || suma !== 0) return 0
  const archivo = nuevoUuid()
  await cambiar(
    cliente,
    `Guardar ${suyos.length} renglones pagados`,
    suyos.map(({ id }) => [id, { archivo }]),
  )
  return suyos.length
}

/** Nobody changes his mind more often. */
const MAXIMO_TRASPASOS = 20

/** Why a note's debt can't be moved onto the tape, or joined with another's. */
export const seFusiona = ({ saldoPendiente, total, uuidCfdi }: ResumenVenta): boolean =>
  Math.abs(saldoPendiente - total) <= 0.01 && !uuidCfdi.trim()

/**
 * What settles each of these notes, by the note's UUID. Two tills that move the same note while one is offline make one and the same
 * settlement; after it was taken back another one follows.
 */
async function leerTraspasos(notas: readonly ResumenVenta[]): Promise<ReadonlyMap<string, string>> {
  const posibles = notas.map(({ idUuid }): [string, string[]] => [
    idUuid,
    Array.from({ length: MAXIMO_TRASPASOS }, (_, vez) => uuidDeNombre(`cinta:nota:${idUuid}:${vez}`)),
  ])
  const anulados = await exigirBase().consultar<{ id: string }>(
    'SELECT id FROM libro WHERE vale = 0 AND id IN (SELECT value FROM json_each(?))',
    [JSON.stringify(posibles.flatMap(([, ids]) => ids))],
  )
  const usados = new Set(anulados.map(({ id }) => id))
  return new Map(posibles.map(([nota, ids]) => [nota, ids.find(id => !usados.has(id)) ?? nuevoUuid()]))
}

/**
 * Moves lines and notes into one subgroup. What he owes stays the same: a note is settled by an adjustment, and what was owed on it
 * is a line of the tape that goes away with that adjustment. `iva` holds for all of them from then on.
 */
export const fusionar = deUnoEnUno(
  async (
    cliente: Cliente,
    { subgrupos, notas }: { subgrupos: readonly Subgrupo[]; notas: readonly ResumenVenta[] },
    destino: string,
    iva?: CambioIva,
  ): Promise<void> => {
    const [cargos, propios] = [obtenerCargosAuto(), obtenerSubgrupos()]
    const [traspasos] = await Promise.all([leerTraspasos(notas), cargos.carga, propios.carga])
    const mudados = subgrupos.filter(({ nombre }) => nombre !== destino)
    const deNotas = notas.flatMap(({ idUuid }): ParteOperacion[] => {
      const nota = buscar('ListaVentas').porUuid(idUuid)
      if (!nota) return []
      const ajuste = traspasos.get(idUuid)!
      // Pressed a second time, it has been moved already.
      if (
        buscar('ListaVentas')
          .abonosDe(nota)
          .some(abono => abono.idUuid === ajuste)
      )
        return []
      if (!seFusiona(nota))
        throw new ErrorExplicado(`La venta #${nota.folio} tiene abonos o CFDI; no se puede fusionar.`)
      return pasarACinta(cliente, nota, ajuste, destino)
    })
    const filas = new Map<string, Campos>(
      mudados.flatMap(({ todos }) => todos.map(({ id }) => [id, { grupo: destino }] as const)),
    )
    const suyos = mudados.flatMap(({ nombre }) => cargosDe(cliente, nombre))
    const elegido = iva && { conIva: iva.con, ivaDesde: isoUtc() }
    if (iva) {
      const juntos = (await leerRenglones(cliente)).filter(uno => uno.grupo === destino || filas.has(uno.id))
      for (const [id, campos] of await filasDeIva(juntos, iva)) filas.set(id, { ...filas.get(id), ...campos })
      suyos.push(...cargosDe(cliente, destino))
    }
    const sobran = mudados.flatMap(({ nombre }) =>
      mismoNombre(nombre, destino) ? [] : (propios.llamado(cliente.idUuid, nombre) ?? []),
    )
    await cambiar(
      cliente,
      `Fusionar en ${destino}`,
      [...filas],
      [
        ...deNotas,
        sobran.length > 0 && propios.baja(sobran),
        ...[...new Set(suyos)].map(cargo => cargos.cambio({ ...cargo, grupo: destino, ...elegido }, cargo)),
        elegido && (await propios.alApartar(cliente.idUuid, destino, elegido)),
      ],
    )
  },
)
