/** What the till and invoices change about a sale that is saved. */
export { ajustarSaldo, parteAjuste } from './ajustarSaldo'
export {
  alAnular,
  CON_COMPLEMENTO,
  complementoTimbrado,
  conSuDescuento,
  textoAnulacion,
} from './anularAbono'
export { encargarDevolucion } from './cajaQueDevuelve'
export { cambioMientras } from './cambioMientras'
export { porDevolver } from './cancelarVenta'
export { cambiarEstadoCotizacion, compartirCotizacion } from './cotizacionAbierta'
export { creditoEditable } from './guardarCredito'
export { guardarCreditoConPermiso } from './guardarCreditoConPermiso'
export { alDevolverIva, ivaCobrado, ivaDebido, perdonarIva, uuidDelIva } from './ivaDeFactura'
export { unirMarcados } from './unirMarcados'
