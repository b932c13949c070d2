/*
 * Keeps the state of the form in which a kit is created, edited or copied, and turns it into
 * stored data. `datosDe` joins the kit and its ficha into fields as they are typed; the lines live
 * in the form too, and `Renglones` reads and writes them there. Cost, profit, hints and the
 * suggested text are derived from those fields on demand. On saving, the form calls back
 * `revisar`, `completar` and `guardar`: the first finds faults, the second repeats that with the
 * catalogue at hand and may ask about the text, the third gets consent and stores kit and ficha in
 * one call.
 */
import { makeAutoObservable, reaction } from 'mobx'
import { type Articulo, sinCosto } from '#business/article/Articulo'
import type { Kit } from '#business/article/Kit'
import type { PrecargaVenta } from '#business/article/PrecargaVenta'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { articuloDeKit } from '#business/price/articuloDeKit'
import type { TasaIva } from '#business/price/precioConIva'
import { netoDeLista, precioConIva, precioSinIva } from '#business/price/precioConIva'
import { asignarNumero, buscarLocalId, nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import type { Registro } from '#data/sync/Coleccion'
import { entradaPedido } from '#features/suppliers/entradasPedido'
import { guardarTxtPedido } from '#features/suppliers/guardarTxtPedido'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, confirmarSiNo, ingresarCantidad } from '#ui/dialogs/dialogos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import { articuloConCodigo } from '../articuloConCodigo'
import { fallaDeEtiqueta } from '../editor/fallaDeEtiqueta'
import { type DatosFichaKit, obtenerListaFichasKit } from '../ListaFichasKit'
import { obtenerListaKits } from '../ListaKits'
import { juntarRenglones } from '../lines/juntarRenglones'
import type { Renglon } from '../lines/Renglon'
import { Renglones } from '../lines/Renglones'
import { revisarConCatalogo } from '../revisarConCatalogo'
import { elegirPrecarga } from '../templates/elegirPrecarga'

type KitGuardado = Kit & Registro

/**
 * Numbers are kept as the text that was typed, so a half-written price is no problem until
 * `revisar` reads it. `costos` is left out because each cost stands on its line while the kit is
 * edited; `guardar` gathers them again.
 */
interface DatosKit extends Omit<DatosFichaKit, 'costos'> {
  nombre: string
  sku: string
  /** What the customer pays. */
  precio: string
  descripcion: string
  /**
   * `precio` on a line is what the part costs in this kit, not what it sells for. Empty means that
   * the catalogue's cost counts.
   */
  lineas: readonly Renglon[]
}

/**
 * Counted after trimming, so blanks don't help to reach it.
 */
const MINIMO_TEXTO = 10
/** What an invoice calls a kit where nobody says otherwise. */
const PIEZA = 'H87'

/** `costo`: what somebody typed; else it costs what the product does. */
const renglonDe = ({ idUuid, nombre }: Partial<Articulo>, cantidad: number, costo?: number): Renglon => ({
  clave: nuevoUuid(),
  articulo: idUuid,
  nombre,
  cantidad,
  precio: costo === undefined ? '' : String(costo),
})

/**
 * Without a kit it gives the fields of an empty form. `completar` also calls it again to compare
 * the parts as they were with those of now.
 */
