/*
 * Checks how the answers of two cloud requests become one line of text, with the client's `get`
 * replaced on its prototype, since the code under test makes its own clients.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerCreditos, textoCreditos } from './saldoCreditos'

afterEach(() => vi.restoreAllMocks())

test.each([
  [{ resumen: { disponibles: 12.7 } }, undefined, 'Timbres: 12'],
  [undefined, { saldo: 40 }, 'WhatsApp: 40'],
  [{ resumen: { disponibles: 3 } }, { saldo: 0 }, 'Timbres: 3 · WhatsApp: 0'],
  [{ resumen: { disponibles: '25' } }, { saldo: '100' }, 'Timbres: 25 · WhatsApp: 100'],
  [{ resumen: [] }, {}, ''],
  [{ resumen: { disponibles: 'muchos' } }, { saldo: 40 }, 'WhatsApp: 40'],
])('%j and %j leave "%s"', async (timbres, mensajes, texto) => {
  vi.spyOn(ClienteApi.prototype, 'get').mockImplementation(async ruta => {
    const cuerpo = ruta === '/v1/mensajes' ? mensajes : timbres
    // Without a body the request fails, and that balance drops out of the text; a balance of 0 is
    // still shown.
    if (!cuerpo) throw new Error('no answer')
    return cuerpo
  })
  expect(textoCreditos(await leerCreditos())).toBe(texto)
})
