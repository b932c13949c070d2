import { makeAutoObservable, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { type LoteStock, lotesPorArticulo } from '#business/article/lotes'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear6 } from '#data/database/valores'
import { buscar } from '#registry'
import { hoy } from '#ui/hoy'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { saldarLotes } from './cambiosLotes'
import { calcularFrescura, FRESCURAS, type SemaforoFrescura } from './frescura'

export interface LotePerecedero {
  lote: LoteStock
  articulo: Articulo
  frescura: SemaforoFrescura
}

const ORDEN = Object.keys(FRESCURAS)

/** The batches of goods that don't keep, those first that must go today. */
export class ControladorPerecederos {
  private falla: string | undefined
  readonly lista = new ListaFiltrada<LotePerecedero>({
    fuente: () => ({
      todos: this.perecederos,
      cargada: lotesPorArticulo.ahora() !== undefined,
      falla: this.falla,
    }),
    clave: ({ lote }) => lote.id,
    texto: ({ articulo, lote }) => [articulo.nombre, articulo.sku, lote.calidad],
    ordenes: { frescura: { etiqueta: 'Primero lo urgente', por: ({ frescura }) => ORDEN.indexOf(frescura) } },
    filtros: [{ clave: 'rematar', etiqueta: 'Rematar hoy', pasa: ({ frescura }) => frescura !== 'verde' }],
  })

  constructor() {
    makeAutoObservable(this, { lista: false })
    lotesPorArticulo().catch(error =>
      runInAction(() => {
        this.falla = mensajeDeError(error)
      }),
    )
  }

  private get perecederos(): LotePerecedero[] {
    return [...(lotesPorArticulo.ahora() ?? [])].flatMap(([idArticulo, lotes]) => {
      const articulo = buscar('ListaArticulos').porNumero(idArticulo)
      if (!articulo?.perecedero) return []
      // What other tills have sold is gone from the oldest ones.
      const { cambios } = saldarLotes(lotes, articulo.stock, [])
      return lotes.flatMap(lote => {
        const { cambio = 0 } = cambios.find(({ id }) => id === lote.id) ?? {}
        const existencia = redondear6(lote.existencia + cambio)
        const frescura = calcularFrescura(lote, articulo.vidaUtilDias, hoy())
        return existencia > 0.0005 ? { lote: { ...lote, existencia }, articulo, frescura } : []
      })
    })
  }
}
