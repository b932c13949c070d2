/*
 * Stores the places of customers as one kind of record on top of `RegistrosEquipo`. The
 * constructor tells that base class how to read, write, name and index a place; `crear` then saves
 * through it and `deCliente` looks up through the index by customer. Removed places stay stored
 * with a mark and are only filtered out when a choice is offered.
 */
import { nuevoUuid } from '#data/database/ids'
import { leerRealFlexible, leerTexto } from '#data/database/valores'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { obtener } from '#registry'
import type { Cliente } from './Cliente'

declare module '#registry' {
  interface Servicios {
    SucursalesCliente: SucursalesCliente
  }
}

/** A place of a customer: where the shop delivers or sends its technicians. */
export interface SucursalCliente {
  readonly idUuid: string
  readonly idSucursal: number
  /** UUID of the customer. */
  readonly cliente: string
  readonly nombreSucursal: string
  readonly direccionTexto: string
  /**
   * Test for `undefined`, not for falsiness: 0 is a valid coordinate.
   */
  readonly latitud?: number
  readonly longitud?: number
  /** "S" once it was removed; documents that name it go on doing so. */
  readonly eliminado: string
}

/**
 * Blanks and case are ignored, so " s " counts as removed; anything else, even an empty text, is
 * still offered.
 */
export const sucursalOfrecida = ({ eliminado }: SucursalCliente) => eliminado.trim().toUpperCase() !== 'S'

/** The places of all customers. */
export class SucursalesCliente extends RegistrosEquipo<SucursalCliente> {
  constructor() {
    super({
      tipo: 'sucursal_cliente',
      nombre: ({ nombreSucursal }) => nombreSucursal,
      leer: (campos, numero) => ({
        idUuid: leerTexto(campos.id),
        idSucursal: numero,
        cliente: leerTexto(campos.cliente),
        nombreSucursal: leerTexto(campos.nombreSucursal).trim(),
        direccionTexto: leerTexto(campos.direccionTexto).trim(),
        latitud: leerRealFlexible(campos.latitud),
        longitud: leerRealFlexible(campos.longitud),
        eliminado: leerTexto(campos.eliminado) || 'N',
      }),
      // UUID and number are left out of the written fields; `leer` gets them back from `campos.id`
      // and its second argument.
      escribir: ({ idUuid, idSucursal, ...campos }) => ({ ...campos }),
      claves: { cliente: ({ cliente }) => [cliente] },
    })
  }

  /** Those that can still be chosen, by name. */
  deCliente({ idUuid }: Pick<Cliente, 'idUuid'>): SucursalCliente[] {
    // `filter` makes a new array, so the sort, which works in place, doesn't disturb what the
    // index holds.
    return this.por('cliente', idUuid)
      .filter(sucursalOfrecida)
      .sort((a, b) => a.nombreSucursal.localeCompare(b.nombreSucursal, 'es'))
  }

  crear(
    { idUuid }: Pick<Cliente, 'idUuid'>,
    datos: Partial<Omit<SucursalCliente, 'idUuid' | 'cliente'>>,
  ): Promise<SucursalCliente> {
    const vacia = { idSucursal: 0, nombreSucursal: '', direccionTexto: '', eliminado: 'N' }
    // The order of the spreads matters: `datos` may replace the defaults, but never the new UUID
    // or the owner, which come last.
    return this.guardar({ ...vacia, ...datos, idUuid: nuevoUuid(), cliente: idUuid })
  }
}

export const obtenerSucursalesCliente = (): SucursalesCliente =>
  obtener('SucursalesCliente', () => new SucursalesCliente())
