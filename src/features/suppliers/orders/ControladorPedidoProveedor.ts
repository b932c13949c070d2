import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { costoDePieza } from '#business/article/costoDePieza'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { Renglones } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { cargarProveedoresUsuales, proveedorUsual } from '../proveedorUsual'
import { cantidadPedir, hayQuePedir } from '../reabasto'
import { agruparPorProveedor, contarMarcadas, type GrupoProveedorPedido } from './grupos'
import { type EntradaPedido, type LineaPedido, nombrePedido, type PedidoProveedor } from './PedidoProveedor'
import { type PermisoPedido, pedirPedido } from './permisoPedido'

/** A line of the order as it is entered. */
export interface RenglonPedido extends Renglon {
  readonly linea: LineaPedido
}

const aRenglon = (linea: LineaPedido): RenglonPedido => ({
  clave: linea.idUuid,
  articulo: linea.idArticulo,
  variante: linea.idVariante || undefined,
  nombre: linea.nombre,
  cantidad: linea.cantidad,
  linea,
})

/** One that nobody changed stays the very same. */
const aLineas = (renglones: readonly RenglonPedido[]): LineaPedido[] =>
  renglones.flatMap(({ clave, cantidad, codigo, variante: idVariante = '', linea }) => {
    if (codigo !== undefined) return []
    const igual = linea.idUuid === clave && linea.cantidad === cantidad && linea.idVariante === idVariante
    if (igual) return linea
    const costoUnitario =
      idVariante === linea.idVariante
        ? linea.costoUnitario
        : costoDePieza({ idUuid: linea.idArticulo }, idVariante)
    return { ...linea, idUuid: clave, idVariante, cantidad, costoUnitario }
  })

/** Of whom it will be ordered, and how he calls it. */
const deQuien = (articulo: Articulo): string[] => [
  ...(articulo.skuProveedor ? [`Prov. ${articulo.skuProveedor}`] : []),
  proveedorUsual(articulo)?.nombre ?? 'Sin proveedor',
]

/** Of what nobody knows yet. */
const SIN_LINEAS: GrupoProveedorPedido = {
  idProveedor: '',
  nombre: 'Sin proveedor',
  telefono: '',
  lineas: [],
}

/** One supplier order on screen: each line is saved as soon as it is there. */
export class ControladorPedidoProveedor {
  /** Scanned codes that nobody knows yet: no line of an order before they are a product. */
  private sueltos: readonly RenglonPedido[] = []
  /** As the lines will be once they are saved: nobody waits for the disk between two scans. */
  private previstas: readonly LineaPedido[] | undefined
  #porGuardar = 0
  #enCurso: Promise<unknown> = Promise.resolve()
  readonly renglones = new Renglones<RenglonPedido>({
    leer: () => this.enOrden,
    poner: (renglones, antes) => {
      this.sueltos = renglones.filter(({ codigo }) => codigo !== undefined)
      return this.guardarEntrada(aLineas(renglones), aLineas(antes))
    },
    guarda: true,
    nuevo: articulo => ({ linea: this.servicio.lineaNueva(this.pedido, articulo) }),
    valor: ({ linea }) => linea.costoUnitario ?? 0,
    seSuma: ({ linea }) => !linea?.marcado,
    conAltas: true,
    conVariantes: true,
    conFracciones: true,
    tallasEnTabla: true,
    deHallado: deQuien,
  })

  constructor(private readonly uuid: string) {
    makeAutoObservable<this, 'uuid' | 'sueltos' | 'previstas'>(
      this,
      { uuid: false, renglones: false, sueltos: observableRef, previstas: observableRef },
      { autoBind: true },
    )
    void cargarProveedoresUsuales()
  }

  private get servicio() {
    return buscar('ServicioPedidosProveedor')
  }

  get pedido(): PedidoProveedor {
    return this.servicio.pedidos.porUuid(this.uuid)!
  }

  get lineas(): readonly LineaPedido[] {
    return this.previstas ?? this.servicio.lineasDe({ idUuid: this.uuid })
  }

  get grupos(): readonly GrupoProveedorPedido[] {
    return agruparPorProveedor(this.lineas, uuid => buscar('ListaProveedores').porUuid(uuid))
  }