function datosDe(kit?: KitGuardado): DatosKit {
  const { costos, ...ficha } = obtenerListaFichasKit().deKit(kit?.idUuid)
  // By the product's uuid, since the ficha knows nothing of the local numbers that the kit's items
  // use.
  const costoDe = new Map(costos.map(({ articulo, costo }) => [articulo, costo]))
  // Unit and tax object are filled in where the ficha leaves them empty, and `guardar` empties
  // them again if they are still the usual ones. The price is shown with VAT and two decimals,
  // such as "250.00"; a price of 0 leaves the field blank.
  return {
    ...ficha,
    claveUnidad: ficha.claveUnidad || PIEZA,
    objetoImp: ficha.objetoImp || '02',
    nombre: kit?.nombreKit ?? '',
    sku: kit?.sku ?? '',
    precio: kit?.precioVenta ? precioConIva(kit.precioVenta).toFixed(2) : '',
    descripcion: kit?.descripcionCotizacion ?? '',
    lineas: (kit?.items ?? []).map(({ idArticulo, cantidad, nombreArticulo }) => {
      // Of a large catalogue it may not have been read yet: what it costs in the kit stays.
      const { idUuid = buscarLocalId('articulo', idArticulo), nombre = nombreArticulo || undefined } =
        buscar('ListaArticulos').porNumero(idArticulo) ?? {}
      // A product without an entry gets undefined and thus an empty field, which goes on following
      // the catalogue. A stored 0 becomes "0" and stays a cost of its own.
      return renglonDe({ idUuid, nombre }, cantidad, costoDe.get(idUuid ?? ''))
    }),
  }
}

/** A kit while it is put together. `copia`: a new one that begins like that one. */
export class EditorKit {
  /**
   * Changes are made through `f.cambiar`, since its `cambios` decides later whether to warn about
   * the SKU, ask about the text or ask for consent to a loss.
   */
  readonly f: Formulario<DatosKit, KitGuardado>
  /**
   * Holds no lines itself. `leer` and `poner` are functions because `f` is assigned in the
   * constructor, after this field has been set up.
   */
  readonly renglones = new Renglones<Renglon>({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.ponerLineas(lineas),
    nuevo: (_, precio = '') => ({ precio }),
    // One kit needs three of a thing, not three lines of it.
    seSuma: () => true,
    // What was typed goes first, then the catalogue, then 0. `??` lets a typed 0 stand, which `||`
    // would pass over.
    valor: ({ precio }, articulo) => leerDinero(precio ?? '') ?? articulo?.precioCompra ?? 0,
    conServicios: true,
    conAltas: true,
  })

  /** As it was when this began. */
  readonly #ficha: DatosFichaKit

  constructor(
    private readonly kit: KitGuardado | undefined,
    private readonly copia?: KitGuardado,
  ) {
    // The state against which `guardar` has the ficha's changes worked out. For a copy it is that
    // of no kit at all, so the values taken over from the copied one differ from it.
    this.#ficha = obtenerListaFichasKit().deKit(kit?.idUuid)
    // The SKU is emptied because no two kits may share one. The name changes here already, so a
    // suggested text still carries the old name and has to be compared with `copia.nombreKit`
    // below.
    const inicial = copia
      ? { ...datosDe(copia), nombre: `Copia de ${copia.nombreKit}`, sku: '' }
      : datosDe(kit)
    this.f = new Formulario<DatosKit, KitGuardado>(inicial, {
      revisar: datos => this.revisar(datos),
      completar: () => this.completar(),
      guardar: (datos, uuid) => this.guardar(datos, uuid),
      alFallar: 'No se pudo guardar el kit. Lo que escribiste sigue aquí.',
    })
    // `autoBind` is needed because `completar` hands over `this.revisar` as a bare function, which
    // would otherwise lose its `this`. The getters become computed values that follow the form.
    makeAutoObservable<this, 'kit' | 'copia'>(
      this,
      { f: false, renglones: false, kit: false, copia: false },
      { autoBind: true },
    )
    const { f } = this
    // Tells a suggested text from one written by hand by making the suggestion again for that
    // name. An empty text doesn't count: with neither name nor parts the suggestion is empty too.
    const seSugirio = (nombre: string) =>
      f.datos.descripcion.trim() !== '' && f.datos.descripcion.trim() === this.sugerirPara(nombre)
    // What was suggested goes on telling its name, of a copy too.
    if (copia && seSugirio(copia.nombreKit)) f.completar('descripcion', this.sugerida)
    // Runs after the name has changed, so the text has to be compared with the suggestion for the
    // name before. "Kit básico. Incluye: 2× Cámara." becomes "Kit doble. Incluye: 2× Cámara."; a
    // text of one's own doesn't match and stays.
    reaction(
      () => f.datos.nombre,
      (_, antes) => {
        if (seSugirio(antes)) f.cambiar('descripcion', this.sugerida)
      },
    )
  }

