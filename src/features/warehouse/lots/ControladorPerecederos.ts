import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { type LoteStock, lotesActivosLocales } from '#business/article/lotes'
import { mensajeDeError } from '#data/cloud/errores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { buscar } from '#registry'
import { hoy } from '#ui/hoy'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { calcularFrescura, FRESCURAS, type SemaforoFrescura } from './frescura'

export interface LotePerecedero {
  lote: LoteStock
  articulo: Articulo
  frescura: SemaforoFrescura
}

const ORDEN = Object.keys(FRESCURAS)

/** The batches of goods that don't keep, those first that must go today. */
export class ControladorPerecederos {
  private lotes: readonly LoteStock[] | undefined
  private falla: string | undefined
  readonly lista = new ListaFiltrada<LotePerecedero>({
    fuente: () => ({ todos: this.perecederos, cargada: this.lotes !== undefined, falla: this.falla }),
    clave: ({ lote }) => lote.id,
    texto: ({ articulo, lote }) => [articulo.nombre, articulo.sku, lote.calidad],
    ordenes: { frescura: { etiqueta: 'Primero lo urgente', por: ({ frescura }) => ORDEN.indexOf(frescura) } },
    filtros: [{ clave: 'rematar', etiqueta: 'Rematar hoy', pasa: ({ frescura }) => frescura !== 'verde' }],
  })
  private readonly soltar: () => void

  constructor() {
    makeAutoObservable<this, 'lotes' | 'soltar'>(
      this,
      { lista: false, lotes: observableRef, soltar: false },
      { autoBind: true },
    )
    this.soltar = alCambiarTabla('lotes_local', () => void this.recargar())
    void this.recargar()
  }

  alCerrar() {
    this.soltar()
  }

  private get perecederos(): LotePerecedero[] {
    return (this.lotes ?? []).flatMap(lote => {
      const articulo = buscar('ListaArticulos').porNumero(lote.idArticulo)
      if (!articulo?.perecedero || lote.existencia <= 0.0005) return []
      return { lote, articulo, frescura: calcularFrescura(lote, articulo.vidaUtilDias, hoy()) }
    })
  }

  private async recargar() {
    try {
      const lotes = await lotesActivosLocales()
      runInAction(() => {
        this.lotes = lotes
        this.falla = undefined
      })
    } catch (error) {
      runInAction(() => {
        this.falla = mensajeDeError(error)
      })
    }
  }
}
