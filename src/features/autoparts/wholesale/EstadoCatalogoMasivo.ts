/*
 * Reads a supplier's price list or an XML invoice, pairs its rows with the shop's products and
 * works out new costs and prices, which can be saved and taken back. Choosing a file, pasting text
 * and naming a column all end in entender, which replaces the reading and its pairs. The crossed
 * rows are derived from those pairs and the margin settings, and recomendar marks some of them.
 * Saving and undoing run through trabajar, which shows the progress and afterwards brings pairs
 * and marks up to date.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { DatosFicha } from '#business/article/FichaRefaccion'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { type FilaProducto, ImportacionProductos } from '#features/catalogue/import/puertas'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisarHecho, avisoAdvertencia, avisoError } from '#ui/dialogs/avisos'
import { Progreso } from '#ui/dialogs/Progreso'
import { ArchivoIlegible } from '#ui/files/ArchivoIlegible'
import { columnasRecordadas, elegirColumna } from '#ui/files/columnasElegidas'
import type { ColumnasElegidas, LecturaImportacion } from '#ui/files/importacion'
import { leerTablaAparte } from '#ui/files/leerTablaAparte'
import { pedirTextoPegado } from '#ui/files/pedirTextoPegado'
import type { FilasTabla } from '#ui/files/tabla'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { aparteDeFicha } from './aparteDeFicha'
import {
  type CostoDeLista,
  type CruceCosto,
  cambiaCosto,
  cambiaPrecio,
  cambiosDeCruce,
  cruzar,
  cruzarConCatalogo,
  leerListaMayorista,
  leerPreciosCfdi,
  seRecomienda,
  variacionPorcentual,
} from './cruzarLista'

const MARGEN_MAXIMO = 300
/**
 * Heads the notices. Its text is also handed to columnasRecordadas and elegirColumna, and both
 * must get the same wording.
 */
const TITULO = { titulo: 'Lista del mayorista' }
const NADA: LecturaImportacion<never> = { filas: [], errores: [], columnasSinUso: [] }
/**
 * Looks at the first 64 bytes only. Blanks or a byte order mark may stand before the first '<',
 * but no letter or digit: '  <?xml' passes, 'Clave,Costo' doesn't. Read as latin1, any byte can be
 * decoded, whatever the file's real encoding.
 */
const esXml = (bytes: Uint8Array) => /^[^\w<]*</.test(new TextDecoder('latin1').decode(bytes.subarray(0, 64)))

interface FilaPrecios extends FilaProducto {
  readonly idUuid: string
  readonly ficha: Partial<DatosFicha>
}

/**
 * Kept outside the class so that it outlives the page. The database stands beside it to tell whose
 * list it is.
 */
let abierta: { readonly base: unknown; readonly estado: EstadoCatalogoMasivo } | undefined

/**
 * A long list is worked on between two customers: whoever comes back finds it, with its marks and whatever is being
 * written. Another business has none of it.
 */
export function listaAbierta(): EstadoCatalogoMasivo {
  const base = baseLocalAbierta()
  // Compared by identity: once another database object is open, the former state is dropped and a
  // new one made. A state that is kept is refreshed before it is handed out, as products may have
  // changed in the meantime.
  const estado = abierta?.base === base ? abierta?.estado : undefined
  estado?.ponerAlDia()
  abierta = { base, estado: estado ?? new EstadoCatalogoMasivo() }
  return abierta.estado
}

