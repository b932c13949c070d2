import { computed, makeObservable } from 'mobx'
import { asignarNumero, buscarLocalId, uuidDeNombre } from '#data/database/ids'
import { describir } from '#data/records/columna'
import type { ParteOperacion } from '#data/records/Registros'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { buscarOpcional, obtener } from '#registry'
import type { Cliente } from './Cliente'
import {
  COLUMNAS_PERFIL,
  type DatosPerfilTaller,
  type PerfilTallerCliente,
  placaConAlias,
  SIN_PERFIL,
} from './PerfilTallerCliente'

declare module '#registry' {
  interface Servicios {
    ListaPerfilesTaller: ListaPerfilesTaller
  }
}

type DeCliente = Pick<Cliente, 'idUuid'>

/** Two tills that begin a customer's profile at once make the same one. */
const idDePerfil = ({ idUuid }: DeCliente) => uuidDeNombre(`tiendorapv:perfil_taller:${idUuid}`)

/** The trade profiles of all customers who have one, on every till of the shop. */
export class ListaPerfilesTaller extends RegistrosConfiguracion<PerfilTallerCliente> {
  constructor() {
    super({
      entrada: 'clientes.perfil_taller',
      tipo: 'perfil_taller',
      titulo: 'Perfil de taller',
      nombre: () => 'Perfil de taller',
      ...describir(COLUMNAS_PERFIL),
    })
    makeObservable(this, { talleres: computed, unidades: computed })
  }

  deCliente(cliente: DeCliente): PerfilTallerCliente {
    const idUuid = idDePerfil(cliente)
    return this.porUuid(idUuid) ?? { ...SIN_PERFIL, idUuid, cliente: cliente.idUuid }
  }

  /** Of which customers, by number, it tells more than that they are like everybody else. */
  get talleres(): ReadonlySet<number> {
    const suyos = this.todos.filter(
      ({ esTaller, nivelPrecio, vehiculos }) => esTaller || nivelPrecio !== 'publico' || vehiculos.length > 0,
    )
    return new Set(suyos.map(({ cliente }) => asignarNumero('cliente', cliente)))
  }

  /** By customer (UUID), what his vehicles are called. */
  get unidades(): ReadonlyMap<string, readonly string[]> {
    const conVehiculos = this.todos.filter(({ vehiculos }) => vehiculos.length > 0)
    return new Map(conVehiculos.map(({ cliente, vehiculos }) => [cliente, vehiculos.map(placaConAlias)]))
  }

  /** For the operation that saves the customer. `visto`: the profile as the user found it. */
  cambioDe(
    cliente: DeCliente,
    datos: DatosPerfilTaller,
    visto: DatosPerfilTaller,
  ): ParteOperacion | undefined {
    const idUuid = idDePerfil(cliente)
    const de = { idUuid, cliente: cliente.idUuid }
    // Whoever gets the price of a workshop is one.
    const esTaller = datos.esTaller || datos.nivelPrecio !== 'publico'
    return this.cambio({ ...de, ...datos, esTaller }, this.porUuid(idUuid) && { ...de, ...visto })
  }
}

export const obtenerPerfilesTaller = (): ListaPerfilesTaller =>
  obtener('ListaPerfilesTaller', () => new ListaPerfilesTaller())

/** The customer's profile, by his number; the usual one where nothing is stored. */
export async function cargarPerfilTaller(idCliente: number): Promise<PerfilTallerCliente> {
  const perfiles = obtenerPerfilesTaller()
  // Right after the start nobody knows yet whose number it is.
  const conocido = buscarLocalId('cliente', idCliente) !== undefined
  await Promise.all([perfiles.carga, conocido || buscarOpcional('ListaClientes')?.carga])
  return perfiles.deCliente({ idUuid: buscarLocalId('cliente', idCliente) ?? '' })
}