  /** What its parts cost, without VAT. */
  get costo(): number {
    return this.renglones.importe
  }

  /** What is left of the price when VAT and parts are paid; below 0 it is sold at a loss. */
  get ganancia(): number | undefined {
    const { renglones } = this
    const precio = leerDinero(this.f.datos.precio)
    // Without a price, or with 0, there is no profit to speak of, which is not the same as a loss.
    if (!precio) return undefined
    const partes = renglones.todos.map(parte => ({
      articulo: renglones.articuloDe(parte),
      cantidad: parte.cantidad,
    }))
    // An empty field means that the kit has no rate of its own, and `articuloDeKit` is left to go
    // by the parts.
    const tasaIva = (this.f.datos.tasaIva || undefined) as TasaIva | undefined
    // `precioSinIva` isn't told the kit's rate; that comes in with `netoDeLista`. So 100 paid
    // leave 86.21 at 16 %, but the full 100 at 0 %.
    const kit = articuloDeKit({ precioVenta: precioSinIva(precio), tasaIva }, partes)
    return redondear2(netoDeLista(kit.precioVenta, kit) - this.costo)
  }

  /** How many parts have no cost yet, neither here nor in the catalogue. */
  get partesSinCosto(): number {
    const { renglones } = this
    return renglones.todos.filter(parte => {
      const articulo = renglones.articuloDe(parte)
      // A part that is no longer in the catalogue isn't counted, as nothing is known about it. A
      // typed "0" is read as a number and not as undefined, so it counts as a cost.
      return articulo && sinCosto(articulo) && leerDinero(parte.precio ?? '') === undefined
    }).length
  }

  /** Whose the SKU is already, while it is typed. */
  get avisoSku(): string | undefined {
    // Silent if the form already shows a fault on this field, if the SKU wasn't touched, and while
    // saving: a new kit has no `this.kit` to be told apart by, so its own row in the list would
    // look like somebody else's.
    const { datos, cambios, falla, guardando } = this.f
    return guardando || falla?.campo === 'sku' || !('sku' in cambios) ? undefined : this.fallaDeSku(datos.sku)
  }

  /**
   * Used by the hint while typing and by `revisar`, so both agree. An empty SKU is no fault here;
   * `revisar` has its own message for that.
   */
  private fallaDeSku(sku: string): string | undefined {
    // Compared in the form in which `guardar` stores it, so "liq" collides with "LIQ".
    const codigo = sku.trim().toUpperCase()
    if (!codigo) return undefined
    const etiqueta = fallaDeEtiqueta(codigo, 'SKU')
    // A kit that already carries such a code may keep it; otherwise its other fields couldn't be
    // corrected without changing the SKU.
    if (etiqueta && codigo !== this.kit?.sku) return etiqueta
    const otro = obtenerListaKits()
      .por('sku', codigo)
      .find(({ idUuid }) => idUuid !== this.kit?.idUuid)
    if (otro) return `El kit «${otro.nombreKit}» ya tiene ese SKU`
    // Finds codes of variants too, so a barcode given to one size of a product can't become the
    // SKU of a kit.
    const articulo = articuloConCodigo(codigo)
    return articulo && `«${articulo.nombre}» ya tiene ese código`
  }

  /** A text for quotes, out of its parts. */
  private get sugerida(): string {
    return this.sugerirPara(this.f.datos.nombre)
  }

  private sugerirPara(nombre: string): string {
    // Amounts as they are shown elsewhere, so 1.5 of "Cable" reads "1.5× Cable". `nombreDe` also
    // has a name for parts that were deleted.
    const partes = this.renglones.todos.map(
      linea => `${formatearCantidad(linea.cantidad)}× ${this.renglones.nombreDe(linea)}`,
    )
    // Without parts this is 0, which the filter drops, and the name stands alone. Without a name
    // the text begins with "Incluye:".
    const incluye = partes.length && `Incluye: ${partes.join(', ')}.`
    return [nombre.trim(), incluye].filter(Boolean).join('. ')
  }

