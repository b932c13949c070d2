import type { Cliente } from '#business/customer/Cliente'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaSucursalesCliente: ListaSucursalesCliente
  }
}

const COLUMNAS = {
  idSucursal: columna.numeroPropio(),
  /** UUID of the customer. */
  cliente: columna.referencia(),
  nombreSucursal: columna.texto(),
  direccionTexto: columna.texto(),
  latitud: columna.numeroOpcional(),
  longitud: columna.numeroOpcional(),
  /** "S" once it was removed; documents that name it go on doing so. */
  eliminado: columna.texto(),
}

/** A place of a customer: where the shop delivers or sends its technicians. */
export type SucursalCliente = RegistroDe<typeof COLUMNAS>

const sucursalOfrecida = ({ eliminado }: SucursalCliente) => eliminado.trim().toUpperCase() !== 'S'

/** The places of all customers, on every till of the shop. */
export class ListaSucursalesCliente extends RegistrosConfiguracion<SucursalCliente> {
  constructor() {
    super({
      entrada: 'clientes.lugar',
      tipo: 'sucursal_cliente',
      titulo: 'Sucursal de cliente',
      nombre: ({ nombreSucursal }) => nombreSucursal,
      ...describir(COLUMNAS),
      claves: { cliente: ({ cliente }) => [cliente] },
    })
  }

  /** Those that can still be chosen, by name. */
  deCliente({ idUuid }: Pick<Cliente, 'idUuid'>): SucursalCliente[] {
    return this.por('cliente', idUuid)
      .filter(sucursalOfrecida)
      .sort((a, b) => a.nombreSucursal.localeCompare(b.nombreSucursal, 'es'))
  }

  crear(
    { idUuid }: Pick<Cliente, 'idUuid'>,
    datos: Partial<Omit<SucursalCliente, 'idUuid' | 'cliente'>>,
  ): Promise<SucursalCliente> {
    return this.guardar(this.nuevo({ ...datos, cliente: idUuid }))
  }
}

export const obtenerListaSucursalesCliente = (): ListaSucursalesCliente =>
  obtener('ListaSucursalesCliente', () => new ListaSucursalesCliente())
