/*
 * Makes one sale on credit and looks for it through the whole palette by its folio, in small
 * letters too, and by its last five signs; it has to come first each time, with what is owed.
 */
import '#app/lugares'
import { expect, it } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { entradasPaletaComandos } from './comandosPaleta'

it('finds a note by its folio, or by the end of it, and says what is owed', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const { folio } = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [],
    totales: { subtotal: 80, tasaIva: 0, iva: 0, descuento: 0, total: 80 } as never,
    idCliente: cliente('Ana').idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito: true,
  })
  const hallar = (texto: string) => entradasPaletaComandos(texto).comandos[0]
  // Five signs are over the minimum of four in comandosFolio, so the end is enough without "folio"
  // or "venta" before it.
  for (const texto of [folio, folio.toLowerCase(), folio.slice(-5)])
    expect(hallar(texto), texto).toMatchObject({
      titulo: `Venta ${folio} · Ana`,
      seccion: expect.stringMatching(/^Debe \$80\.00/),
    })
})
