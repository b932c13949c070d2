/*
 * Holds what is being captured about the numbered units of one product and saves it, as new stock
 * or as part of a sale. Text fields change through typing or scanning; a getter turns them into
 * clean data, and both saving methods pass that through one runner that blocks double saves,
 * reports the outcome and takes the saved numbers out of the field. Meanwhile a reaction writes
 * the unsaved capture to the preferences as a draft, and the constructor reads it back. The draft
 * lasts as long as the series field has text.
 */
import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { contarSeries, leerSeriesCapturadas } from '#business/goods/leerSeriesCapturadas'
import { mensajeDeError } from '#data/cloud/errores'
import { folioDeUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { registrarOperacion } from '#data/sync/operaciones'
import { cambioArticulo } from '#features/catalogue/partesArticulo'
import { cargarCodigos, elegirArticulo, leerCodigo } from '#features/catalogue/puertas'
import { traerPorFolio } from '#features/sales/traerPorFolio'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { avisarHecho, avisoError, avisoValidacion } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { claveBorrador, NOMBRE } from '#ui/forms/borradores'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { obtenerIngresos } from '../receipts/ServicioIngresos'
import { ligarSeries } from './seriesDeVenta'

/** More numbers than pieces: mostly one was scanned twice, or its box too. */
async function caben({
  articulo,
  series,
}: {
  articulo: Articulo
  series: readonly string[]
}): Promise<boolean> {
  const lista = obtenerSeries()
  // Without the loaded list, numbers known already would count as new and the question would come
  // up needlessly.
  await lista.carga
  const stock = buscar('ListaArticulos').porUuid(articulo.idUuid)?.stock ?? articulo.stock
  const deAqui = lista.enSucursal(articulo, idSucursalActual() ?? MATRIZ)
  // Known numbers add nothing, since they aren't entered twice. With 3 here and a stock of 5,
  // scanning 3 of which 1 is known gives 3 + 2 = 5 and passes; one more unknown gives 6 and asks.
  const habria = deAqui.length + series.filter(s => !lista.buscarSerie(articulo, s)).length
  if (habria <= stock) return true
  return confirmar(
    'Más series que piezas',
    `Hay ${formatearCantidad(stock)} de ${articulo.nombre}, y con estas serían ${habria} series en almacén.`,
    { confirmar: 'Registrarlas', cancelar: 'Corregir' },
  )
}

/**
 * Its numbers are asked for when it leaves, or they would lie here for good. Whoever enters them need not have the right to change
 * products. False where that was so already.
 */
async function llevarSerie({ idUuid, nombre }: Articulo): Promise<boolean> {
  // Looked up again, so the change is worked out against the article as the list has it now. If it
  // isn't there, nothing is recorded and the answer is false.
  const articulo = buscar('ListaArticulos').porUuid(idUuid)
  const cambio = articulo && cambioArticulo(articulo, { controlaSerie: true })
  if (cambio)
    await registrarOperacion({
      tipo: 'articulo.actualizar',
      registro: idUuid,
      descripcion: `${nombre}: con número de serie`,
      ...cambio,
    })
  return cambio !== undefined
}

/** Where what was captured and not saved is found again. */
export const CAPTURA = '/almacen/series?pestana=registrar'

/** Enters numbered units, or joins them to the sale with which they left. A box that is half scanned outlives a restart. */
export class ControladorSeries {
  articulo: Articulo | undefined
  series = ''
  /**
   * Kept as typed, like the other fields, so that input and draft hold the same text; it becomes a
   * number in datos.
   */
  meses = '0'
  folio = ''
  /** Number of the receipt with which they came. */
  ingreso = ''
  nota = ''
  /** They left with a sale; else they are new here. */
  paraVenta = false
  /** What came of the last ones: which of them were known already is looked up box by box. */
  hecho = ''
  ocupado = false
  /**
   * Stops the reaction that writes the draft. The draft itself stays in the preferences.
   */
  readonly alCerrar: () => void

  constructor() {
    // The article is observed by reference only, so its own fields aren't made observable.
    // autoBind lets the form hand over c.escanear as a bare callback without losing this.
    makeAutoObservable(this, { articulo: observableRef, alCerrar: false }, { autoBind: true })
    const { preferencias } = plataforma()
    const clave = claveBorrador(CAPTURA)
    const deAntes = leerObjeto(leerJson(preferencias.leer(clave)))
    // Runs before the reaction is set up. Its part up to the first await fills the fields at once,
    // so the reaction starts out from the restored text and writes only when something changes.
    if (deAntes.series) void this.seguir(deAntes)
    this.alCerrar = reaction(
      () => this.borrador,
      texto => {
        // Nothing but the way back to it is lost.
        void (texto ? preferencias.guardar(clave, texto) : preferencias.quitar(clave)).catch(() => {})
        // With the last number gone there is nothing left to come back to, so the pending entry
        // for this form ends along with the draft.
        if (!texto) buscarOpcional('ServicioPendientes')?.terminarFormulario(CAPTURA)
      },
    )
  }

  private get borrador(): string {
    const { articulo, series, meses, folio, ingreso, nota, paraVenta } = this
    // The numbers alone decide whether there is a draft: months, folio or note without any of them
    // are not kept.
    if (!series.trim()) return ''
    const de = [articulo?.nombre, contarSeries(series)].filter(Boolean).join(' · ')
    const escrito = { series, meses, folio, ingreso, nota, paraVenta }
    return JSON.stringify({ [NOMBRE]: de, articulo: articulo?.idUuid, ...escrito })
  }

  private async seguir({ articulo, paraVenta, ...textos }: Record<string, unknown>) {
    this.paraVenta = paraVenta === true
    // The draft is stored JSON of unknown shape, so each field is read as text rather than taken
    // as it comes.
    for (const campo of ['series', 'meses', 'folio', 'ingreso', 'nota'] as const)
      this[campo] = leerTexto(textos[campo])
    const lista = buscar('ListaArticulos')
    await lista.carga
    runInAction(() => {
      // Only the id was stored, and the list may take a while to load. An article chosen in the
      // meantime wins over the one from the draft.
      this.articulo ??= lista.porUuid(leerTexto(articulo))
    })
  }

  cambiar(
    cambios: Partial<
      Pick<this, 'articulo' | 'series' | 'meses' | 'folio' | 'ingreso' | 'nota' | 'paraVenta' | 'hecho'>
    >,
  ) {
    Object.assign(this, cambios)
  }

  async elegirArticulo() {
    const articulo = await elegirArticulo('Artículo con serie')
    if (articulo)
      runInAction(() => {
        this.articulo = articulo
      })
  }

  /** The barcode of a product chooses it; all else are numbers, one below the other. */
  async escanear(codigo: string) {
    await cargarCodigos()
    const { exacto, articulos } = leerCodigo(codigo)
    // Only an exact match with a single article counts as a product. No match, or two articles
    // with the same code, makes it a serial number.
    const [articulo, otro] = exacto ? articulos : []
    if (!articulo || otro) {
      runInAction(() => {
        this.series = [this.series.trim(), codigo.trim().toUpperCase()].filter(Boolean).join('\n')
      })
    } else if (this.articulo && this.articulo.idUuid !== articulo.idUuid && this.series.trim()) {
      await avisoValidacion(`Guarda primero las series de ${this.articulo.nombre}.`)
    } else {
      runInAction(() => {
        this.articulo = articulo
      })
    }
  }

  private get datos() {
    const series = leerSeriesCapturadas(this.series)
    // Whole months, not below zero: 12.7 becomes 12, -3 becomes 0, and text that yields no number
    // becomes 0.
    const mesesGarantia = Math.max(0, Math.trunc(leerDinero(this.meses) ?? 0))
    return this.articulo && series.length ? { articulo: this.articulo, series, mesesGarantia } : undefined
  }

  async registrar() {
    const { datos } = this
    if (!datos) return avisoValidacion('Elige el artículo y captura al menos una serie.')
    const falla = fallaDeNumero(this.meses, { entero: true })
    if (falla) return avisoValidacion(`Meses de garantía: ${falla}`)
    // The order matters: the question about stock and the search for the receipt come first, so
    // that answering "Corregir" or a wrong receipt number leaves nothing saved.
    await this.hacer('No se pudieron registrar', datos.series, async () => {
      if (!(await caben(datos))) return
      const idIngreso = await this.buscarIngreso()
      const deAlta = { ...datos, idIngreso, nota: this.nota.trim() }
      const lista = obtenerSeries()
      const { agregadas, repetidas } = await lista.altaSeries(deAlta)
      const { articulo, mesesGarantia: meses } = datos
      const garantia = meses ? `, ahora con garantía de ${contar(meses, ['mes', 'meses'])}` : ''
      const sigue = (serie: string) => lista.buscarSerie(articulo, serie)?.estado === 'EN_STOCK'
      // Numbers not entered again are told apart by their present state: those still in stock, and
      // those that left by sale or return. With A1 in stock, capturing A1 and B2 gives
      // "Registradas 1; ya existían: A1".
      const [aqui, fuera] = [repetidas.filter(sigue), repetidas.filter(serie => !sigue(serie))]
      const repetida = [
        aqui.length > 0 && `; ya existían: ${aqui.join(', ')}${garantia}`,
        fuera.length > 0 && `; ya habían salido: ${fuera.join(', ')}`,
      ]
        .filter(Boolean)
        .join('')
      const desdeAhora = (await llevarSerie(datos.articulo)) ? '. Desde ahora se pide su serie al salir' : ''
      return `Registradas ${agregadas.length}${repetida}${desdeAhora}`
    })
  }

  private async buscarIngreso(): Promise<string> {
    // Typed with or without the sign: "#0314-2507" and "0314-2507" find the same receipt. Left
    // empty, the units are entered without one.
    const numero = this.ingreso.replace('#', '').trim()
    if (!numero) return ''
    const { ingresos } = obtenerIngresos()
    await ingresos.carga
    const ingreso = ingresos.todos.find(({ idUuid }) => folioDeUuid(idUuid) === numero)
    // Thrown rather than shown here: the runner catches it, tells the user and leaves the captured
    // numbers in place.
    if (!ingreso) throw new Error(`no hay un ingreso #${numero}`)
    return ingreso.idUuid
  }

  async ligar() {
    const { datos } = this
    const folio = this.folio.trim()
    if (!datos || !folio) return avisoValidacion('Elige artículo, escribe el folio y las series.')
    await this.hacer('No se pudieron ligar', datos.series, async () => {
      await buscar('ListaVentas').carga
      // An older sale may be absent from the loaded list, so it is fetched by folio before the
      // list is searched.
      await traerPorFolio(folio, () => true)
      const venta = buscar('ListaVentas').todos.find(
        otra => otra.tipoDocumento === 'VENTA' && otra.folio.toUpperCase() === folio.toUpperCase(),
      )
      if (!venta) throw new Error(`no hay una venta con el folio ${folio}`)
      const completa = await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)
      if (!completa) throw new Error(`la venta ${venta.folio} no está en este equipo`)
      if (!(await ligarSeries(datos, completa))) return
      return `${datos.series.length} serie(s) ligadas a la venta ${venta.folio}`
    })
  }

  private async hacer(
    alFallar: string,
    series: readonly string[],
    accion: () => Promise<string | undefined>,
  ) {
    // Button and shortcut can both fire while a save is under way; the second call ends here. The
    // flag is set before the first await, so there is no gap between them.
    if (this.ocupado) return
    this.ocupado = true
    try {
      const hecho = await accion()
      // An action that returns no text was called off by the user: the numbers stay as they are
      // and nothing is announced.
      if (!hecho) return
      runInAction(() => {
        // An old sale is looked for in the cloud: whoever scans on meanwhile keeps those.
        this.series = leerSeriesCapturadas(this.series)
          .filter(serie => !series.includes(serie))
          .join('\n')
        this.hecho = hecho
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
