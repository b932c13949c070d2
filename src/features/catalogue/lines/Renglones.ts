import { makeAutoObservable, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { precioConIva } from '#business/price/precioConIva'
import { nuevoUuid } from '#data/database/ids'
import { redondear2, redondear3 } from '#data/database/valores'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { conDedo } from '#ui/pantalla'
import { CANTIDAD_MAXIMA, formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { precargaDeTexto } from '../editor/precargaDeTexto'
import { obtenerListaVariantes } from '../ListaVariantes'
import { contarTallas } from '../picker/contarTallas'
import type { PiezasPorTalla } from '../picker/DialogoTallas'
import { elegirVariante } from '../picker/elegirVariante'
import { repartirEnTallas } from '../picker/repartirEnTallas'
import { cargarCodigos, hallarEntero, partirLectura, separarCantidad } from '../search/codigoEntero'
import { pareceCodigo } from '../search/coincidencias'
import { leerCodigo } from '../search/leerCodigo'
import { ofrecerArticulos } from '../search/ofrecerArticulos'
import type { Renglon } from './Renglon'

/** What a document has beside that in each of its lines, and the price where one is typed. */
type Propio<R extends Renglon> = Omit<R, Exclude<keyof Renglon, 'precio'>>

interface OpcionesRenglones<R extends Renglon> {
  /** The lines as the document holds them … */
  leer: () => readonly R[]
  /** … and what becomes of `antes`: `leer` answers them from then on, also where a store still has to save them. */
  poner: (renglones: readonly R[], antes: readonly R[]) => unknown
  /** Each change is saved at once: what is typed counts when somebody has done with it. */
  guarda?: boolean
  /** What a new line begins with; a price that was typed before it stays. Without a product it is a text or a code. */
  nuevo?: (articulo?: Articulo, precio?: string, variante?: string) => Propio<R>
  /** What one of it is worth, where no price is typed. */
  valor?: (renglon: R, articulo?: Articulo) => number
  /** What all of them come to, where that isn't just the sum of their rounded amounts. */
  sumar?: () => number
  /** Whether prices are typed with VAT. */
  conIva?: () => boolean
  /** Whether more of the same product belongs into that line; else only while its pieces are counted one by one. */
  seSuma?: (renglon: R) => boolean
  /** A paper says how many of it have come: one that is scanned is among them. */
  seSabe?: (renglon: R) => boolean
  /** A product that the catalogue hasn't got yet may be added to it on the way: its price here is what it costs. */
  conAltas?: boolean
  /** … or what the customer pays for it. */
  precioDeVenta?: boolean
  /** Lines may be texts without a product, as labour. */
  conTextos?: boolean
  /** Services are no goods: they have no stock to receive, move or give back. */
  conServicios?: boolean
  /** The document says of which size or colour its pieces are. */
  conVariantes?: boolean
  /** Goods come in many sizes at once: they are written down in one table. */
  tallasEnTabla?: boolean
  /** It tells something about products and counts nothing: each stands there once. */
  sinCantidad?: boolean
  /** Half a box or kilo of what is counted in pieces here. */
  conFracciones?: boolean
  /** What else is wrong with a line, after its name: "escribe …". */
  defecto?: (renglon: R) => string | undefined
  /** What is told of a product that the search found, in place of what the customer pays for it. */
  deHallado?: (articulo: Articulo) => readonly string[]
  /** The customer looks on while it is written: what his goods cost the shop is told nowhere. */
  anteCliente?: boolean
}

const RESULTADOS = 15

/** The lines of one document: what is scanned, chosen and typed goes through here, whatever the document is. */
export class Renglones<R extends Renglon> {
  busqueda = ''
  /** What the next line gets, typed before its product is known. */
  cantidad = '1'
  precio = ''
  /** The line whose quantity takes the cursor as soon as it is there. */
  enfocado: string | undefined
  /** What was typed elsewhere was meant for the search: the cursor follows it. */
  seBusca = false
  /** How many of each line were counted piece by piece: the same code again is one more. A quantity that was typed stands. */
  #contados = new Map<string, number>()
  #seGuarda = () => false
  #porEscanear: (() => Promise<void>)[] = []
  /** What is being typed into a line whose changes are saved at once. */
  #escrito: (Pick<Renglon, 'clave'> & { cambios: Partial<R> }) | undefined

  constructor(private readonly opciones: OpcionesRenglones<R>) {
    makeAutoObservable<this, 'opciones'>(this, { opciones: false }, { autoBind: true })
  }

  get todos(): readonly R[] {
    return this.opciones.leer()
  }

  /** Some product has a photo: on a phone all keep room for it then, and none else. */
  get conFotos(): boolean {
    return this.todos.some(renglon => {
      const articulo = this.articuloDe(renglon)
      return articulo !== undefined && imagenesArticulo(articulo).length > 0
    })
  }

  get piezas(): number {
    return redondear3(this.todos.reduce((suma, { cantidad }) => suma + cantidad, 0))
  }

  get importe(): number {
    const { sumar } = this.opciones
    return sumar
      ? sumar()
      : redondear2(this.todos.reduce((suma, renglon) => suma + this.importeDe(renglon), 0))
  }

  get conAltas(): boolean {
    return this.opciones.conAltas ?? false
  }

  get conTextos(): boolean {
    return this.opciones.conTextos ?? false
  }

  get sinCantidad(): boolean {
    return this.opciones.sinCantidad ?? false
  }

  deHallado(articulo: Articulo): readonly string[] {
    return this.opciones.deHallado?.(articulo) ?? [formatearDinero(precioConIva(articulo.precioVenta))]
  }

  get sinCostos(): boolean {
    return this.opciones.anteCliente ?? false
  }

  /** What one of it is worth. */
  valorDe(renglon: R): number {
    const { valor = ({ precio = '' }) => leerDinero(precio) ?? 0 } = this.opciones
    return valor(renglon, this.articuloDe(renglon))
  }

  importeDe(renglon: R): number {
    return redondear2(renglon.cantidad * this.valorDe(renglon))
  }

  articuloDe({ articulo }: Pick<Renglon, 'articulo'>): Articulo | undefined {
    return articulo ? buscar('ListaArticulos').porUuid(articulo) : undefined
  }

  /** Why the document can't be saved yet: its first faulty line, or what was typed and never became one. */
  get falta(): string | undefined {
    const { defectuoso: renglon, buscado } = this
    if (renglon) return `${this.nombreDe(renglon)}: ${this.defectoDe(renglon)}`
    return buscado ? `«${buscado}» se quedó en el buscador: agrégalo con Enter, o bórralo` : undefined
  }

  /** The same for `revisar` of the form whose field "lineas" they are. */
  get falla() {
    const { falta: mensaje } = this
    return mensaje === undefined ? undefined : { campo: 'lineas' as const, mensaje, titulo: 'Artículos' }
  }

  /** Where nothing else is wrong, the amount is what a document may lack: the first line that has none. */
  get sinImporte(): R | undefined {
    return this.falta === undefined ? this.todos.find(renglon => !this.valorDe(renglon)) : undefined
  }

  get defectuoso(): R | undefined {
    return this.todos.find(this.defectoDe)
  }

  nombreDe(renglon: R): string {
    const { texto, codigo, articulo = '', nombre } = renglon
    // Whoever reads that it is no longer in the catalogue must know which one.
    const suyo = () =>
      this.articuloDe(renglon)?.nombre ?? nombre ?? buscar('ListaArticulos').guardado(articulo)?.nombre
    return texto ?? codigo ?? nombreConVariante(suyo() ?? 'Artículo', this.varianteDe(renglon))
  }

  varianteDe({ variante }: Pick<Renglon, 'variante'>): VarianteProducto | undefined {
    return variante ? obtenerListaVariantes().porUuid(variante) : undefined
  }

  /** What there is of a line here: of its size, where it names one. */
  stockDe(renglon: Pick<Renglon, 'articulo' | 'variante'>): number {
    return (this.varianteDe(renglon) ?? this.articuloDe(renglon))?.stock ?? 0
  }

  /** Whether it should be said of which size or colour these pieces are. */
  llevaVariante({ articulo }: R): boolean {
    if (!articulo || !this.opciones.conVariantes || !moduloEnUso('variantes')) return false
    return obtenerListaVariantes().deArticulo(articulo).length > 0
  }

  /** Of which size or colour these are, or so many of them; where none of them says it yet, then those that are left. */
  async elegirVariante(renglon: R): Promise<void> {
    const sinDecir = !renglon.variante
    if (!(await this.repartir(renglon))) return
    if (sinDecir) await this.completarVariantes(({ articulo }) => articulo === renglon.articulo)
    if (sinDecir && this.opciones.tallasEnTabla) return this.seguirBuscando()
    // How many of it there are is typed next.
    runInAction(() => {
      this.enfocado = renglon.clave
    })
  }

  /**
   * Asks of which size or colour those are that don't say it yet: so many are this, and then the others. Whoever goes back is in the
   * document: then it is false, and what was said stands.
   */
  async completarVariantes(cuales: (renglon: R) => boolean = () => true): Promise<boolean> {
    if (moduloEnUso('variantes')) await obtenerListaVariantes().carga
    for (;;) {
      const renglon = this.todos.find(uno => !uno.variante && this.llevaVariante(uno) && cuales(uno))
      if (!renglon || !this.articuloDe(renglon)) return true
      if (!(await this.repartir(renglon))) return false
    }
  }

  private async repartir(renglon: R): Promise<boolean> {
    const articulo = this.articuloDe(renglon)
    if (articulo && !renglon.variante && this.opciones.tallasEnTabla)
      return this.ponerTallas(renglon, await contarTallas(articulo, renglon.cantidad))
    const suyos = this.todos.filter(otro => otro.articulo === renglon.articulo)
    const elegida =
      articulo &&
      (await repartirEnTallas(articulo, renglon.cantidad, {
        faltan: !renglon.variante,
        dichas: suyos.map(({ variante }) => variante),
      }))
    if (!elegida) return false
    await this.partir(renglon, elegida.cantidad, { variante: elegida.variante.idUuid } as Partial<R>)
    return true
  }

  /** A line for each size. What a paper told and nobody has counted yet stays behind them; one piece is only what a line begins with. */
  private ponerTallas(renglon: R, piezas: PiezasPorTalla | undefined): boolean {
    if (!piezas) return false
    const suma = [...piezas.values()].reduce((total, cuantas) => total + cuantas, 0)
    const resto = redondear3(renglon.cantidad - suma)
    const deTallas = Array.from(piezas, ([variante, cantidad], i) => ({
      ...renglon,
      clave: i ? nuevoUuid() : renglon.clave,
      variante,
      cantidad,
    }))
    const sinTalla = resto > 0 ? [{ ...renglon, clave: nuevoUuid(), cantidad: resto }] : []
    this.hacer(renglones =>
      renglones.flatMap(otro => (otro.clave === renglon.clave ? [...deTallas, ...sinTalla] : otro)),
    )
    return true
  }

  /** There is no half of it in this document. */
  vaEntera(renglon: R): boolean {
    const articulo = this.articuloDe(renglon)
    return articulo !== undefined && !articulo.permiteDecimales && !this.opciones.conFracciones
  }

  defectoDe(renglon: R): string | undefined {
    const { texto, codigo, cantidad, precio } = renglon
    const articulo = this.articuloDe(renglon)
    if (codigo !== undefined)
      return this.seConoce(renglon)
        ? 'elige de qué artículo es'
        : `no está en el catálogo, ${this.conAltas ? 'dalo de alta o quítalo' : 'quítalo'}`
    // Right after the start nobody knows yet what there is.
    if (texto === undefined && !articulo)
      return buscar('ListaArticulos').cargada ? 'ya no está en el catálogo, quítalo' : undefined
    if (articulo?.esServicio && !this.opciones.conServicios) return 'es un servicio y no lleva existencia'
    const entera = this.vaEntera(renglon)
    if (!(cantidad > 0) || (entera && !Number.isInteger(cantidad)))
      return entera
        ? 'escribe una cantidad entera mayor a cero'
        : 'escribe cuánto es: solo el número, mayor a cero'
    if (precio !== undefined && !((precio.trim() ? (leerDinero(precio) ?? -1) : 0) >= 0))
      return 'escribe cuánto cuesta cada uno, 0 o más'
    if (this.importeDe(renglon) >= CANTIDAD_MAXIMA)
      return 'el importe es demasiado grande, revisa cantidad y precio'
    return this.opciones.defecto?.(renglon)
  }

  private hacer(cambio: (renglones: readonly R[]) => readonly R[]): unknown {
    void this.asentar()
    const antes = this.todos
    const ahora = cambio(antes)
    return ahora === antes ? undefined : this.opciones.poner(ahora, antes)
  }

  /** More of it where pieces are being counted one by one; else a line of its own, whose quantity can be typed at once. */
  agregar(
    articulo: Articulo,
    cantidad = 1,
    { precio, variante: leida, enfocar = true }: OpcionesAgregar = {},
  ): unknown {
    const variante = this.opciones.conVariantes ? leida?.idUuid : undefined
    const sabido = precio === undefined ? this.sabidoDe(articulo, variante) : undefined
    if (sabido && cantidad === 1) {
      this.enfocado = enfocar ? sabido.clave : undefined
      return
    }
    if (!variante && this.vieneEnTallas(articulo))
      return this.agregarDeTalla(articulo, cantidad, { precio, enfocar })
    return this.hacer(renglones => {
      const suyos = renglones.filter(otro => otro.articulo === articulo.idUuid)
      const iguales = suyos.filter(
        otro => otro.variante === variante && (precio === undefined || precio === otro.precio),
      )
      const contado = sabido ?? iguales.findLast(this.seSuma) ?? esperadoDe(suyos, variante)
      const habia = sabido || contado?.esperada ? 0 : (contado?.cantidad ?? 0)
      const renglon = contado
        ? {
            ...contado,
            variante: variante ?? contado.variante,
            ...(precio !== undefined && { precio }),
            esperada: undefined,
            cantidad: this.sinCantidad ? 1 : redondear3(habia + cantidad),
          }
        : this.nuevo(
            {
              articulo: articulo.idUuid,
              variante,
              nombre: articulo.nombre,
              cantidad: this.sinCantidad ? 1 : cantidad,
            },
            precio,
            articulo,
          )
      this.#contados.set(renglon.clave, renglon.cantidad)
      if (enfocar) this.enfocado = renglon.clave
      return contado ? reemplazar(renglones, renglon) : [...renglones, renglon]
    })
  }

  /** The line whose pieces a paper has counted, until somebody counts them himself. */
  private sabidoDe({ idUuid }: Articulo, variante?: string): R | undefined {
    return this.todos.find(
      otro =>
        otro.articulo === idUuid &&
        (!variante || !otro.variante || otro.variante === variante) &&
        !this.#contados.has(otro.clave) &&
        this.opciones.seSabe?.(otro),
    )
  }

  /** So many of a line are this; the rest stays as it was, in a line behind it. */
  partir({ clave }: R, cantidad: number, cambios: Partial<R>): unknown {
    return this.hacer(renglones =>
      renglones.flatMap(otro => {
        if (otro.clave !== clave) return otro
        const resto = redondear3(otro.cantidad - cantidad)
        const parte = { ...otro, ...cambios, cantidad }
        return resto > 0 ? [parte, { ...otro, clave: nuevoUuid(), cantidad: resto }] : parte
      }),
    )
  }

  /** Its sizes have lines of their own here: one code for all of them doesn't say which came. */
  private vieneEnTallas({ idUuid }: Articulo): boolean {
    if (!this.opciones.conVariantes) return false
    const suyas = this.todos.flatMap(({ articulo, variante }) =>
      articulo === idUuid && variante ? variante : [],
    )
    return new Set(suyas).size > 1
  }

  private async agregarDeTalla(articulo: Articulo, cantidad: number, opciones: OpcionesAgregar) {
    const variante = await elegirVariante(articulo)
    return variante && variante !== 'cancelada'
      ? this.agregar(articulo, cantidad, { ...opciones, variante })
      : false
  }

  private seSuma(renglon: R): boolean {
    if (this.sinCantidad) return true
    const contado = this.#contados.get(renglon.clave) === renglon.cantidad
    return this.opciones.seSuma?.(renglon) ?? contado
  }

  private nuevo(datos: Omit<Renglon, 'clave' | 'precio'>, precio?: string, articulo?: Articulo): R {
    const propio = this.opciones.nuevo?.(articulo, precio, datos.variante)
    return { clave: nuevoUuid(), ...datos, ...propio } as unknown as R
  }

  private agregarSuelto(
    datos: Pick<Renglon, 'texto' | 'codigo' | 'nombre' | 'cantidad'>,
    precio?: string,
  ): unknown {
    return this.hacer(renglones => {
      const renglon = this.nuevo(datos, precio)
      this.enfocado = renglon.clave
      return [...renglones, renglon]
    })
  }

  /** What stood in the fields for the next line is used up with it. */
  private tomarEntrada() {
    const { cantidad: deBusqueda, dada } = separarCantidad(this.busqueda)
    const cantidad = this.cantidad.trim() ? (leerDinero(this.cantidad) ?? 0) : 1
    const precio = this.precio.trim() || undefined
    this.vaciarEntrada()
    return { cantidad: dada ? deBusqueda : cantidad, precio }
  }

  vaciarEntrada() {
    this.busqueda = ''
    this.cantidad = '1'
    this.precio = ''
  }

  /** "3*7501…" are three of it. A code is exactly that of one product, or a line that says what is wrong with it. */
  async escanear(texto: string, { enfocar = true } = {}): Promise<void> {
    if (this.#seGuarda()) return void this.#porEscanear.push(() => this.escanear(texto, { enfocar }))
    const entrada = this.tomarEntrada()
    await cargarCodigos()
    const { codigo, cantidad: leida, cantidadDada, exacto, articulos, variante } = leerCodigo(texto)
    const { nombre } = partirLectura(texto)
    const cantidad = cantidadDada ? leida : entrada.cantidad
    const [articulo, otro] = exacto ? articulos : []
    if (articulo && !otro)
      await this.agregar(articulo, cantidad, { precio: entrada.precio, variante, enfocar })
    else if (codigo) await this.agregarSuelto({ codigo, nombre, cantidad }, entrada.precio)
  }

  /** While that is so, the document is being saved, and what is scanned isn't in it any more. */
  mientras(seGuarda: () => boolean) {
    this.#seGuarda = seGuarda
  }

  /** What was scanned meanwhile is taken now. */
  async escanearPendientes(): Promise<void> {
    for (const escanear of this.#porEscanear.splice(0)) await escanear()
  }

  escribirBusqueda(texto: string) {
    this.busqueda = texto
  }

  /** No quantity is a word: whoever types one after a scan looks for the next article. */
  buscarEscrito(texto: string) {
    this.busqueda = texto
    this.seBusca = true
  }

  /** What stands above the lines is chosen: the goods are next, once the list of choices has let go of the cursor. */
  seguirBuscando() {
    // A keyboard that comes up by itself would cover the lines.
    if (!conDedo()) setTimeout(() => this.buscarEscrito(this.busqueda))
  }

  alBuscar() {
    this.seBusca = false
  }

  escribirProxima(cantidad: string) {
    this.cantidad = cantidad
  }

  escribirPrecioProximo(precio: string) {
    this.precio = precio
  }

  get buscado(): string {
    return partirLectura(this.busqueda).codigo
  }

  get ofrecidos() {
    const { conServicios } = this.opciones
    return ofrecerArticulos(this.busqueda, { maximo: RESULTADOS, conServicios })
  }

  /** False where its size had to be told and wasn't: it stands there as it was typed. */
  async elegir(articulo: Articulo): Promise<boolean> {
    const { variante } = hallarEntero(this.buscado) ?? {}
    const { busqueda, cantidad: cuantos, precio: cuesta } = this
    const { cantidad, precio } = this.tomarEntrada()
    if ((await this.agregar(articulo, cantidad, { precio, variante })) !== false) return true
    runInAction(() => {
      if (!this.busqueda) Object.assign(this, { busqueda, cantidad: cuantos, precio: cuesta })
    })
    return false
  }

  /**
   * Enter where nothing was plainly meant: a code that nobody has is kept, and labour is a line at once. Where it may have been
   * meant as a new product, a name may still be put right.
   */
  enviar(): unknown {
    const { buscado, ofrecidos, conTextos, conAltas } = this
    if (pareceCodigo(buscado) && !ofrecidos.deCodigo) return this.escanear(this.busqueda)
    const esTexto = conTextos && !conAltas && buscado && !ofrecidos.articulos.length
    return esTexto && buscar('ListaArticulos').cargada ? this.agregarTexto(buscado) : undefined
  }

  /**
   * What was typed with its price is a line, also where something like it is for sale; false where it isn't known what was meant, or
   * nothing was typed.
   */
  async agregarConPrecio(): Promise<boolean> {
    const { buscado, ofrecidos, conTextos, conAltas } = this
    const [primero] = ofrecidos.articulos
    const seSabe = conTextos && !conAltas && buscar('ListaArticulos').cargada
    if (!buscado || !this.precio.trim() || !seSabe) return false
    if (ofrecidos.seguro && primero) return this.elegir(primero)
    else if (ofrecidos.deCodigo) return false
    else if (pareceCodigo(buscado)) await this.escanear(this.busqueda)
    else await this.agregarTexto(buscado)
    return true
  }

  agregarTexto(texto: string): unknown {
    const { cantidad, precio } = this.tomarEntrada()
    return this.agregarSuelto({ texto, cantidad }, precio)
  }

  /** What was searched for in vain becomes a product, and a line. */
  async crear(): Promise<void> {
    const { busqueda } = this
    const { cantidad, precio } = this.tomarEntrada()
    const articulo = await this.darDeAlta(busqueda, precio)
    if (articulo) await this.agregar(articulo, cantidad)
  }

  /** What was typed as its price is known from there on. */
  private darDeAlta(texto: string, escrito = '') {
    const { conIva, precioDeVenta } = this.opciones
    const datos = precioDeVenta
      ? { precio: escrito, conIva: true }
      : { costo: escrito, costoConIva: conIva?.() ?? false }
    const precarga = precargaDeTexto(texto)
    return abrirFormularioArticulo({
      precarga: { ...precarga, datos: { ...precarga.datos, ...datos }, deRenglon: true },
    })
  }

  /** Whether products have the code of that line, and the user only has to say which. */
  seConoce({ codigo }: R): boolean {
    return codigo !== undefined && hallarEntero(codigo) !== undefined
  }

  /** Which product a code is: the one of several that the user picks, or a new one. */
  async resolver(renglon: R): Promise<void> {
    const { codigo = '', nombre = codigo, precio } = renglon
    const leido = nombre === codigo ? codigo : `${nombre}|${codigo}`
    const conocidos = hallarEntero(codigo)?.articulos
    const articulo = conocidos ? await elegirEntre(codigo, conocidos) : await this.darDeAlta(leido, precio)
    if (!articulo) return
    const propio = this.opciones.nuevo?.(articulo, (conocidos && precio?.trim()) || undefined)
    await this.cambiar(renglon, {
      ...propio,
      articulo: articulo.idUuid,
      nombre: articulo.nombre,
      codigo: undefined,
    } as Partial<R>)
    runInAction(() => {
      this.enfocado = renglon.clave
    })
  }

  cambiar({ clave }: Pick<Renglon, 'clave'>, cambios: Partial<R>): unknown {
    return this.hacer(renglones => {
      const renglon = renglones.find(otro => otro.clave === clave)
      const igual = Object.entries(cambios).every(([campo, valor]) => renglon?.[campo as keyof R] === valor)
      // A quantity that somebody typed was counted.
      const contado = 'cantidad' in cambios && renglon?.esperada ? { esperada: undefined } : {}
      return renglon && !igual ? reemplazar(renglones, { ...renglon, ...contado, ...cambios }) : renglones
    })
  }

  /** With every key; see `asentar`. */
  escribir({ clave }: R, cambios: Partial<R>): unknown {
    if (!this.opciones.guarda) return this.cambiar({ clave }, cambios)
    this.#escrito = { clave, cambios }
  }

  /** What was typed is done. */
  asentar(): unknown {
    const escrito = this.#escrito
    this.#escrito = undefined
    return escrito && this.cambiar(escrito, escrito.cambios)
  }

  /** One more or less; with none left the line goes. */
  sumar(renglon: R, piezas: number): unknown {
    const cantidad = redondear3(renglon.cantidad + piezas)
    this.#contados.set(renglon.clave, cantidad)
    return cantidad > 0 ? this.cambiar(renglon, { cantidad } as Partial<R>) : this.quitar(renglon)
  }

  quitar(...quitados: readonly Pick<Renglon, 'clave'>[]): unknown {
    const claves = new Set(quitados.map(({ clave }) => clave))
    return this.hacer(renglones => renglones.filter(({ clave }) => !claves.has(clave)))
  }

  /** To the place of another one. */
  mover(clave: string, lugarDe: string): unknown {
    return this.hacer(renglones => {
      const llevado = renglones.find(otro => otro.clave === clave)
      const lugar = renglones.findIndex(otro => otro.clave === lugarDe)
      return llevado && lugar >= 0
        ? renglones.filter(otro => otro !== llevado).toSpliced(lugar, 0, llevado)
        : renglones
    })
  }

  /** What came while those were being saved: lines of their own, and pieces more, whose numbers and batch nobody has told yet. */
  masQue(guardados: readonly R[]): R[] {
    const antes = new Map(guardados.map(({ clave, cantidad }) => [clave, cantidad]))
    return this.todos.flatMap(renglon => {
      const cantidad = redondear3(renglon.cantidad - (antes.get(renglon.clave) ?? 0))
      if (cantidad <= 0) return []
      // Counted as before: the next scan is one more of it.
      if (this.#contados.get(renglon.clave) === renglon.cantidad) this.#contados.set(renglon.clave, cantidad)
      return {
        ...renglon,
        cantidad,
        ...('series' in renglon && { series: [] }),
        ...('lote' in renglon && { lote: undefined }),
      }
    })
  }

  alEnfocar() {
    this.enfocado = undefined
  }
}

interface OpcionesAgregar {
  precio?: string
  /** What its code stands for, where each size has its own. */
  variante?: VarianteProducto
  /** False where quantities are typed before each scan: the cursor stays where it is. */
  enfocar?: boolean
}

/** The line that foretold these pieces: of their size, or where either of them says none. */
function esperadoDe<R extends Renglon>(suyos: readonly R[], variante?: string): R | undefined {
  const esperados = suyos.filter(({ esperada }) => esperada)
  return (
    esperados.find(otro => otro.variante === variante) ?? esperados.find(otro => !otro.variante || !variante)
  )
}

const reemplazar = <R extends Renglon>(renglones: readonly R[], nuevo: R) =>
  renglones.map(renglon => (renglon.clave === nuevo.clave ? nuevo : renglon))

const elegirEntre = (codigo: string, articulos: readonly Articulo[]): Promise<Articulo | undefined> =>
  elegirOpcion(
    codigo,
    articulos.map(articulo => ({
      valor: articulo,
      etiqueta: articulo.nombre,
      detalle: [
        claveDePieza(articulo),
        articulo.sku && `SKU ${articulo.sku}`,
        `Stock ${formatearCantidad(articulo.stock)}`,
      ]
        .filter(Boolean)
        .join(' · '),
    })),
  )
