import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { buscarArticulos, escanearArticulo } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { avisoValidacion, mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { leerDinero } from '#ui/text/formato'
import { cantidadPedir, hayQuePedir } from '../reabasto'
import { agruparPorProveedor, contarMarcadas, type GrupoProveedorPedido } from './grupos'
import type { LineaPedido, PedidoProveedor } from './PedidoProveedor'
import type { EntradaPedido } from './ServicioPedidosProveedor'

const RESULTADOS = 15

/** One supplier order on screen. */
export class ControladorPedidoProveedor {
  busqueda = ''
  cantidad = '1'

  constructor(private readonly uuid: string) {
    makeAutoObservable<this, 'uuid'>(this, { uuid: false }, { autoBind: true })
  }

  private get servicio() {
    return buscar('ServicioPedidosProveedor')
  }

  get pedido(): PedidoProveedor {
    return this.servicio.pedidos.porUuid(this.uuid)!
  }

  get lineas(): readonly LineaPedido[] {
    return this.servicio.lineasDe({ idUuid: this.uuid })
  }

  get grupos(): readonly GrupoProveedorPedido[] {
    return agruparPorProveedor(this.lineas, uuid => buscar('ListaProveedores').porUuid(uuid))
  }

  get editable(): boolean {
    return this.pedido.estado === 'ABIERTO'
  }

  get marcadas(): number {
    return contarMarcadas(this.lineas)
  }

  get resultados(): readonly Articulo[] {
    return this.busqueda.trim()
      ? buscarArticulos(this.busqueda, RESULTADOS).filter(({ esServicio }) => !esServicio)
      : []
  }

  escribirBusqueda(texto: string) {
    this.busqueda = texto
  }

  escribirCantidad(texto: string) {
    this.cantidad = texto
  }

  async agregar(articulo: Articulo) {
    const cantidad = leerDinero(this.cantidad) ?? 0
    if (cantidad <= 0) return avisoValidacion('La cantidad debe ser mayor a 0')
    await this.servicio.agregar(this.pedido, [{ articulo, cantidad }])
    this.escribirBusqueda('')
    this.escribirCantidad('1')
  }

  escanear(codigo: string) {
    return escanearArticulo('Artículo a pedir', codigo, this.agregar)
  }

  /** What runs short and isn't on the list already. */
  get faltantes(): readonly EntradaPedido[] {
    const pedidos = new Set(this.lineas.filter(({ marcado }) => !marcado).map(l => l.idArticulo))
    return buscar('ListaArticulos')
      .todos.filter(articulo => hayQuePedir(articulo) && !pedidos.has(articulo.idUuid))
      .map(articulo => ({ articulo, cantidad: cantidadPedir(articulo) }))
  }

  agregarVarios(entradas: readonly EntradaPedido[]): Promise<void> {
    return this.servicio.agregar(this.pedido, entradas)
  }

  /** Ticks off or back: one line, a supplier's, or all. */
  marcar(lineas: readonly LineaPedido[], marcado: boolean): Promise<void> {
    return this.servicio.cambiarLineas(this.pedido, lineas, { marcado })
  }

  /** One less of the last one takes it off the list. */
  async fijarCantidad(linea: LineaPedido, cantidad: number) {
    if (cantidad > 0) await this.servicio.cambiarLineas(this.pedido, [linea], { cantidad })
    else await this.quitar(linea)
  }

  async moverAProveedor(linea: LineaPedido) {
    const { opciones } = buscar('ListaProveedores')
    if (!opciones.length) return mostrarAviso('Proveedor', 'No hay proveedores disponibles')
    const idProveedor = await elegirOpcion(
      'Mover a proveedor',
      [...opciones, { valor: '', etiqueta: 'Sin proveedor' }],
      linea.idProveedor,
    )
    if (idProveedor !== undefined && idProveedor !== linea.idProveedor)
      await this.servicio.cambiarLineas(this.pedido, [linea], { idProveedor })
  }

  quitar(linea: LineaPedido): Promise<void> {
    return this.servicio.quitar(this.pedido, linea)
  }

  cambiarDatos(datos: Pick<PedidoProveedor, 'titulo' | 'notas'>): Promise<void> {
    return this.servicio.cambiar(this.pedido, datos)
  }
}
