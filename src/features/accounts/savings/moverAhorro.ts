/** What puts money into savings pots, takes it out and moves it between them. What it tells the drawer names no pot. */

import type { Permiso } from '#business/consent/pedirPermiso'
import type { DineroMovido } from '#business/drawer/DineroMovido'
import { moverCaja } from '#business/drawer/moverCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { asentar } from '#data/ledger/asentar'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type Parte, type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { abrirEnEspejo } from '#data/sync/espejo'
import { registrarOperacion } from '#data/sync/operaciones'
import { textoAnulacion } from '#features/sales/changes/puertas'
import { obtener } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import type { SubgrupoCuenta } from '../CuentaMovimientos'
import type { Titular } from '../debts/ListaAcreedores'
import { DE_AHORRO } from '../fuentes'
import { obtenerSubgrupos } from '../ListaSubgrupos'
import { filaMovimiento } from '../moverDeuda'
import { type Ahorro, CUENTA, obtenerAhorros } from './ListaAhorros'

declare module '#registry' {
  interface Servicios {
    DetallesAhorro: DetallesAhorro
  }
}

const COLUMNAS = {
  /** Its subgroup; empty for the usual one of its kind. */
  grupo: columna.texto(),
  /** As it was typed on the tape: such a line can be put right. */
  captura: columna.texto(),
  /** Where the money came from, or went to. */
  fuente: columna.texto(),
}

/** What a movement of a pot has beside its sum, under the same UUID. */
type DetalleAhorro = RegistroDe<typeof COLUMNAS>

class DetallesAhorro extends RegistrosEquipo<DetalleAhorro> {
  constructor() {
    super({
      tipo: 'ahorro_movimiento',
      titulo: 'Movimiento de ahorro',
      nombre: ({ captura }) => captura,
      sinNumero: true,
      ...describir(COLUMNAS),
    })
  }
}

export const obtenerDetallesAhorro = (): DetallesAhorro =>
  obtener('DetallesAhorro', () => new DetallesAhorro())

type PermisoAhorro = Permiso<'acc.ahorros.mutar'>
type DeQuien = Pick<Ahorro, 'idUuid' | 'nombre'>
type DineroAhorro = DineroMovido & Partial<Pick<DetalleAhorro, 'grupo' | 'captura'>>

interface Movimiento {
  readonly id: string
  /** UUID of the pot. */
  readonly de: string
  /** Below 0 it leaves. */
  readonly cantidad: number
  readonly tipo: string
  /** Shared by both sides of a transfer. */
  readonly documento?: string | null
  /** When it moved; now where missing. */
  readonly fecha?: string
}

/** The other side of a transfer. */
const idEntrada = (uuid: string) => uuidDeNombre(`ahorro:entra:${uuid}`)

interface Lado extends Movimiento {
  readonly vale: number
  /** The drawer knows of it. */
  readonly enCaja: number
}

const leerPorId = (ids: readonly string[]): Promise<Lado[]> =>
  exigirBase().consultar<Lado>(
    `SELECT id, de, cantidad, tipo, documento, fecha, vale, EXISTS (SELECT 1 FROM caja_mov_local WHERE uuid = id) enCaja
     FROM libro WHERE cuenta = ? AND id IN (SELECT value FROM json_each(?))`,
    [CUENTA, JSON.stringify(ids)],
  )

/** Both sides of a movement, as they stand; nothing where it was never written. */
async function leerLados(uuid: string): Promise<Lado[]> {
  const [lado] = await leerPorId([uuid])
  const primero = lado?.documento ?? uuid
  return lado ? leerPorId([primero, idEntrada(primero)]) : []
}

/** Whether it was saved, though nobody was told so. */
export const yaMovido = async (uuid: string): Promise<boolean> => (await leerLados(uuid)).length > 0

/** A pot never holds less than nothing. */
function exigirFondos(cambios: readonly Pick<Movimiento, 'de' | 'cantidad'>[]) {
  for (const de of new Set(cambios.map(cambio => cambio.de))) {
    const ahorro = obtenerAhorros().porUuid(de)
    const saldo = ahorro?.saldo ?? 0
    const cambio = cambios.reduce((suma, uno) => suma + (uno.de === de ? uno.cantidad : 0), 0)
    if (cambio < 0 && saldo + cambio < -0.005)
      throw new ErrorExplicado(`En ${ahorro?.nombre ?? 'el ahorro'} sólo hay ${formatearDinero(saldo)}.`)
  }
}

/** `cantidad` above 0 leaves the drawer for a pot. Pots stay on this device, and so does what the cloud would learn of it. */
const pasarPorCaja = (uuid: string, cantidad: number, concepto: string) =>
  moverCaja(uuid, {
    tipo: cantidad > 0 ? 'salida' : 'entrada',
    monto: Math.abs(cantidad),
    concepto,
    categoria: 'Ahorro',
  }).enEquipo

