/*
 * Checks how an order leaves the program by mail and as a text file, including the fallback of
 * each. Both tests run on a fresh test database with an article list registered, and read what the
 * simulated system recorded: opened links, clipboard, shared and saved files.
 */
import { expect, test, vi } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { responder } from '#features/pos/pruebas'
import type { SistemaDePrueba } from '#platform/node/SistemaDePrueba'
import { plataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { compartirPedidoEnTxt, enviarPedidoPorCorreo } from './enviarPedido'
import type { LineaPedido, PedidoProveedor } from './PedidoProveedor'

test('an order goes into the mail itself, or beside it where no mail program would take it', async () => {
  await abrirBaseDePrueba()
  registrar('ListaArticulos', new ListaArticulos())
  const sistema = plataforma().sistema as SistemaDePrueba
  const enviar = async (cuantas: number) => {
    // Codes run from S100 upwards, so every line has the same length. Only the fields this path
    // needs are filled in, hence the casts.
    const lineas = Array.from({ length: cuantas }, (_, i) => ({
      idArticulo: '',
      sku: `S${100 + i}`,
      cantidad: 2,
    }))
    // Both must run together: sending waits for the address dialog, which the second promise
    // answers. Awaiting the sending first would never end.
    await Promise.all([
      enviarPedidoPorCorreo({
        pedido: { titulo: 'Lunes' } as PedidoProveedor,
        lineas: lineas as unknown as LineaPedido[],
      }),
      responder(['dialogo', 'ventas@norte.mx']),
    ])
    return sistema.enlaces.at(-1)
  }
  const inicio = 'mailto:ventas@norte.mx?subject=Pedido%3A%20Lunes&body='
  expect(await enviar(2)).toBe(`${inicio}2%20X%20S100%0D%0A2%20X%20S101`)
  // Encoded, a line takes 12 characters and a line break 6, so 200 lines need 3594, beyond the
  // limit of 2000. The body is left empty and the text goes to the clipboard.
  expect(await enviar(200)).toBe(inicio)
  expect(sistema.portapapeles.split('\n')).toHaveLength(200)
})

test('its file goes to whichever program the user picks, or into a folder where none can take it', async () => {
  await abrirBaseDePrueba()
  registrar('ListaArticulos', new ListaArticulos())
  const sistema = plataforma().sistema as SistemaDePrueba
  const compartir = () =>
    compartirPedidoEnTxt({
      pedido: { titulo: 'Lunes' } as PedidoProveedor,
      lineas: [{ idArticulo: '', sku: 'S1', cantidad: 2 }] as unknown as LineaPedido[],
    })
  const archivo = expect.objectContaining({ nombre: 'pedido_lunes_completo.txt' })
  await compartir()
  // A file that was handed over must not be saved as well.
  expect([sistema.compartidos.at(-1)?.archivos, sistema.guardados]).toEqual([[archivo], []])
  // False stands for a system that can't take the file, which leads to the folder instead.
  vi.spyOn(sistema, 'compartir').mockResolvedValue(false)
  await compartir()
  expect(sistema.guardados).toEqual([archivo])
})