  /** What was suggested goes on telling what is in it. */
  private ponerLineas(lineas: readonly Renglon[]) {
    // Has to be read before the lines change, as `sugerida` is made from them; afterwards the old
    // text would no longer match. On a blank form both are empty, so the first part begins the
    // text by itself.
    const seguia = this.f.datos.descripcion.trim() === this.sugerida
    this.f.cambiar('lineas', lineas)
    if (seguia) this.f.cambiar('descripcion', this.sugerida)
  }

  /** A text of one's own may still promise what is no longer in it. */
  private async completar(): Promise<boolean> {
    const { cambios, datos } = this.f
    // The catalogue may not have been read when the fields were first checked, and an SKU that is
    // taken would have passed. False stops the save.
    if (!(await revisarConCatalogo(this.f, this.revisar))) return false
    const deAntes = this.kit ?? this.copia
    // Nothing to ask for a new kit, for unchanged lines, or if the description was edited in this
    // session and so was written with the parts in view.
    if (!deAntes || !cambios.lineas || 'descripcion' in cambios) return true
    // Product and amount only: a new cost changes the lines as well, but nothing that the text
    // tells the customer.
    const partes = (lineas: readonly Renglon[]) =>
      lineas.map(({ articulo, cantidad }) => `${articulo} ${cantidad}`).join()
    if (partes(datos.lineas) === partes(datosDe(deAntes).lineas)) return true
    const renovar = await confirmarSiNo(
      '¿Renovar la descripción comercial?',
      `Cambió lo que trae el kit, y el texto sigue igual: «${datos.descripcion.trim()}»\n\nQuedaría así: ${this.sugerida}`,
      { si: 'Renovar', no: 'Dejarlo igual' },
    )
    if (renovar) this.f.cambiar('descripcion', this.sugerida)
    // Either answer lets the save go on; it decides only about the text.
    return true
  }

  async sugerirDescripcion(): Promise<void> {
    // Read once, so that what the question shows is exactly what gets written, even if the parts
    // change while it is open.
    const { sugerida: texto } = this
    const escrita = this.f.datos.descripcion.trim()
    if (!texto) return void mostrarAviso('Kits', 'Agrega componentes para sugerir texto')
    if (escrita === texto) return
    if (
      escrita &&
      !(await confirmar(
        'Sugerir descripción',
        `¿Reemplazar la descripción comercial actual con el borrador sugerido?\n\n${texto}`,
        { confirmar: 'Reemplazar' },
      ))
    )
      return
    this.f.cambiar('descripcion', texto)
  }

  /** The products of a template, as many as it has of each. */
  async usarPrecarga(): Promise<void> {
    const precarga = await elegirPrecarga('Usar precarga', {
      mensaje: 'Se agregan sus artículos al kit (si ya están, suma cantidades).',
    })
    if (!precarga) return
    // Right after the start a large catalogue isn't read yet, and its products would count as gone.
    await buscar('ListaArticulos').carga
    this.sumar(precarga)
  }

  sumar({ nombrePrecarga, items }: PrecargaVenta) {
    const { lineas } = this.f.datos
    // Items without a product in the catalogue or without a positive amount are dropped. The new
    // lines have no cost typed, so they follow the catalogue.
    const suyas = items.flatMap(({ idArticulo, cantidad }) => {
      const articulo = buscar('ListaArticulos').porNumero(idArticulo)
      return articulo && cantidad > 0 ? renglonDe(articulo, cantidad) : []
    })
    // Lines for the same product become one, so the growth in length is the number of new
    // products. One line plus two items that end as two lines: 1 new, 2 − 1 = 1 with more.
    const juntas = juntarRenglones(lineas, suyas)
    const nuevas = juntas.length - lineas.length
    const fuera = items.length - suyas.length
    // Before the name, not after. On a blank form the empty text still matches the empty
    // suggestion here, so it starts to follow; with the name set first it wouldn't match and would
    // stay empty.
    this.ponerLineas(juntas)
    // A name already typed is kept, and a template of which nothing could be used doesn't give its
    // name.
    if (suyas.length && !this.f.datos.nombre.trim()) this.f.cambiar('nombre', nombrePrecarga)
    mostrarAviso(
      nombrePrecarga,
      [
        nuevas > 0 && contar(nuevas, ['artículo nuevo', 'artículos nuevos']),
        suyas.length > nuevas && `${suyas.length - nuevas} con más cantidad`,
        fuera > 0 && `${fuera} ya no está${fuera > 1 ? 'n' : ''} en el catálogo`,
      ]
        .filter(Boolean)
        .join(' · ') || 'No tiene artículos',
    )
  }

