import { autorun, makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { mensajeDeError } from '#data/cloud/errores'
import { leerKardex, type MovimientoLibro } from '#data/ledger/leerLibro'
import { elegirArticulo, escanearArticulo } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { motivoAjuste, tipoMovimiento } from '../motivos'

/** Every movement of one product's stock, with what there was after it. */
export class ControladorKardex {
  private elegido: string | undefined
  private movimientos: readonly MovimientoLibro[] = []
  private leidos: string | undefined
  falla: string | undefined
  readonly lista = new ListaFiltrada<MovimientoLibro>({
    fuente: () => ({ todos: this.movimientos, cargada: this.leidos === this.elegido, falla: this.falla }),
    clave: ({ id }) => id,
    texto: ({ tipo, motivo, nota, usuario, cantidad }) => [
      tipoMovimiento(tipo),
      motivoAjuste(motivo),
      nota,
      usuario,
      Math.abs(cantidad),
    ],
    entra: ({ anulado, cantidad }) => !anulado && cantidad !== 0,
    fecha: ({ fecha }) => fecha,
    filtros: [
      { clave: 'entradas', grupo: 'sentido', etiqueta: 'Entradas', pasa: ({ cantidad }) => cantidad > 0 },
      { clave: 'salidas', grupo: 'sentido', etiqueta: 'Salidas', pasa: ({ cantidad }) => cantidad < 0 },
    ],
  })
  private readonly soltar: () => void

  constructor(articulo?: string) {
    this.elegido = articulo
    makeAutoObservable<this, 'movimientos' | 'soltar'>(
      this,
      { lista: false, movimientos: observableRef, soltar: false },
      { autoBind: true },
    )
    // A sale made meanwhile shows at once.
    this.soltar = autorun(() => {
      void this.articulo?.stock
      void this.recargar()
    })
  }

  alCerrar() {
    this.soltar()
  }

  get articulo(): Articulo | undefined {
    return this.elegido ? buscar('ListaArticulos').porUuid(this.elegido) : undefined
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
  }

  private async recargar() {
    const { articulo } = this
    if (!articulo) return
    try {
      const movimientos = await leerKardex(articulo.idArticulo)
      if (articulo.idUuid !== this.elegido) return
      runInAction(() => {
        this.movimientos = movimientos.reverse()
        this.leidos = articulo.idUuid
        this.falla = undefined
      })
    } catch (error) {
      runInAction(() => {
        this.falla = `No se pudo cargar el kardex: ${mensajeDeError(error, 'inténtalo otra vez')}`
      })
    }
  }
}
