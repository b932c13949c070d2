import { action, makeAutoObservable } from 'mobx'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { esMedida, seguirClaveUnidad, seVendePorKilo } from '#business/article/claveDeMedida'
import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import { detalleVariante, nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { seVeCosto } from '#business/article/visibilidad'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { ajusteRegistrado } from '#business/goods/ajusteRegistrado'
import { moverMercancia } from '#business/goods/moverMercancia'
import type { TasaIva } from '#business/price/precioConIva'
import { hayUrlLogin } from '#data/cloud/urls'
import { mismoMonto, redondear3 } from '#data/database/valores'
import { ErrorRegistroBorrado, type ParteOperacion } from '#data/records/Registros'
import { conCuenta, esperaInternet } from '#data/sync/operaciones'
import { mostrarInsigniaMotor } from '#features/assistant/insigniaMotor'
import {
  type DatosFicha,
  datosDeFicha,
  partesFicha,
  SIN_FICHA,
  seUsanFichas,
} from '#features/autoparts/DatosFicha'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import type { RelacionArticulo } from '#features/autoparts/ListaRelaciones'
import { type EtiquetaParaImprimir, etiquetaDeArticulo } from '#features/printing/labels/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { esAdministrador, puedeEditarArticulos } from '#nav/access/permisos'
import { buscar, buscarOpcional } from '#registry'
import { avisoValidacion, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { type Falla, Formulario, parteDe } from '#ui/forms/Formulario'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import { obtenerListaVariantes, textoPrecioPropio } from '../ListaVariantes'
import { aplicar } from '../partesArticulo'
import { preguntarMercancia } from '../preguntarMercancia'
import { partesRelaciones, relacionesDe } from '../relations/relaciones'
import { revisarConCatalogo } from '../revisarConCatalogo'
import { edicionArticulo, obtenerServicioArticulos } from '../ServicioArticulos'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import { CapturaVariante } from './CapturaVariante'
import { cambiosDeDatos, deltaExistencia, leerCosto, leerPrecio } from './cambiosArticulo'
import { confirmarFracciones } from './confirmarFracciones'
import { confirmarSinPrecio } from './confirmarSinPrecio'
import {
  type DatosArticulo,
  datosDeArticulo,
  datosNuevos,
  type PrecargaArticulo,
  textoCosto,
  textoPrecio,
} from './DatosArticulo'
import { existenciaDeBorrador } from './existenciaDeBorrador'
import { fallaDeEtiqueta } from './fallaDeEtiqueta'
import { sacarImagenes } from './imagenesDescripcion'
import { deltasVariantes, moverVariantes, partesVariantes } from './partesVariantes'
import { pluDeEtiqueta } from './pluDeEtiqueta'
import { type CampoConDueno, duenoDe, revisarArticulo } from './revisarArticulo'
import { sugerirSku } from './sugerirSku'

const VACIO = leerArticuloJson({})

/** The fields that a dialog begins with. */
const PRINCIPALES: readonly string[] = ['nombre', 'codigoBarras', 'sku', 'precio', 'existencia']

/** Of a product in twenty sizes whoever agrees to new costs needn't read all. */
const COSTOS_DICHOS = 5

/** What goods that are weighed begin with. */
const DE_PESO = ['unidadMedida', 'permiteDecimales', 'usaBascula', 'perecedero', 'tasaIva'] as const

/** What else stands in the same form, and is saved together with the product: the goods that came. */
interface EntradaConArticulo<E extends object = object> {
  readonly datos: E
  /** Whether that field stands there before all the others are shown. */
  esPrincipal(campo: string): boolean
  revisar(datos: DatosArticulo & E): Falla<DatosArticulo & E> | undefined
  /** Which of the touched fields belong to the product itself. */
  deArticulo(tocados: readonly (keyof DatosArticulo)[]): readonly (keyof DatosArticulo)[]
  /** `articulo`: as it is to be with these changes. */
  guardar(
    cambios: ParteOperacion | undefined,
    idUuid: string,
    articulo: Articulo,
  ): Promise<Articulo | undefined>
}

/** One product while somebody adds or changes it, in a page or in a dialog. */
export class EditorArticulo {
  readonly formulario: Formulario<DatosArticulo, Articulo>
  /** All cards, not only the few fields that the counter needs. */
  completo: boolean
  /** Somebody has just asked for the rest. */
  ampliado = false
  private cerrado = false
  /** Where somebody was writing when he asked for the rest: there he goes on. */
  enCampo?: string
  /** Its stock comes with a document; what it cost is asked instead. */
  readonly deRenglon: boolean
  readonly #entrada: EntradaConArticulo | undefined
  /** How many there are as it was written, and as whole pieces. */
  #redondeada: { escrita: string; queda: string } | undefined
  /** Its barcode, by the word of the user, though it looks like a label of the scale. */
  #codigoPropio = ''
  /** How it was sold before somebody said that it is weighed. */
  #unidadSinPesar: string | undefined
  readonly variante: CapturaVariante
  readonly #variantesVistas: readonly VarianteProducto[]
  /** The part's sheet as the user found it, stored and in the form. */
  readonly #fichaVista: FichaRefaccion | undefined
  readonly #datosVistos: DatosFicha
  readonly #relacionadosVistos: readonly RelacionArticulo[]

  constructor(
    readonly articulo?: Articulo,
    precarga?: PrecargaArticulo,
    { completo = false, entrada }: { completo?: boolean; entrada?: EntradaConArticulo } = {},
  ) {
    this.completo = completo
    this.#entrada = entrada
    this.deRenglon = precarga?.deRenglon ?? false
    const variantes = articulo ? obtenerListaVariantes().guardadas(articulo.idUuid) : []
    this.#variantesVistas = variantes
    this.#fichaVista = articulo && seUsanFichas() ? obtenerRefacciones().fichaDe(articulo) : undefined
    this.#datosVistos = articulo ? datosDeFicha(articulo) : SIN_FICHA
    this.#relacionadosVistos = articulo ? relacionesDe(articulo) : []
    const revisar = (datos: DatosArticulo) =>
      this.aLaVista(
        entrada
          ? entrada.revisar(datos)
          : revisarArticulo(datos, articulo, articulo && Object.keys(this.formulario.cambios)),
      )
    this.formulario = new Formulario<DatosArticulo, Articulo>(
      articulo
        ? { ...datosDeArticulo(articulo, variantes), ...entrada?.datos }
        : datosNuevos(VACIO, precarga, { porPeso: this.nacePorPeso }),
      {
        revisar,
        completar: async () => (await revisarConCatalogo(this.formulario, revisar)) && this.agregarEscrita(),
        guardar: async (datos, idUuid) => {
          const guardado = await this.escribir(datos, idUuid)
          // Also without a line: its photos are counted among what waits.
          if (guardado) void buscarOpcional('SincronizadorMedia')?.subir()
          return guardado
        },
        conVisto: ['existencia', 'variantes'],
        actualizar: (escrito, visto) => existenciaDeBorrador(escrito, visto, this.formulario.inicial),
        // Of all that is changed only pieces would count twice.
        yaGuardado: articulo ? ajusteRegistrado : uuid => buscar('ListaArticulos').tiene(uuid),
        alFallar: 'No se pudo guardar el artículo. Tus datos siguen en el formulario.',
        puedeEditar: puedeEditarArticulos,
      },
    )
    this.variante = new CapturaVariante(this.formulario, articulo)
    makeAutoObservable(this, { formulario: false, articulo: false, variante: false }, { autoBind: true })
    if (completo) void this.ubicar()
  }

  alCerrar() {
    this.cerrado = true
  }

  get titulo() {
    return this.articulo ? 'Editar artículo' : 'Agregar artículo'
  }

  get porPeso() {
    return moduloEnUso('precios_dia')
  }

  /** It has fields for what is weighed. */
  get conBascula() {
    return this.porPeso && !this.formulario.datos.esServicio
  }

  /** What price and cost are for: a box of fruit has a price of its own. */
  get porKilo(): string {
    return this.porPeso && this.formulario.datos.unidadMedida === 'KG' ? 'por kilo ' : ''
  }

  /** A grocer changes prices every morning, too, and most of what he adds is no fruit: it would go without its VAT. */
  private get nacePorPeso() {
    return this.porPeso && buscarOpcional('ServicioModulos')?.giro === 'central_abasto'
  }

  /** The same form, for whoever knows only the fields of a part's sheet. */
  get deFicha(): Formulario<DatosFicha & { nombre: string }> {
    return parteDe(this.formulario)
  }

  /** Its pieces are counted elsewhere: by a document, or by what came. */
  get sinExistencia() {
    return this.deRenglon || this.#entrada !== undefined
  }

  get conVariantes() {
    return moduloEnUso('variantes') && !this.formulario.datos.esServicio && !this.#entrada
  }

  /** What its price doesn't change, as it was when somebody began to type another one. */
  get precioPropio(): string {
    return this.articulo ? textoPrecioPropio(this.#variantesVistas, this.articulo) : ''
  }

  /** Whose the code is already, in words. */
  duenoDe(campo: CampoConDueno): string | undefined {
    const { falla, datos, guardando } = this.formulario
    return guardando || falla?.campo === campo ? undefined : duenoDe(campo, datos, this.articulo)
  }

  /** Another product of the same name: mostly it is the same one. */
  get tocayo(): Articulo | undefined {
    const nombre = this.formulario.datos.nombre.trim().toLowerCase()
    if (!nombre || this.formulario.guardando) return undefined
    return buscar('ListaArticulos').todos.find(
      otro =>
        otro.nombre.length === nombre.length &&
        otro.nombre.toLowerCase() === nombre &&
        otro.idUuid !== this.articulo?.idUuid,
    )
  }

  /** What is wrong with a field that nobody sees is told, and the field is shown. */
  private aLaVista(falla: Falla<DatosArticulo> | undefined): Falla<DatosArticulo> | undefined {
    const { completo, deRenglon } = this
    const entrada = this.#entrada
    if (!falla || completo) return falla
    const esPrincipal = PRINCIPALES.includes(falla.campo) || (deRenglon && falla.campo === 'costo')
    if (entrada ? entrada.esPrincipal(falla.campo) : esPrincipal) return falla
    this.verTodo()
    return { ...falla, titulo: falla.titulo ?? 'Validación' }
  }

  verTodo(enCampo?: string) {
    this.enCampo = enCampo
    this.ampliado = true
    this.completo = true
    void this.ubicar()
  }

  /** A department that products only name gets its record as soon as one may choose it. */
  private async ubicar() {
    await obtenerServicioTaxonomia().adoptarDepartamentos()
    const { idDepartamento, nombreDepartamento } = this.articulo ?? {}
    if (idDepartamento !== undefined || !nombreDepartamento) return
    const departamento = obtenerListaTaxonomia().departamentoLlamado(nombreDepartamento)
    if (departamento) this.formulario.completar('departamento', departamento.idUuid)
  }

  /** As the form has it now, saved or not: of the product, and of each size and colour. */
  etiquetas(): EtiquetaParaImprimir[] {
    const { datos } = this.formulario
    const { nombre, tasaIva } = datos
    const [sku, codigoBarras] = [datos.sku, datos.codigoBarras].map(texto => texto.trim().toUpperCase()) as [
      string,
      string,
    ]
    const precioVenta = leerPrecio(datos.precio, datos) ?? 0
    const articulo = { ...(this.articulo ?? VACIO), nombre, sku, codigoBarras, tasaIva, precioVenta }
    const tallas = this.conVariantes ? datos.variantes : []
    return [
      etiquetaDeArticulo(articulo, 1),
      ...tallas.map(talla =>
        etiquetaDeArticulo(articulo, 1, datos.mismoPrecio ? { ...talla, precio: undefined } : talla),
      ),
    ]
  }

  /** What was scanned or typed as its barcode. False where that is none: the field stays as it was. */
  leerCodigoBarras(codigo: string, antes = this.formulario.datos.codigoBarras): boolean {
    const falla = fallaDeEtiqueta(codigo)
    if (falla) mostrarAviso('Código de barras', falla)
    const plu = codigo === antes || codigo === this.#codigoPropio ? undefined : pluDeEtiqueta(codigo)
    if (plu) {
      const { unidadMedida, plu: otro } = this.formulario.datos
      this.cambiarBascula(true)
      this.formulario.cambiar('plu', plu)
      this.avisarPlu(codigo, otro === plu ? undefined : { unidadMedida, plu: otro })
    }
    const queda = falla || plu ? antes : codigo
    if (queda !== this.formulario.datos.codigoBarras) this.formulario.cambiar('codigoBarras', queda)
    return !falla
  }

  /**
   * It has the PLU of that label. Goods that were bought may bear a code that looks the same: whoever sees them says so, and they are
   * sold as `antes`.
   */
  avisarPlu(codigo: string, antes = { unidadMedida: VACIO.unidadMedida, plu: '' }) {
    const { cambiar } = this.formulario
    const { plu } = this.formulario.datos
    const esSuyo = () => {
      this.#codigoPropio = codigo
      this.cambiarUnidad(antes.unidadMedida)
      cambiar('plu', antes.plu)
      cambiar('codigoBarras', codigo)
    }
    mostrarAviso('Báscula', `Es la etiqueta de una bolsa: se anotó su PLU ${plu}`, {
      accion: {
        etiqueta: 'No, es su código',
        alPresionar: esSuyo,
        // Later it would be the code of the next product, or of none.
        mientras: () => !this.cerrado && this.formulario.datos.plu === plu,
      },
      segundos: 8,
    })
  }

  sugerirSku() {
    this.formulario.cambiar('sku', sugerirSku(this.formulario.datos.nombre))
    mostrarInsigniaMotor('SKU con', 'heuristica')
  }

  /** An invoice calls services by another unit, and what a greengrocer's goods begin with is no service's. */
  cambiarTipo(esServicio: boolean) {
    const { datos, cambiar } = this.formulario
    cambiar('esServicio', esServicio)
    if (!this.articulo && this.nacePorPeso) {
      const [suyos, otros] = [!esServicio, esServicio].map(porPeso => datosNuevos(VACIO, {}, { porPeso }))
      for (const campo of DE_PESO) if (datos[campo] === otros![campo]) cambiar(campo, suyos![campo])
    }
    this.seguirClave()
  }

  private seguirClave() {
    const { datos, cambiar } = this.formulario
    cambiar('claveUnidad', seguirClaveUnidad(datos.claveUnidad, datos))
  }

  /** Nobody weighs or measures whole kilos only, and nobody sells half a piece of what was a kilo by mistake. */
  cambiarUnidad(unidad: string) {
    const { unidadMedida: antes, existencia } = this.formulario.datos
    this.formulario.cambiar('unidadMedida', unidad)
    if (esMedida(unidad)) this.cambiarDecimales(true)
    else if (esMedida(antes) && Number.isInteger(leerDinero(existencia) ?? 0))
      this.cambiarDecimales(unidad === this.articulo?.unidadMedida && this.articulo.permiteDecimales)
    // By the piece the till asks for no weight, nor for what comes in bags of a kilo.
    const comoEra = unidad === this.articulo?.unidadMedida && !this.articulo.usaBascula
    this.formulario.cambiar('usaBascula', seVendePorKilo(unidad) && !comoEra)
    this.seguirClave()
  }

  /** The till could never sell the half that is left of what goes by the piece from now on; who only tried it changes no stock. */
  cambiarDecimales(permite: boolean) {
    const { datos, cambiar } = this.formulario
    cambiar('permiteDecimales', permite)
    if (permite) {
      if (this.#redondeada?.queda === datos.existencia) cambiar('existencia', this.#redondeada.escrita)
      return
    }
    const hay = leerDinero(datos.existencia)
    if (this.sinExistencia || hay === undefined || Number.isInteger(hay)) return
    this.#redondeada = { escrita: datos.existencia, queda: formatearCantidad(Math.round(hay)) }
    cambiar('existencia', this.#redondeada.queda)
  }

  /** What lies on the scale is sold by the kilo, and has parts; who only tried it goes on selling pieces. */
  cambiarBascula(usaBascula: boolean) {
    const { unidadMedida } = this.formulario.datos
    if (usaBascula) {
      this.#unidadSinPesar = unidadMedida
      this.cambiarUnidad('KG')
    } else if (this.#unidadSinPesar && seVendePorKilo(unidadMedida)) this.cambiarUnidad(this.#unidadSinPesar)
    this.formulario.cambiar('usaBascula', usaBascula)
  }

  alternarIva(campo: 'conIva' | 'costoConIva') {
    this.mostrarConIva({ [campo]: !this.formulario.datos[campo] })
  }

  cambiarTasa(tasaIva: TasaIva) {
    this.mostrarConIva({ tasaIva })
  }

  /** A price that nobody typed shows the same price the other way; a typed one is taken at its word. */
  private mostrarConIva(cambios: Partial<Pick<DatosArticulo, 'conIva' | 'costoConIva' | 'tasaIva'>>) {
    const { datos, cambiar } = this.formulario
    const { precioVenta, precioMayoreo, precioCompra } = this.articulo ?? {}
    const [antes, ahora] = [{ ...datos }, { ...datos, ...cambios }]
    const mostrar = (
      texto: 'precio' | 'precioMayoreo' | 'costo',
      escribir: (de: DatosArticulo) => string,
    ) => {
      if (antes[texto] === escribir(antes)) cambiar(texto, escribir(ahora))
    }
    if (precioCompra) mostrar('costo', de => textoCosto(precioCompra, de.costoConIva, de))
    if (precioVenta) mostrar('precio', de => textoPrecio(precioVenta, de.conIva, de))
    if (precioMayoreo) mostrar('precioMayoreo', de => textoPrecio(precioMayoreo, de.conIva, de))
    this.variante.mostrarComo(antes, ahora)
    Object.assign(datos, cambios)
  }

  quitarVariante(variante: VarianteProducto) {
    this.variante.quitar(
      variante,
      this.#variantesVistas.some(({ idUuid }) => idUuid === variante.idUuid),
    )
  }

  /** What a document has begun it with is no slip. */
  get sePuedeLimpiar(): boolean {
    return !this.articulo && !this.deRenglon && this.formulario.tocado
  }

  /** Empties a new product; what was typed can be had back for a moment. */
  limpiar() {
    const { formulario } = this
    const { cambios } = formulario
    this.empezarDeNuevo()
    mostrarBannerAviso({
      titulo: 'Campos limpios',
      mensaje: 'Puedes empezar de nuevo.',
      segundos: 6,
      accion: {
        etiqueta: 'Deshacer',
        alPresionar: action(() => void Object.assign(formulario.datos, cambios)),
        mientras: () => !this.cerrado,
      },
    })
  }

  /** After a new product: the next one, in the same department. */
  otro() {
    this.empezarDeNuevo(this.formulario.datos)
  }

  private empezarDeNuevo(deAntes?: DatosArticulo) {
    this.#redondeada = undefined
    this.#unidadSinPesar = undefined
    this.variante.vaciar()
    this.formulario.reiniciar(datosNuevos(VACIO, {}, { porPeso: this.nacePorPeso, deAntes }))
  }

  /** A size that was typed is meant, also by whoever saves without adding it first. */
  private async agregarEscrita(): Promise<boolean> {
    const { variante } = this
    const agregada = !this.conVariantes || !variante.empezada || variante.agregar()
    if (!agregada)
      await avisoValidacion(`La talla o color que escribiste no se pudo agregar: ${variante.falla}`)
    return agregada
  }

  private async escribir(tecleados: DatosArticulo, idUuid: string): Promise<Articulo | undefined> {
    const { articulo, formulario } = this
    // In a dialog nobody sees that another till has deleted it.
    if (articulo && !buscar('ListaArticulos').porUuid(articulo.idUuid))
      throw new ErrorRegistroBorrado(articulo.nombre)
    const datos = { ...tecleados, descripcion: await sacarImagenes(tecleados.descripcion) }
    const campos = Object.keys(articulo ? formulario.cambios : datos) as (keyof DatosArticulo)[]
    const tocados = (this.#entrada?.deArticulo(campos) ?? campos).filter(
      campo => campo === 'ubicacion' || !(campo in SIN_FICHA),
    )
    const cambios = cambiosDeDatos(datos, tocados, articulo)
    if (articulo && !(await this.costosAutorizados(articulo, datos, cambios.precioCompra ?? undefined)))
      return undefined
    const esCargo = this.deRenglon && datos.esServicio
    if (!esCargo && !(await confirmarSinPrecio(datos.nombre, cambios)))
      return this.corregir('precio', 'Escribe el precio')
    if (!articulo && !(await confirmarFracciones(datos)))
      return this.corregir('existencia', 'Escribe cuántas piezas hay')
    if (this.conVariantes) await obtenerListaVariantes().carga
    const servicio = obtenerServicioArticulos()
    const deVariantes = this.conVariantes ? deltasVariantes(datos.variantes, this.#variantesVistas) : []
    const delta = !articulo || tocados.includes('existencia') ? deltaExistencia(datos, articulo) : 0
    // What no size accounts for.
    const resto = redondear3(deVariantes.reduce((quedan, una) => quedan - una.delta, delta))
    const conocidas: ParteOperacion[] = []
    const sinPreguntas: typeof deVariantes = []
    for (const una of deVariantes) {
      const movida = await this.moverConocida(una.delta, datos, idUuid, una.variante)
      if (movida === 'cancelada') return undefined
      if (movida) conocidas.push(movida)
      else sinPreguntas.push(una)
    }
    const mercancia = resto && !this.#entrada ? await this.moverConocida(resto, datos, idUuid) : undefined
    if (mercancia === 'cancelada') return undefined
    if (mercancia) conocidas.push(mercancia)
    const opciones = {
      deltaStock: mercancia ? 0 : resto,
      documento: idUuid,
      ademas: (guardado: Articulo) => [
        ...conocidas,
        ...partesFicha(guardado, datos, this.#datosVistos, this.#fichaVista),
        ...partesRelaciones(guardado, datos.relacionados, this.#relacionadosVistos),
        ...(this.conVariantes
          ? [
              ...partesVariantes(datos, guardado, this.#variantesVistas),
              ...moverVariantes(sinPreguntas, guardado, idUuid),
            ]
          : []),
      ],
    }
    if (articulo && this.#entrada)
      return this.#entrada.guardar(
        edicionArticulo(articulo, cambios, opciones.ademas),
        idUuid,
        aplicar(articulo, cambios),
      )
    const guardado = articulo
      ? await servicio.actualizarArticuloSinConexion(articulo, cambios, opciones)
      : await servicio.crearArticuloLocal(
          { ...cambios, nombre: datos.nombre.trim() },
          { ...opciones, idUuid },
        )
    mostrarBannerAviso({ ...textosGuardado(guardado, !articulo), tono: 'exito', segundos: 3 })
    return guardado
  }

  /** Of goods that are known by their number, or came on some day: which are there, which aren't? Nothing for all others. */
  private async moverConocida(
    cantidad: number,
    datos: DatosArticulo,
    documento: string,
    variante?: VarianteProducto,
  ): Promise<ParteOperacion | 'cancelada' | undefined> {
    const { articulo } = this
    const { nombre, codigoBarras, controlaSerie, perecedero, esServicio } = datos
    // The first goods of a product have no batch to be of.
    if (esServicio || !(controlaSerie || (articulo && perecedero))) return undefined
    const suyo = {
      ...(articulo ?? VACIO),
      nombre: nombreConVariante(nombre, variante),
      codigoBarras,
      controlaSerie,
      perecedero,
    }
    const dicho = await preguntarMercancia(
      suyo,
      Math.abs(cantidad),
      { variante: variante?.idUuid },
      { conLote: articulo !== undefined, sinVariante: true },
    )
    if (!dicho) return 'cancelada'
    const deTalla = datos.mismoCosto ? undefined : variante?.costo
    const costo = deTalla ?? (articulo ? undefined : leerCosto(datos.costo, datos))
    const deCual = variante && `Existencia de ${detalleVariante(variante.talla, variante.color)}`
    return moverMercancia([{ articulo: articulo?.idUuid ?? documento, cantidad, costo, ...dicho }], {
      documento,
      motivo: 'CORRECCION',
      nota: deCual ?? (articulo ? 'Edición de artículo' : 'Existencia inicial'),
    })
  }

  private corregir(campo: 'precio' | 'existencia', mensaje: string): undefined {
    this.formulario.marcar({ campo, mensaje })
  }

  /** A size that costs something else is as much a change as the product itself. */
  private async costosAutorizados(
    { nombre, precioCompra }: Articulo,
    { variantes, mismoCosto }: DatosArticulo,
    nuevo = precioCompra,
  ): Promise<boolean> {
    const deTallas = (this.conVariantes ? variantes : []).flatMap(variante => {
      const vista = this.#variantesVistas.find(({ idUuid }) => idUuid === variante.idUuid)
      if (!vista) return []
      const antes = vista.costo ?? precioCompra
      const ahora = (mismoCosto ? undefined : variante.costo) ?? nuevo
      // It only follows the product.
      if (antes === precioCompra && ahora === nuevo) return []
      return { de: nombreConVariante(nombre, variante), antes, ahora }
    })
    const cambian = [{ de: nombre, antes: precioCompra, ahora: nuevo }, ...deTallas].filter(
      ({ antes, ahora }) => !mismoMonto(ahora, antes),
    )
    if (!cambian.length) return true
    const lineas = cambian.slice(0, COSTOS_DICHOS).flatMap(({ de, antes, ahora }) => [
      `Cambiar costo de «${de}»`,
      // A service costs nothing: whoever makes one of a product may not know what that was.
      ...(seVeCosto() ? [`De ${formatearDinero(antes)} a ${formatearDinero(ahora)}`] : []),
    ])
    if (cambian.length > COSTOS_DICHOS) lineas.push(`… y ${cambian.length - COSTOS_DICHOS} más`)
    return Boolean(await pedirPermiso('acc.inventario.cambio_costo', { lineas }))
  }
}

function textosGuardado({ nombre }: Articulo, nuevo: boolean) {
  if (esperaInternet())
    return {
      titulo: 'Offline',
      mensaje: nuevo
        ? `Producto ${nombre} guardado localmente. Se subirá al tener internet.`
        : 'Cambios guardados localmente. Se subirán al tener internet.',
    }
  if (!conCuenta()) {
    const que = nuevo ? `Producto ${nombre} guardado` : 'Cambios guardados'
    // An employee can't give the shop an account.
    const aviso = hayUrlLogin() && esAdministrador() ? ' Regístrate para no perder tus datos.' : ''
    return { titulo: 'Guardado', mensaje: `${que} en este equipo.${aviso}` }
  }
  return {
    titulo: 'Guardado',
    mensaje: nuevo ? `El producto ${nombre} ya está en el inventario.` : `Cambios guardados: ${nombre}`,
  }
}

/** The editor of a product whose goods have come, and its form, with the fields of both. */
export function editarConEntrada<E extends object>(articulo: Articulo, entrada: EntradaConArticulo<E>) {
  const editor = new EditorArticulo(articulo, undefined, {
    entrada: entrada as unknown as EntradaConArticulo,
  })
  return { editor, f: editor.formulario as unknown as Formulario<DatosArticulo & E, Articulo> }
}
