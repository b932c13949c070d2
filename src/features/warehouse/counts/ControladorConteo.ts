import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisoError, avisoValidacion, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { confirmar, ingresarTexto } from '#ui/dialogs/dialogos'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { formatearCantidad } from '#ui/text/formato'
import { leerCantidadArticulo } from '../cantidadArticulo'
import { type Conteo, diferenciaConteo, type LineaConteo } from './Conteo'
import { CONTEO_CERRADO, obtenerConteos } from './ListaConteos'
import { reporteHojaConteo } from './reportesConteo'

const contada = ({ stockContado }: LineaConteo) => stockContado !== undefined
const difiere = (linea: LineaConteo) => Boolean(diferenciaConteo(linea))

/** Walks the shelves with one count: by scanner, by search, line by line. */
export class ControladorConteo {
  private lineas: readonly LineaConteo[] = []
  private lugares = new Map<string, number>()
  contadas = 0
  distintas = 0
  cargada = false
  cerrando = false
  falla: string | undefined
  /** A scan means one more piece; otherwise it asks how many there are. */
  sumaUno = false
  readonly lista = new ListaFiltrada<LineaConteo>({
    fuente: () => ({ todos: this.lineas, cargada: this.cargada, falla: this.falla }),
    texto: linea => [linea.nombreArticulo, linea.sku, linea.codigoBarras, linea.ubicacion],
    filtros: [
      { clave: 'todas', grupo: 'estado', etiqueta: 'Todos' },
      { clave: 'pendientes', grupo: 'estado', etiqueta: 'Sin contar', pasa: linea => !contada(linea) },
      { clave: 'diferencias', grupo: 'estado', etiqueta: 'Con diferencia', pasa: difiere },
    ],
    ordenes: {
      ubicacion: { etiqueta: 'Por ubicación', por: ({ ubicacion }) => ubicacion || '\uffff' },
      nombre: { etiqueta: 'Nombre A-Z', por: ({ nombreArticulo }) => nombreArticulo },
    },
    recuerda: 'conteo',
  })

  constructor(readonly uuid: string) {
    makeAutoObservable<this, 'lineas' | 'lugares'>(
      this,
      { lista: false, lineas: observableRef, lugares: false, uuid: false },
      { autoBind: true },
    )
    void this.cargar()
  }

  get conteo(): Conteo {
    return obtenerConteos().porUuid(this.uuid)!
  }

  get abierto(): boolean {
    return this.conteo.estado === 'ABIERTO'
  }

  get todas(): readonly LineaConteo[] {
    return this.lineas
  }

  async cargar() {
    try {
      const lineas = await obtenerConteos().leerLineas(this.conteo)
      runInAction(() => {
        this.lineas = lineas
        this.lugares = new Map(lineas.map(({ idUuid }, lugar) => [idUuid, lugar]))
        this.contadas = lineas.filter(contada).length
        this.distintas = lineas.filter(difiere).length
        this.cargada = true
      })
    } catch (error) {
      runInAction(() => {
        this.falla = `No se pudo cargar el conteo: ${mensajeDeError(error, 'inténtalo otra vez')}`
      })
    }
  }

  /** The line of a scanned code: its barcode or SKU, whole. */
  private porCodigo(codigo: string): LineaConteo | undefined {
    const buscado = codigo.trim().toUpperCase()
    return this.lineas.find(
      ({ codigoBarras, sku }) => codigoBarras.toUpperCase() === buscado || sku.toUpperCase() === buscado,
    )
  }

  async escanear(codigo: string) {
    if (!this.abierto) return avisoValidacion(CONTEO_CERRADO)
    const linea = this.porCodigo(codigo)
    if (!linea) {
      return mostrarBannerAviso({
        titulo: 'No encontrado',
        mensaje: `El código "${codigo}" no está en este conteo.`,
        tono: 'error',
        segundos: 6,
      })
    }
    if (!this.sumaUno) return this.preguntar(linea)
    const cantidad = (linea.stockContado ?? 0) + 1
    if (await this.contar(linea, cantidad)) avisarHecho(linea.nombreArticulo, formatearCantidad(cantidad))
  }

  /** Asks how many there are. */
  async preguntar(linea: LineaConteo) {
    if (!this.abierto) return
    const { stockContado, sku, ubicacion, permiteDecimales, nombreArticulo } = linea
    const texto = await ingresarTexto({
      titulo: nombreArticulo,
      etiqueta: '¿Cuántos hay?',
      pista: [sku, ubicacion && `Ubic. ${ubicacion}`].filter(Boolean).join(' · '),
      inicial: stockContado === undefined ? '' : formatearCantidad(stockContado),
      tipo: permiteDecimales ? 'decimal' : 'entero',
      validar: escrito =>
        leerCantidadArticulo(escrito, linea) === undefined ? 'Escribe cuántos hay; 0 si no hay.' : undefined,
    })
    if (texto !== undefined) await this.contar(linea, leerCantidadArticulo(texto, linea)!)
  }

  /** Shown at once, and taken back where it can't be kept. */
  private async contar(vista: LineaConteo, cantidad: number): Promise<boolean> {
    const anterior = this.lineas[this.lugares.get(vista.idUuid)!]!
    // The shop goes on selling: what counts is the stock of this moment.
    const articulo = this.conteo.conHoja ? undefined : buscar('ListaArticulos').porUuid(vista.idUuid)
    const stockSistema = articulo?.stock ?? anterior.stockSistema
    this.poner({ ...anterior, stockSistema, stockContado: cantidad })
    try {
      await obtenerConteos().contar(this.conteo, vista.idUuid, cantidad, {
        contados: this.contadas,
        conDiferencia: this.distintas,
      })
      return true
    } catch (error) {
      this.poner(anterior)
      await avisoError(`No se pudo guardar: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
      return false
    }
  }

  private poner(linea: LineaConteo) {
    const lugar = this.lugares.get(linea.idUuid)!
    const anterior = this.lineas[lugar]!
    this.contadas += Number(contada(linea)) - Number(contada(anterior))
    this.distintas += Number(difiere(linea)) - Number(difiere(anterior))
    this.lineas = this.lineas.with(lugar, linea)
  }

  async imprimirHoja() {
    await obtenerConteos().imprimirHoja(this.conteo)
    await generarPdfYAbrir(reporteHojaConteo(this.conteo, this.lineas))
  }

  async cerrar() {
    if (!this.abierto || this.cerrando) return
    const sinContar = this.lineas.length - this.contadas
    const seguro = await confirmar(
      'Cerrar conteo',
      [
        `Se ajustará el stock de ${this.distintas} artículo(s) con diferencia.`,
        sinContar > 0 && `${sinContar} artículo(s) sin contar se quedan como están.`,
        'Esto no se puede deshacer.',
      ]
        .filter(Boolean)
        .join('\n'),
      { confirmar: 'Cerrar y ajustar', icono: 'lock_outlined' },
    )
    if (!seguro) return
    this.cerrando = true
    try {
      const ajustados = await obtenerConteos().cerrar(this.conteo)
      avisarHecho(`Se ajustaron ${ajustados} artículo(s).`, 'Conteo cerrado')
    } catch (error) {
      await avisoError(`No se pudo cerrar: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
    } finally {
      runInAction(() => {
        this.cerrando = false
      })
    }
  }
}
