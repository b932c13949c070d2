import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { mensajeDeError } from '#data/cloud/errores'
import { folioDeUuid } from '#data/database/ids'
import { elegirArticulo } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisoError, avisoValidacion } from '#ui/dialogs/avisos'
import { leerDinero } from '#ui/text/formato'
import { obtenerIngresos } from '../receipts/ServicioIngresos'
import { leerSeriesCapturadas } from '../series'
import { obtenerSeries } from './ListaSeries'

/** Enters numbered units, or joins them to the sale with which they left. */
export class ControladorSeries {
  articulo: Articulo | undefined
  series = ''
  meses = '0'
  folio = ''
  /** Number of the receipt with which they came. */
  ingreso = ''
  nota = ''
  ocupado = false

  constructor() {
    makeAutoObservable(this, { articulo: observableRef }, { autoBind: true })
  }

  async elegirArticulo() {
    const articulo = await elegirArticulo('Artículo con serie')
    if (articulo)
      runInAction(() => {
        this.articulo = articulo
      })
  }

  /** One number below the other. */
  escanear(codigo: string) {
    this.series = [this.series.trim(), codigo.trim().toUpperCase()].filter(Boolean).join('\n')
  }

  private get datos() {
    const series = leerSeriesCapturadas(this.series)
    const mesesGarantia = Math.max(0, Math.trunc(leerDinero(this.meses) ?? 0))
    return this.articulo && series.length ? { articulo: this.articulo, series, mesesGarantia } : undefined
  }

  async registrar() {
    const { datos } = this
    if (!datos) return avisoValidacion('Elige el artículo y captura al menos una serie.')
    await this.hacer('No se pudieron registrar', async () => {
      const idIngreso = await this.buscarIngreso()
      const deAlta = { ...datos, idIngreso, nota: this.nota.trim() }
      const { agregadas, repetidas } = await obtenerSeries().altaSeries(deAlta)
      const repetida = repetidas.length ? `; ya existían: ${repetidas.join(', ')}` : ''
      return `Registradas ${agregadas.length}${repetida}`
    })
  }

  private async buscarIngreso(): Promise<string> {
    const numero = this.ingreso.replace('#', '').trim()
    if (!numero) return ''
    const { ingresos } = obtenerIngresos()
    await ingresos.carga
    const ingreso = ingresos.todos.find(({ idUuid }) => folioDeUuid(idUuid) === numero)
    if (!ingreso) throw new Error(`no hay un ingreso #${numero}`)
    return ingreso.idUuid
  }

  async ligar() {
    const { datos } = this
    const folio = this.folio.trim()
    if (!datos || !folio) return avisoValidacion('Elige artículo, escribe el folio y las series.')
    await this.hacer('No se pudieron ligar', async () => {
      await buscar('ListaVentas').carga
      const venta = buscar('ListaVentas').todos.find(
        otra => otra.tipoDocumento === 'VENTA' && otra.folio.toUpperCase() === folio.toUpperCase(),
      )
      if (!venta) throw new Error(`no hay una venta con el folio ${folio}`)
      await obtenerSeries().vender(datos, venta)
      return `${datos.series.length} serie(s) ligadas a la venta ${venta.folio}`
    })
  }

  private async hacer(alFallar: string, accion: () => Promise<string>) {
    if (this.ocupado) return
    this.ocupado = true
    try {
      const hecho = await accion()
      runInAction(() => {
        this.series = ''
      })
      avisarHecho(hecho, 'Series')
    } catch (error) {
      await avisoError(`${alFallar}: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
    } finally {
      runInAction(() => {
        this.ocupado = false
      })
    }
  }
}