const conceptoCaja = (cantidad: number) => (cantidad > 0 ? 'Depósito a ahorro' : 'Retiro de ahorro')

interface Nuevo extends Movimiento, Partial<Omit<DineroAhorro, 'monto' | 'uuid'>> {}

function anotar(nuevo: Nuevo): ParteOperacion {
  const { id, de, cantidad, tipo, metodo, nota = '', fuente = '' } = nuevo
  const detalle = obtenerDetallesAhorro().cambio({
    idUuid: id,
    fuente,
    grupo: nuevo.grupo ?? '',
    captura: nuevo.captura ?? '',
  })
  const asiento = {
    id,
    cuenta: CUENTA,
    de,
    cantidad,
    tipo,
    documento: nuevo.documento ?? id,
    motivo: metodo,
    nota: nota.trim(),
    usuario: nombreUsuario(),
  }
  const { fecha = isoUtc() } = nuevo
  return {
    enEquipo(tx) {
      asentar(tx, [{ ...asiento, fecha }])
      detalle?.enEquipo(tx)
      if (fuente === 'CAJA') pasarPorCaja(id, cantidad, conceptoCaja(cantidad))(tx)
    },
    filas: [],
  }
}

async function operar(uuid: string, descripcion: string, partes: readonly Parte[]): Promise<void> {
  await registrarOperacion({ tipo: 'ahorro.mover', uuid, descripcion, ...unirPartes(partes) })
}

/** Puts money into a pot, or takes it out of it; the drawer has so much less or more. */
export const moverAhorro = deUnoEnUno(
  async (
    { idUuid }: DeQuien,
    direccion: 'deposito' | 'retiro',
    { monto, uuid, ...dinero }: DineroAhorro,
    _permiso: PermisoAhorro,
  ): Promise<void> => {
    await Promise.all([obtenerAhorros().carga, obtenerDetallesAhorro().carga])
    if (await yaMovido(uuid)) return
    const importe = redondear2(monto)
    const movimiento = { id: uuid, de: idUuid, cantidad: direccion === 'deposito' ? importe : -importe }
    exigirFondos([movimiento])
    await operar(uuid, `${direccion === 'deposito' ? 'Depósito' : 'Retiro'} ${formatearDinero(importe)}`, [
      anotar({ ...dinero, ...movimiento, tipo: direccion.toUpperCase() }),
    ])
  },
)

type Apunte = Pick<DineroMovido, 'monto' | 'nota' | 'uuid'>

/** Interest: money that came out of nobody's drawer, bank account or pocket. */
export async function registrarRendimiento(
  { idUuid }: DeQuien,
  { monto, nota, uuid }: Apunte,
  _permiso: PermisoAhorro,
): Promise<void> {
  await obtenerDetallesAhorro().carga
  if (await yaMovido(uuid)) return
  await operar(uuid, `Rendimiento ${formatearDinero(monto)}`, [
    anotar({ id: uuid, de: idUuid, cantidad: redondear2(monto), tipo: 'RENDIMIENTO', nota }),
  ])
}

/** Nobody learns of a private pot from one that all see. */
const nombrar = (palabra: string, otro: DeQuien, en: DeQuien): string => {
  const privado = ({ idUuid }: DeQuien) => obtenerAhorros().porUuid(idUuid)?.privado
  return privado(otro) && !privado(en) ? '' : `${palabra} ${otro.nombre}`
}

export const transferirAhorro = deUnoEnUno(
  async (
    origen: DeQuien,
    destino: DeQuien,
    { monto, nota, uuid }: Apunte,
    _permiso: PermisoAhorro,
  ): Promise<void> => {
    await Promise.all([obtenerAhorros().carga, obtenerDetallesAhorro().carga])
    if (await yaMovido(uuid)) return
    const cantidad = redondear2(monto)
    const sale = { id: uuid, de: origen.idUuid, cantidad: -cantidad, tipo: 'TRANSFERENCIA_SALIDA' }
    exigirFondos([sale])
    await operar(uuid, `Transferencia ${formatearDinero(cantidad)}`, [
      anotar({ ...sale, nota: nota || nombrar('A', destino, origen) }),
      anotar({
        id: idEntrada(uuid),
        de: destino.idUuid,
        cantidad,
        tipo: 'TRANSFERENCIA_ENTRADA',
        documento: uuid,
        nota: nota || nombrar('De', origen, destino),
      }),
    ])
  },
)

