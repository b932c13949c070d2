import type { Articulo } from '#business/article/Articulo'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { redondear3 } from '#data/database/valores'
import { describir } from '#data/records/columna'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import {
  COLUMNAS_LINEA,
  COLUMNAS_PEDIDO,
  esLineaDePedido,
  esPedido,
  type LineaPedido,
  nombrePedido,
  type PedidoProveedor,
  porLlegar,
} from './PedidoProveedor'

declare module '#registry' {
  interface Servicios {
    ServicioPedidosProveedor: ServicioPedidosProveedor
  }
}

/** Something to be ordered. */
export interface EntradaPedido {
  readonly articulo: Articulo
  readonly cantidad: number
}

/** All supplier orders, and every write of them. They work without a line: what was ticked off goes up when it can. */
export class ServicioPedidosProveedor {
  readonly pedidos = new RegistrosNube<PedidoProveedor>({
    tabla: 'compras',
    tipo: 'pedido',
    nombre: nombrePedido,
    es: esPedido,
    ...describir(COLUMNAS_PEDIDO),
  })
  readonly lineas = new RegistrosNube<LineaPedido>({
    tabla: 'compra_detalle',
    tipo: 'pedido_linea',
    nombre: ({ nombre }) => nombre,
    es: esLineaDePedido,
    ...describir(COLUMNAS_LINEA),
    claves: { pedido: ({ idPedido }) => [idPedido] },
  })

  alCerrar() {
    this.pedidos.alCerrar()
    this.lineas.alCerrar()
  }

  get cargados(): boolean {
    // Both are asked for, so that both are read.
    const cargados = [this.pedidos.cargada, this.lineas.cargada]
    return cargados.every(Boolean)
  }

  get abiertos(): readonly PedidoProveedor[] {
    return this.pedidos.todos.filter(({ estado }) => estado === 'ABIERTO').toReversed()
  }

  /** In the order in which they were added. */
  lineasDe({ idUuid }: Pick<PedidoProveedor, 'idUuid'>): LineaPedido[] {
    return this.lineas.por('pedido', idUuid).sort((a, b) => (a.idUuid < b.idUuid ? -1 : 1))
  }

  async crear(titulo: string, entradas: readonly EntradaPedido[] = []): Promise<PedidoProveedor> {
    const idUuid = nuevoUuid()
    const pedido: PedidoProveedor = {
      idUuid,
      idPedido: asignarNumero('pedido', idUuid),
      titulo: titulo.trim(),
      notas: '',
      estado: 'ABIERTO',
      creadoEn: new Date(),
    }
    await this.pedidos.carga
    await this.registrar(pedido, [this.pedidos.cambio(pedido), ...(await this.altas(pedido, entradas))])
    return pedido
  }

  /** What is on the list already and not ticked off isn't listed twice: there will be more of it. */
  async agregar(pedido: PedidoProveedor, entradas: readonly EntradaPedido[]): Promise<void> {
    await this.registrar(pedido, await this.altas(pedido, entradas))
  }

  private async altas(pedido: PedidoProveedor, entradas: readonly EntradaPedido[]) {
    await Promise.all([this.lineas.carga, buscar('ListaProveedores').carga])
    const lineas = new Map(this.lineasDe(pedido).map(linea => [linea.idUuid, linea]))
    const nuevas = new Map<string, LineaPedido>()
    for (const { articulo, cantidad } of entradas) {
      const { idUuid: idArticulo, nombre, sku, precioCompra } = articulo
      const igual = [...lineas.values()].find(l => l.idArticulo === idArticulo && !l.marcado)
      const linea: LineaPedido = igual
        ? { ...igual, cantidad: redondear3(igual.cantidad + cantidad) }
        : {
            idUuid: nuevoUuid(),
            idPedido: pedido.idUuid,
            idArticulo,
            nombre,
            sku,
            cantidad,
            idProveedor: proveedorPreferido(articulo),
            costoUnitario: precioCompra > 0 ? precioCompra : undefined,
            marcado: false,
            recibida: 0,
          }
      lineas.set(linea.idUuid, linea)
      nuevas.set(linea.idUuid, linea)
    }
    return [...nuevas.values()].map(linea => this.lineas.cambio(linea))
  }

