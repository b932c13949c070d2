import { depositoPendiente } from '#features/autoparts/depositoPendiente'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisarHecho, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearDinero } from '#ui/text/formato'
import { diferenciaDe } from './diferenciaDe'
import type { Cambio } from './ListaCambios'
import { textoDevuelto } from './reembolso'

/** What the cashier hands over now: the page that told the sum is gone. */
function dineroDe(cambio: Cambio, vuelto: number): string {
  const { entro, salio, forma } = cambio
  const diferencia = diferenciaDe(entro[0], salio[0])
  const suma = formatearDinero(Math.abs(diferencia))
  if (diferencia === 0) return ''
  if (diferencia > 0)
    return ` El cliente pagó ${suma}.${vuelto > 0 ? ` Su cambio: ${formatearDinero(vuelto)}.` : ''}`
  if (forma === 'abono_cuenta_taller') return ` Tiene ${suma} más a su favor.`
  return ` Devuelve ${textoDevuelto(cambio)}.`
}

/**
 * What is left to do now that he stands here. Who has brought the new part back owes no old one any more: his deposit lies with the
 * other old parts, and is easily forgotten. And what he brought back unpaid is still owed until his balance pays it.
 */
async function faltaDe({ idVenta, entro, salio, forma, cliente: uuid }: Cambio) {
  const [{ articulo, cantidad } = { articulo: '', cantidad: 0 }] = entro
  const deposito = salio.length ? 0 : await depositoPendiente(idVenta, articulo, cantidad)
  if (deposito > 0)
    return {
      texto: `Falta su depósito de casco: ${formatearDinero(deposito)}.`,
      accion: { etiqueta: 'Cascos', alPresionar: () => abrirRuta('/cascos-cambio') },
    }
  const cliente = forma === 'abono_cuenta_taller' ? buscar('ListaClientes').porUuid(uuid) : undefined
  if (!cliente || cliente.deudaCliente < 0.01 || !seLeOfrece('/cobranza/abonar')) return undefined
  return {
    texto: `Aún debe ${formatearDinero(cliente.deudaCliente)}.`,
    accion: { etiqueta: 'Abonar', alPresionar: () => abrirRegistro('/cobranza/abonar', cliente) },
  }
}

/** `vuelto`: what he gets back of the money with which he paid the difference. */
export async function avisarCambio(cambio: Cambio, vuelto = 0): Promise<void> {
  const { folio } = cambio
  const mensaje = `Operación de cambio/devolución aplicada.${dineroDe(cambio, vuelto)}`
  const falta = await faltaDe(cambio)
  if (!falta) return avisarHecho(mensaje, folio)
  const { texto, accion } = falta
  mostrarBannerAviso({
    titulo: folio,
    mensaje: `${mensaje} ${texto}`,
    tono: 'exito',
    segundos: 10,
    accion,
  })
}
