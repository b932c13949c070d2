/*
 * Reverses an exchange after asking the user, in an order where nothing is changed until the last
 * step. The sale and the price difference shape the question; then come the drawer and the
 * permission, and a refusal at any of them ends with false. Only then does anularCambio run, with
 * that permission and the drawer choice. An exchange the cloud refuses takes the same path, with
 * its reason put before the question.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { idDeRegreso } from '#business/drawer/anticipos'
import { elegirCajaAlAnular } from '#business/drawer/cajaDeCobro'
import { idDeCobro, leerMovimientoDeCaja } from '#business/drawer/cobroSinVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { conCantidad, formatearDinero } from '#ui/text/formato'
import { anularCambio, dejaLoQueEntro } from './anularCambio'
import { diferenciaDe } from './diferenciaDe'
import { type Cambio, type LineaCambio, obtenerCambios } from './ListaCambios'

export const piezas = (lineas: readonly LineaCambio[]) =>
  lineas.map(({ cantidad, nombre }) => conCantidad(cantidad, nombre)).join(', ')

/** Takes an exchange back, once whoever may has agreed. False where it stays. */
export async function anular(cambio: Cambio, motivo = ''): Promise<boolean> {
  const { folio, entro, salio } = cambio
  // The sign steers all that follows: 1 × $100 in and 1 × $150 out gives 50, which he paid and now
  // gets back; with nothing out it is -100, which he returns.
  const diferencia = diferenciaDe(entro[0], salio[0])
  const venta = await buscar('ListaVentas').traerUna(cambio.idVenta)
  const mercancia = [
    dejaLoQueEntro(cambio, venta)
      ? `Su venta se canceló: el cliente no se lleva ${piezas(entro)}`
      : `El cliente se lleva de vuelta ${piezas(entro)}`,
    salio.length > 0 && `regresa ${piezas(salio)}`,
  ]
  // An even exchange leaves false here, and the filter below drops the sentence about money.
  const dinero =
    diferencia > 0
      ? `Devuélvele ${formatearDinero(diferencia)}.`
      : diferencia < 0 && cambio.forma === 'abono_cuenta_taller'
        ? `${formatearDinero(-diferencia)} dejan de estar en su saldo a favor.`
        : diferencia < 0 && `Él devuelve ${formatearDinero(-diferencia)}.`
  const acepta = await confirmar(
    `Anular ${folio}`,
    motivo + [`${mercancia.filter(Boolean).join(' y ')}.`, dinero].filter(Boolean).join(' '),
    { confirmar: 'Anular', destructiva: true },
  )
  if (!acepta) return false
  // What stays with the shop as his credit never moved a drawer: there is no cash in such a movement.
  const idDinero = diferencia > 0 ? idDeCobro(cambio.idUuid) : idDeRegreso(cambio.idUuid)
  const movimiento = await leerMovimientoDeCaja(idDinero)
  // An even exchange passes 0, whatever the movement holds.
  const caja = await elegirCajaAlAnular(movimiento, Math.sign(diferencia) * movimiento.efectivo)
  if (!caja) return false
  const permiso = await pedirPermiso('acc.ventas.cancelar', { titulo: 'Anular cambio', lineas: [folio] })
  if (!permiso) return false
  // A failure from here on is shown and becomes false; one in the steps above reaches the caller.
  try {
    await anularCambio(cambio, permiso, caja.deOtraCaja)
    avisarHecho(`${folio} anulado`, 'Cambios y garantías')
    return true
  } catch (error) {
    await avisoError(mensajeDeError(error), { titulo: 'Anular cambio', error })
    return false
  }
}

/** The cloud refuses this exchange, and nobody sends it again: then nothing came back, and no money with it. */
export async function retirarCambio(idUuid: string): Promise<boolean | undefined> {
  // Before the list has loaded, an existing exchange could seem unknown and give undefined.
  await obtenerCambios().carga
  const cambio = obtenerCambios().porUuid(idUuid)
  return cambio && anular(cambio, 'La nube no lo acepta. Si no se vuelve a enviar, se anula aquí.\n\n')
}
