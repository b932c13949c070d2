import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import { dineroDe } from '#business/document/AbonoVenta'
import { cobradoEn, type FormaCobro, formaDeCobro } from '#business/document/cobros'
import {
  type DetalleVenta,
  esCredito,
  esVenta,
  seFio,
  sePagaDespues,
} from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { importesDeVenta } from '#business/invoice/importesDeVenta'
import type { ModoIva } from '#business/invoice/ModoIva'
import type { ImportesFactura, SolicitudTimbrado } from '#business/invoice/SolicitudTimbrado'
import { esFormaPagoCatalogo, FORMA_SAT, usosCfdiParaRegimen } from '#business/sat/CatalogosSat'
import { buscar } from '#registry'
import type { ConfiguracionFacturacion } from '../ConfiguracionFacturacion'
import { type RevisionFacturacion, revisarFacturacion, seFacturaAlPublico } from '../revisarFacturacion'
import { eligeMonto, modoIvaDe, opcionesIva, pistaIva } from './opcionesIva'
import type { PreajusteFactura } from './PreajusteFactura'
import { solicitudDe } from './solicitudDe'

export interface DatosFactura {
  readonly venta: DetalleVenta
  /** Nobody: the general public. */
  readonly cliente?: Cliente
  readonly emisor?: ConfiguracionFacturacion
  readonly preajuste?: PreajusteFactura
  /** What is owed of it on its customer's tape, see `debeEnCinta`. */
  readonly enCinta?: number
}

/** What the user chose of an invoice. */
export interface EleccionFactura {
  readonly metodoPago: string
  readonly formaPago: string
  readonly usoCfdi: string
  readonly modoIva?: ModoIva
}

/** Goods themselves know whether they are exempt: their lines only tell that they had no VAT. */
export const esExento = ({ idArticulo }: LineaDocumento): boolean =>
  idArticulo !== undefined && buscar('ListaArticulos').porNumero(idArticulo)?.tasaIva === 'exento'

const abonadoEn = ({ abonos }: DetalleVenta, forma: FormaCobro): number =>
  abonos.reduce((suma, uno) => (formaDeCobro(uno.metodoPago) === forma ? suma + dineroDe(uno) : suma), 0)

/** Of a sale whose row doesn't tell what the tax authority calls it: as most of it was paid, then or later. */
function formaCobrada(venta: DetalleVenta): string {
  const pagado = (forma: FormaCobro) => cobradoEn(venta, forma) + abonadoEn(venta, forma)
  const [mayor] = (Object.keys(FORMA_SAT) as FormaCobro[]).sort((una, otra) => pagado(otra) - pagado(una))
  return seFio(venta) && !pagado(mayor!) ? FORMA_SAT.TRANSFERENCIA : FORMA_SAT[mayor!]
}

export const ELIGE_MONTO = 'Elige si se factura el total de la venta o solo el saldo'

/** The last look at an invoice before it is stamped. */
export class ControladorFactura {
  venta: DetalleVenta
  metodoPago: 'PUE' | 'PPD'
  private formaElegida: string
  usoCfdi: string
  opcionIva: ReturnType<typeof opcionesIva>[number]['valor'] | undefined
  /** Chosen by the user where a part has been paid already: nothing yet. */
  soloSaldo: boolean | undefined

  constructor(private readonly datos: DatosFactura) {
    const { venta, preajuste = {} } = datos
    this.venta = venta
    const metodo = preajuste.metodoPagoSat?.trim().toUpperCase()
    const sugerido = this.sePagaDespues ? 'PPD' : 'PUE'
    this.metodoPago = this.esPublico ? 'PUE' : metodo === 'PUE' || metodo === 'PPD' ? metodo : sugerido
    this.formaElegida =
      [preajuste.formaPagoSat, venta.formaPagoSat]
        .find(forma => forma && esFormaPagoCatalogo(forma))
        ?.trim() ?? (esVenta(venta) ? formaCobrada(venta) : FORMA_SAT.TRANSFERENCIA)
    this.usoCfdi = this.esPublico
      ? 'S01'
      : (preajuste.usoCfdi || (datos.cliente?.usoCfdiCliente ?? '')).trim().toUpperCase()
    const opciones = opcionesIva(venta)
    this.opcionIva = (
      opciones.find(({ valor }) => preajuste.modoIva?.startsWith(valor)) ?? opciones[0]
    )?.valor
    this.soloSaldo = preajuste.modoIva && this.eligeMonto ? preajuste.modoIva.endsWith('_SALDO') : undefined
    makeAutoObservable<this, 'datos'>(this, { datos: false, venta: observableRef }, { autoBind: true })
  }