  grupoDe(idProveedor: string): GrupoProveedorPedido {
    return this.grupos.find(grupo => grupo.idProveedor === idProveedor) ?? SIN_LINEAS
  }

  /** By supplier, as they are asked. Into an order that is closed nothing comes any more. */
  private get enOrden(): readonly RenglonPedido[] {
    const sueltos = this.editable ? this.sueltos : []
    return [...this.grupos.flatMap(({ lineas }) => lineas.map(aRenglon)), ...sueltos]
  }

  get editable(): boolean {
    return this.pedido.estado === 'ABIERTO'
  }

  get marcadas(): number {
    return contarMarcadas(this.lineas)
  }

  /** One change after the other. Whoever may not order needs somebody who agrees: the answer is whether it was made. */
  private enTurno(hacer: (permiso: PermisoPedido) => Promise<unknown>): Promise<boolean> {
    const hecho = this.#enCurso.then(async () => {
      const permiso = await pedirPedido(nombrePedido(this.pedido))
      if (permiso) await hacer(permiso)
      return permiso !== undefined
    })
    this.#enCurso = Promise.allSettled([hecho])
    return hecho
  }

  private async guardarEntrada(lineas: readonly LineaPedido[], antes: readonly LineaPedido[]): Promise<void> {
    this.previstas = lineas
    this.#porGuardar++
    try {
      await this.enTurno(permiso => this.servicio.guardarLineas(this.pedido, lineas, antes, permiso))
    } finally {
      runInAction(() => {
        if (--this.#porGuardar === 0) this.previstas = undefined
      })
    }
  }

  /** What runs short and isn't on the list already. */
  get faltantes(): readonly EntradaPedido[] {
    return this.porPedir(hayQuePedir)
  }

  /** Nobody said how many there should be, but the last one is gone. `suyos` are the products that the shop has had. */
  agotados(suyos: ReadonlySet<string>): readonly EntradaPedido[] {
    return this.porPedir(
      ({ idUuid, esServicio, stock, stockMinimo }) =>
        !esServicio && !(stockMinimo > 0) && stock <= 0 && suyos.has(idUuid),
    )
  }

  private porPedir(falta: (articulo: Articulo) => boolean): EntradaPedido[] {
    const pedidos = new Set(this.lineas.filter(({ marcado }) => !marcado).map(l => l.idArticulo))
    return buscar('ListaArticulos')
      .todos.filter(articulo => falta(articulo) && !pedidos.has(articulo.idUuid))
      .map(articulo => ({ articulo, cantidad: cantidadPedir(articulo) }))
  }

  agregarVarios(entradas: readonly EntradaPedido[]): Promise<boolean> {
    return this.enTurno(permiso => this.servicio.agregar(this.pedido, entradas, permiso))
  }

  /** Ticks off or back: one line, a supplier's, or all. */
  marcar(lineas: readonly LineaPedido[], marcado: boolean): Promise<boolean> {
    return this.cambiarLineas(lineas, { marcado })
  }

  private cambiarLineas(lineas: readonly LineaPedido[], cambios: Partial<LineaPedido>): Promise<boolean> {
    return this.enTurno(permiso => {
      const vistas = lineas.flatMap(({ idUuid }) => this.servicio.lineas.porUuid(idUuid) ?? [])
      const cambiadas = vistas.map(linea => ({ ...linea, ...cambios }))
      return this.servicio.guardarLineas(this.pedido, cambiadas, vistas, permiso)
    })
  }

  async moverAProveedor(linea: LineaPedido) {
    const proveedores = buscar('ListaProveedores')
    if (!proveedores.opciones.length) return mostrarAviso('Proveedor', 'No hay proveedores disponibles')
    const idProveedor = await elegirOpcion(
      'Mover a proveedor',
      [...proveedores.opciones, { valor: '', etiqueta: 'Sin proveedor' }],
      linea.idProveedor,
    )
    if (idProveedor === undefined || idProveedor === linea.idProveedor) return
    const nombreProveedor = proveedores.porUuid(idProveedor)?.nombre ?? ''
    await this.cambiarLineas([linea], { idProveedor, nombreProveedor })
  }

  cambiarDatos(datos: Pick<PedidoProveedor, 'titulo' | 'notas'>): Promise<boolean> {
    return this.enTurno(permiso => this.servicio.cambiar(this.pedido, datos, permiso))
  }
}
