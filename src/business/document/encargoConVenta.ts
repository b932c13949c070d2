import { type Registros, unirPartes } from '#data/records/Registros'
import type { Registro } from '#data/sync/Coleccion'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import type { ConVenta, Reserva } from './conVentas'
import type { DetalleVenta } from './DocumentoVenta'
import { conUnidas } from './notasUnidas'

export interface PasosEncargo<T> {
  /** What becomes of the record once its goods are sold … */
  readonly vendido: Partial<T> | ((venta: DetalleVenta) => Partial<T>)
  /** … and when that sale is cancelled: it can be charged again, with what was paid on it. */
  readonly abierto: Partial<T>
  /** Whether it can be charged as it stands; else only where it is as `abierto` says. */
  readonly seCobra?: (registro: T) => boolean
  /** Until then its goods lie on the shelf for him, in shops with this module. */
  readonly aparta?: { readonly modulo: string; readonly como: (registro: T) => Reserva }
}

const estaComo = <T extends Registro>(campos: Partial<T>) => {
  const pares = Object.entries(campos)
  return (registro: T): boolean => pares.every(([campo, valor]) => registro[campo as keyof T] === valor)
}

/**
 * Lets records of one kind follow the sale with which they end, in its own operation; `tipo` is the one that `cobrarEncargo` is
 * told. Hand it in where all that hangs on a sale is joined (`app/conVentas.ts`).
 */
export const encargoConVenta = <T extends Registro>(
  tipo: string,
  lista: () => Registros<T>,
  { vendido, abierto, seCobra = estaComo(abierto), aparta }: PasosEncargo<T>,
): ConVenta => ({
  async fallaAlCobrar(encargo) {
    if (encargo.tipo !== tipo) return undefined
    await lista().carga
    const registro = lista().porUuid(encargo.id)
    return registro && seCobra(registro)
      ? undefined
      : `${encargo.titulo} ya no está pendiente: revísalo antes de cobrar.`
  },
  async parte({ antes, ahora }) {
    const venta = ahora ?? antes
    // Other lines for a credit sale change nothing.
    if (!venta || (antes && ahora)) return undefined
    const suyos = conUnidas(venta).flatMap(({ encargo }) => (encargo?.tipo === tipo ? encargo.id : []))
    if (!suyos.length) return undefined
    await lista().carga
    const campos = antes ? abierto : typeof vendido === 'function' ? vendido(venta) : vendido
    // The customer has paid: the sale counts, whoever has deleted the record meanwhile.
    return unirPartes(
      suyos
        .flatMap(id => lista().porUuid(id) ?? [])
        .map(registro => lista().cambio({ ...registro, ...campos }, registro)),
    )
  },
  reservas: aparta && {
    cargar: async () => moduloEnUso(aparta.modulo) && lista().carga,
    todas: () => (moduloEnUso(aparta.modulo) ? lista().todos.filter(seCobra).map(aparta.como) : []),
  },
})
