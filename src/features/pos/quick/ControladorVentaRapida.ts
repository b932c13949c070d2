import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type Articulo, sePesa } from '#business/article/Articulo'
import { redondear3, redondear6 } from '#data/database/valores'
import { obtenerServicioBascula } from '#features/devices/puertas'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ingresarCantidad } from '#ui/dialogs/dialogos'
import { compararNombres } from '#ui/text/compararNombres'
import type { ControladorVenta } from '../ControladorVenta'
import { nombreEmpaque, precioEnEmpaque } from '../lines/lineas'

const MOSAICOS = 24
/** Less is the scale that trembles, not another tomato in the bag. */
export const KILOS_MAS = 0.02

/** Sells by touch and by scale what goes over the counter most, into the till's own ticket. */
export class ControladorVentaRapida {
  /** What is put on the scale next is this. */
  elegido: Articulo | undefined
  /** How much of each article went over the counter today. */
  private vendidos: ReadonlyMap<string, number> = new Map()
  /** What lies on the scale and is in the ticket already. */
  private pesado: { articulo: Articulo; kilos: number } | undefined
  readonly bascula = obtenerServicioBascula()

  constructor(private readonly caja: ControladorVenta) {
    makeAutoObservable<this, 'caja' | 'vendidos' | 'pesado'>(
      this,
      { caja: false, bascula: false, pesado: false, elegido: observableRef, vendidos: observableRef },
      { autoBind: true },
    )
    void this.contarVendidos()
  }

  private async contarVendidos() {
    const hoy = new Date()
    const desde = new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate())
    const sumas = await obtenerLineasVendidas()
      .sumar({ desde, hasta: hoy }, 'articulo')
      .catch(() => [])
    runInAction(() => {
      this.vendidos = new Map(sumas.map(({ clave, cantidad }) => [clave, cantidad]))
    })
  }

  /** Today's best sellers first; what room is left is for what has to be weighed, and then for any. */
  get articulos(): readonly Articulo[] {
    const vendidos = (articulo: Articulo) => this.vendidos.get(articulo.idUuid) ?? 0
    const porVenta: Articulo[] = []
    const otros: Articulo[] = []
    const pesados: Articulo[] = []
    for (const articulo of buscar('ListaArticulos').todos) {
      if (articulo.esServicio) continue
      if (vendidos(articulo) > 0) porVenta.push(articulo)
      else if (sePesa(articulo)) pesados.length < MOSAICOS && pesados.push(articulo)
      else if (otros.length < MOSAICOS) otros.push(articulo)
    }
    const porNombre = (a: Articulo, b: Articulo) => compararNombres(a.nombre, b.nombre)
    return [
      ...porVenta.sort((a, b) => vendidos(b) - vendidos(a) || porNombre(a, b)),
      ...pesados.sort(porNombre),
      ...otros.sort(porNombre),
    ].slice(0, MOSAICOS)
  }

  /** Whether the scale says what lies on it. */
  private get pesaSola(): boolean {
    return this.bascula.lectura !== undefined
  }

  /** A tile was touched. What is weighed waits for the scale; touched again, its kilos are typed. */
  async tocar(articulo: Articulo) {
    const otraVez = this.elegido === articulo
    this.elegido = articulo
    if (!sePesa(articulo)) return void (await this.caja.agregarArticulo(articulo, 1))
    if (this.bascula.pesoVendible !== undefined) return this.alPesar()
    if (!this.pesaSola || otraVez) await this.caja.agregarArticulo(articulo)
  }

  /** The scale has something to say: one load is one sale, and what is added to the bag is sold with it. */
  alPesar() {
    const { elegido, bascula } = this
    if (!elegido || !sePesa(elegido)) return
    const { pesoVendible, pesoNeto = 0, lectura, cargaTomada } = bascula
    if (pesoVendible !== undefined && pesoVendible >= KILOS_MAS) {
      bascula.tomarCarga()
      this.pesado = { articulo: elegido, kilos: pesoVendible }
      void this.caja.agregarArticulo(elegido, pesoVendible)
    } else if (cargaTomada && lectura?.estable && this.pesado?.articulo === elegido) {
      const mas = redondear3(pesoNeto - this.pesado.kilos)
      if (mas < KILOS_MAS) return
      this.pesado = { articulo: elegido, kilos: pesoNeto }
      void this.caja.agregarArticulo(elegido, mas)
    }
  }

  /** A whole box, for its own price. */
  async venderEmpaque() {
    const { elegido } = this
    if (!elegido) return mostrarAviso('Caja', 'Elige un artículo')
    const { kilosPorEmpaque: kilos = 0 } = elegido
    if (kilos <= 0) return mostrarAviso('Caja', 'Este artículo no tiene kilos por empaque')
    const precio = precioEnEmpaque(elegido)
    await this.caja.agregarArticulo(elegido, kilos, precio ? { precio, nombre: nombreEmpaque(elegido) } : {})
  }

  /** "Twenty pesos of ham". */
  async venderPorImporte() {
    const { elegido, caja } = this
    const precio = elegido ? caja.lineas.pagaPor(elegido) : 0
    if (!elegido || precio <= 0) return mostrarAviso('Importe', 'Elige un artículo con precio')
    if (!elegido.permiteDecimales) return mostrarAviso('Importe', `${elegido.nombre} se vende por pieza`)
    const pesos = await ingresarCantidad({
      titulo: `Importe de ${elegido.nombre}`,
      subtitulo: 'Pesos',
      inicial: 20,
      decimales: true,
    })
    if (pesos) await caja.agregarArticulo(elegido, redondear6(pesos / precio))
  }
}