  private get sePagaDespues(): boolean {
    const { venta, datos } = this
    // Nobody owes a quote yet: its preview tells what the sale will be.
    return sePagaDespues(venta) || (!esVenta(venta) && esCredito(venta)) || (datos.enCinta ?? 0) > 0.009
  }

  get esPublico(): boolean {
    return seFacturaAlPublico(this.datos.cliente)
  }

  get revision(): RevisionFacturacion {
    const { cliente, emisor } = this.datos
    return revisarFacturacion({ venta: this.venta, cliente, publico: !cliente, emisor })
  }

  /** Whom the invoice names, and who issues it; not what is still to be chosen. */
  get datosFijos(): readonly (readonly [string, string])[] {
    const { receptor, datos } = this.revision
    return [...receptor.filter(([etiqueta]) => this.esPublico || etiqueta !== 'Uso CFDI'), ...datos]
  }

  /** With "to be paid later" the form isn't known yet. */
  get formaPago(): string {
    return this.metodoPago === 'PPD' ? '99' : this.formaElegida
  }

  get usos() {
    const regimen = this.esPublico ? '616' : (this.datos.cliente?.regimenFiscalCliente ?? '')
    return usosCfdiParaRegimen(regimen, this.usoCfdi)
  }

  get opcionesIva() {
    return opcionesIva(this.venta)
  }

  get eligeMonto(): boolean {
    return eligeMonto(this.venta, this.opcionIva)
  }

  get modoIva(): ModoIva | undefined {
    return modoIvaDe(this.opcionIva, this.eligeMonto && this.soloSaldo === true)
  }

  get importes(): ImportesFactura {
    return importesDeVenta(this.venta, { modoIva: this.modoIva, paraPublico: this.esPublico, esExento })
  }

  get pistaMetodo(): string {
    if (this.sePagaDespues)
      return this.metodoPago === 'PPD'
        ? ''
        : 'La venta tiene saldo pendiente: con PUE no se podrán emitir complementos de pago por los abonos.'
    if (this.metodoPago === 'PPD') return 'Con PPD cada cobro requerirá complemento de pago.'
    return esCredito(this.venta) ? 'Crédito ya liquidado sin CFDI: normalmente se factura como PUE.' : ''
  }

  get pistaIva(): string {
    if (this.faltaMonto) return 'La venta ya tiene abonos: elige si se factura el total o solo el saldo.'
    return pistaIva(this.venta, this.modoIva, this.importes.total)
  }

  /** Nobody said yet whether all of it is invoiced: until then a preview would tell of something else. */
  get faltaMonto(): boolean {
    return this.eligeMonto && this.soloSaldo === undefined
  }

  /** For the same review with somebody else: what it is used for is his own affair. */
  get preajuste(): PreajusteFactura {
    return {
      // The general public has no choice.
      metodoPagoSat: this.esPublico ? undefined : this.metodoPago,
      formaPagoSat: this.formaElegida,
      modoIva: this.modoIva,
    }
  }

  get eleccion(): EleccionFactura {
    return {
      metodoPago: this.metodoPago,
      formaPago: this.formaPago,
      usoCfdi: this.usoCfdi,
      modoIva: this.modoIva,
    }
  }

  /** The whole invoice, as it would be stamped now. */
  get solicitud(): SolicitudTimbrado {
    const { cliente, emisor } = this.datos
    return solicitudDe({
      venta: this.venta,
      cliente,
      emisor,
      eleccion: this.eleccion,
      importes: this.importes,
    })
  }

  elegirMetodo(metodo: 'PUE' | 'PPD') {
    this.metodoPago = metodo
  }
  elegirForma(forma: string) {
    this.formaElegida = forma
  }
  elegirUso(uso: string) {
    this.usoCfdi = uso
  }
  elegirIva(opcion: NonNullable<ControladorFactura['opcionIva']>) {
    this.opcionIva = opcion
  }
  elegirMonto(soloSaldo: boolean) {
    this.soloSaldo = soloSaldo
  }

  /** The lines got other keys. */
  async releer() {
    const venta = await buscar('ServicioVentas').cargarVentaLocal(this.venta.idUuid)
    if (venta)
      runInAction(() => {
        this.venta = venta
      })
  }
}
