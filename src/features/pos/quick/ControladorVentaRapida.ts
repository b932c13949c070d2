import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { type Articulo, sePesa } from '#business/article/Articulo'
import { sumarDias } from '#data/database/tiempo'
import { redondear2, redondear3, redondear6 } from '#data/database/valores'
import { obtenerServicioBascula } from '#features/devices/puertas'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ingresarCantidad } from '#ui/dialogs/dialogos'
import { entreEscaneos } from '#ui/dialogs/entreEscaneos'
import { hoy } from '#ui/hoy'
import { compararNombres } from '#ui/text/compararNombres'
import type { ControladorVenta } from '../ControladorVenta'
import type { OpcionesAgregar } from '../lines/LineasVenta'
import { nombreEmpaque, precioEnEmpaque } from '../lines/lineas'
import type { PestanaVenta } from '../PestanaVenta'

const MOSAICOS = 24
/** Whoever wants to sell waits no longer to see them. */
const MS_PARA_CONTAR = 1500
/** Less is the scale that trembles, not another tomato in the bag. */
export const KILOS_MAS = 0.02

/** Without putting all in order: there may be 50,000, and each sale asks anew. */
function primeros<T>(todos: readonly T[], cuantos: number, orden: (a: T, b: T) => number): readonly T[] {
  const hallados: T[] = []
  for (const uno of todos) {
    if (hallados.length === cuantos && orden(uno, hallados.at(-1)!) >= 0) continue
    const lugar = hallados.findIndex(otro => orden(uno, otro) < 0)
    hallados.splice(lugar < 0 ? hallados.length : lugar, 0, uno)
    if (hallados.length > cuantos) hallados.pop()
  }
  return hallados
}

/** How much of each article (UUID) went over the counter. */
type Vendidos = ReadonlyMap<string, number>

async function vendidosDesde(dias: number): Promise<Vendidos> {
  const hasta = new Date()
  const desde = sumarDias(hasta, -dias)
  const sumas = await obtenerLineasVendidas()
    .sumar({ desde, hasta }, 'articulo')
    .catch(() => [])
  return new Map(sumas.map(({ clave, cantidad }) => [clave, cantidad]))
}

/** What the last touch put on the ticket: "Importe" and "Caja" take its place. */
interface Tocado {
  readonly pestana: PestanaVenta
  /** Goods of several batches stand on as many lines. */
  readonly lineas: readonly { readonly clave: number; readonly antes: number; readonly ahora: number }[]
}

/** Sells by touch and by scale what goes over the counter most, into the till's own ticket. */
export class ControladorVentaRapida {
  /** The article touched or found last. */
  elegido: Articulo | undefined
  /** It was touched for what comes onto the scale next. */
  porPesar = false
  /** Today, and in the last month: whoever opens in the morning has sold nothing yet. */
  private vendidos: readonly Vendidos[] | undefined
  /** What lies on the scale and is in the ticket already. */
  #pesado: { articulo: Articulo; kilos: number } | undefined
  #tocado: Tocado | undefined
  readonly #soltar: () => void
  readonly bascula = obtenerServicioBascula()

