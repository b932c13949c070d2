import { makeAutoObservable, observableRef } from 'mobx'
import {
  type DatosBancariosPie,
  hayDatosBancarios,
  type PieCotizacion,
} from '#business/document/PieCotizacion'
import { pieDeFabrica } from '#data/settings/ajustes'
import { buscar } from '#registry'
import type { InstantaneaVenta } from './InstantaneaVenta'

type CuentaBancaria = 'normal' | 'fiscal'

const preferencias = () => buscar('PreferenciasApp')

function datosBancarios(tipo: CuentaBancaria): DatosBancariosPie {
  const p = preferencias()
  return tipo === 'fiscal'
    ? {
        incluir: true,
        tipo,
        banco: p.empresaBancoFiscal,
        titular: p.empresaTitularFiscal,
        clabe: p.empresaClabeFiscal,
        cuenta: p.empresaCuentaFiscal,
        rfc: p.empresaRfcFiscal,
      }
    : {
        incluir: true,
        tipo,
        banco: p.empresaBancoNormal,
        titular: p.empresaTitularNormal,
        clabe: p.empresaClabeNormal,
        cuenta: p.empresaCuentaNormal,
        rfc: p.empresaRfcNormal,
      }
}

/** What a quote prints under its lines, while it is being written. */
export class PieDocumento {
  incluir = false
  factura = ''
  private aviso = ''
  notas = ''
  lineasAzules: readonly string[] = []
  incluirBanco = false
  cuenta: CuentaBancaria = 'normal'

  constructor(private readonly vendeMetros: () => boolean) {
    makeAutoObservable<this, 'vendeMetros'>(
      this,
      { lineasAzules: observableRef, vendeMetros: false },
      { autoBind: true },
    )
  }

  /** The one that the program comes with is about cable: on a quote for a bulb it would be false. */
  get advertencia(): string {
    return this.esperaMetros ? '' : this.aviso
  }

  /** It will stand there as soon as something is sold by the metre. */
  get esperaMetros(): boolean {
    return this.aviso === pieDeFabrica.advertencia && !this.vendeMetros()
  }

  /** Somebody has written it, or switched it. What kits bring into it nobody has written. */
  get escrito(): boolean {
    return this.incluir || Boolean(this.aviso || this.notas) || this.lineasAzules.length > 0
  }

  /** With the fiscal account on the document its VAT can't be left out. */
  get exigeIva(): boolean {
    return this.incluir && this.incluirBanco && this.cuenta === 'fiscal'
  }

  /** The account was asked for, and the shop hasn't written it down yet. */
  get faltaCuenta(): boolean {
    return this.incluirBanco && !hayDatosBancarios(datosBancarios(this.cuenta))
  }

  get pie(): PieCotizacion {
    return {
      incluirPie: this.incluir,
      factura: this.factura,
      advertencia: this.advertencia,
      lineas: this.lineasAzules,
      notas: this.notas,
      datosBancarios: this.incluirBanco ? datosBancarios(this.cuenta) : undefined,
    }
  }

  cambiar(campo: 'factura' | 'notas', texto: string) {
    this[campo] = texto
  }

  cambiarAdvertencia(texto: string) {
    this.aviso = texto
  }

  /** What somebody wrote stays, and nothing stands there twice. */
  sumarFactura(texto: string) {
    const suya = texto.trim()
    if (!this.factura.includes(suya)) this.factura = `${this.factura.trim()} ${suya}`.trim()
  }

  /** What the kits on the document have to say there comes and goes with them. */
  seguirKits(antes: readonly string[], ahora: readonly string[]) {
    const seVan = antes.filter(texto => !ahora.includes(texto))
    // What one is called may be a part of another one's name: that one goes first, and comes back whole.
    const fuera = antes.filter(texto => seVan.some(suyo => texto.includes(suyo)))
    const siguen = ahora.filter(texto => !antes.includes(texto) || this.factura.includes(texto))
    for (const texto of fuera.sort((a, b) => b.length - a.length))
      if (!preferencias().pieFactura.includes(texto))
        this.factura = this.factura.replace(texto, '').replace(/ {2,}/g, ' ').trim()
    for (const texto of siguen) this.sumarFactura(texto)
  }

  restaurarFactura() {
    this.factura = preferencias().pieFactura
  }

  restaurarAdvertencia() {
    this.aviso = preferencias().pieAdvertencia
  }

  cargarPredeterminado({ conservarNotas = false } = {}) {
    this.restaurarFactura()
    this.restaurarAdvertencia()
    this.lineasAzules = preferencias().pieLineasAzules
    this.incluirBanco = false
    this.cuenta = 'normal'
    this.incluir = true
    if (!conservarNotas) this.notas = ''
  }

  /** A quote has the usual footer, unless somebody has written one. */
  completar() {
    if (!this.escrito) this.ponerUsual()
  }

  /** What kits have brought into it stays. */
  private ponerUsual(opciones?: { conservarNotas: boolean }) {
    const { factura } = this
    this.cargarPredeterminado(opciones)
    this.sumarFactura(factura)
  }

  /** Switched on while it has nothing to say, it starts with the usual texts. */
  cambiarIncluir(incluir: boolean) {
    if (incluir && this.lineasAzules.length === 0 && !this.aviso) this.ponerUsual({ conservarNotas: true })
    this.incluir = incluir
  }

  agregarLineaAzul() {
    this.lineasAzules = [...this.lineasAzules, '']
  }

  editarLineaAzul(indice: number, texto: string) {
    this.lineasAzules = this.lineasAzules.with(indice, texto.toUpperCase())
  }

  eliminarLineaAzul(indice: number) {
    this.lineasAzules = this.lineasAzules.toSpliced(indice, 1)
  }

  fijarBanco(incluir: boolean, cuenta = this.cuenta) {
    this.incluirBanco = incluir
    this.cuenta = cuenta
  }

  get instantanea() {
    return {
      pieFactura: this.factura,
      pieAdvertencia: this.aviso,
      lineasAzules: this.lineasAzules,
      incluirPieCotizacion: this.incluir,
      pieNotas: this.notas,
      datosBancarios: this.incluirBanco ? this.cuenta : undefined,
    }
  }

  restaurar(venta: InstantaneaVenta) {
    this.incluir = venta.incluirPieCotizacion
    this.factura = venta.pieFactura
    this.aviso = venta.pieAdvertencia
    this.lineasAzules = venta.lineasAzules
    this.notas = venta.pieNotas
    this.fijarBanco(venta.datosBancarios !== undefined, venta.datosBancarios ?? 'normal')
  }
}
