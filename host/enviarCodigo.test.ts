/*
 * Checks that the rules on outgoing requests recognise a path wherever its `/v1` begins, here
 * behind `/celda/7`.
 */
import { expect, it } from 'vitest'
import { enviaCodigo } from './enviarCodigo'
import { loPermite } from './loPermite'

const enCelda = (metodo: 'POST' | 'PUT', ruta: string) => ({ metodo, url: `https://x.mx/celda/7${ruta}` })

it('a business at an address with a path of its own is watched like any other', () => {
  expect(enviaCodigo(enCelda('POST', '/v1/avisos/autorizacion'))).toBe(true)
  // The PIN is refused even to an `encargado`; the card settings are refused to a `vendedor` in
  // particular.
  expect(loPermite(enCelda('PUT', '/v1/cuenta/pin'), 'encargado')).toBe(false)
  expect(loPermite(enCelda('PUT', '/v1/mercadopago/config'), 'vendedor')).toBe(false)
  expect(loPermite(enCelda('POST', '/v1/sync/subir'), 'vendedor')).toBe(true)
})
