import { makeAutoObservable, runInAction } from 'mobx'
import { buscar } from '#app/registry'
import type {} from '#data/settings/PreferenciasApp'
import type { Articulo } from '#features/catalogue/Articulo'
import { obtenerIndiceBusqueda } from '#features/catalogue/IndiceBusqueda'
import type {} from '#features/catalogue/ListaArticulos'
import { mostrarAviso } from '#ui/avisos'
import { formatearCantidad } from '#ui/formato'
import { articuloDeCodigoBascula, leerConfigEtiqueta } from './codigoBascula'
import { coincidenciaUnica, resolverEscaneo, separarCantidad } from './escaneo'
import type { LineasVenta } from './LineasVenta'
import { elegirArticuloEscaneado } from './preguntas'

const VISIBLES = 6
/** A scanner types faster than this between two keys, and nobody reads what it would find halfway. */
const PAUSA_MS = 70

const articulos = () => buscar('ListaArticulos').todos
const buscarTexto = (texto: string) => obtenerIndiceBusqueda().buscarYOrdenar(articulos(), texto)

/** The field into which everything is typed and scanned. */
export class BuscadorVenta {
  texto = ''
  /** What the results on screen were found for. */
  consulta = ''
  resaltado = 0
  private espera: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly lineas: LineasVenta) {
    makeAutoObservable<this, 'lineas' | 'espera'>(this, { lineas: false, espera: false }, { autoBind: true })
  }

  get resultados(): readonly Articulo[] {
    return this.consulta ? buscarTexto(this.consulta).slice(0, VISIBLES) : []
  }

  get sinCoincidencias(): boolean {
    return this.consulta !== '' && this.resultados.length === 0
  }

  escribir(texto: string) {
    this.texto = texto
    this.resaltado = 0
    clearTimeout(this.espera)
    const { codigo } = separarCantidad(texto)
    if (codigo) this.espera = setTimeout(() => this.consultar(codigo), PAUSA_MS)
    else this.consulta = ''
  }

  limpiar() {
    this.escribir('')
  }

  mover(paso: number) {
    const { length } = this.resultados
    if (length > 0) this.resaltado = (this.resaltado + paso + length) % length
  }

  /** Enter: a code goes straight into the sale; of a name the user has seen what it finds. */
  async enviar(): Promise<void> {
    const { cantidad, codigo, dada } = separarCantidad(this.texto)
    const visto = this.consulta === codigo ? this.resultados[this.resaltado] : undefined
    const senalado = this.resaltado > 0 ? visto : undefined
    if (!codigo) {
      const { elegida } = this.lineas
      this.limpiar()
      if (dada && elegida) this.lineas.cambiarCantidad(elegida, cantidad)
      return
    }
    // The field is free for the next scan before this one has found its article.
    this.limpiar()
    if (senalado) await this.agregar(senalado, cantidad)
    else await this.procesarEscaneo(codigo, cantidad, visto)
  }

  /** One of the results was touched. */
  elegir(articulo: Articulo) {
    const { cantidad } = separarCantidad(this.texto)
    this.limpiar()
    return this.agregar(articulo, cantidad)
  }

  async agregar(articulo: Articulo, cantidad = 1) {
    if (!(await this.lineas.agregarArticulo(articulo, cantidad))) return
    const veces = cantidad > 1 ? `${formatearCantidad(cantidad)}x ` : ''
    this.avisar('Artículo', `${veces}${articulo.nombre} agregado a la venta`)
  }

  /** `respaldo` is what a name stands for, where the user has had it before his eyes. */
  async procesarEscaneo(texto: string, cantidad = 1, respaldo?: Articulo): Promise<void> {
    const codigo = texto.trim()
    if (!codigo || (await this.agregarPesado(codigo))) return
    const resultado = resolverEscaneo(codigo, articulos(), buscarTexto)
    const articulo =
      coincidenciaUnica(resultado) ??
      (resultado.tipo === 'nombre' ? respaldo : undefined) ??
      (await elegirArticuloEscaneado(resultado.articulos))
    if (articulo) await this.agregar(articulo, cantidad)
    else if (resultado.tipo === 'ninguno')
      this.avisar('Artículo no encontrado', `No existe ningún artículo con el código: ${codigo}`, 3)
  }

  alCerrar() {
    clearTimeout(this.espera)
  }

  /** A label of the scale: which article, and how many kilos. */
  private async agregarPesado(codigo: string): Promise<boolean> {
    if (!/^2\d{12}$/.test(codigo)) return false
    const config = leerConfigEtiqueta(buscar('PreferenciasApp').configBascula.etiqueta)
    const pesado = articuloDeCodigoBascula(config, codigo, articulos())
    if (!pesado) return false
    const { articulo, kilos } = pesado
    if (await this.lineas.agregarArticulo(articulo, kilos))
      this.avisar('Artículo', `${kilos.toFixed(3)} kg de ${articulo.nombre} agregado a la venta`)
    return true
  }

  private consultar(codigo: string) {
    runInAction(() => {
      this.consulta = codigo
    })
  }

  private avisar(titulo: string, mensaje: string, segundos = 2) {
    mostrarAviso(titulo, mensaje, { posicion: 'abajo', segundos })
  }
}