  constructor(private readonly caja: ControladorVenta) {
    makeAutoObservable<this, 'caja' | 'vendidos'>(
      this,
      { caja: false, bascula: false, elegido: observableRef, vendidos: observableRef },
      { autoBind: true },
    )
    caja.buscador.alVender = this.vender
    // A till may show this page for weeks.
    this.#soltar = reaction(
      () => hoy().toDateString(),
      () => void this.contarVendidos(),
      { fireImmediately: true },
    )
  }

  alCerrar() {
    this.#soltar()
    const { buscador } = this.caja
    if (buscador.alVender === this.vender) buscador.alVender = undefined
  }

  private async contarVendidos() {
    const aTiempo = new Promise<Vendidos[]>(seguir => setTimeout(seguir, MS_PARA_CONTAR, []))
    const vendidos = await Promise.race([Promise.all([vendidosDesde(0), vendidosDesde(30)]), aTiempo])
    runInAction(() => {
      this.vendidos = vendidos
    })
  }

  /** Their order isn't known yet: under a finger that is about to touch one nothing changes its place. */
  get ordenando(): boolean {
    return this.vendidos === undefined
  }

  /** What sells most today, then what has sold lately; what room is left is for what has to be weighed, and then for any. */
  get articulos(): readonly Articulo[] {
    const { vendidos } = this
    if (!vendidos) return []
    const orden = (a: Articulo, b: Articulo) => {
      for (const de of vendidos) {
        const mas = (de.get(b.idUuid) ?? 0) - (de.get(a.idUuid) ?? 0)
        if (mas) return mas
      }
      return Number(sePesa(b)) - Number(sePesa(a)) || compararNombres(a.nombre, b.nombre)
    }
    return primeros(
      buscar('ListaArticulos').todos.filter(({ esServicio }) => !esServicio),
      MOSAICOS,
      orden,
    )
  }

  /** Whether the scale says what lies on it. */
  private get pesaSola(): boolean {
    return this.bascula.lectura !== undefined
  }

  /** What lies there unsold, once it is more than a scale that trembles. */
  private get cargaNueva(): number | undefined {
    const { pesoVendible = 0 } = this.bascula
    return pesoVendible >= KILOS_MAS ? pesoVendible : undefined
  }

  /**
   * A load that nobody has touched a tile for: it may be the same as before, or something else. It is named, and waits for
   * Enter or a touch.
   */
  get otraVez():
    | { readonly articulo: Articulo; readonly kilos: number; readonly importe: number }
    | undefined {
    const { elegido: articulo, cargaNueva: kilos, porPesar } = this
    if (!articulo || kilos === undefined || porPesar || !sePesa(articulo)) return undefined
    return { articulo, kilos, importe: redondear2(kilos * this.caja.lineas.pagaPor(articulo, kilos)) }
  }

  /** Sells once more what was touched last; false where nothing waits for it. */
  repetir(): boolean {
    const { otraVez } = this
    if (otraVez) void this.tocar(otraVez.articulo)
    return otraVez !== undefined
  }

  /** A tile was touched. What is weighed waits for the scale; touched again before, its kilos are typed. */
  async tocar(articulo: Articulo) {
    this.caja.buscador.dejar()
    const esperaba = this.porPesar && this.elegido === articulo
    this.elegido = articulo
    this.porPesar = false
    this.#tocado = undefined
    if (!sePesa(articulo)) return this.agregar(articulo, 1)
    if (this.cargaNueva !== undefined) return this.venderCarga(articulo, this.cargaNueva)
    if (!this.pesaSola || esperaba) return this.agregar(articulo)
    // What still lies there is sold: this touch was for it, not for what comes next.
    this.porPesar = !this.bascula.cargaTomada
  }

  /** Found by its PLU, code or name: as good as a touch for "Importe" and "Caja", also where it is no tile. */
  vender(articulo: Articulo, agregar: () => Promise<number | undefined>) {
    this.elegido = articulo
    this.porPesar = false
    this.#tocado = undefined
    // What lies there now is weighed and sold by its own dialog.
    this.#pesado = undefined
    return sePesa(articulo) ? agregar() : this.anotar(articulo, agregar)
  }

  /** The scale has something to say: one touch sells one load, and what is added to the bag is sold with it. */
  alPesar() {
    const { elegido, bascula, cargaNueva } = this
    const pesado = this.#pesado
    if (!elegido || !sePesa(elegido)) return
    const { pesoNeto = 0, lectura, cargaTomada } = bascula
    if (this.porPesar && cargaNueva !== undefined) {
      this.porPesar = false
      void this.venderCarga(elegido, cargaNueva)
    } else if (cargaTomada && lectura?.estable && pesado?.articulo === elegido) {
      const mas = redondear3(pesoNeto - pesado.kilos)
      if (mas < KILOS_MAS) return
      this.#pesado = { articulo: elegido, kilos: pesoNeto }
      void this.agregar(elegido, mas)
    }
  }

  private venderCarga(articulo: Articulo, kilos: number) {
    this.bascula.tomarCarga()
    this.#pesado = { articulo, kilos }
    return this.agregar(articulo, kilos)
  }

  private agregar(articulo: Articulo, cantidad?: number) {
    const agregar = () => this.caja.agregarArticulo(articulo, cantidad)
    return cantidad === undefined ? agregar() : this.anotar(articulo, agregar)
  }

  /** Keeps what a touch brings by itself: "Importe" and "Caja" take its place. Kilos that somebody was asked for are sold. */
  private async anotar(articulo: Articulo, agregar: () => Promise<number | undefined>) {
    const pestana = this.caja.ticketParaLoQueSigue()
    const habia = new Map(pestana.lineas.map(linea => [linea.clave, linea.cantidad]))
    // What is added to a bag belongs to the touch that sold it.
    for (const { clave, antes } of this.#tocado?.lineas ?? []) habia.set(clave, antes)
    const cantidad = await agregar()
    if (!cantidad || this.elegido !== articulo) return cantidad
    const lineas = pestana.lineas
      .filter(({ idArticulo }) => idArticulo === articulo.idArticulo)
      .map(({ clave, cantidad: ahora }) => ({ clave, antes: habia.get(clave) ?? 0, ahora }))
      .filter(({ antes, ahora }) => ahora !== antes)
    this.#tocado = { pestana, lineas }
    return cantidad
  }

  /** Sells the touched article in another way than by the piece, in place of what its touch brought. */
  private async enSuLugar(articulo: Articulo, cuanto: () => number, opciones?: OpcionesAgregar) {
    const { caja } = this
    const tocado = this.#tocado
    this.#tocado = undefined
    this.porPesar = false
    const siguen = (tocado?.pestana === caja.actual ? tocado.lineas : []).flatMap(
      ({ clave, antes, ahora }) => {
        const linea = caja.actual.lineas.find(otra => otra.clave === clave)
        return linea?.cantidad === ahora ? { linea, antes, ahora } : []
      },
    )
    for (const { linea, antes } of siguen) caja.lineas.dejarEn(linea, antes)
    const entro = await caja.agregarArticulo(articulo, cuanto(), opciones)
    if (entro) return
    // There isn't enough of it: what the touch brought stays.
    const quitado = siguen.reduce((suma, { antes, ahora }) => suma + ahora - antes, 0)
    if (quitado > 0) await caja.agregarArticulo(articulo, redondear6(quitado))
  }

  /** A whole box, for its own price. */
  async venderEmpaque() {
    const { elegido } = this
    if (!elegido) return mostrarAviso('Caja', 'Elige un artículo')
    const { kilosPorEmpaque: kilos = 0 } = elegido
    if (kilos <= 0) return mostrarAviso('Caja', 'Este artículo no tiene kilos por empaque')
    const precio = precioEnEmpaque(elegido)
    await this.enSuLugar(
      elegido,
      () => redondear3(kilos),
      precio ? { precio, nombre: nombreEmpaque(elegido) } : {},
    )
  }

  /**
   * How much more of it one gets for that: with enough of it the price goes down, also of what is on the ticket already, and one
   * gets more.
   */
  private cuantoDa(articulo: Articulo, importe: number): number {
    const { lineas, actual } = this.caja
    const hay = actual.lineas
      .filter(({ idArticulo, precioFijo }) => idArticulo === articulo.idArticulo && !precioFijo)
      .reduce((suma, linea) => suma + linea.cantidad, 0)
    const total = importe + hay * lineas.pagaPor(articulo, 0)
    let cantidad = 0
    for (;;) {
      const mas = redondear6(total / lineas.pagaPor(articulo, cantidad) - hay)
      if (mas <= cantidad) return cantidad
      cantidad = mas
    }
  }

  /** "Twenty pesos of ham", to the nearest fifty cents. */
  async venderPorImporte() {
    const { elegido, caja } = this
    const precio = elegido ? caja.lineas.pagaPor(elegido) : 0
    if (!elegido || precio <= 0) return mostrarAviso('Importe', 'Elige un artículo con precio')
    // What came from the cloud may be weighed, and still be called a piece.
    if (!elegido.permiteDecimales && !sePesa(elegido))
      return mostrarAviso('Importe', `${elegido.nombre} se vende por pieza`)
    const { respuesta: pesos, siguiente } = await entreEscaneos(escaneo =>
      ingresarCantidad({
        titulo: `Importe de ${elegido.nombre}`,
        subtitulo: 'Pesos',
        inicial: 20,
        etiqueta: 'Agregar',
        decimales: true,
        ...escaneo,
      }),
    )
    const importe = Math.round((pesos ?? 0) * 2) / 2
    if (importe > 0) await this.enSuLugar(elegido, () => this.cuantoDa(elegido, importe))
    else if (pesos) mostrarAviso('Importe', 'El importe mínimo es de $0.50')
    if (siguiente) caja.lineas.escanear(siguiente)
  }
}
