import { createElement } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { abrirEmergente } from '#nav/routes/navegador'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { OpcionesSelector } from './picker/OpcionesSelector'

const SelectorCliente = vistaPerezosa(async () => (await import('./picker/SelectorCliente')).SelectorCliente)

/** The user picks one customer, or adds one on the spot; nothing when he leaves it. */
export const elegirCliente = (opciones: OpcionesSelector = {}): Promise<Cliente | undefined> =>
  abrirEmergente<Cliente>(cerrar => createElement(SelectorCliente, { ...opciones, cerrar }), {
    tipo: 'dialogo',
    nombre: 'elegir-cliente',
  })
