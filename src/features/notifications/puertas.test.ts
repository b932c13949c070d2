/*
 * Checks which link is opened for telephones written in different ways, and what becomes of a
 * message's text. Each test installs a test platform before it calls anything, then compares what
 * that platform was asked to open.
 */
import { expect, test, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { abrirWhatsApp, llamar } from './puertas'

// The columns are the number as written, the one for the chat and the one for the call. Seven
// digits make no chat, but are still dialled, without a plus.
test.each([
  ['044 55 1234 5678', '525512345678', '+525512345678'],
  ['01 55 1234 5678', '525512345678', '+525512345678'],
  ['55 1234 5678', '525512345678', '+525512345678'],
  ['+1 619 555 0134', '16195550134', '+16195550134'],
  ['555-1234', undefined, '5551234'],
])('%s opens a chat with %s, and calls %s', async (telefono, chat, llamada) => {
  instalarPlataforma(await plataformaDePrueba())
  const abrir = vi.spyOn(plataforma().sistema, 'abrirEnlace').mockResolvedValue(true)
  if (chat) await abrirWhatsApp(telefono)
  await llamar(telefono)
  const esperados = [chat && `https://wa.me/${chat}`, `tel:${llamada}`].filter(Boolean)
  expect(abrir.mock.calls.flat()).toEqual(esperados)
})

test('a text that is too long for an address is copied, and the chat opens without it', async () => {
  instalarPlataforma(await plataformaDePrueba())
  // 16 characters 400 times make 6400, over the limit of 4000. The second call has no number, so
  // it copies and opens nothing: two calls leave one link.
  const cinta = 'Refresco $20.00\n'.repeat(400)
  await abrirWhatsApp('55 1234 5678', cinta)
  await abrirWhatsApp('', cinta)
  expect(plataforma().sistema).toMatchObject({ enlaces: ['https://wa.me/525512345678'], portapapeles: cinta })
})

test('without a number and a text the chats themselves open: there the user picks one for his file', async () => {
  instalarPlataforma(await plataformaDePrueba())
  await abrirWhatsApp('')
  await abrirWhatsApp('', 'Hola')
  expect(plataforma().sistema).toMatchObject({
    enlaces: ['https://web.whatsapp.com/', 'https://wa.me/?text=Hola'],
  })
})
