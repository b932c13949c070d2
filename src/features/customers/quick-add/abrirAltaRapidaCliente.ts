import { createElement } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { abrirEmergente } from '#nav/routes/navegador'
import { vistaPerezosa } from '#ui/vistaPerezosa'

const ModalAltaRapidaCliente = vistaPerezosa(
  async () => (await import('./ModalAltaRapidaCliente')).ModalAltaRapidaCliente,
)

/**
 * Registers a customer in a few seconds; `texto` is what the user had typed as the name. Who buys on credit is asked first
 * how much he gets.
 */
export const abrirAltaRapidaCliente = (texto = '', aCredito = false): Promise<Cliente | undefined> =>
  abrirEmergente<Cliente>(cerrar => createElement(ModalAltaRapidaCliente, { texto, aCredito, cerrar }), {
    tipo: 'modal',
    nombre: 'alta-rapida-cliente',
  })
