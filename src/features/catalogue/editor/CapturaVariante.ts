/*
 * Keeps what somebody types for a size and colour, says what is wrong with it, and turns it into
 * rows of the form's list. The draft itself lives in the form as `varianteEscrita`; while that is
 * null, the fields show `inicial`. Typing goes through `escribir`, the faults are derived from the
 * draft, and `agregar` hands finished rows to `poner`, which also adjusts the stock of the
 * product. Every way out ends in `vaciar`, which sets a new starting point and drops the draft.
 */
import { compareStructural, makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { juntarGrupos, normalizarCodigo } from '#business/article/normalizarCodigo'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { nuevoUuid } from '#data/database/ids'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import type { Formulario } from '#ui/forms/Formulario'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { elArticulo, quienTieneCodigo } from '../articuloConCodigo'
import { leerCosto, leerPrecio } from './cambiosArticulo'
import { type DatosArticulo, textoCosto, textoPrecio, type VarianteEscrita } from './DatosArticulo'
import { existenciaConVariantes } from './existenciaConVariantes'
import { fallaDeEtiqueta } from './fallaDeEtiqueta'

const VACIA: VarianteEscrita = {
  talla: '',
  color: '',
  existencia: '',
  codigoBarras: '',
  costo: '',
  precio: '',
}
export type CampoVariante = Exclude<keyof VarianteEscrita, 'corregida'>

type ComoSeMuestra = Pick<DatosArticulo, 'conIva' | 'costoConIva' | 'tasaIva'>

/**
 * An amount has to be rendered here alone, since `mostrarComo` compares texts. A cost of 0 or none
 * gives '', but a price of 0 gives '0.00'.
 */
const montosDe = ({ costo, precio }: VarianteProducto, de: ComoSeMuestra) => ({
  costo: costo ? textoCosto(costo, de.costoConIva, de) : '',
  precio: textoPrecio(precio, de.conIva, de),
})

/** A size and colour of the product as somebody types it: a new one, or one of the list that is put right. */
export class CapturaVariante {
  /** What stands in its fields before somebody types. */
  private inicial = VACIA

  constructor(
    private readonly formulario: Formulario<DatosArticulo, Articulo>,
    private readonly articulo?: Articulo,
  ) {
    makeAutoObservable<this, 'formulario' | 'articulo'>(
      this,
      { formulario: false, articulo: false },
      { autoBind: true },
    )
  }

  /** Typed, it belongs to the form: who leaves is asked, and a restart loses nothing. */
  get datos(): VarianteEscrita {
    return this.formulario.datos.varianteEscrita ?? this.inicial
  }

  /** UUID of the one that is put right. */
  get corregida(): string | undefined {
    return this.datos.corregida
  }

  /**
   * A barcode alone begins nothing: without a size or a colour there is no row to add.
   */
  get empezada(): boolean {
    return Boolean(this.datos.talla.trim() || this.datos.color.trim())
  }

  get escrita(): boolean {
    return this.empezada || this.datos.codigoBarras.trim() !== ''
  }

  /** What keeps it from being one of the list. */
  get fallas(): Partial<Record<CampoVariante, string>> {
    const { codigoBarras, costo, precio, existencia } = this.datos
    // Compared in its normalised form, so that two spellings of one code count as the same.
    const dueno = this.duenoDe(normalizarCodigo(codigoBarras))
    return {
      talla: this.repetida ? 'Ya está en la lista' : undefined,
      codigoBarras:
        fallaDeEtiqueta(codigoBarras) ??
        (dueno && `Ya está en ${dueno}`) ??
        (codigoBarras.trim() && this.nuevas.length > 1
          ? 'Cada una lleva su propio código: agrégalo después, una por una'
          : undefined),
      existencia: this.igualQueAntes
        ? undefined
        : fallaDeNumero(existencia, { entero: !this.formulario.datos.permiteDecimales }),
      costo: fallaDeNumero(costo),
      precio: fallaDeNumero(precio),
    }
  }

  /** Of one that is put right: more of it may have been sold than there was, which keeps nobody from correcting its code. */
  private get igualQueAntes(): boolean {
    // With nothing being corrected, `corregida` is undefined and finds no row, so the stock typed
    // for a new one is checked.
    const vista = this.formulario.datos.variantes.find(({ idUuid }) => idUuid === this.corregida)
    return vista !== undefined && this.datos.existencia === formatearCantidad(vista.stock)
  }

  private get repetida(): boolean {
    return this.empezada && this.nuevas.length === 0
  }

  /**
   * The row that is being corrected is left out, or it would be a duplicate of itself. Case and
   * outer spaces don't count.
   */
  private esta({ talla, color }: Pick<VarianteProducto, 'talla' | 'color'>): boolean {
    const iguales = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase()
    return this.formulario.datos.variantes.some(
      v => v.idUuid !== this.corregida && iguales(v.talla, talla) && iguales(v.color, color),
    )
  }

  get falla(): string | undefined {
    return Object.values(this.fallas).find(Boolean)
  }

  private duenoDe(codigo: string): string | undefined {
    // Without this, sizes that have no barcode would all own each other's empty one.
    if (!codigo) return undefined
    const { variantes, codigoBarras, sku, nombre } = this.formulario.datos
    const hermana = variantes.find(
      v => v.idUuid !== this.corregida && normalizarCodigo(v.codigoBarras) === codigo,
    )
    if (hermana) return `«${detalleVariante(hermana.talla, hermana.color)}»`
    return normalizarCodigo(codigoBarras) === codigo
      ? elArticulo({ sku, nombre })
      : quienTieneCodigo(codigo, this.articulo)
  }

  escribir(campo: CampoVariante, valor: string) {
    const escrita = { ...this.datos, [campo]: valor }
    // Typed back to where it started, the draft becomes null again, so a field filled and emptied
    // leaves no change in the form.
    const igual = compareStructural(escrita, this.inicial)
    this.formulario.cambiar('varianteEscrita', igual ? null : escrita)
  }

  /** "CH, M" in "Blanco, Negro" are four, and "26,5" is one shoe; those that are there already stay. */
  private get nuevas(): readonly Pick<VarianteProducto, 'talla' | 'color'>[] {
    const { talla, color } = this.datos
    // "25,26,26,5" becomes "25,26,26.5" and gives three sizes. Empty parts fall out, but an empty
    // text gives [''], since an empty list would leave no combination with the other field.
    const partes = (texto: string) => {
      const hay = texto
        .replace(/(?<=\d\d),5(?!\d)/g, '.5')
        .split(',')
        .flatMap(parte => parte.trim() || [])
      return hay.length ? [...new Set(hay)] : ['']
    }
    // One that is corrected stays a single row, commas and all, because it has one UUID to keep.
    const todas = this.corregida
      ? [{ talla, color }]
      : partes(talla).flatMap(una => partes(color).map(otro => ({ talla: una, color: otro })))
    return todas.filter(una => !this.esta(una))
  }

  /** False while there is nothing to add, or something wrong in it. */
  agregar(): boolean {
    if (!this.empezada || this.falla) return false
    const { datos } = this.formulario
    const { codigoBarras, existencia, costo, precio } = this.datos
    // Found, it lends its UUID and whatever isn't typed here to the new row; the typed fields come
    // after the spread and win.
    const anterior = datos.variantes.find(({ idUuid }) => idUuid === this.corregida)
    const variantes = this.nuevas.map(
      ({ talla, color }): VarianteProducto => ({
        idUuid: nuevoUuid(),
        idProducto: '',
        sku: '',
        nombre: '',
        ...anterior,
        talla: talla.trim().toUpperCase(),
        color: color.trim(),
        codigoBarras: juntarGrupos(codigoBarras.trim()),
        stock: leerDinero(existencia) ?? 0,
        // Nothing is no amount of its own.
        costo: datos.mismoCosto ? anterior?.costo : leerCosto(costo, datos) || undefined,
        precio: datos.mismoPrecio ? anterior?.precio : leerPrecio(precio, datos) || undefined,
      }),
    )
    // The first row exists: `falla` was empty, so `nuevas` has at least one.
    this.poner(
      anterior
        ? datos.variantes.map(otra => (otra === anterior ? variantes[0]! : otra))
        : [...datos.variantes, ...variantes],
    )
    // After a new one, cost and price stay as the start for the next. They stand in `inicial`, so
    // they don't count as typed.
    this.vaciar(anterior ? VACIA : { ...VACIA, costo, precio })
    return true
  }

  private poner(variantes: readonly VarianteProducto[]) {
    const { datos, cambiar } = this.formulario
    const antes = leerDinero(datos.existencia) ?? 0
    // Needs the old list beside the new one, so it is worked out before either field changes. 10
    // pieces with 8 in sizes become 12 when the sizes come to 12.
    const ahora = existenciaConVariantes(antes, datos.variantes, variantes)
    if (ahora !== antes) cambiar('existencia', formatearCantidad(ahora))
    cambiar('variantes', variantes)
  }

  corregir(variante: VarianteProducto) {
    const { datos } = this.formulario
    // Goes into `inicial` and not into the draft: opening a row for correction is no change yet.
    // The first key typed copies `corregida` along with the rest.
    this.vaciar({
      corregida: variante.idUuid,
      talla: variante.talla,
      color: variante.color,
      existencia: formatearCantidad(variante.stock),
      codigoBarras: variante.codigoBarras,
      ...montosDe(variante, datos),
    })
  }

  /** Of one that is put right, a price that nobody typed is the same price the other way. */
  mostrarComo(antes: ComoSeMuestra, ahora: ComoSeMuestra) {
    const vista = this.formulario.datos.variantes.find(({ idUuid }) => idUuid === this.corregida)
    if (!vista) return
    const [de, a] = [montosDe(vista, antes), montosDe(vista, ahora)]
    const escrita = this.formulario.datos.varianteEscrita
    // The starting point moves too, even without a draft; otherwise `escribir` would compare later
    // typing with amounts in the old rendering.
    this.inicial = { ...this.inicial, ...a }
    if (!escrita) return
    // Only a text equal to the old rendering is translated: '116.00' becomes '100.00' without VAT
    // at 16 %, while a typed '120' stays '120'.
    this.formulario.cambiar('varianteEscrita', {
      ...escrita,
      costo: escrita.costo === de.costo ? a.costo : escrita.costo,
      precio: escrita.precio === de.precio ? a.precio : escrita.precio,
    })
  }

  /** The pieces of a size that was there before are still there. */
  quitar({ idUuid }: VarianteProducto, estaba: boolean) {
    const { datos, cambiar } = this.formulario
    const quedan = datos.variantes.filter(otra => otra.idUuid !== idUuid)
    // Taken out without `poner`, the stock of the product stays, and those pieces merely have no
    // size any more.
    if (estaba) cambiar('variantes', quedan)
    else this.poner(quedan)
    // A draft for a row that is gone would have nothing left to correct.
    if (this.corregida === idUuid) this.vaciar()
  }

  vaciar(inicial = VACIA) {
    this.inicial = inicial
    this.formulario.cambiar('varianteEscrita', null)
  }
}
