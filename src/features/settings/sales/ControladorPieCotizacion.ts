/*
 * Holds a draft of the quote footer beside the stored one. pieGuardado takes a snapshot of the
 * settings; the fields are what is being typed, and visto is the snapshot they are measured
 * against. A field equal to its part of visto counts as untouched and follows the settings, any
 * other keeps its text until it is saved or restored. The signature image has no draft: it is read
 * from the settings and written to them directly.
 */
import { compareStructural, makeAutoObservable, observableRef, reaction } from 'mobx'
import { aBase64 } from '#data/secure/base64'
import { pieDeFabrica } from '#data/settings/ajustes'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { pedirFirma } from '#ui/images/evidencias'
import { reducirImagen } from '#ui/images/reducirImagen'

/**
 * Types only: it makes the name known to the registry, and registers nothing.
 */
declare module '#registry' {
  interface Servicios {
    ControladorPieCotizacion: ControladorPieCotizacion
  }
}

const LADO_FIRMA = 400

const avisar = (mensaje: string) => mostrarAviso('Configuración de ventas', mensaje)
/**
 * ' más iva ' becomes 'MÁS IVA'.
 */
const limpiar = (texto: string) => texto.trim().toUpperCase()

/** As it is stored now. */
function pieGuardado() {
  // The list is copied, so a snapshot keeps the lines of its moment even if the settings' own list
  // is changed in place.
  const { pieFactura, pieAdvertencia, pieLineasAzules, firmaNombre, firmaCedula } = buscar('PreferenciasApp')
  return {
    factura: pieFactura,
    advertencia: pieAdvertencia,
    lineasAzules: [...pieLineasAzules],
    firmaNombre,
    firmaCedula,
  }
}
type Pie = ReturnType<typeof pieGuardado>
/**
 * Must name each key of pieGuardado: one left out would be neither loaded by leer nor followed by
 * seguir.
 */
const CAMPOS = ['factura', 'advertencia', 'lineasAzules', 'firmaNombre', 'firmaCedula'] as const

/** What new quotes say under their lines. */
export class ControladorPieCotizacion {
  factura = ''
  advertencia = ''
  lineasAzules: string[] = []
  firmaNombre = ''
  firmaCedula = ''
  /**
   * Replaced as a whole and never edited, which is why it is observed by reference only.
   */
  private visto = pieGuardado()
  /**
   * Ends the reaction; whoever builds a controller has to call it when done, or the settings go on
   * driving it.
   */
  readonly alCerrar: () => void

  constructor() {
    // Binding lets the page hand over methods such as guardar bare, and the reaction below call
    // seguir.
    makeAutoObservable<this, 'visto'>(this, { visto: observableRef, alCerrar: false }, { autoBind: true })
    this.leer()
    this.alCerrar = reaction(pieGuardado, this.seguir, { equals: compareStructural })
  }

  /** Another device tells something else while the page is open: what nobody has touched here shows it. */
  private seguir(ahora: Pie) {
    // Must come before visto is replaced: against the new snapshot, a field that has yet to follow
    // would look edited. With 'A' in visto and 'B' arriving, a field still at 'A' becomes 'B',
    // while a typed 'C' stays.
    const intactos = CAMPOS.filter(campo => compareStructural(this[campo], this.visto[campo]))
    Object.assign(this, Object.fromEntries(intactos.map(campo => [campo, ahora[campo]])))
    this.visto = ahora
  }

  private leer(campos: readonly (keyof Pie)[] = CAMPOS) {
    const ahora = pieGuardado()
    this.visto = ahora
    Object.assign(this, Object.fromEntries(campos.map(campo => [campo, ahora[campo]])))
  }

  /** Whether leaving would lose something; a line that was only added is nothing. */
  get tocado(): boolean {
    // Both sides are compared as limpiar leaves them and without empty lines, so 'más iva' against
    // a stored 'MÁS IVA' is no change.
    const escrito = ({ lineasAzules, factura, advertencia, firmaNombre, firmaCedula }: Pie) =>
      [factura, advertencia, firmaNombre, firmaCedula, ...lineasAzules.filter(linea => linea.trim())].map(
        limpiar,
      )
    return !compareStructural(escrito(this), escrito(this.visto))
  }

  get firmaImagen(): string {
    return buscar('PreferenciasApp').firmaImagen
  }

  /** Kept at once: nobody signs twice because a text wasn't saved. */
  async firmar() {
    const png = await pedirFirma('Firma de quien autoriza')
    // Without a smaller image the drawn one is kept; without a drawing nothing is stored.
    const chica = png && ((await reducirImagen(png, LADO_FIRMA, 'image/png')) ?? png)
    if (!chica) return
    await buscar('PreferenciasApp').cambiar({ firmaImagen: `data:image/png;base64,${aBase64(chica)}` })
    avisar('Firma guardada: saldrá en las cotizaciones')
  }

  quitarFirma() {
    return buscar('PreferenciasApp').cambiar({ firmaImagen: '' })
  }

  cambiar(campo: 'factura' | 'advertencia' | 'firmaNombre' | 'firmaCedula', texto: string) {
    this[campo] = texto
  }

  cambiarLinea(lugar: number, texto: string) {
    this.lineasAzules[lugar] = texto
  }

  agregarLinea() {
    this.lineasAzules.push('')
  }

  quitarLinea(lugar: number) {
    this.lineasAzules.splice(lugar, 1)
  }

  async guardar() {
    // All five values are settled before the first write is awaited, so both writes speak of the
    // same moment.
    const ahora = pieGuardado()
    /** Another device may have changed it since: what nobody touched here stays so. */
    const de = <C extends keyof Pie>(campo: C): Pie[C] =>
      compareStructural(this[campo], this.visto[campo]) ? ahora[campo] : this[campo]
    const [factura, advertencia, azules] = [de('factura'), de('advertencia'), de('lineasAzules')]
    await buscar('PreferenciasApp').cambiar({
      firmaNombre: de('firmaNombre'),
      firmaCedula: de('firmaCedula'),
    })
    await this.escribir(factura, advertencia, azules)
    this.leer()
    avisar('Pie de cotización guardado como predeterminado')
  }

  async restaurar() {
    const si = await confirmar(
      'Restaurar pie de fábrica',
      'Se reemplazarán los textos guardados por los valores de fábrica (línea factura, advertencia y 3 líneas azules clásicas).',
      { confirmar: 'Restaurar' },
    )
    if (!si) return
    const { advertencia, validez, anticipo, entrega } = pieDeFabrica
    // The signature image and the signer's stored data aren't written here.
    await this.escribir('', advertencia, [validez, anticipo, entrega])
    // Who signs has no factory text: what is being typed there stays.
    this.leer(['factura', 'advertencia', 'lineasAzules'])
    avisar('Pie restaurado a los valores de fábrica')
  }

  private async escribir(factura: string, advertencia: string, azules: readonly string[]) {
    const lineas = azules.map(limpiar).filter(Boolean)
    // The first three lines are stored a second time under settings of their own. With two lines
    // entrega is '', which overwrites what stood there before.
    const [validez = '', anticipo = '', entrega = ''] = lineas
    await buscar('PreferenciasApp').cambiar({
      pieFactura: limpiar(factura),
      pieAdvertencia: limpiar(advertencia),
      pieLineasAzules: lineas,
      pieValidez: validez,
      pieAnticipo: anticipo,
      pieEntrega: entrega,
    })
  }
}
