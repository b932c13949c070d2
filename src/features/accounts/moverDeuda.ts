/** What changes the shop's debts, wherever that is done. */

import type { Permiso } from '#business/consent/pedirPermiso'
import type { CobroSinVenta } from '#business/drawer/cobroSinVenta'
import type { DineroMovido } from '#business/drawer/DineroMovido'
import { idDePagoAnulado } from '#business/drawer/dineroQuitado'
import { moverCaja } from '#business/drawer/moverCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { abrirEnEspejo, conLoQueHabia } from '#data/sync/espejo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { textoAnulacion } from '#features/sales/changes/puertas'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { type SubgrupoCuenta, sinPagar } from './CuentaMovimientos'
import { cargarTitulares, type Titular, titularPorUuid } from './debts/ListaAcreedores'
import { DE_AHORRO } from './fuentes'
import { obtenerSubgrupos } from './ListaSubgrupos'

type PermisoDeuda = Permiso<'acc.deudas.mutar'>
type DeQuien = Pick<Titular, 'idUuid' | 'nombre' | 'esProveedor'>
/** With what he was owed when somebody began to pay him. */
type QuienCobra = DeQuien & Pick<Titular, 'deuda'>

interface Movimiento {
  readonly tipo: 'pago' | 'cargo' | 'ajuste'
  readonly monto: number
  readonly metodo?: string
  readonly nota?: string
  /** Where the money came from. */
  readonly fuente?: string
  /** The subgroup of his account; without one the usual one of its kind. */
  readonly grupo?: string
  /** As it was typed: such a line can be put right. */
  readonly captura?: string
  /** By which day its subgroup is to be paid, as "2026-03-05". */
  readonly vence?: string
}

export const filaMovimiento = (id: string, de: DeQuien, movimiento: Movimiento): CambioFila => ({
  tabla: 'movimientos_deuda',
  id,
  campos: {
    id_titular: de.idUuid,
    tipo_titular: de.esProveedor ? 'PROVEEDOR' : 'ACREEDOR',
    tipo: movimiento.tipo,
    monto: redondear2(movimiento.monto),
    motivo: movimiento.metodo ?? '',
    nota: (movimiento.nota ?? '').trim(),
    ...(movimiento.fuente && { fuente: movimiento.fuente }),
    ...(movimiento.grupo && { grupo: movimiento.grupo }),
    ...(movimiento.captura && { texto_captura: movimiento.captura }),
    ...(movimiento.vence && { fecha_pago: movimiento.vence }),
    nombre_usuario: nombreUsuario(),
    fecha_movimiento: isoUtc(),
  },
  // Another till may put it right before this one hears that the cloud has it.
  nueva: true,
})

type PagoDeuda = Omit<DineroMovido, 'uuid' | 'nota'> & Partial<DineroMovido & Pick<Movimiento, 'grupo'>>

/** Whether a payment was saved, though nobody was told so. */
export const yaPagado = async (uuid: string): Promise<boolean> =>
  (await exigirBase().consultar("SELECT 1 FROM libro WHERE id = ? AND cuenta = 'proveedor'", [uuid])).length >
  0

/** Another till may have paid it while somebody was asked here. Who pays more than he saw was told so. */
function exigirDeuda({ idUuid, nombre, deuda: vista }: QuienCobra, pago: number): void {
  const deuda = titularPorUuid(idUuid)?.deuda ?? 0
  if (deuda !== vista && Math.sign(pago) * (pago - deuda) > 0.005)
    throw new ErrorExplicado(`La cuenta de ${nombre} cambió mientras tanto: revísala otra vez.`)
}

/**
 * Pays a debt. What is taken out of the drawer is missing there, and is no expense: the goods or the loan were. Below zero he
 * pays what he owes the shop.
 */