/** Pays what the shop owes out of a pot. On the debt it stands as a payment that can be annulled only here. */
export const pagarDeudaConAhorro = deUnoEnUno(
  async (
    ahorro: DeQuien,
    titular: Pick<Titular, 'idUuid' | 'nombre' | 'esProveedor' | 'deuda'>,
    { monto, nota, uuid }: Apunte,
    _permisos: readonly [PermisoAhorro, Permiso<'acc.deudas.mutar'>],
  ): Promise<void> => {
    await Promise.all([obtenerAhorros().carga, obtenerDetallesAhorro().carga])
    if (await yaMovido(uuid)) return
    const cantidad = redondear2(monto)
    if (cantidad > titular.deuda + 0.005)
      throw new ErrorExplicado(`A ${titular.nombre} sólo se le deben ${formatearDinero(titular.deuda)}.`)
    const sale = { id: uuid, de: ahorro.idUuid, cantidad: -cantidad, tipo: 'PAGO_DEUDA' }
    exigirFondos([sale])
    const fila = filaMovimiento(uuid, titular, { tipo: 'pago', monto: cantidad, nota, fuente: DE_AHORRO })
    await operar(uuid, `Pago a ${titular.nombre} ${formatearDinero(cantidad)}`, [
      anotar({ ...sale, nota: nota || titular.nombre }),
      { enEquipo: tx => abrirEnEspejo(tx, [fila]), filas: [fila] },
    ])
  },
)

/** What takes these back: pots, drawer and debt are as they were. */
const alAnular = (lados: readonly Lado[], permiso: PermisoAhorro): ParteOperacion[] =>
  lados.map(({ id, cantidad, tipo, enCaja }) => ({
    enEquipo(tx) {
      asentar(tx, [{ id, cuenta: CUENTA, vale: false }])
      if (enCaja)
        pasarPorCaja(
          uuidDeNombre(`ahorro:anulado:${id}`),
          -cantidad,
          `Anulado: ${conceptoCaja(cantidad)}`,
        )(tx)
    },
    filas:
      tipo === 'PAGO_DEUDA'
        ? [
            {
              tabla: 'movimientos_deuda',
              id,
              campos: { borrado_en: isoUtc(), anulacion: textoAnulacion(permiso) },
            },
          ]
        : [],
  }))

/** Money that comes back into a deleted pot brings it back, too. */
const alReaparecer = (lados: readonly Lado[]) =>
  lados.map(({ de }) => {
    const ahorro = obtenerAhorros().porUuid(de)
    return ahorro?.oculto && obtenerAhorros().cambio({ ...ahorro, oculto: false }, ahorro)
  })

async function ladosVivos(uuid: string): Promise<Lado[]> {
  await Promise.all([obtenerAhorros().carga, obtenerDetallesAhorro().carga])
  return (await leerLados(uuid)).filter(({ vale }) => vale === 1)
}

/** Takes a movement back, on both sides where there are two. */
export const anularMovimientoAhorro = deUnoEnUno(
  async (uuid: string, permiso: PermisoAhorro): Promise<void> => {
    const lados = await ladosVivos(uuid)
    if (!lados.length) return
    exigirFondos(lados.map(({ de, cantidad }) => ({ de, cantidad: -cantidad })))
    await operar(nuevoUuid(), 'Movimiento de ahorro anulado', [
      ...alAnular(lados, permiso),
      ...alReaparecer(lados),
    ])
  },
)

/** Puts a typed line right: the former one is taken back, and this one stands in its place. Below 0 it is taken out. */
export const corregirMovimientoAhorro = deUnoEnUno(
  async (
    anterior: string,
    { monto, ...dinero }: Omit<DineroAhorro, 'uuid'>,
    permiso: PermisoAhorro,
  ): Promise<void> => {
    const lados = await ladosVivos(anterior)
    const [lado] = lados
    // Put right twice at once, it is already another line.
    if (!lado) return
    const uuid = nuevoUuid()
    const cantidad = redondear2(monto)
    // It stands where it stood: only the drawer hears of it today.
    const { de, fecha } = lado
    const nuevo = { id: uuid, de, fecha, cantidad, tipo: cantidad > 0 ? 'DEPOSITO' : 'RETIRO' }
    exigirFondos([{ de, cantidad: -lado.cantidad }, nuevo])
    await operar(uuid, `Corregir ahorro ${formatearDinero(cantidad)}`, [
      ...alAnular(lados, permiso),
      anotar({ ...dinero, ...nuevo }),
    ])
  },
)

/** The lines of a subgroup get another name. */
export async function renombrarGrupoAhorro(
  { idUuid }: DeQuien,
  { nombre, renglones }: SubgrupoCuenta,
  nuevo: string,
): Promise<void> {
  const detalles = obtenerDetallesAhorro()
  await detalles.carga
  const partes = renglones.flatMap(({ id }) => {
    const detalle = detalles.porUuid(id)
    return (detalle && detalles.cambio({ ...detalle, grupo: nuevo }, detalle)) ?? []
  })
  const propio = await obtenerSubgrupos().alRenombrar(idUuid, nombre, nuevo)
  await operar(nuevoUuid(), `Subgrupo ${nuevo}`, [...partes, ...propio])
}
