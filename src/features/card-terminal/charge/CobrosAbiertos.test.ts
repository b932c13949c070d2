import { afterEach, beforeEach, expect, it } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { listoParaCobrar } from '../ConfigMercadoPago'
import { ServicioMercadoPago } from '../ServicioMercadoPago'
import { CobrosAbiertos } from './CobrosAbiertos'

let nube: ServidorNube
const terminalId = 'PAX_A910__1'

beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(nube.url)
  const servicio = registrar('ServicioMercadoPago', new ServicioMercadoPago())
  registrar('CobrosAbiertos', new CobrosAbiertos())
  await servicio.guardarConfig({
    accessToken: 'secreto-1234',
    webhookSecret: '',
    activo: true,
    modoPrueba: true,
  })
  await servicio.buscarTerminales()
  await servicio.cambiarTerminal(terminalId, { alias: 'Mostrador', activo: true })
})
afterEach(() => nube.cerrar())

/** The program starts again: only what was written down is known. */
const reiniciar = () => registrar('CobrosAbiertos', new CobrosAbiertos())
const abiertos = () => buscar('CobrosAbiertos')
const venta = (ticket: string, monto = 116) => ({ ticket, origen: 'VENTA' as const, monto, terminalId })
const cobrosHechos = () => nube.nube.almacen.todas('SELECT id FROM cobros').length

it('shows what is left of the keys, and when a terminal can be used', async () => {
  const config = await buscar('ServicioMercadoPago').leerConfig()
  expect([config?.accessTokenEnmascarado, listoParaCobrar(config!)]).toEqual(['••••1234', true])
})

const RUTA = 'POST /v1/mercadopago/cobros'
it.each<[string, Parameters<ServidorNube['fallar']>[0]]>([
  ['the answer is lost', { ruta: RUTA, veces: 1, trasHacer: true, respuesta: 'cortada' }],
  ['the request is lost', { ruta: RUTA, veces: 1, respuesta: 'cortada' }],
  ['a proxy gives up', { ruta: RUTA, veces: 1, trasHacer: true, estado: 504 }],
])('charges once where %s, also after a restart', async (_caso, falla) => {
  nube.fallar(falla)
  await expect(abiertos().cobrar(venta('t1'))).rejects.toThrow()
  reiniciar()
  const cobro = await abiertos().cobrar(venta('t1'))
  expect([cobro.estado, cobrosHechos()]).toEqual(['PENDIENTE', 1])
})

it('what was paid while the window was closed pays its own ticket, and is tied to its sale once', async () => {
  const cobro = await abiertos().cobrar(venta('t1'))
  nube.terminarCobro()
  reiniciar()
  // Another ticket of the same amount has nothing to do with it.
  expect(await abiertos().pendienteDe('t2')).toBeUndefined()
  expect(await abiertos().pendienteDe('t1')).toMatchObject({ estado: 'APROBADO', last4: '1234' })

  await abiertos().anotarVenta(cobro.idPagoTerminal, { folio: 'V-1', idUuid: 'u1' })
  expect(await abiertos().pendienteDe('t1')).toBeUndefined()
  nube.fallar({ veces: 1, estado: 503 })
  await abiertos().ligar()
  expect(abiertos().todos).toHaveLength(1)
  // The cloud has no such sale: somebody must look at it in the reconciliation.
  await abiertos().ligar()
  expect(abiertos().todos).toHaveLength(0)
})

it('a charge that is cancelled while the customer pays is paid', async () => {
  const cobro = await abiertos().cobrar(venta('t1'))
  nube.terminarCobro()
  expect(await abiertos().cancelar(cobro)).toMatchObject({ estado: 'APROBADO' })
  expect(abiertos().todos).toHaveLength(1)

  const otro = await abiertos().cobrar(venta('t2'))
  expect(await abiertos().cancelar(otro)).toMatchObject({ estado: 'CANCELADO' })
  expect(abiertos().todos).toHaveLength(1)
})

it('what is refused leaves nothing open', async () => {
  await expect(abiertos().cobrar({ ...venta('t1'), terminalId: 'otra' })).rejects.toThrow()
  expect(abiertos().todos).toHaveLength(0)
  await abiertos().cobrar(venta('t2'))
  nube.terminarCobro({ estado: 'RECHAZADO' })
  expect(await abiertos().pendienteDe('t2')).toBeUndefined()
  expect(abiertos().todos).toHaveLength(0)
})

it('a payment link needs no terminal', async () => {
  const { initPoint, canal } = await abiertos().cobrar({ ticket: 't1', origen: 'VENTA', monto: 50 })
  expect([canal, initPoint?.startsWith('https://')]).toEqual(['CHECKOUT', true])
})
