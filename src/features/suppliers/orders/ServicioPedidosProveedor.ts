import { computed, reaction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { costoDePieza } from '#business/article/costoDePieza'
import { obtenerUniones } from '#business/article/ListaUniones'
import { esLineaDePedido, esPedido } from '#business/supplier/filasPedido'
import { asignarNumero, nuevoUuid, uuidDerivado } from '#data/database/ids'
import { redondear3 } from '#data/database/valores'
import { describir } from '#data/records/columna'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { registrarOperacion } from '#data/sync/operaciones'
import { codigoDeArticulo } from '#features/autoparts/nombreConClave'
import { buscarOpcional } from '#registry'
import { cargarProveedoresUsuales, proveedorUsual } from '../proveedorUsual'
import { ListaLlegadas, type LlegadaPedido } from './ListaLlegadas'
import {
  COLUMNAS_LINEA,
  COLUMNAS_PEDIDO,
  type EntradaPedido,
  type LineaPedido,
  nombrePedido,
  type PedidoProveedor,
  porLlegar,
} from './PedidoProveedor'
import type { PermisoPedido } from './permisoPedido'

declare module '#registry' {
  interface Servicios {
    ServicioPedidosProveedor: ServicioPedidosProveedor
  }
}

/** Goods of a receipt, by UUIDs. */
export interface PiezasLlegadas {
  readonly idArticulo: string
  readonly idVariante?: string
  readonly cantidad: number
}

/** With product and size as they are now: they may have been joined to others since. */
function conUniones<T extends { readonly idArticulo: string; readonly idVariante?: string }>(de: T): T {
  const uniones = obtenerUniones()
  const idArticulo = uniones.quedaDe(de.idArticulo)
  const idVariante = de.idVariante && uniones.quedaDe(de.idVariante)
  return idArticulo === de.idArticulo && idVariante === de.idVariante ? de : { ...de, idArticulo, idVariante }
}

/** Gives them to the lines that wanted them, each piece once. Who ordered no certain size takes any. */
function repartirPiezas(llegadas: readonly PiezasLlegadas[]) {
  const quedan = llegadas.map(llegada => ({ ...conUniones(llegada) }))
  return ({ idArticulo, idVariante }: LineaPedido, hasta: number): number => {
    let tomadas = 0
    for (const una of quedan) {
      if (una.idArticulo !== idArticulo || (idVariante && idVariante !== una.idVariante)) continue
      const suyas = Math.min(una.cantidad, redondear3(hasta - tomadas))
      una.cantidad = redondear3(una.cantidad - suyas)
      tomadas = redondear3(tomadas + suyas)
    }
    return tomadas
  }
}

/**
 * What came for a line beyond what it asked for belongs to another one that wants the same: two tills may both have given what they
 * received to the first.
 */
function pasarSobrantes(lineas: readonly LineaPedido[]): LineaPedido[] {
  const pasadas = [...lineas]
  for (const [i, { cantidad, recibida, idArticulo, idVariante }] of lineas.entries()) {
    let sobran = redondear3(recibida - cantidad)
    if (sobran <= 0) continue
    for (const [j, otra] of pasadas.entries()) {
      const pasan = Math.min(sobran, porLlegar(otra))
      if (!pasan || otra.idArticulo !== idArticulo || (otra.idVariante && otra.idVariante !== idVariante))
        continue
      pasadas[j] = { ...otra, recibida: redondear3(otra.recibida + pasan) }
      sobran = redondear3(sobran - pasan)
    }
    pasadas[i] = { ...pasadas[i]!, recibida: redondear3(cantidad + sobran) }
  }
  return pasadas
}

const anotarFalla = (traza: unknown) =>
  buscarOpcional('ConsolaSistema')?.logError({
    fuente: 'Pedidos a proveedores',
    mensaje: 'No se pudo completar un pedido del que ya llegó todo',
    traza,
  })

/** All supplier orders, and every write of them. They work without a line: what was ticked off goes up when it can. */
export class ServicioPedidosProveedor {
  readonly pedidos = new RegistrosNube<PedidoProveedor>({
    tabla: 'compras',
    tipo: 'pedido',
    titulo: 'Pedido a proveedor',
    nombre: nombrePedido,
    es: esPedido,
    ...describir(COLUMNAS_PEDIDO),
  })
  readonly lineas = new RegistrosNube<LineaPedido>({
    tabla: 'compra_detalle',
    tipo: 'pedido_linea',
    titulo: 'Artículo de un pedido',
    nombre: ({ nombre }) => nombre,
    es: esLineaDePedido,
    ...describir(COLUMNAS_LINEA),
    solas: true,
    claves: { pedido: ({ idPedido }) => [idPedido] },
  })
  private readonly llegadas = new ListaLlegadas()
  private dejarDeVigilar: (() => void) | undefined
  readonly #porVenir = computed(() => this.sumarPorVenir())

  alCerrar() {
    this.dejarDeVigilar?.()
    for (const lista of this.listas) lista.alCerrar()
  }

  private get listas() {
    return [this.pedidos, this.lineas, this.llegadas]
  }

  get cargados(): boolean {
    this.vigilar()
    return this.leidos
  }

  private get leidos(): boolean {
    // All are asked for, so that all are read.
    return [...this.listas, obtenerUniones()].map(({ cargada }) => cargada).every(Boolean)
  }

  get carga(): Promise<unknown> {
    this.vigilar()
    return Promise.all([...this.listas, obtenerUniones()].map(({ carga }) => carga))
  }

  /** Two tills may each have received a part without knowing of the other's: whoever sees both ends the order. */
  private vigilar() {
    this.dejarDeVigilar ??= reaction(
      () => (this.leidos ? this.llegados.map(({ idUuid }) => idUuid).join() : ''),
      () => void this.terminar(this.llegados).catch(anotarFalla),
      { delay: 300, fireImmediately: true },
    )
  }

  /** Open orders of which nothing is missing. One that somebody opened again stays open. */
  private get llegados(): readonly PedidoProveedor[] {
    return this.abiertos.filter(pedido => {
      const lineas = this.lineasDe(pedido)
      return this.llegadas.ultima(lineas)?.termina === false && lineas.every(linea => porLlegar(linea) === 0)
    })
  }

  private async terminar(pedidos: readonly PedidoProveedor[]) {
    for (const pedido of pedidos) {
      const lineas = this.lineasDe(pedido)
      await registrarOperacion({
        tipo: 'pedido.guardar',
        descripcion: nombrePedido(pedido),
        registro: pedido.idUuid,
        ...unirPartes([
          this.pedidos.cambio({ ...pedido, estado: 'COMPLETADO' }, pedido),
          this.llegadas.cambio({ ...this.llegadas.ultima(lineas)!, termina: true }),
          ...lineas.map(linea => this.lineas.cambio({ ...linea, marcado: true }, linea)),
        ]),
      })
    }
  }

  get abiertos(): readonly PedidoProveedor[] {
    return this.pedidos.todos.filter(({ estado }) => estado === 'ABIERTO').toReversed()
  }

  /** How much of each product open orders still wait for, by its UUID. */
  get porVenir(): ReadonlyMap<string, number> {
    return this.#porVenir.get()
  }

  private sumarPorVenir() {
    const suma = new Map<string, number>()
    for (const linea of this.abiertos.flatMap(pedido => this.lineasDe(pedido))) {
      const { idArticulo } = linea
      const falta = porLlegar(linea)
      if (idArticulo && falta) suma.set(idArticulo, redondear3((suma.get(idArticulo) ?? 0) + falta))
    }
    return suma
  }

  /** In the order in which they were added; as they would be without the receipt `salvo`. */
  lineasDe({ idUuid }: Pick<PedidoProveedor, 'idUuid'>, salvo?: string): LineaPedido[] {
    const lineas = this.lineas
      .por('pedido', idUuid)
      .sort((a, b) => (a.idUuid < b.idUuid ? -1 : 1))
      .map(conUniones)
      .map(linea => {
        const llegaron = this.llegadas.llegaron(linea.idUuid, salvo)
        return llegaron ? { ...linea, recibida: redondear3(Math.max(0, linea.recibida + llegaron)) } : linea
      })
    return pasarSobrantes(lineas)
  }

  async crear(
    titulo: string,
    entradas: readonly EntradaPedido[],
    permiso: PermisoPedido,
  ): Promise<PedidoProveedor> {
    const idUuid = nuevoUuid()
    const pedido: PedidoProveedor = {
      idUuid,
      idPedido: asignarNumero('pedido', idUuid),
      titulo: titulo.trim(),
      notas: '',
      estado: 'ABIERTO',
      creadoEn: new Date(),
    }
    await this.carga
    await this.registrar(
      pedido,
      [this.pedidos.cambio(pedido), ...(await this.altas(pedido, entradas))],
      permiso,
    )
    return pedido
  }

  /** What is on the list already and not ticked off isn't listed twice: there will be more of it. */
  async agregar(
    pedido: PedidoProveedor,
    entradas: readonly EntradaPedido[],
    permiso: PermisoPedido,
  ): Promise<void> {
    await this.registrar(pedido, await this.altas(pedido, entradas), permiso)
  }

  /** How a line begins; without a product it is only a code yet. */
  lineaNueva(pedido: PedidoProveedor, articulo?: Articulo, idVariante = ''): LineaPedido {
    const proveedor = articulo && proveedorUsual(articulo)
    return {
      idUuid: nuevoUuid(),
      idPedido: pedido.idUuid,
      idArticulo: articulo?.idUuid ?? '',
      idVariante,
      idProveedor: proveedor?.idUuid ?? '',
      nombreProveedor: proveedor?.nombre ?? '',
      nombre: articulo?.nombre ?? '',
      sku: articulo ? codigoDeArticulo(articulo) : '',
      cantidad: 0,
      costoUnitario: articulo && costoDePieza(articulo, idVariante),
      marcado: false,
      recibida: 0,
    }
  }

  private async altas(pedido: PedidoProveedor, entradas: readonly EntradaPedido[]) {
    await Promise.all([this.carga, cargarProveedoresUsuales()])
    const porMarcar = this.lineasDe(pedido).filter(({ marcado }) => !marcado)
    const claveDe = (idArticulo: string, idVariante: string) => `${idArticulo}/${idVariante}`
    const iguales = new Map(porMarcar.map(linea => [claveDe(linea.idArticulo, linea.idVariante), linea]))
    const cambiadas = new Map<string, LineaPedido>()
    for (const { articulo, cantidad, idVariante = '' } of entradas) {
      const clave = claveDe(articulo.idUuid, idVariante)
      const igual = iguales.get(clave)
      const linea: LineaPedido = igual
        ? { ...igual, cantidad: redondear3(igual.cantidad + cantidad) }
        : { ...this.lineaNueva(pedido, articulo, idVariante), cantidad }
      iguales.set(clave, linea)
      cambiadas.set(linea.idUuid, linea)
    }
    return [...cambiadas.values()].map(linea => this.lineas.cambio(linea))
  }

  async cambiar(
    pedido: PedidoProveedor,
    cambios: Partial<Pick<PedidoProveedor, 'titulo' | 'notas' | 'estado'>>,
    permiso: PermisoPedido,
  ): Promise<void> {
    await this.registrar(pedido, [this.pedidos.cambio({ ...pedido, ...cambios }, pedido)], permiso)
  }

  /** Its lines are now these; `vistas` are those that somebody had before him when he changed, added or took away some. */
  async guardarLineas(
    pedido: PedidoProveedor,
    lineas: readonly LineaPedido[],
    vistas: readonly LineaPedido[],
    permiso: PermisoPedido,
  ): Promise<void> {
    const quedan = new Map(vistas.map(vista => [vista.idUuid, vista]))
    const partes = lineas.map(linea => {
      const vista = quedan.get(linea.idUuid)
      quedan.delete(linea.idUuid)
      return vista === linea ? undefined : this.lineas.cambio(linea, vista)
    })
    await this.registrar(pedido, [...partes, this.lineas.baja([...quedan.values()])], permiso)
  }

  /** Lines that ask for a certain size choose first: any other takes what is left. */
  private porTalla(pedido: PedidoProveedor): LineaPedido[] {
    return this.lineasDe(pedido).sort((a, b) => Number(!a.idVariante) - Number(!b.idVariante))
  }

  /** What changes when goods come: a part of their receipt. Once nothing is missing the order is done. */
  recepcion(pedido: PedidoProveedor, idIngreso: string, llegadas: readonly PiezasLlegadas[]): ParteOperacion {
    const tomar = repartirPiezas(llegadas)
    const partes: LlegadaPedido['partes'][number][] = []
    const cambios: (ParteOperacion | undefined)[] = []
    let faltan = false
    for (const linea of this.porTalla(pedido)) {
      const cantidad = tomar(linea, porLlegar(linea))
      const completa = porLlegar({ ...linea, recibida: redondear3(linea.recibida + cantidad) }) === 0
      faltan ||= !completa
      if (cantidad) partes.push({ idLinea: linea.idUuid, cantidad })
      // Or it was complete by what two tills had received apart.
      if (cantidad || linea.recibida)
        cambios.push(this.lineas.cambio({ ...linea, marcado: linea.marcado || completa }, linea))
    }
    const termina = partes.length > 0 && !faltan
    if (termina) cambios.push(this.pedidos.cambio({ ...pedido, estado: 'COMPLETADO' }, pedido))
    return unirPartes([this.llegadas.cambio({ idUuid: idIngreso, partes, termina }), ...cambios])
  }

  /** These pieces never came after all: they are still missing, and the order is open again. */
  recepcionCancelada(
    pedido: PedidoProveedor,
    idIngreso: string,
    llegadas: readonly PiezasLlegadas[],
  ): ParteOperacion {
    const llegada = this.llegadas.porUuid(idIngreso)
    const deAntes = llegada ? undefined : this.quitarContadas(pedido, idIngreso, llegadas)
    const suyas = new Set(deAntes?.partes.map(({ idLinea }) => idLinea))
    // What it brought may have been more than was missing, or have gone to another line.
    const quedan = this.lineasDe(pedido, idIngreso)
    const faltan = this.lineasDe(pedido).filter(
      ({ idUuid, recibida }, i) =>
        suyas.has(idUuid) || quedan[i]!.recibida < Math.min(recibida, quedan[i]!.cantidad),
    )
    return unirPartes([
      llegada && this.llegadas.baja([llegada]),
      deAntes && this.llegadas.cambio(deAntes),
      ...faltan.map(linea => this.lineas.cambio({ ...linea, marcado: false }, linea)),
      faltan.length > 0 &&
        pedido.estado === 'COMPLETADO' &&
        this.pedidos.cambio({ ...pedido, estado: 'ABIERTO' }, pedido),
    ])
  }

  /** An older receipt doesn't tell what it brought: its pieces were added to the lines themselves. */
  private quitarContadas(
    pedido: PedidoProveedor,
    idIngreso: string,
    llegadas: readonly PiezasLlegadas[],
  ): LlegadaPedido {
    const tomar = repartirPiezas(llegadas)
    const partes = this.porTalla(pedido).flatMap(linea => {
      const contada = this.lineas.porUuid(linea.idUuid)?.recibida ?? 0
      const cantidad = tomar(linea, Math.min(contada, linea.recibida))
      return cantidad ? [{ idLinea: linea.idUuid, cantidad: -cantidad }] : []
    })
    return { idUuid: uuidDerivado('pedido:cancelada', idIngreso), partes, termina: false }
  }

  /** Out of all lists, with its lines. */
  async borrar(pedido: PedidoProveedor, permiso: PermisoPedido): Promise<void> {
    const partes = [this.pedidos.baja([pedido]), this.lineas.baja(this.lineasDe(pedido))]
    await this.registrar(pedido, partes, permiso)
  }

  private async registrar(
    pedido: PedidoProveedor,
    partes: readonly (ParteOperacion | undefined)[],
    _permiso: PermisoPedido,
  ) {
    const parte = unirPartes(partes.filter(una => una !== undefined))
    if (parte.filas.length)
      await registrarOperacion({
        tipo: 'pedido.guardar',
        descripcion: nombrePedido(pedido),
        registro: pedido.idUuid,
        ...parte,
      })
  }
}
