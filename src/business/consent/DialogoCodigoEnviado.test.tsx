// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import type { CodigoEnviado } from './CodigoEnviado'
import { DialogoCodigoEnviado } from './DialogoCodigoEnviado'

beforeAll(precargarVistas)
afterEach(cleanup)

/**
 * Gives null where there is no such button, which the optional click on the PIN button relies on.
 */
const boton = (name: string) => screen.queryByRole('button', { name, hidden: true })

function dibujar(codigo: CodigoEnviado, conPin: boolean) {
  const cerrar = vi.fn()
  render(
    <RaizInterfaz>
      <DialogoCodigoEnviado
        titulo="Realizar corte"
        lineas={['Caja 1']}
        mensaje=""
        codigo={codigo}
        conPin={conPin}
        cerrar={cerrar}
      />
    </RaizInterfaz>,
  )
  return cerrar
}

test.each([true, false])(
  'without messages to send, who stands at the till agrees with a PIN, where one of hers is known: %s',
  async conPin => {
    // A plain object stands in, since the constructor of the class is private. It needs no check
    // of the code, as nothing is validated here.
    const codigo = {
      destino: '•••5678',
      enviar: async () => ({ bien: false, texto: 'No hay saldo de mensajes de WhatsApp.' }),
    } as unknown as CodigoEnviado
    const cerrar = dibujar(codigo, conPin)
    boton('Enviar código')!.click()
    await screen.findByText('No hay saldo de mensajes de WhatsApp.')
    // Without a known PIN this button isn't drawn, so nothing is clicked and the dialog stays
    // open.
    boton('Autorizar con PIN')?.click()
    await vi.waitFor(() => expect(cerrar.mock.calls).toEqual(conPin ? [['sinCamino']] : []))
  },
)

// The second row sends nothing back, as when the network has gone. Before a first success that
// would close the dialog with 'sinCamino'; after one, the dialog shows its own message and stays.
test.each([
  ['No hay saldo de mensajes de WhatsApp.', { bien: false, texto: 'No hay saldo de mensajes de WhatsApp.' }],
  ['No se pudo enviar el código.', undefined],
])(
  'a code that has reached the owner is good, also where it is sent again in vain: %s',
  async (falla, segundo) => {
    const envios = [{ bien: true, texto: 'Código enviado.' }, segundo]
    const codigo = {
      destino: '•••5678',
      // Each click takes the next result: first the success, then the failure.
      enviar: async () => envios.shift(),
      probar: async (escrito: string) => (escrito === '1234' ? 'bien' : 'mal'),
    } as unknown as CodigoEnviado
    const cerrar = dibujar(codigo, false)
    boton('Enviar código')!.click()
    await screen.findByText('Código enviado.')
    // The button bears this name only after a good sending, so finding it also proves that the
    // first one counted.
    boton('Reenviar código')!.click()
    await screen.findByText(falla)
    // The field is looked up only now, because a first success changes its key and React puts a
    // new one in its place.
    fireEvent.change(screen.getByLabelText(/Código de 4 dígitos/), { target: { value: '1234' } })
    boton('Validar')!.click()
    // A single call with true: the failed second sending neither closed the dialog nor locked the
    // button.
    await vi.waitFor(() => expect(cerrar.mock.calls).toEqual([[true]]))
  },
)
