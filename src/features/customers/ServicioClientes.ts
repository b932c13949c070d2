import { makeAutoObservable, observableRef } from 'mobx'
import { puedeSinAutorizacion } from '#business/consent/facultades'
import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { type Cliente, clienteAJson, estaOculto, leerCliente, tieneSaldo } from '#business/customer/Cliente'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { type DatosPerfilTaller, NIVELES_PRECIO, SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { envasesPorCliente } from '#business/document/envases'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { mismoMonto } from '#data/database/valores'
import {
  type AnotarImportado,
  compararImportado,
  huellaDeDatos,
  type Importado,
} from '#data/records/DiarioImportacion'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import type { Cambios } from '#data/sync/Cambios'
import { diferencias } from '#data/sync/diferencias'
import { cambioDeFila } from '#data/sync/filasPendientes'
import { type Operacion, registrarOperacion } from '#data/sync/operaciones'
import { buscar, buscarOpcional, obtener } from '#registry'
import type { Progreso } from '#ui/dialogs/Progreso'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearDinero } from '#ui/text/formato'
import { diarioClientes } from './diarioImportacion'
import { clienteAFila } from './filaCliente'

declare module '#registry' {
  interface Servicios {
    ServicioClientes: ServicioClientes
  }
}

type CampoFijo = 'idCliente' | 'idUuid' | 'soloEnEquipo' | 'deudaCliente' | 'saldoFavor' | 'lastUpdate'

/** What people put right of a customer. */
const huellaDe = (cliente: Cliente): number =>
  huellaDeDatos([
    ...[cliente.nombreCliente, cliente.aliasCliente, cliente.telefonoCliente, cliente.direccionCliente],
    ...[cliente.emailCliente, cliente.rfcCliente, cliente.nombreFacturacion, cliente.codigoPostalFiscal],
    cliente.creditoCliente,
  ])

/** What is to change of a customer. What he owes isn't among it: that only changes by sales and payments. */
export type CambiosCliente = Partial<Omit<Cliente, CampoFijo>>

interface OpcionesGuardar {
  /** Of a new one. */
  idUuid?: string
  /** To what the owner has agreed, see `autorizarCredito`. */
  creditoAutorizado?: CreditoAutorizado
  /** What a parts shop keeps beside him; saved together with him. */
  perfil?: DatosPerfilTaller
  /** The same as the user found it. */
  perfilVisto?: DatosPerfilTaller
  /** Somebody has agreed to its lower prices, see `autorizarNivel`. */
  permisoNivel?: PermisoNivel
}

type PermisoEliminar = Permiso<'acc.clientes.eliminar'>
type PermisoCredito = Permiso<'acc.ventas.credito_especial'>
type PermisoNivel = Permiso<'acc.ventas.precio_bajo_catalogo'>

export interface CreditoAutorizado {
  readonly limite: number
  readonly permiso: PermisoCredito
}

/** One of many that are written at once. */
export interface CambioCliente {
  /** Missing: he is new, … */
  visto?: Cliente
  /** … and may have this UUID already. */
  idUuid?: string
  datos: CambiosCliente
}

/** A credit limit that nobody has agreed to. */
export class ErrorCreditoSinAutorizar extends ErrorExplicado {}

type Parte = Required<Pick<Operacion, 'enEquipo' | 'filas'>>

const RECIENTES = 12

/** Every write of a customer. All of it happens on this device; the cloud learns of it when it can. */
export class ServicioClientes {
  private recientes: readonly string[] = []

  constructor() {
    makeAutoObservable<this, 'recientes'>(this, { recientes: observableRef })
  }