export const pagarDeuda = deUnoEnUno(
  async (
    titular: QuienCobra,
    { fuente, uuid = nuevoUuid(), ...pago }: PagoDeuda,
    _permiso: PermisoDeuda,
  ): Promise<void> => {
    if (await yaPagado(uuid)) return
    const { monto } = pago
    await cargarTitulares()
    exigirDeuda(titular, monto)
    const concepto = `Pago ${monto < 0 ? 'de' : 'a'} ${titular.nombre}`
    const fila = filaMovimiento(uuid, titular, { tipo: 'pago', fuente, ...pago })
    const enCaja =
      fuente === 'CAJA'
        ? moverCaja(uuid, {
            tipo: monto < 0 ? 'entrada' : 'salida',
            monto: redondear2(Math.abs(monto)),
            concepto,
            categoria: 'Pago de deuda',
          })
        : undefined
    await registrarOperacion({
      tipo: 'proveedor.pago',
      uuid,
      registro: uuid,
      descripcion: `${concepto} ${formatearDinero(Math.abs(monto))}`,
      enEquipo(tx) {
        abrirEnEspejo(tx, [fila])
        enCaja?.enEquipo(tx)
      },
      filas: [fila, ...(enCaja?.filas ?? [])],
    })
  },
)

type CargoDeuda = Pick<Movimiento, 'monto' | 'nota' | 'grupo' | 'captura' | 'vence'>
const tipoDeCargo = (monto: number) => (monto > 0 ? 'cargo' : 'ajuste')

/** The shop owes him more, or with an amount below 0 less, without any money changing hands. */
export async function cargarDeuda(
  titular: DeQuien,
  { uuid = nuevoUuid(), ...cargo }: CargoDeuda & { uuid?: string },
  _permiso: PermisoDeuda,
): Promise<void> {
  const fila = filaMovimiento(uuid, titular, { ...cargo, tipo: tipoDeCargo(cargo.monto) })
  await registrarOperacion({
    tipo: 'proveedor.ajuste',
    uuid,
    registro: uuid,
    descripcion: `${titular.nombre} ${formatearDinero(cargo.monto)}`,
    enEquipo: tx => abrirEnEspejo(tx, [fila]),
    filas: [fila],
  })
}

/** From now on he is owed so much, whatever another till has noted until now. */
export const dejarDeuda = deUnoEnUno(
  async (titular: DeQuien, deuda: number, permiso: PermisoDeuda): Promise<void> => {
    await cargarTitulares()
    const monto = redondear2(deuda - (titularPorUuid(titular.idUuid)?.deuda ?? 0))
    if (monto) await cargarDeuda(titular, { monto, nota: 'Ajuste de la deuda' }, permiso)
  },
)

/** Puts a line right that was typed; money that was paid is taken back and noted anew instead. */
export async function corregirDeuda(
  titular: DeQuien,
  id: string,
  { monto, nota = '', captura = '' }: CargoDeuda,
  _permiso: PermisoDeuda,
): Promise<void> {
  const campos = { tipo: tipoDeCargo(monto), monto: redondear2(monto), nota, texto_captura: captura }
  await cambiarFilas(titular, [id], campos, `Corregir ${titular.nombre} ${formatearDinero(monto)}`)
}

async function cambiarFilas(
  titular: DeQuien,
  ids: readonly string[],
  campos: CambioFila['campos'],
  descripcion: string,
  ademas: readonly ParteOperacion[] = [],
  compras: readonly string[] = [],
): Promise<void> {
  // The ledger tells by it whose debt that is.
  const tipo_titular = titular.esProveedor ? 'PROVEEDOR' : 'ACREEDOR'
  const filas = await conLoQueHabia(exigirBase(), [
    ...ids.map(id => ({ tabla: 'movimientos_deuda', id, campos: { tipo_titular, ...campos } })),
    ...compras.map(id => ({ tabla: 'compras', id, campos })),
  ])
  await registrarOperacion({
    tipo: 'proveedor.ajuste',
    registro: ids[0] ?? compras[0] ?? titular.idUuid,
    descripcion,
    ...unirPartes([{ enEquipo: tx => abrirEnEspejo(tx, filas), filas }, ...ademas]),
  })
}

