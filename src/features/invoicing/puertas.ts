/** What other features may ask of invoicing. */
import { type AbonoCobrado, type AbonoVenta, dineroDe } from '#business/document/AbonoVenta'
import {
  type DetalleVenta,
  estaCancelada,
  estaTimbrada,
  esVenta,
  type ResumenVenta,
} from '#business/document/DocumentoVenta'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'
import { fallaDeComplemento } from '#business/invoice/fallaDeComplemento'
import { estadoFactura, quedoAMedias } from '#business/invoice/tieneFactura'
import { hayUrlLogin } from '#data/cloud/urls'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscarOpcional } from '#registry'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { cubiertoConComplementos } from './cubiertoConComplementos'
import type { PreajusteFactura } from './stamp/PreajusteFactura'

export { BotonSugerirClaves, ponerClaves } from './keys/BotonSugerirClaves'
/** A field for one of the tax authority's keys, with its search by words. */
export { CampoClaveSat } from './keys/CampoClaveSat'
export { ChipClaveSat } from './keys/ChipClaveSat'
export { ClavesSatArticulo } from './keys/ClavesSatArticulo'
export { editarClavesConcepto, quitarClavesConcepto, UNIDAD_CONCEPTO } from './keys/clavesConcepto'
export { obtenerListaConceptos } from './keys/ListaConceptos'
export { useCfdi } from './useCfdi'

/** Without an account nobody stamps anything, and nobody is offered it. */
export const seFactura = (): boolean => moduloEnUso('cfdi') && Boolean(buscarOpcional('EstadoSesion')?.token)

/** Also to finish what was begun. Without an account the way to one is shown. */
export const sePuedeFacturar = (venta: ResumenVenta): boolean =>
  (seFactura() || (moduloEnUso('cfdi') && hayUrlLogin())) &&
  esVenta(venta) &&
  !estaCancelada(venta) &&
  (!venta.uuidCfdi.trim() || quedoAMedias(venta))

/** The cloud has something to say of its invoice, be it why there is none. */
export const tieneEstadoCfdi = (venta: ResumenVenta): boolean =>
  seFactura() && (venta.uuidCfdi.trim() !== '' || venta.estadoFactura.trim() !== '' || quedoAMedias(venta))

/** There is an invoice to open, also a cancelled one. */
export const tieneCfdiDescargable = (venta: ResumenVenta): boolean =>
  venta.uuidCfdi.trim() !== '' && estadoFactura(venta) !== 'ERROR'

/** What the cloud knows of the tax authority's keys. */
export const TarjetaCatalogoSat = vistaPerezosa(
  async () => (await import('./settings/TarjetaCatalogoSat')).TarjetaCatalogoSat,
)

/** In the detail of a sale: by which invoice it is covered, whom that names and for how much. */
export const FacturaDeVenta = vistaPerezosa(async () => (await import('./FacturaDeVenta')).FacturaDeVenta, {
  deFondo: true,
})

/** Makes the invoice of a sale, with all questions on the way; true when there is one in the end. */
export const facturarDocumento = async (idUuid: string, preajuste?: PreajusteFactura): Promise<boolean> =>
  seFactura()
    ? (await import('./stamp/facturarDocumento')).facturarDocumento(idUuid, { preajuste })
    : (await import('./ofrecerCuenta')).ofrecerCuenta()

export const previaFactura = async (venta: DetalleVenta): Promise<void> =>
  (await import('./stamp/previaFactura')).previaFactura(venta)

export const abrirFactura = async (venta: DetalleVenta): Promise<void> =>
  (await import('./print/entregarFactura')).abrirFactura(venta)

export const compartirFactura = async (venta: DetalleVenta): Promise<void> =>
  (await import('./print/entregarFactura')).compartirFactura(venta)

export const imprimirFactura = async (venta: DetalleVenta): Promise<void> =>
  (await import('./print/entregarFactura')).imprimirFactura(venta)

export const verEstadoCfdi = async (venta: DetalleVenta): Promise<void> =>
  (await import('./estadoCfdi')).verEstadoCfdi(venta)

export const recuperarCfdiVenta = async (venta: DetalleVenta): Promise<void> =>
  (await import('./estadoCfdi')).recuperarCfdiVenta(venta)

export const cancelarCfdiVenta = async (venta: DetalleVenta): Promise<void> =>
  (await import('./cancel/cancelarCfdi')).cancelarCfdiVenta(venta)

/** Money that came in on an invoiced sale, and of which the tax authority hasn't heard yet. `cfdi` is what `useCfdi` knows. */
export const admiteComplemento = (venta: ResumenVenta, abono: AbonoVenta, cfdi?: CfdiLeido): boolean =>
  seFactura() &&
  estaTimbrada(venta) &&
  dineroDe(abono) > 0 &&
  abono.estadoFacturaPago !== 'TIMBRADA' &&
  !(cfdi && fallaDeComplemento(cfdi, venta, abono, cubiertoConComplementos(venta)))

export const timbrarComplementoPago = async (idAbono: string): Promise<void> =>
  (await import('./stamp/liquidarTrasFactura')).timbrarComplementoPago(idAbono)

/** Asks whether to, right after the payment. */
export const ofrecerComplemento = async (idAbono: string): Promise<void> =>
  (await import('./stamp/liquidarTrasFactura')).ofrecerComplemento(idAbono)

/** The same for what was settled at once. */
export const ofrecerComplementos = async (cobros: readonly AbonoCobrado[]): Promise<void> => {
  if (seFactura()) await (await import('./stamp/liquidarTrasFactura')).ofrecerComplementos(cobros)
}

export const cancelarComplementoPago = async (abono: AbonoVenta, folio: string): Promise<void> =>
  (await import('./cancel/cancelarCfdi')).cancelarComplementoPago(abono, folio)