/** A wholesaler's list, or a purchase invoice, held against the catalogue: what each part costs now, and should be sold for. */
export class EstadoCatalogoMasivo {
  nombre = ''
  leyendo = false
  /** Prices are being written, or taken back. */
  progreso: Progreso | undefined
  /** Percent. */
  margenMinimo = 35
  /** An invoice tells its prices without VAT. */
  conIva = false
  /**
   * While true, cruces pays no heed to conIva, and the panel hides that switch.
   */
  deFactura = false
  /** Rows of which the shop has no product. */
  private sobran = 0
  /**
   * Observed by reference only, so it must be replaced as a whole; a change inside the array would
   * not redraw anything.
   */
  private pares: Awaited<ReturnType<typeof cruzarConCatalogo>>['pares'] = []
  /** What was made of the file, and its rows as they came. */
  lectura: LecturaImportacion<CostoDeLista> = NADA
  /**
   * Kept so that usarColumna can read the same rows again without asking for the file a second
   * time.
   */
  #tabla: FilasTabla = []
  /**
   * Empty as long as no choice is known; leer then keeps the reading that was made without any.
   */
  #elegidas: ColumnasElegidas = new Map()
  readonly lista = new ListaFiltrada<CruceCosto>({
    fuente: () => this.cruces,
    texto: ({ articulo, codigo }) => [codigo, articulo.nombre, articulo.sku],
    filtros: [
      { clave: 'todos', grupo: 'costo', etiqueta: 'Todos' },
      { clave: 'suben', grupo: 'costo', etiqueta: 'Suben', pasa: uno => variacionPorcentual(uno) > 0 },
      { clave: 'bajan', grupo: 'costo', etiqueta: 'Bajan', pasa: uno => variacionPorcentual(uno) < 0 },
    ],
    ordenes: {
      lista: { etiqueta: 'Como en la lista' },
      variacion: {
        etiqueta: 'Mayor cambio',
        // Counts the size of the change and not its direction: a fall of 20 % stands before a rise
        // of 5 %.
        por: uno => Math.abs(variacionPorcentual(uno)),
        descendente: true,
      },
    },
  })
  /** Takes costs and prices over, a portion at a time, and back again. */
  readonly #precios = new ImportacionProductos<FilaPrecios>({
    diario: 'mayoristas',
    // The rows already name their product, so it is found by its idUuid and not by a code. Their
    // ficha goes to aparteDeFicha, which saves and undoes the sheet along with the prices.
    hallar: ({ idUuid }) => buscar('ListaArticulos').porUuid(idUuid),
    aparte: aparteDeFicha(({ ficha: columnas }) => ({ columnas })),
  })

  /**
   * autoBind is needed because the panel hands methods on bare, such as c.fijarMargen and
   * c.leerTexto; without it they would lose their object.
   */
  constructor() {
    makeAutoObservable<this, 'pares'>(
      this,
      { lista: false, pares: observableRef, lectura: observableRef },
      { autoBind: true },
    )
  }

  get cruces(): readonly CruceCosto[] {
    const { margenMinimo, conIva, deFactura } = this
    // The switch keeps its value for the next list but doesn't count for an invoice: conIva true
    // with deFactura true gives false.
    const como = { margenMinimo, conIva: conIva && !deFactura }
    return this.pares.map(({ fila, articulo, dudosa }) => cruzar(fila, articulo, como, dudosa))
  }

  get hayUltima(): boolean {
    return this.#precios.hayUltima
  }

  /**
   * While this holds, leer and usarColumna return without doing anything, so a reading can't
   * replace the pairs that are being saved.
   */
  get ocupado(): boolean {
    return this.leyendo || this.progreso !== undefined
  }

  /** What became of the rows, and where their costs are from: it may be another column than last week. */
  get resumen(): string {
    const { pares, sobran, lectura } = this
    // With no rows at all, the first error is the whole text. Otherwise the counts follow, and
    // those with nothing to tell drop out.
    if (!lectura.filas.length && lectura.errores[0]) return lectura.errores[0].mensaje
    // A column headed plainly 'Costo' goes unmentioned; one headed 'Neto' is named, so that a
    // wrong choice is noticed.
    const deCosto = lectura.columnas?.find(({ campo }) => campo === 'costo')
    return [
      `${contar(pares.length, ['pieza', 'piezas'])} de tu catálogo`,
      sobran > 0 && `${contar(sobran, ['fila', 'filas'])} que no tienes`,
      lectura.errores.length > 0 && `${lectura.errores.length} sin número o sin costo`,
      deCosto && !/^costo$/i.test(deCosto.encabezado) && `costo de «${deCosto.encabezado}»`,
    ]
      .filter(Boolean)
      .join(' · ')
  }

  /**
   * An emptied field, a value above 300 and the margin already set change nothing: 300 is still
   * taken, 350 is not. A new margin alters the suggested prices, so the marks are set anew from
   * the recommendations.
   */
  fijarMargen(margen: number | undefined) {
    // A slip would be a price tenfold.
    if (margen === undefined || margen > MARGEN_MAXIMO || margen === this.margenMinimo) return
    this.margenMinimo = margen
    this.recomendar()
  }

  fijarConIva(conIva: boolean) {
    this.conIva = conIva
    this.recomendar()
  }

  async elegirArchivo() {
    const tipos = ['.xml', '.xlsx', '.csv', '.txt']
    // If no file is chosen, nothing is read and the list at hand stays.
    const [archivo] = await plataforma().sistema.elegirArchivos({ tipos })
    if (archivo) await this.leer(archivo)
  }

  async pegar() {
    const texto = await pedirTextoPegado()
    if (texto) await this.leerTexto(texto)
  }

  /**
   * Pasted text becomes bytes and takes the same way as a file, including the look for XML, so the
   * pasted text of an invoice is read as an invoice in spite of the name given here.
   */
  leerTexto(texto: string) {
    const bytes = new TextEncoder().encode(texto)
    return this.leer({ nombre: 'Lista pegada.csv', tipo: 'text/csv', bytes })
  }

  async leer({ nombre, bytes }: ArchivoElegido) {
    if (this.ocupado) return
    const deFactura = esXml(bytes)
    // Only defined here and run by entender, so that a file that can't be read is reported there
    // like other failures.
    const leer = async () => {
      if (deFactura) return leerPreciosCfdi(bytes)
      this.#tabla = await leerTablaAparte(bytes, nombre, '')
      const lectura = await leerListaMayorista(this.#tabla)
      // The first reading finds out the columns; only where choices are remembered for them is the
      // table read a second time.
      this.#elegidas = columnasRecordadas(TITULO.titulo, lectura) ?? new Map()
      return this.#elegidas.size ? leerListaMayorista(this.#tabla, this.#elegidas) : lectura
    }
    // Name and kind go along and are set together with the result. If the reading fails, the
    // former list keeps its own.
    await this.entender(leer, { nombre, deFactura })
  }

  /** The user says what the column in that place is; empty: nothing of use. */
  async usarColumna(lugar: number, campo: string) {
    if (this.ocupado) return
    this.#elegidas = elegirColumna(TITULO.titulo, this.lectura, this.#elegidas, lugar, campo)
    // Nothing is passed for the file, so nombre and deFactura stay as they are.
    await this.entender(() => leerListaMayorista(this.#tabla, this.#elegidas))
  }

  private async entender(leer: () => Promise<LecturaImportacion<CostoDeLista>>, archivo = {}) {
    this.leyendo = true
    try {
      // The crossing needs the products and the part sheets, so both are loaded before the rows
      // are read and paired.
      await Promise.all([buscar('ListaArticulos').carga, obtenerRefacciones().cargar()])
      const lectura = await leer()
      const { pares, sobran } = await cruzarConCatalogo(lectura.filas)
      // Set in one action, so the page doesn't show new rows with old pairs or under an old name.
      // After an await the method's own action is over, hence runInAction.
      runInAction(() => Object.assign(this, { ...archivo, lectura, pares, sobran }))
      this.lista.limpiar()
      this.recomendar()
      // Where columns can be chosen, the page says what is missing.
      if (!lectura.filas.length && !lectura.columnas) void avisoAdvertencia(this.resumen, TITULO)
      else if (lectura.filas.length && !pares.length)
        void avisoAdvertencia(
          'Ninguna pieza de la lista está en tu catálogo. Impórtalas en la otra pestaña.',
          TITULO,
        )
    } catch (error) {
      // These two kinds of error carry words meant for the user; for others a general sentence is
      // shown and the error is passed along.
      const propio = error instanceof ArchivoIlegible || (error as Error).name === 'CfdiNoSirve'
      void avisoError(propio ? (error as Error).message : 'No se pudo leer la lista.', { ...TITULO, error })
    } finally {
      runInAction(() => {
        this.leyendo = false
      })
    }
  }

  /** Marks what may be taken over without a second look. */
  private recomendar() {
    // Has to run after the pairs or settings have changed, since cruces is worked out from them.
    // Marks set before are replaced.
    this.lista.fijarMarcando(this.pares.length > 0)
    this.lista.fijarMarcados(new Set(this.cruces.filter(seRecomienda).map(({ idUuid }) => idUuid)))
  }

  async aplicar(cruces: readonly CruceCosto[]) {
    // Rows that change neither cost nor price are left out, so they are neither written nor
    // counted.
    const filas = cruces
      .filter(uno => cambiaCosto(uno) || cambiaPrecio(uno))
      .map(uno => ({ idUuid: uno.idUuid, ...cambiosDeCruce(uno) }))
    if (!filas.length) return avisoAdvertencia('En esas piezas no cambia nada.', TITULO)
    const hecho = await this.trabajar('Actualizando costos y precios…', progreso =>
      this.#precios.importar(filas, progreso),
    )
    // Undefined means that trabajar didn't finish the job or never began it, so no success is
    // told.
    if (hecho)
      avisarHecho(contar(hecho.actualizados, ['pieza actualizada', 'piezas actualizadas']), TITULO.titulo)
  }

  async deshacer() {
    const cuantas = await this.trabajar('Deshaciendo…', progreso => this.#precios.deshacerUltima(progreso))
    // Compared with undefined because zero is a result too and gets its notice.
    if (cuantas !== undefined)
      avisarHecho(`${contar(cuantas, ['pieza', 'piezas'])} como antes`, TITULO.titulo)
  }

  /**
   * Runs one job at a time: a second call gets undefined while the first is under way. A failure
   * is told here and also gives undefined, so callers need no catch of their own.
   */
  private async trabajar<R>(
    mensaje: string,
    tarea: (progreso: Progreso) => Promise<R>,
  ): Promise<R | undefined> {
    if (this.progreso) return undefined
    this.progreso = new Progreso(mensaje)
    try {
      // The await matters: without it a failing job would slip past the catch, and the progress
      // would be cleared while the job still ran.
      return await tarea(this.progreso)
    } catch (error) {
      await avisoError('No se pudo terminar. Lo que ya cambió se puede deshacer.', { ...TITULO, error })
      return undefined
    } finally {
      runInAction(() => {
        this.progreso = undefined
      })
      // Must come after progreso is cleared, since ponerAlDia returns at once while it is set.
      // Then the marks are worked out from the products as saved.
      this.ponerAlDia()
      this.recomendar()
    }
  }

  /** The products as they are now. */
  ponerAlDia() {
    if (this.progreso) return
    const lista = buscar('ListaArticulos')
    // Each pair keeps its row and gets the product as found now; a pair whose product is gone
    // drops out. Without this the costs of before would still be compared.
    this.pares = this.pares.flatMap(par => {
      const articulo = lista.porUuid(par.articulo.idUuid)
      return articulo ? [{ ...par, articulo }] : []
    })
  }
}
