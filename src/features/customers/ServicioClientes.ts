import { makeAutoObservable, observableRef } from 'mobx'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import { diferencias } from '#data/sync/diferencias'
import { registrarOperacion } from '#data/sync/operaciones'
import { estaAutorizado, puedeSinAutorizacion } from '#features/access/autorizar'
import { buscar, buscarOpcional, obtener } from '#registry'
import { formatearDinero } from '#ui/textos/formato'
import { type Cliente, clienteAJson, estaOculto, leerCliente } from './Cliente'
import { clienteAFila } from './filaCliente'
import { nombreVisible } from './textosCliente'

declare module '#registry' {
  interface Servicios {
    ServicioClientes: ServicioClientes
  }
}

type CampoFijo = 'idCliente' | 'idUuid' | 'soloEnEquipo' | 'deudaCliente' | 'saldoFavor' | 'lastUpdate'

/** What is to change of a customer. What he owes isn't among it: that only changes by sales and payments. */
export type CambiosCliente = Partial<Omit<Cliente, CampoFijo>>

interface OpcionesGuardar {
  /** The limit to which the owner has agreed, see `autorizarCredito`. */
  creditoAutorizado?: number
}

/** A credit limit that nobody has agreed to. */
export class ErrorCreditoSinAutorizar extends Error {}

const mismoMonto = (a: number, b: number) => Math.abs(a - b) <= 0.009
const RECIENTES = 12

/** Every write of a customer. All of it happens on this device; the cloud learns of it when it can. */
export class ServicioClientes {
  private recientes: readonly string[] = []

  constructor() {
    makeAutoObservable<this, 'recientes'>(this, { recientes: observableRef })
  }

  async crearClienteLocal(datos: CambiosCliente, opciones?: OpcionesGuardar): Promise<Cliente> {
    const idUuid = nuevoUuid()
    const nuevo: Cliente = {
      ...leerCliente({}),
      ...datos,
      idUuid,
      idCliente: asignarNumero('cliente', idUuid),
      soloEnEquipo: true,
      lastUpdate: new Date(),
    }
    exigirCredito(0, nuevo.creditoCliente, opciones)
    await registrarOperacion({
      tipo: 'cliente.crear',
      descripcion: nombreVisible(nuevo),
      enEquipo: tx =>
        tx.insertar('cliente_cache', {
          localId: idUuid,
          serverId: nuevo.idCliente,
          json: JSON.stringify(clienteAJson(nuevo)),
          dirty: 1,
          updatedAt: isoLocal(),
          idEmpresa: idEmpresaActiva(),
        }),
      filas: [{ tabla: 'clientes', id: idUuid, campos: clienteAFila(nuevo) }],
    })
    return vigente(nuevo)
  }

  /**
   * `visto` is the customer as the user saw him. Only what he changed is written, here and in the cloud: what changed
   * meanwhile stays.
   */
  async guardarCliente(
    visto: Cliente,
    cambios: CambiosCliente,
    opciones?: OpcionesGuardar,
  ): Promise<Cliente> {
    const propios = Object.entries(cambios).filter(
      ([campo, valor]) => valor !== visto[campo as keyof Cliente],
    )
    const cliente = vigente(visto)
    const nuevo: Cliente = { ...cliente, ...Object.fromEntries(propios), lastUpdate: new Date() }
    const enNube = diferencias(clienteAFila(cliente), clienteAFila(nuevo))
    const { lastUpdate, ...enCache } = diferencias(clienteAJson(cliente), clienteAJson(nuevo))
    if (Object.keys(enCache).length === 0) return cliente
    exigirCredito(cliente.creditoCliente, nuevo.creditoCliente, opciones)
    const { idUuid } = cliente
    await registrarOperacion({
      tipo: 'cliente.actualizar',
      descripcion: nombreVisible(nuevo),
      registro: idUuid,
      enEquipo: tx =>
        tx.actualizarCon(
          'cliente_cache',
          'UPDATE cliente_cache SET json = json_patch(json, ?), dirty = 1, updatedAt = ? WHERE localId = ?',
          [JSON.stringify({ ...enCache, lastUpdate }), isoLocal(), idUuid],
        ),
      filas: Object.keys(enNube).length > 0 ? [{ tabla: 'clientes', id: idUuid, campos: enNube }] : [],
    })
    return vigente(nuevo)
  }

  /** He was chosen just now: next time he stands among the first. */
  recordar({ idUuid }: Cliente) {
    this.recientes = [idUuid, ...this.recientes.filter(otro => otro !== idUuid)].slice(0, RECIENTES)
  }

  /** Whom a document can name, those chosen last first. */
  get paraElegir(): readonly Cliente[] {
    const lista = buscar('ListaClientes')
    const primeros = this.recientes.flatMap(uuid => lista.porUuid(uuid) ?? [])
    const conocidos = new Set(primeros)
    return [...primeros, ...lista.todos.filter(cliente => !conocidos.has(cliente))].filter(
      c => !estaOculto(c),
    )
  }
}

function exigirCredito(antes: number, ahora: number, { creditoAutorizado }: OpcionesGuardar = {}) {
  if (mismoMonto(antes, ahora) || puedeSinAutorizacion()) return
  if (creditoAutorizado !== undefined && mismoMonto(creditoAutorizado, ahora)) return
  throw new ErrorCreditoSinAutorizar('Cambiar el límite de crédito requiere autorización del dueño.')
}

interface CambioCredito {
  /** The customer's number; 0 for a new one. */
  idCliente: number
  nombre: string
  antes: number
  ahora: number
}

/** The owner's consent to another credit limit; administrators ask nobody. */
export const autorizarCredito = ({ idCliente, nombre, antes, ahora }: CambioCredito): Promise<boolean> => {
  const quien = `${idCliente > 0 ? `#${idCliente}` : 'nuevo'} ${nombre.trim() || 'cliente'}`
  return estaAutorizado(
    ['Cambio de crédito cliente', `${quien}: ${formatearDinero(antes)} → ${formatearDinero(ahora)}`],
    'creditoEspecial',
    'Cambiar el límite de crédito requiere autorización del dueño (código local o por mensaje según la facultad del vendedor).',
  )
}

/** The customer as the list has him now. */
const vigente = (cliente: Cliente) => buscarOpcional('ListaClientes')?.porUuid(cliente.idUuid) ?? cliente

export const obtenerServicioClientes = (): ServicioClientes =>
  obtener('ServicioClientes', () => new ServicioClientes())
