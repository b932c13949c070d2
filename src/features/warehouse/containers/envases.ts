import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidONulo } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { leerRealFlexible, leerTexto, redondear2, textoONulo } from '#data/database/valores'
import type { Receptor } from '#data/sync/Bajada'
import { cambioDeFila } from '#data/sync/filasPendientes'
import { documentoLocal, registrarOperacion } from '#data/sync/operaciones'
import { personaActual } from '#features/sales/cash/PersonaCaja'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'

/** A crate, a bottle, a gas cylinder that comes back. */
export interface Envase {
  readonly id: string
  readonly nombre: string
  readonly codigo: string
  /** For one of them. */
  readonly deposito: number
  readonly stockPropio: number
  readonly taraKg?: number
}

export const TIPOS_MOVIMIENTO = {
  prestamo: 'Préstamo',
  devolucion: 'Devolución',
  cobro_perdida: 'Cobro por pérdida',
} as const
export type TipoMovimientoEnvase = keyof typeof TIPOS_MOVIMIENTO

/** Who has them: a customer, or the supplier who took them. */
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

export async function listarEnvases(): Promise<Envase[]> {
  const filas = await baseLocalAbierta()?.consultar<Record<string, string | number | null>>(
    'SELECT * FROM envases WHERE borrado_en IS NULL ORDER BY nombre, id',
  )
  return (filas ?? []).map(fila => ({
    id: leerTexto(fila.id),
    nombre: leerTexto(fila.nombre),
    codigo: leerTexto(fila.codigo),
    deposito: Number(fila.importe_deposito),
    stockPropio: Number(fila.stock_propio),
    taraKg: fila.tara_kg === null ? undefined : Number(fila.tara_kg),
  }))
}

const camposDe = ({ nombre, codigo, deposito, stockPropio, taraKg }: Omit<Envase, 'id'>) => ({
  nombre: nombre.trim(),
  codigo: textoONulo(codigo) ?? null,
  importe_deposito: redondear2(deposito),
  stock_propio: stockPropio,
  tara_kg: taraKg ?? null,
})

/** A new one, or `visto` put right; the answer is its UUID. */
export async function guardarEnvase(envase: Omit<Envase, 'id'>, visto?: Envase): Promise<string> {
  const nombre = envase.nombre.trim()
  if (!nombre || nombre.length > 100) throw new Error('El envase necesita un nombre de 1 a 100 letras')
  if (envase.deposito < 0 || envase.stockPropio < 0)
    throw new Error('Depósito y stock no pueden ser negativos')
  if ((envase.taraKg ?? 0) < 0) throw new Error('La tara no puede ser negativa')
  const id = visto?.id ?? nuevoUuid()
  const campos = camposDe(envase)
  const tabla = 'envases_retornables'
  await registrarOperacion({
    tipo: 'envase.sync',
    descripcion: `Envase ${nombre}`,
    enEquipo: tx => tx.guardar('envases', { ...campos, id, activo: 1, updated_at: isoUtc() }),
    filas: visto
      ? cambioDeFila({ tabla, id }, camposDe(visto), campos)
      : [{ tabla, id, campos: { ...campos, activo: true } }],
  })
  return id
}

/** Nobody could bring back what has no name any more. */
export async function eliminarEnvase({ id, nombre }: Envase): Promise<void> {
  const prestados = await exigirBase().consultar<{ saldo: number }>(
    `SELECT ${SALDO} saldo FROM movimientos_envases m WHERE id_envase = ?
     GROUP BY id_cliente, id_proveedor HAVING saldo <> 0`,
    [id],
  )
  const fuera = prestados.reduce((suma, { saldo }) => suma + saldo, 0)
  if (prestados.length)
    throw new Error(`Aún hay ${fuera} de ${nombre} prestados: registra primero su devolución o su pérdida`)
  const borrado_en = isoUtc()
  await registrarOperacion({
    tipo: 'envase.sync',
    descripcion: `Eliminar envase ${nombre}`,
    enEquipo: tx => tx.actualizar('envases', { borrado_en, updated_at: borrado_en }, { id }),
    filas: [{ tabla: 'envases_retornables', id, campos: { borrado_en } }],
  })
}

const SALDO = "SUM(iif(m.tipo = 'prestamo', m.cantidad, -m.cantidad))"

/** What somebody has of ours, kind by kind; nothing he has none of. */
export async function saldosEnvasesDe({ columna, id }: ParteEnvase): Promise<SaldoEnvase[]> {
  if (!uuidONulo(id)) return []
  const saldos = await baseLocalAbierta()?.consultar<SaldoEnvase>(
    `SELECT idEnvase, nombre, saldo cantidad, deposito FROM (
       SELECT m.id_envase idEnvase, e.nombre, ${SALDO} saldo,
         SUM(iif(m.tipo = 'prestamo', m.deposito_monto, -m.deposito_monto)) deposito
       FROM movimientos_envases m JOIN envases e ON e.id = m.id_envase
       WHERE m.${columna} = ? AND e.borrado_en IS NULL GROUP BY m.id_envase)
     WHERE saldo <> 0 ORDER BY nombre`,
    [id],
  )
  return saldos ?? []
}

