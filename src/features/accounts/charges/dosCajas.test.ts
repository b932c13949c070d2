import { afterEach, expect, it, vi } from 'vitest'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

afterEach(() => void vi.useRealTimers())

const siempre = async () => true
const traer = async () => ({
  ...(await import('./ListaCargosAuto')),
  ...(await import('../tape/leerCargo')),
  ...(await import('../tape/RenglonCinta')),
  ...(await import('../tape/renglones')),
  ...(await import('#features/customers/ServicioClientes')),
})

it.each([
  ['was off that day', false],
  ['is new, and has heard of the charge alone', true],
])('a till that %s leaves a line as another one has put it right', async (_, esNueva) => {
  vi.useFakeTimers({ now: new Date('2026-02-01T10:00'), toFake: ['Date'] })
  const tienda = nuevaTienda()
  const primera = await tienda.equipo({ traer })
  let otra = await tienda.equipo({ traer })
  await primera.obtenerServicioClientes().crearClienteLocal({ nombreCliente: 'Ana', creditoCliente: 9000 })
  const ana = () => primera.cliente('Ana')
  const cargos = primera.obtenerCargosAuto()
  await cargos.carga
  const renta = { grupo: 'Renta', monto: 300, concepto: 'renta', captura: '300 renta' }
  await cargos.guardar(
    cargos.nuevo({ ...renta, cliente: ana().idUuid, diaMes: 1, diaSemana: 1, inicio: '2026-02-01' }),
  )
  await primera.sincronizar()
  await otra.sincronizar()
  await primera.cobrarVencidos(siempre)
  const [renglon] = await primera.leerRenglones(ana())
  await primera.corregirRenglon(renglon!, primera.leerCargo('350 renta y agua'), 'no baja')
  await primera.sincronizar()

  vi.setSystemTime(new Date('2026-02-03T08:00'))
  let seCorta = esNueva
  if (esNueva) {
    const linea = tienda.nube.linea.bind(tienda.nube)
    vi.spyOn(tienda.nube, 'linea').mockImplementation(estado => {
      const nube = linea(estado)
      return {
        ...nube,
        bajar: (tabla, ...desde) =>
          seCorta && tabla === 'abonos' ? Promise.reject(new Error('sin red')) : nube.bajar(tabla, ...desde),
      }
    })
    otra = await tienda.equipo({ traer })
    await otra.sincronizar()
  }
  expect(await otra.cobrarVencidos(siempre)).toBe(1)
  seCorta = false
  for (const caja of [otra, primera, otra]) await caja.sincronizar()
  for (const caja of [primera, otra]) {
    expect(caja.cliente('Ana').deudaCliente).toBe(350)
    expect(await caja.leerRenglones(caja.cliente('Ana'))).toMatchObject([
      { monto: 350, concepto: 'renta y agua', fecha: new Date('2026-02-01T10:00') },
    ])
  }
})