  async cambiar(
    pedido: PedidoProveedor,
    cambios: Partial<Pick<PedidoProveedor, 'titulo' | 'notas' | 'estado'>>,
  ): Promise<void> {
    await this.registrar(pedido, [this.pedidos.cambio({ ...pedido, ...cambios }, pedido)])
  }

  async cambiarLineas(
    pedido: PedidoProveedor,
    lineas: readonly LineaPedido[],
    cambios: Partial<Pick<LineaPedido, 'cantidad' | 'idProveedor' | 'marcado'>>,
  ): Promise<void> {
    const partes = lineas.map(linea => this.lineas.cambio({ ...linea, ...cambios }, linea))
    await this.registrar(pedido, partes)
  }

  /**
   * What changes when goods come, so many pieces of each product (by UUID): a part of their receipt. Once nothing is missing
   * the order is done.
   */
  recepcion(pedido: PedidoProveedor, piezas: ReadonlyMap<string, number>): ParteOperacion {
    const quedan = new Map(piezas)
    const partes: (ParteOperacion | undefined)[] = []
    let faltan = false
    for (const linea of this.lineasDe(pedido)) {
      const disponibles = quedan.get(linea.idArticulo) ?? 0
      const llegan = Math.min(disponibles, porLlegar(linea))
      quedan.set(linea.idArticulo, disponibles - llegan)
      const despues = { ...linea, recibida: redondear3(linea.recibida + llegan) }
      const completa = porLlegar(despues) === 0
      faltan ||= !completa
      if (llegan) partes.push(this.lineas.cambio({ ...despues, marcado: linea.marcado || completa }, linea))
    }
    if (partes.length && !faltan)
      partes.push(this.pedidos.cambio({ ...pedido, estado: 'COMPLETADO' }, pedido))
    return unirPartes(partes.filter(una => una !== undefined))
  }

  /** These pieces never came after all: they are still missing, and the order is open again. */
  recepcionCancelada(pedido: PedidoProveedor, piezas: ReadonlyMap<string, number>): ParteOperacion {
    const quedan = new Map(piezas)
    const partes: (ParteOperacion | undefined)[] = []
    for (const linea of this.lineasDe(pedido)) {
      const canceladas = Math.min(quedan.get(linea.idArticulo) ?? 0, linea.recibida)
      if (!canceladas) continue
      quedan.set(linea.idArticulo, quedan.get(linea.idArticulo)! - canceladas)
      const recibida = redondear3(linea.recibida - canceladas)
      partes.push(this.lineas.cambio({ ...linea, recibida, marcado: false }, linea))
    }
    if (partes.length && pedido.estado === 'COMPLETADO')
      partes.push(this.pedidos.cambio({ ...pedido, estado: 'ABIERTO' }, pedido))
    return unirPartes(partes.filter(una => una !== undefined))
  }

  async quitar(pedido: PedidoProveedor, linea: LineaPedido): Promise<void> {
    await this.registrar(pedido, [this.lineas.baja([linea])])
  }

  /** Out of all lists, with its lines. */
  async borrar(pedido: PedidoProveedor): Promise<void> {
    await this.registrar(pedido, [this.pedidos.baja([pedido]), this.lineas.baja(this.lineasDe(pedido))])
  }

  private async registrar(pedido: PedidoProveedor, partes: readonly (ParteOperacion | undefined)[]) {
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

function proveedorPreferido({ idProveedorPreferido = 0 }: Articulo): string {
  return buscar('ListaProveedores').porNumero(idProveedorPreferido)?.idUuid ?? ''
}
