import { autorun, makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { mensajeDeError } from '#data/cloud/errores'
import { leerKardex, type MovimientoLibro } from '#data/ledger/leerLibro'
import { elegirArticulo, escanearArticulo } from '#features/catalogue/puertas'
import { conAnteriores } from '#features/sales/conAnteriores'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { tipoMovimiento } from '../motivos'
import { detalleMovimiento, fuentesDeDetalle, reporteKardex } from './reporteKardex'

/** Every movement of one product's stock in a branch, with what there was after it. */
export class ControladorKardex {
  private elegido: string | undefined
  private movimientos: readonly MovimientoLibro[] = []
  /** Of which product, and in which branch. */
  private leidos: string | undefined
  /** Chosen by hand; else the one where this till stands. */
  private otraSucursal: string | undefined
  private fallo: { readonly de: string | undefined; readonly porque: string } | undefined
  readonly lista = new ListaFiltrada<MovimientoLibro>({
    fuente: () => ({
      todos: this.leido ? this.movimientos : [],
      cargada: this.leido || !this.seEspera,
      falla: this.fallo?.de === this.buscados ? this.fallo?.porque : undefined,
      reintentar: this.recargar,
    }),
    clave: ({ id }) => id,
    texto: movimiento => [
      tipoMovimiento(movimiento),
      detalleMovimiento(movimiento),
      movimiento.usuario,
      Math.abs(movimiento.cantidad),
    ],
    textoCon: fuentesDeDetalle,
    entra: ({ anulado, cantidad }) => !anulado && cantidad !== 0,
    fecha: ({ fecha }) => fecha,
    filtros: [
      { clave: 'entradas', grupo: 'sentido', etiqueta: 'Entradas', pasa: ({ cantidad }) => cantidad > 0 },
      { clave: 'salidas', grupo: 'sentido', etiqueta: 'Salidas', pasa: ({ cantidad }) => cantidad < 0 },
    ],
  })
  readonly #soltar: () => void

  constructor(articulo?: string) {
    this.elegido = articulo
    makeAutoObservable<this, 'movimientos'>(
      this,
      { lista: false, movimientos: observableRef },
      { autoBind: true },
    )
    // A sale made meanwhile shows at once.
    this.#soltar = autorun(() => {
      void this.delCatalogo?.stock
      void this.sucursal
      void this.recargar()
    })
  }

  alCerrar() {
    this.#soltar()
  }

  private get delCatalogo(): Articulo | undefined {
    return this.elegido ? buscar('ListaArticulos').porUuid(this.elegido) : undefined
  }

  /** Nobody waits for one that was deleted or joined to another since its page was opened. */
  private get seEspera(): boolean {
    return this.elegido !== undefined && (this.delCatalogo !== undefined || !buscar('ListaArticulos').cargada)
  }

  private get buscados(): string | undefined {
    return this.elegido && `${this.elegido} ${this.sucursal}`
  }

  /** Else what is there belongs to another product or branch. */
  get leido(): boolean {
    return this.leidos !== undefined && this.leidos === this.buscados
  }

  /** With what there is of it in the branch that is shown, once that is read. */
  get articulo(): Articulo | undefined {
    const { delCatalogo } = this
    if (!delCatalogo || !this.leido) return delCatalogo
    return { ...delCatalogo, stock: this.movimientos[0]?.saldo ?? 0 }
  }

  /** What is listed, on paper. A period in which nothing moved has the stock of its own end, not that of today. */
  reporte(): DocumentoReporte {
    const { visibles, rango } = this.lista
    const ultimo = this.movimientos.find(({ fecha }) => !rango || (fecha && fecha < rango.hasta))
    const articulo = { ...this.articulo!, stock: ultimo?.saldo ?? 0 }
    return reporteKardex(articulo, visibles.toReversed(), rango, this.sucursal)
  }

  get sucursal(): string {
    return this.otraSucursal ?? buscar('ListaSucursales').aqui.idUuid
  }

  verSucursal(idSucursal: string) {
    this.otraSucursal = idSucursal
  }

  async buscarArticulo() {
    const articulo = await elegirArticulo('Kardex de…')
    if (articulo) this.elegir(articulo)
  }

  escanear(codigo: string) {
    return escanearArticulo('Kardex de…', codigo, this.elegir)
  }

  private elegir({ idUuid }: Articulo) {
    this.elegido = idUuid
    // What was looked for among another one's movements would hide those of this one.
    this.lista.buscar('')
  }

  private async recargar() {
    const { delCatalogo: articulo, sucursal, buscados } = this
    if (!articulo) return
    try {
      const movimientos = await leerKardex(articulo.idArticulo, sucursal)
      if (buscados !== this.buscados) return
      runInAction(() => {
        this.movimientos = movimientos.reverse()
        this.leidos = buscados
        this.fallo = undefined
      })
      // Sales of long ago aren't in memory, and only they know their folio.
      const documentos = new Set(movimientos.flatMap(({ documento }) => documento ?? []))
      void conAnteriores(ventas => ventas.traer([...documentos]))
    } catch (error) {
      runInAction(() => {
        const porque = `No se pudo cargar el kardex: ${mensajeDeError(error, 'inténtalo otra vez')}`
        this.fallo = { de: buscados, porque }
      })
    }
  }
}