/** Whether containers have ever gone to them or come from them. */
export async function huboEnvases({ columna, id }: ParteEnvase): Promise<boolean> {
  const filas = await baseLocalAbierta()?.consultar(
    `SELECT 1 FROM movimientos_envases WHERE ${columna} = ? LIMIT 1`,
    [id],
  )
  return Boolean(filas?.length)
}

/** The branch of the movements; a device without branches has one of its own. */
function sucursalEnvases(): string {
  const deNube = uuidONulo(buscarOpcional('PreferenciasApp')?.sucursalOperativa)
  const { preferencias } = plataforma()
  const guardada = deNube ?? uuidONulo(preferencias.leer('envases.sucursal'))
  if (guardada) return guardada
  const nueva = nuevoUuid()
  void preferencias.guardar('envases.sucursal', nueva)
  return nueva
}

interface MovimientoEnvase {
  envase: Envase
  parte: ParteEnvase
  tipo: TipoMovimientoEnvase
  cantidad: number
  nota: string
}

/**
 * Lends containers, takes them back, or gives them up for lost. The deposit goes into the drawer and out of it again; who
 * loses one has paid for it.
 */
export async function registrarMovimientoEnvase({ envase, parte, tipo, cantidad, nota }: MovimientoEnvase) {
  if (!uuidONulo(parte.id)) throw new Error('El movimiento es de un cliente o de un proveedor')
  if (!(cantidad >= 1)) throw new Error('La cantidad debe ser mayor que cero')
  const saldo = (await saldosEnvasesDe(parte)).find(({ idEnvase }) => idEnvase === envase.id)
  const tiene = saldo?.cantidad ?? 0
  if (tipo !== 'prestamo' && cantidad > tiene)
    throw new Error(`Solo tiene ${tiene} de ${envase.nombre}: no puede ser más`)
  const id = nuevoUuid()
  const fecha = isoUtc()
  // Who left $25 for one gets $25 back, whatever it costs by then.
  const deposito = redondear2(
    tipo === 'prestamo' ? envase.deposito * cantidad : ((saldo?.deposito ?? 0) * cantidad) / tiene,
  )
  const enCaja = tipo === 'cobro_perdida' ? 0 : deposito
  const campos = {
    id_sucursal: sucursalEnvases(),
    id_envase: envase.id,
    [parte.columna]: parte.id,
    tipo,
    cantidad,
    deposito_monto: deposito,
    nota: texto(nota),
    fecha_movimiento: fecha,
  }
  const idCaja = nuevoUuid()
  const caja = {
    id_sucursal: campos.id_sucursal,
    tipo: tipo === 'prestamo' ? 'entrada' : 'salida',
    monto: enCaja,
    concepto: `Depósito envase: ${envase.nombre}`,
    categoria: 'Envases',
    fecha_movimiento: fecha,
  }
  await registrarOperacion({
    uuid: id,
    registro: id,
    tipo: 'envase.sync',
    descripcion: `${TIPOS_MOVIMIENTO[tipo]} ${cantidad} ${envase.nombre}`,
    enEquipo: tx => {
      tx.guardar('movimientos_envases', { ...campos, id, updated_at: fecha })
      if (enCaja > 0)
        tx.guardar(
          'caja_mov_local',
          documentoLocal(caja.tipo, idCaja, caja.concepto, { ...caja, ...personaActual() }),
        )
    },
    filas: [
      { tabla: 'movimientos_envases', id, campos },
      ...(enCaja > 0 ? [{ tabla: 'movimientos_caja', id: idCaja, campos: caja }] : []),
    ],
  })
}

const numero = (valor: unknown) => leerRealFlexible(valor) ?? 0
const textos = (campos: Record<string, unknown>, nombres: readonly string[]) =>
  Object.fromEntries(nombres.map(nombre => [nombre, textoONulo(campos[nombre]) ?? null]))

/** Containers of other stations. */
export const recibirEnvases: Receptor = {
  tabla: 'envases',
  recibir(tx, filas) {
    for (const { id, campos } of filas)
      tx.guardar('envases', {
        ...textos(campos, ['codigo', 'borrado_en']),
        tara_kg: leerRealFlexible(campos.tara_kg) ?? null,
        id,
        nombre: leerTexto(campos.nombre),
        importe_deposito: numero(campos.importe_deposito),
        stock_propio: numero(campos.stock_propio),
        activo: campos.activo !== false,
        updated_at: isoUtc(),
      })
  },
}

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
          cantidad: numero(campos.cantidad),
          deposito_monto: numero(campos.deposito_monto),
          fecha_movimiento: leerTexto(campos.fecha_movimiento),
          updated_at: isoUtc(),
        })
    }
  },
}
