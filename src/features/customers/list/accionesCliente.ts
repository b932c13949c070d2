/*
 * Builds the actions offered for a customer, as plain data that a row can show as buttons or as a
 * menu. Each entry pairs an icon and a label with either something to run or a falsy value, and
 * the falsy ones are dropped at the end. What is offered thus depends on his debt, his telephone
 * and the pages open to the user.
 */
import type { Cliente } from '#business/customer/Cliente'
import { estadoCuentaCliente, historialPagosCliente } from '#features/accounts/puertas'
import { abrirWhatsApp, llamar } from '#features/notifications/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { soloDigitos } from '#ui/fields/textoCampo'
import { abrirRegistro } from '#ui/pages/abrirRegistro'

interface AccionCliente {
  icono: string
  etiqueta: string
  alPresionar: () => unknown
}

export const actualizarCliente = (cliente: Cliente) => abrirRegistro('/actualizar-cliente', cliente)

/**
 * Loaded when pressed, so the list doesn't carry the code of this report.
 */
const historialHojas = async (cliente: Cliente) =>
  (await import('#features/crm/historialHojasCliente')).historialHojasCliente(cliente)

/** All that is done with a customer from his row; what leads nowhere isn't offered. */
export function accionesCliente(cliente: Cliente): AccionCliente[] {
  const { telefonoCliente, deudaCliente } = cliente
  // Judged by digits: a telephone of blanks or dashes counts as none, and neither calling nor
  // WhatsApp is offered.
  const conTelefono = soloDigitos(telefonoCliente) !== ''
  const pagina = (ruta: string) => seLeOfrece(ruta) && { alPresionar: () => abrirRegistro(ruta, cliente) }
  const acciones: [
    icono: string,
    etiqueta: string,
    accion: Pick<AccionCliente, 'alPresionar'> | false | undefined,
  ][] = [
    ['payments_outlined', 'Abonos / cobranza', deudaCliente > 0 && pagina('/cobranza/abonar')],
    ['account_balance_wallet_outlined', 'Saldo a favor', pagina('/saldo-favor-cliente')],
    ['picture_as_pdf_outlined', 'Estado de cuenta PDF', { alPresionar: () => estadoCuentaCliente(cliente) }],
    ['history', 'Historial de pagos (Cinta)', { alPresionar: () => historialPagosCliente(cliente) }],
    [
      'assignment_outlined',
      'Historial hojas de trabajo PDF',
      seLeOfrece('/hojas-trabajo') && { alPresionar: () => historialHojas(cliente) },
    ],
    ['call_outlined', 'Llamar', conTelefono && { alPresionar: () => llamar(telefonoCliente) }],
    ['chat_outlined', 'WhatsApp', conTelefono && { alPresionar: () => abrirWhatsApp(telefonoCliente) }],
    ['folder_open', 'Expediente', pagina('/crm-expediente')],
    ['edit_outlined', 'Actualizar', { alPresionar: () => actualizarCliente(cliente) }],
  ]
  // Keeps the order of the table above, which is therefore the order on screen.
  return acciones.flatMap(([icono, etiqueta, accion]) => (accion ? { icono, etiqueta, ...accion } : []))
}
