import { moverCaja } from '#business/drawer/moverCaja'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidONulo } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { isoUtc } from '#data/database/tiempo'
import { leerNumero, leerTexto, redondear2, textoONulo } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { registrarOperacion } from '#data/sync/operaciones'
import type { Receptor } from '#data/sync/Receptor'
import { obtener } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'

const COLUMNAS = {
  nombre: columna.texto(),
  codigo: columna.texto(),
  /** For one of them. */
  deposito: columna.numero('importe_deposito'),
  stockPropio: columna.numero('stock_propio'),
  taraKg: columna.numeroOpcional('tara_kg'),
  oculto: columna.oculto(),
}

/** A crate, a bottle, a gas cylinder that comes back. */
export type Envase = RegistroDe<typeof COLUMNAS>

declare module '#registry' {
  interface Servicios {
    ListaEnvases: RegistrosNube<Envase>
  }
}

/** Made when somebody first lends one. */
export const obtenerEnvases = () =>
  obtener(
    'ListaEnvases',
    () =>
      new RegistrosNube<Envase>({
        tabla: 'envases_retornables',
        tipo: 'envase',
        titulo: 'Envase',
        nombre: ({ nombre }) => nombre,
        ...describir(COLUMNAS),
      }),
  )

export const TIPOS_MOVIMIENTO = {
  prestamo: 'Préstamo',
  devolucion: 'Devolución',
  cobro_perdida: 'Cobro por pérdida',
} as const
export type TipoMovimientoEnvase = keyof typeof TIPOS_MOVIMIENTO

/** Whose turn it is to bring them back: a customer has ours, and we those of a supplier. */
export interface ParteEnvase {
  readonly columna: 'id_cliente' | 'id_proveedor'
  readonly id: string
}

export interface SaldoEnvase {
  readonly idEnvase: string
  readonly nombre: string
  readonly cantidad: number
  /** What was left for them, as far as it wasn't given back. */
  readonly deposito: number
}

const texto = (valor: string) => valor.trim() || undefined

/** Nobody could bring back what has no name any more. */
export async function eliminarEnvase(envase: Envase): Promise<void> {
  const { idUuid, nombre } = envase
  const prestados = await exigirBase().consultar<{ saldo: number }>(
    `SELECT ${SALDO} saldo FROM movimientos_envases m WHERE id_envase = ?
     GROUP BY id_cliente, id_proveedor HAVING saldo <> 0`,
    [idUuid],
  )
  const fuera = prestados.reduce((suma, { saldo }) => suma + saldo, 0)
  if (prestados.length)
    throw new Error(`Aún hay ${fuera} de ${nombre} prestados: registra primero su devolución o su pérdida`)
  await obtenerEnvases().borrar([envase])
}

const SALDO = "SUM(iif(m.tipo = 'prestamo', m.cantidad, -m.cantidad))"

/** What somebody has of ours, kind by kind; nothing he has none of. */
export async function saldosEnvasesDe({ columna: lado, id }: ParteEnvase): Promise<SaldoEnvase[]> {
  if (!uuidONulo(id)) return []
  const envases = obtenerEnvases()
  await envases.carga
  const movimientos = await baseLocalAbierta()?.consultar<Omit<SaldoEnvase, 'nombre'> & { tipo: string }>(
    `SELECT id_envase idEnvase, tipo, cantidad, deposito_monto deposito
     FROM movimientos_envases WHERE ${lado} = ? ORDER BY fecha_movimiento, rowid`,
    [id],
  )
  const saldos = new Map<string, Omit<SaldoEnvase, 'nombre'>>()
  for (const { idEnvase, tipo, cantidad, deposito } of movimientos ?? []) {
    const antes = saldos.get(idEnvase) ?? { idEnvase, cantidad: 0, deposito: 0 }
    const presta = tipo === 'prestamo'
    // Whoever notes no deposit for one that got lost keeps its part of what was left for all.
    const sinDecir = tipo === 'cobro_perdida' && !deposito && antes.cantidad > 0
    const suyo = sinDecir ? (antes.deposito * cantidad) / antes.cantidad : deposito
    saldos.set(idEnvase, {
      idEnvase,
      cantidad: antes.cantidad + (presta ? cantidad : -cantidad),
      deposito: redondear2(antes.deposito + (presta ? suyo : -suyo)),
    })
  }
  return [...saldos.values()]
    .flatMap(saldo => {
      const envase = saldo.cantidad ? envases.porUuid(saldo.idEnvase) : undefined
      return envase ? { ...saldo, nombre: envase.nombre } : []
    })
    .sort((a, b) => compararNombres(a.nombre, b.nombre))
}

