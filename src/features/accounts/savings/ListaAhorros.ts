import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { anotarEntrada } from '#business/drawer/anotarEnCaja'
import { AHORRO } from '#business/drawer/categoriasGasto'
import type { DineroMovido } from '#business/drawer/DineroMovido'
import { personaActual } from '#business/drawer/PersonaCaja'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { asentar } from '#data/ledger/asentar'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { documentoLocal, registrarOperacion } from '#data/sync/operaciones'
import { buscarOpcional, obtener } from '#registry'
import { formatearDinero } from '#ui/text/formato'

declare module '#registry' {
  interface Servicios {
    ListaAhorros: ListaAhorros
  }
}

const CUENTA = 'ahorro'

const COLUMNAS = {
  nombre: columna.texto(),
  notas: columna.texto(),
  /** What shall be there some day; 0 for no goal. */
  meta: columna.numero(),
  metaFecha: columna.fecha('meta_fecha'),
  /** Seen by whoever made it, and by those who may see private ones. */
  privado: columna.siNo(),
  dueno: columna.texto(),
  saldo: columna.saldo(CUENTA),
}

/** Money put aside for something: it stays on this device. */
export type Ahorro = RegistroDe<typeof COLUMNAS>

export class ListaAhorros extends RegistrosEquipo<Ahorro> {
  constructor() {
    super({ tipo: CUENTA, nombre: ({ nombre }) => nombre, ...describir(COLUMNAS) })
  }
}

export const obtenerAhorros = (): ListaAhorros => obtener('ListaAhorros', () => new ListaAhorros())

export const pedirPermisoAhorro = (nombre: string, cambio: string) =>
  pedirPermiso('acc.ahorros.mutar', { titulo: 'Autorizar ahorro', lineas: [nombre, cambio] })

type DeQuien = Pick<Ahorro, 'idUuid' | 'nombre'>

/** Puts money into a pot, or takes it out of it; the drawer has so much less or more. What it tells names no pot. */
export async function moverAhorro(
  { idUuid, nombre }: DeQuien,
  direccion: 'deposito' | 'retiro',
  { monto, metodo, fuente, nota, uuid }: DineroMovido,
  _permiso: Permiso<'acc.ahorros.mutar'>,
): Promise<void> {
  const importe = redondear2(monto)
  const entra = direccion === 'deposito'
  const saldo = obtenerAhorros().porUuid(idUuid)?.saldo ?? 0
  if (!entra && importe > saldo + 0.005) throw new Error(`En ${nombre} sólo hay ${formatearDinero(saldo)}.`)
  const fecha = isoUtc()
  await registrarOperacion({
    tipo: 'ahorro.mover',
    uuid,
    descripcion: `${entra ? 'Depósito' : 'Retiro'} ${formatearDinero(importe)}`,
    enEquipo(tx) {
      asentar(tx, [
        {
          id: uuid,
          cuenta: CUENTA,
          de: idUuid,
          cantidad: entra ? importe : -importe,
          tipo: direccion.toUpperCase(),
          motivo: metodo,
          nota: nota.trim(),
          usuario: buscarOpcional('EstadoSesion')?.usuarioActual.nombreCompleto,
          fecha,
        },
      ])
      if (fuente !== 'CAJA') return
      if (!entra) return anotarEntrada(tx, uuid, importe, 'Retiro de ahorro')
      const enCaja = { monto: importe, concepto: 'Depósito a ahorro', categoria: AHORRO, ...personaActual() }
      tx.guardar('caja_mov_local', documentoLocal('salida', uuid, enCaja.concepto, enCaja))
    },
  })
}