const deFilas = ({ renglones }: SubgrupoCuenta) =>
  renglones.filter(({ tipo }) => tipo !== 'COMPRA').map(({ id }) => id)

/** The lines of a subgroup get another name. */
export async function renombrarGrupoDeuda(
  titular: DeQuien,
  subgrupo: SubgrupoCuenta,
  grupo: string,
): Promise<void> {
  const propio = await obtenerSubgrupos().alRenombrar(titular.idUuid, subgrupo.nombre, grupo)
  await cambiarFilas(titular, deFilas(subgrupo), { grupo }, `Subgrupo ${grupo}`, propio)
}

/** By which day a subgroup is to be paid, as "2026-03-05"; empty for none. Its lines carry it, so that all tills know. */
export async function fijarFechaPago(
  titular: QuienCobra,
  subgrupo: SubgrupoCuenta,
  vence: string,
): Promise<void> {
  if (!subgrupo.renglones.length)
    return obtenerSubgrupos().apartar(titular.idUuid, subgrupo.nombre, { vence })
  const descripcion = `${subgrupo.nombre}: ${vence ? `pagar el ${fechaCorta(vence)}` : 'sin fecha de pago'}`
  // Of purchases only those that aren't paid: there may be hundreds of others.
  const compras = sinPagar(subgrupo, titular.deuda).filter(({ tipo }) => tipo === 'COMPRA')
  const subgrupos = obtenerSubgrupos()
  await subgrupos.carga
  // It may have had a day of its own before it had any line, and would have that again without them.
  const propio = subgrupos.llamado(titular.idUuid, subgrupo.nombre)
  const deSubgrupo = propio?.vence ? subgrupos.cambio({ ...propio, vence }, propio) : undefined
  await cambiarFilas(
    titular,
    deFilas(subgrupo),
    { fecha_pago: vence || null },
    descripcion,
    deSubgrupo ? [deSubgrupo] : [],
    compras.map(({ id }) => id),
  )
}

/** Takes a movement back. Money that had left a drawer, this one or another till's, comes back into this one, … */
export const anularMovimientoDeuda = deUnoEnUno(
  async (
    titular: DeQuien,
    { id, monto, fuente }: { id: string; monto: number; fuente?: string },
    permiso: PermisoDeuda,
    /** … or into the one that it had left. */
    deOtraCaja?: CobroSinVenta,
  ): Promise<void> => {
    if (fuente === DE_AHORRO)
      throw new ErrorExplicado('Salió de un ahorro: se anula en la cinta de ese ahorro.')
    const [vivo] = await exigirBase().consultar(
      "SELECT 1 FROM libro WHERE id = ? AND cuenta = 'proveedor' AND vale = 1",
      [id],
    )
    if (!vivo) throw new ErrorExplicado('Ese movimiento ya se había anulado.')
    const deCaja = await exigirBase().consultar(
      `SELECT 1 FROM caja_mov_local WHERE uuid = ?
     UNION SELECT 1 FROM sync_hecho WHERE tabla = 'movimientos_caja' AND id = ?`,
      [id, id],
    )
    const enCaja =
      deCaja.length > 0
        ? moverCaja(
            idDePagoAnulado(id),
            {
              tipo: monto < 0 ? 'salida' : 'entrada',
              monto: Math.abs(monto),
              concepto: `Pago anulado ${monto < 0 ? 'de' : 'a'} ${titular.nombre}`,
              categoria: 'Pago de deuda',
            },
            deOtraCaja,
          )
        : undefined
    await registrarOperacion({
      tipo: 'proveedor.ajuste',
      registro: id,
      descripcion: `Anular movimiento de ${titular.nombre}`,
      enEquipo: tx => enCaja?.enEquipo(tx),
      filas: [
        {
          tabla: 'movimientos_deuda',
          id,
          campos: { borrado_en: isoUtc(), anulacion: textoAnulacion(permiso) },
        },
        ...(enCaja?.filas ?? []),
      ],
    })
  },
)