/** Whether containers have ever gone to them or come from them. */
export async function huboEnvases({ columna: lado, id }: ParteEnvase): Promise<boolean> {
  const filas = await baseLocalAbierta()?.consultar(
    `SELECT 1 FROM movimientos_envases WHERE ${lado} = ? LIMIT 1`,
    [id],
  )
  return Boolean(filas?.length)
}

interface MovimientoEnvase {
  envase: Envase
  parte: ParteEnvase
  tipo: TipoMovimientoEnvase
  cantidad: number
  nota: string
}

/** The deposit for so many of them. Who left $25 for one gets $25 back, whatever it costs by then. */
export const depositoDe = (
  { envase, tipo, cantidad }: Pick<MovimientoEnvase, 'envase' | 'tipo' | 'cantidad'>,
  saldo?: SaldoEnvase,
): number =>
  redondear2(
    tipo === 'prestamo'
      ? envase.deposito * cantidad
      : ((saldo?.deposito ?? 0) * cantidad) / (saldo?.cantidad || 1),
  )

/** What comes into the drawer with it; below 0 it goes out. Who loses one has paid for it. */
export function enCaja({ parte, tipo }: Pick<MovimientoEnvase, 'parte' | 'tipo'>, deposito: number): number {
  if (tipo === 'cobro_perdida') return 0
  // A supplier lends his against our money.
  return (tipo === 'prestamo') === (parte.columna === 'id_cliente') ? deposito : -deposito
}

/** Lends containers, takes them back, or gives them up for lost. The deposit goes through the drawer. */
export const registrarMovimientoEnvase = deUnoEnUno(
  async ({ envase, parte, tipo, cantidad, nota }: MovimientoEnvase) => {
    if (!uuidONulo(parte.id)) throw new Error('El movimiento es de un cliente o de un proveedor')
    if (!(cantidad >= 1)) throw new Error('La cantidad debe ser mayor que cero')
    const saldo = (await saldosEnvasesDe(parte)).find(({ idEnvase }) => idEnvase === envase.idUuid)
    const tiene = saldo?.cantidad ?? 0
    if (tipo !== 'prestamo' && cantidad > tiene)
      throw new Error(`Solo tiene ${tiene} de ${envase.nombre}: no puede ser más`)
    const id = nuevoUuid()
    const fecha = isoUtc()
    const deposito = depositoDe({ envase, tipo, cantidad }, saldo)
    const dinero = enCaja({ parte, tipo }, deposito)
    const campos = {
      id_sucursal: idSucursalActual() ?? MATRIZ,
      id_envase: envase.idUuid,
      [parte.columna]: parte.id,
      tipo,
      cantidad,
      deposito_monto: deposito,
      nota: texto(nota),
      fecha_movimiento: fecha,
    }
    const caja = dinero
      ? moverCaja(nuevoUuid(), {
          tipo: dinero > 0 ? 'entrada' : 'salida',
          monto: Math.abs(dinero),
          concepto: `Depósito envase: ${envase.nombre}`,
          categoria: 'Envases',
        })
      : undefined
    await registrarOperacion({
      uuid: id,
      registro: id,
      tipo: 'envase.sync',
      descripcion: `${TIPOS_MOVIMIENTO[tipo]} ${cantidad} ${envase.nombre}`,
      enEquipo: tx => {
        tx.guardar('movimientos_envases', { ...campos, id, updated_at: fecha })
        caja?.enEquipo(tx)
      },
      filas: [{ tabla: 'movimientos_envases', id, campos }, ...(caja?.filas ?? [])],
    })
  },
)

const textos = (campos: Record<string, unknown>, nombres: readonly string[]) =>
  Object.fromEntries(nombres.map(nombre => [nombre, textoONulo(campos[nombre]) ?? null]))

/** Who took or brought containers elsewhere. */
export const recibirMovimientosEnvases: Receptor = {
  tabla: 'movimientos_envases',
  recibir(tx, filas) {
    for (const { id, campos } of filas) {
      if (campos.borrado_en) tx.borrar('movimientos_envases', { id })
      else
        tx.guardar('movimientos_envases', {
          ...textos(campos, ['id_cliente', 'id_proveedor', 'id_venta', 'id_compra', 'nota']),
          id,
          id_sucursal: leerTexto(campos.id_sucursal),
          id_envase: leerTexto(campos.id_envase),
          tipo: leerTexto(campos.tipo),
          cantidad: leerNumero(campos.cantidad),
          deposito_monto: leerNumero(campos.deposito_monto),
          fecha_movimiento: leerTexto(campos.fecha_movimiento),
          updated_at: isoUtc(),
        })
    }
  },
}