  /** What is needed for so many kits, as a file for the supplier. */
  async pedirPartes(): Promise<void> {
    const kits = await ingresarCantidad({ titulo: '¿Para cuántos kits?' })
    // Cancelling and 0 both end here, without a file.
    if (!kits) return
    // A function and not a list, so that products are looked up when `guardarTxtPedido` calls it,
    // by which time the catalogue can have been read. Two per kit for 3 kits make 6.
    const partes = () =>
      this.renglones.todos.map(parte =>
        entradaPedido({
          articulo: this.renglones.articuloDe(parte),
          cantidad: parte.cantidad * kits,
          idVariante: parte.variante,
          nombre: parte.nombre,
        }),
      )
    // What doesn't suit a file name becomes "_", a run of such characters just one: "KIT 1/A"
    // gives "KIT_1_A". Without a SKU it is "kit".
    const codigo = this.f.datos.sku.trim().replace(/[^\w-]+/g, '_') || 'kit'
    await guardarTxtPedido(partes, `pedido_proveedor_kit_${codigo}_${Date.now()}.txt`)
  }

  /**
   * Reports one fault at a time, the first in this order. It depends on the catalogue through
   * `fallaDeSku`, which is why `completar` runs it again.
   */
  private revisar({
    nombre,
    sku,
    precio,
    descripcion,
    claveProdServ,
    lineas,
  }: DatosKit): Falla<DatosKit> | undefined {
    if (!nombre.trim()) return { campo: 'nombre', mensaje: 'Indica el nombre del kit' }
    if (!sku.trim()) return { campo: 'sku', mensaje: 'Indica el SKU del kit' }
    const deSku = this.fallaDeSku(sku)
    if (deSku) return { campo: 'sku', mensaje: deSku }
    // Unreadable text counts as 0, so one comparison refuses it together with 0 and negative
    // amounts. `guardar` relies on this when it reads the price without checking.
    if (!((leerDinero(precio) ?? 0) > 0))
      return { campo: 'precio', mensaje: 'Escribe cuánto paga el cliente' }
    if (descripcion.trim().length < MINIMO_TEXTO)
      return {
        campo: 'descripcion',
        mensaje: `La descripción comercial debe tener al menos ${MINIMO_TEXTO} caracteres`,
      }
    if (!lineas.length) return { campo: 'lineas', mensaje: 'Agrega al menos un componente' }
    // May stay empty; if given, it must be eight digits: "2517" is refused, "25171700" passes.
    if (claveProdServ.trim() && !/^\d{8}$/.test(claveProdServ.trim()))
      return { campo: 'claveProdServ', mensaje: 'La clave SAT tiene 8 dígitos' }
    return this.renglones.falla
  }