  async crearClienteLocal(datos: CambiosCliente, opciones: OpcionesGuardar = {}): Promise<Cliente> {
    const nuevo = clienteNuevo(datos, opciones.idUuid)
    exigirCredito(0, nuevo.creditoCliente, opciones.creditoAutorizado)
    const perfil = await cambioPerfil(nuevo, opciones)
    await registrarOperacion({
      tipo: 'cliente.crear',
      descripcion: nombreVisible(nuevo),
      ...juntar([alta(nuevo), ...(perfil ? [perfil] : [])]),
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
    opciones: OpcionesGuardar = {},
  ): Promise<Cliente> {
    const cliente = vigente(visto)
    const nuevo = conCambios(cliente, visto, cambios)
    exigirCredito(cliente.creditoCliente, nuevo.creditoCliente, opciones.creditoAutorizado)
    const partes = [edicion(cliente, nuevo), await cambioPerfil(cliente, opciones)].filter(
      p => p !== undefined,
    )
    if (!partes.length) return cliente
    await registrarOperacion({
      tipo: 'cliente.actualizar',
      descripcion: nombreVisible(nuevo),
      registro: cliente.idUuid,
      ...juntar(partes),
    })
    return vigente(nuevo)
  }

  /** Hidden customers keep all that they have; no document offers them any more. */
  ocultarClientes(clientes: readonly Cliente[], _permiso: PermisoEliminar): Promise<void> {
    return this.marcar(clientes, 'S')
  }

  mostrarClientes(clientes: readonly Cliente[]): Promise<void> {
    return this.marcar(clientes, 'N')
  }

  private async marcar(clientes: readonly Cliente[], eliminadoCliente: 'S' | 'N') {
    const datos = { eliminadoCliente, ...(eliminadoCliente === 'N' && { borradoEn: '' }) }
    await this.escribirVarios(clientes.map(visto => ({ visto, datos })))
  }

  /** For good. Sales and reports that name them go on showing them. What somebody owes must not go with him. */
  async eliminarClientes(clientes: readonly Cliente[], _permiso: PermisoEliminar): Promise<void> {
    const conSaldo = clientes.map(vigente).find(tieneSaldo)
    if (conSaldo) throw new Error(`${nombreVisible(conSaldo)} tiene saldo pendiente: no se puede eliminar`)
    // Nobody could bring them back any more, nor get his deposit.
    const envases = await envasesPorCliente()
    const conEnvases = clientes.find(({ idUuid }) => envases.has(idUuid))
    if (conEnvases)
      throw new Error(`${nombreVisible(conEnvases)} aún tiene envases: ${envases.get(conEnvases.idUuid)}`)
    await registrarOperacion({
      tipo: 'cliente.eliminar',
      descripcion: clientes.length === 1 ? nombreVisible(clientes[0]!) : `${clientes.length} clientes`,
      ...juntar(clientes.map(baja)),
    })
  }

  /**
   * Writes many customers in one transaction: all of them or none. `ademas` writes along with them what belongs to it.
   * The answer holds them in the order given.
   */
  async escribirVarios(
    cambios: readonly CambioCliente[],
    { permisoCreditos: permiso, ademas }: OpcionesVarios = {},
  ): Promise<Cliente[]> {
    const escritos: Cliente[] = []
    const partes = cambios.flatMap(({ visto, idUuid, datos }) => {
      const cliente = visto && vigente(visto)
      const nuevo = cliente ? conCambios(cliente, visto, datos) : clienteNuevo(datos, idUuid)
      const limite = nuevo.creditoCliente
      exigirCredito(cliente?.creditoCliente ?? 0, limite, permiso && { limite, permiso })
      escritos.push(nuevo)
      return (cliente ? edicion(cliente, nuevo) : alta(nuevo)) ?? []
    })
    const { enEquipo, filas } = juntar(partes)
    if (partes.length || ademas)
      await registrarOperacion({
        tipo: cambios.some(({ visto }) => !visto) ? 'cliente.crear' : 'cliente.actualizar',
        descripcion: escritos.length === 1 ? nombreVisible(escritos[0]!) : `${escritos.length} clientes`,
        enEquipo(tx) {
          enEquipo(tx)
          ademas?.(tx, escritos)
        },
        filas,
      })
    return escritos.map(vigente)
  }

  /** Writes a portion of what a file brings, all of it or nothing, and notes how it was before. */
  async importarClientes(
    cambios: readonly CambioCliente[],
    anotar: AnotarImportado<CambiosCliente>,
    permisoCreditos?: PermisoCredito,
  ): Promise<void> {
    await this.escribirVarios(cambios, {
      permisoCreditos,
      ademas: (tx, escritos) => {
        const huellas = Object.fromEntries(escritos.map(cliente => [cliente.idUuid, huellaDe(cliente)]))
        anotar(tx, { ...compararImportado(cambios, escritos), huellas })
      },
    })
  }

  /**
   * Takes the last import back. Whoever has bought since stays, hidden; who was changed by hand since stays as he is.
   * The answer is the number of customers that were taken back.
   */
  deshacerImportacion(progreso: Progreso): Promise<number> {
    return diarioClientes.deshacer(async parte => {
      const { seOcultan, seVan, vuelven } = await porDeshacer(parte)
      const partes = [
        ...seOcultan.map(cliente => edicion(cliente, { ...cliente, eliminadoCliente: 'S' })),
        ...seVan.map(baja),
        ...vuelven.map(({ cliente, antes }) =>
          edicion(cliente, { ...cliente, ...antes, lastUpdate: new Date() }),
        ),
      ]
      const hechas = partes.filter(parte => parte !== undefined)
      const { enEquipo, filas } = juntar(hechas)
      await registrarOperacion({
        tipo: 'cliente.actualizar',
        descripcion: `Importación deshecha · ${contar(hechas.length, ['cliente', 'clientes'])}`,
        enEquipo(tx) {
          enEquipo(tx)
          parte.olvidar(tx)
        },
        filas,
      })
      return hechas.length
    }, progreso)
  }

  /** He was chosen just now: next time he stands among the first. */
  recordar({ idUuid }: Cliente) {
    this.recientes = [idUuid, ...this.recientes.filter(otro => otro !== idUuid)].slice(0, RECIENTES)
  }

  /** Who was chosen last, as far as a document can still name him. */
  get ultimos(): readonly Cliente[] {
    return this.recordados.filter(c => !estaOculto(c))
  }

  /** Whom a document can name, those chosen last first. */
  get paraElegir(): readonly Cliente[] {
    return this.ordenados.filter(c => !estaOculto(c))
  }

  /** For what concerns an account that is there already: also who is hidden, as long as he owes or has money here. */
  get conCuenta(): readonly Cliente[] {
    return this.ordenados.filter(c => !estaOculto(c) || tieneSaldo(c))
  }

  private get recordados(): readonly Cliente[] {
    const lista = buscar('ListaClientes')
    return this.recientes.flatMap(uuid => lista.porUuid(uuid) ?? [])
  }

  private get ordenados(): readonly Cliente[] {
    const conocidos = new Set(this.recordados)
    return [...conocidos, ...buscar('ListaClientes').todos.filter(cliente => !conocidos.has(cliente))]
  }
}

/**
 * What taking an import back would do. Who came with it goes; who has bought since or has an account stays, out of sight. What
 * was changed by hand since stays.
 */
export async function porDeshacer({ creados, huellas = {}, cambiados }: Importado<CambiosCliente>) {
  const lista = buscar('ListaClientes')
  const nuevos = creados
    .flatMap(uuid => lista.porUuid(uuid) ?? [])
    .filter(cliente => (huellas[cliente.idUuid] ?? huellaDe(cliente)) === huellaDe(cliente))
  const compraron = await buscarOpcional('ListaVentas')?.compradores(nuevos)
  const seQueda = (cliente: Cliente) => tieneSaldo(cliente) || Boolean(compraron?.has(cliente.idUuid))
  const vuelven = cambiados.flatMap(({ id, antes, despues }) => {
    const cliente = lista.porUuid(id)
    const intactos = Object.entries(antes).filter(
      ([campo]) => cliente?.[campo as keyof Cliente] === despues[campo as keyof CambiosCliente],
    )
    return cliente && intactos.length
      ? [{ cliente, antes: Object.fromEntries(intactos) as CambiosCliente }]
      : []
  })
  return { seOcultan: nuevos.filter(seQueda), seVan: nuevos.filter(uno => !seQueda(uno)), vuelven }
}

interface OpcionesVarios {
  /** The owner has agreed to all limits among them, see `autorizarCreditos`. */
  permisoCreditos?: PermisoCredito
  ademas?: (tx: Cambios, escritos: readonly Cliente[]) => void
}

function clienteNuevo(datos: CambiosCliente, idUuid = nuevoUuid()): Cliente {
  return {
    ...leerCliente({}),
    ...datos,
    idUuid,
    idCliente: asignarNumero('cliente', idUuid),
    soloEnEquipo: true,
    lastUpdate: new Date(),
  }
}

function conCambios(cliente: Cliente, visto: Cliente, cambios: CambiosCliente): Cliente {
  const propios = Object.entries(cambios).filter(([campo, valor]) => valor !== visto[campo as keyof Cliente])
  const nuevo = { ...cliente, ...Object.fromEntries(propios), lastUpdate: new Date() } as Cliente
  // What the tax authority's lists said was of another one.
  const otroRfc = nuevo.rfcCliente !== cliente.rfcCliente && cambios.severidadListaSat === undefined
  return otroRfc ? { ...nuevo, severidadListaSat: 'limpio', mensajeListaSat: '' } : nuevo
}

const juntar = (partes: readonly Parte[]): Parte => ({
  enEquipo: tx => {
    for (const { enEquipo } of partes) enEquipo(tx)
  },
  filas: partes.flatMap(({ filas }) => filas),
})

const alta = (nuevo: Cliente): Parte => ({
  enEquipo: tx =>
    tx.insertar('cliente_cache', {
      localId: nuevo.idUuid,
      serverId: nuevo.idCliente,
      json: JSON.stringify(clienteAJson(nuevo)),
      dirty: 1,
      updatedAt: isoLocal(),
    }),
  filas: [{ tabla: 'clientes', id: nuevo.idUuid, campos: clienteAFila(nuevo), nueva: true }],
})

/** Nothing where nothing changed. */
function edicion(cliente: Cliente, nuevo: Cliente): Parte | undefined {
  const { lastUpdate, ...enCache } = diferencias(clienteAJson(cliente), clienteAJson(nuevo))
  if (Object.keys(enCache).length === 0) return undefined
  const { idUuid } = cliente
  return {
    enEquipo: tx =>
      tx.actualizarCon(
        'cliente_cache',
        'UPDATE cliente_cache SET json = json_patch(json, ?), dirty = 1, updatedAt = ? WHERE localId = ?',
        [JSON.stringify({ ...enCache, lastUpdate }), isoLocal(), idUuid],
      ),
    filas: cambioDeFila({ tabla: 'clientes', id: idUuid }, clienteAFila(cliente), clienteAFila(nuevo)),
  }
}

function baja(cliente: Cliente): Parte {
  const borradoEn = isoUtc()
  return {
    ...edicion(cliente, { ...cliente, borradoEn })!,
    filas: [{ tabla: 'clientes', id: cliente.idUuid, campos: { borrado_en: borradoEn } }],
  }
}

async function cambioPerfil(
  cliente: Cliente,
  { perfil, perfilVisto = SIN_PERFIL, permisoNivel }: OpcionesGuardar,
): Promise<Parte | undefined> {
  if (perfil && pagaraMenos(perfilVisto, perfil) && !permisoNivel)
    throw new ErrorExplicado('Darle un precio más bajo requiere autorización del dueño.')
  const perfiles = perfil && obtenerPerfilesTaller()
  await perfiles?.carga
  return perfiles?.cambioDe(cliente, perfil!, perfilVisto)
}

/** Whether he would get everything for less from now on, and nobody has agreed to that yet. */
export const pagaraMenos = (antes: DatosPerfilTaller, ahora: DatosPerfilTaller): boolean =>
  !puedeSinAutorizacion() &&
  ((ahora.nivelPrecio !== 'publico' && ahora.nivelPrecio !== antes.nivelPrecio) ||
    ahora.descuentoFijoPct > antes.descuentoFijoPct)

function exigirCredito(antes: number, ahora: number, autorizado?: CreditoAutorizado) {
  if (mismoMonto(antes, ahora) || puedeSinAutorizacion()) return
  if (autorizado && mismoMonto(autorizado.limite, ahora)) return
  throw new ErrorCreditoSinAutorizar('Cambiar el límite de crédito requiere autorización del dueño.')
}

interface CambioCredito {
  /** The customer's number; 0 for a new one. */
  idCliente: number
  nombre: string
  antes: number
  ahora: number
}

const POR_CREDITO =
  'Cambiar el límite de crédito requiere autorización del dueño (código local o por mensaje según la facultad del vendedor).'

/** The owner's consent to another credit limit; administrators ask nobody. */
export async function autorizarCredito(cambio: CambioCredito): Promise<CreditoAutorizado | undefined> {
  const { idCliente, nombre, antes, ahora } = cambio
  const quien = `${idCliente > 0 ? `#${idCliente}` : 'nuevo'} ${nombre.trim() || 'cliente'}`
  const permiso = await pedirPermiso('acc.ventas.credito_especial', {
    lineas: ['Cambio de crédito cliente', `${quien}: ${formatearDinero(antes)} → ${formatearDinero(ahora)}`],
    mensaje: POR_CREDITO,
  })
  return permiso && { limite: ahora, permiso }
}

/** The consent to sell everything to him at the prices of a workshop, or of any other level. */
export const autorizarNivel = (
  nombre: string,
  { nivelPrecio }: DatosPerfilTaller,
): Promise<PermisoNivel | undefined> => {
  const nivel = NIVELES_PRECIO.find(({ valor }) => valor === nivelPrecio)?.etiqueta
  return pedirPermiso('acc.ventas.precio_bajo_catalogo', {
    lineas: [`Nivel de precio de ${nombre.trim() || 'cliente'}: ${nivel}`],
  })
}

/** The same for many at once, as a spreadsheet brings them. */
export const autorizarCreditos = (cuantos: number): Promise<PermisoCredito | undefined> =>
  pedirPermiso('acc.ventas.credito_especial', {
    lineas: ['Cambio de crédito', `${cuantos} ${cuantos === 1 ? 'cliente' : 'clientes'} de un archivo`],
    mensaje: POR_CREDITO,
  })

/** The customer as the list has him now. */
const vigente = (cliente: Cliente) => buscarOpcional('ListaClientes')?.porUuid(cliente.idUuid) ?? cliente

export const obtenerServicioClientes = (): ServicioClientes =>
  obtener('ServicioClientes', () => new ServicioClientes())