  /**
   * Undefined means that a consent was refused and nothing was stored. Both consents are asked for
   * before the first number is assigned.
   */
  private async guardar(datos: DatosKit, uuid: string): Promise<KitGuardado | undefined> {
    const { ganancia = 0 } = this
    const nombre = datos.nombre.trim()
    const edita = await pedirPermiso('acc.articulos.mutar', { titulo: 'Guardar kit', lineas: [nombre] })
    if (!edita) return undefined
    // The same consent as for selling anything else below its cost.
    const perdida = [nombre, `Se vende ${formatearDinero(-ganancia)} bajo el costo de sus partes`]
    const { cambios } = this.f
    // Whoever corrects its text gives nothing away that wasn't given before.
    const decidePrecio = !this.kit || ['precio', 'lineas', 'tasaIva'].some(campo => campo in cambios)
    // The right to edit comes first; the loss is a second question, asked for new kits and where
    // price, parts or VAT were changed. At 90 with parts for 1000 the result is 77.59 − 1000 =
    // −922.41, so it is asked.
    if (
      ganancia < 0 &&
      decidePrecio &&
      !(await pedirPermiso('acc.inventario.cambio_costo', { lineas: perdida }))
    )
      return undefined
    const idUuid = this.kit?.idUuid ?? uuid
    const pagado = leerDinero(datos.precio)!
    const claveUnidad = datos.claveUnidad.trim().toUpperCase()
    // If the customer pays the same as before, the stored net price is kept as it is. Working it
    // out again from the rounded amount could shift it and look like a change of price.
    const mismoPrecio = this.kit && precioConIva(this.kit.precioVenta) === pagado
    // The stored row of each component, by product number. It is handed back with the item so that
    // fields unknown here, such as a note that another program wrote, aren't lost.
    const deAntes = new Map(this.kit?.items.map(item => [item.idArticulo, item.fila]))
    const ficha = {
      skuProveedor: datos.skuProveedor.trim(),
      claveProdServ: datos.claveProdServ.trim(),
      // What most have is written nowhere.
      claveUnidad: claveUnidad === PIEZA ? '' : claveUnidad,
      objetoImp: datos.objetoImp === '02' ? '' : datos.objetoImp,
      notas: datos.notas.trim(),
      notasPartes: datos.notasPartes.trim(),
      lineaFactura: datos.lineaFactura.trim(),
      tasaIva: datos.tasaIva,
      costos: datos.lineas.flatMap(({ articulo = '', precio = '' }) => {
        const costo = leerDinero(precio)
        // Only typed costs are kept. A part left empty has no entry and follows the catalogue
        // later, while a typed 0 is stored as 0.
        return costo === undefined ? [] : { articulo, costo }
      }),
    }
    const fichas = obtenerListaFichasKit()
    // `cambioDe` needs the stored fichas to work out the change, so they have to be read by now.
    await fichas.carga
    // Later entries win: defaults for a new kit, then the kit as it was, then what was typed.
    // Supplier's code, keys and notes from the form aren't among these; they travel in the change
    // to the ficha. `this.kit` goes along as the state this edit began from, so that changes made
    // elsewhere meanwhile can be kept.
    return obtenerListaKits().guardar(
      {
        idUuid,
        idKit: asignarNumero('kit', idUuid),
        skuProveedor: '',
        claveProdServ: '',
        claveUnidad: PIEZA,
        objetoImp: '02',
        lineaFactura: '',
        notas: '',
        oculto: false,
        ...this.kit,
        nombreKit: nombre,
        sku: datos.sku.trim().toUpperCase(),
        precioVenta: mismoPrecio ? this.kit!.precioVenta : precioSinIva(pagado),
        descripcionCotizacion: datos.descripcion.trim(),
        totalItems: datos.lineas.length,
        items: datos.lineas.map(({ articulo = '', nombre = '', cantidad }, orden) => {
          // The same uuid has to give the same number as before, or the component's stored row
          // wouldn't be found in `deAntes`. The name comes from the catalogue if it can, else from
          // the line, so a deleted part keeps its own.
          const idArticulo = asignarNumero('articulo', articulo)
          return {
            idArticulo,
            cantidad,
            costoUnitario: 0,
            orden,
            nombreArticulo: buscar('ListaArticulos').porUuid(articulo)?.nombre ?? nombre,
            skuArticulo: '',
            skuProveedorArticulo: '',
            fila: deAntes.get(idArticulo),
          }
        }),
      },
      this.kit,
      fichas.cambioDe(idUuid, ficha, this.#ficha),
    )
  }
}
