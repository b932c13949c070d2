/*
 * Checks the trade profiles of customers against a test database: what a save puts into the
 * outbox, how a profile is found by a customer's number, and how rows of the old local table are
 * taken over. Each test opens its own base and awaits `carga` before it changes anything. Where
 * the tested function fetches the list from the registry itself, the test registers its own
 * instance first, so that both work on the same one.
 */
import { expect, test } from 'vitest'
import { asignarNumero, nuevoUuid, vaciarNumeros } from '#data/database/ids'
import type { CargaOperacion } from '#data/sync/EntradaOutbox'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { cargarPerfilTaller, ListaPerfilesTaller } from './ListaPerfilesTaller'
import { SIN_PERFIL } from './PerfilTallerCliente'
import { tomarPerfilesDeAntes } from './tomarPerfilesDeAntes'

test('a trade profile goes to all tills by column, so that two may change one each', async () => {
  const { base } = await abrirBaseDePrueba()
  const perfiles = new ListaPerfilesTaller()
  await perfiles.carga
  const ana = { idUuid: nuevoUuid() }
  // `visto` is the profile as this user opened it. The change is made against that and not against
  // what is stored by now.
  const guardar = async (cambios: Partial<typeof SIN_PERFIL>, visto = SIN_PERFIL) => {
    const parte = perfiles.cambioDe(ana, { ...visto, ...cambios }, visto)
    await registrarOperacion({ tipo: 'cliente.actualizar', descripcion: 'Ana', ...parte })
    const [fila] = await base.consultar(
      "SELECT payloadJson FROM outbox WHERE estado <> 'hecho' ORDER BY id DESC",
    )
    // With all entries marked as done, the next call finds no operation but its own.
    await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
    return (JSON.parse(String(fila!.payloadJson)) as CargaOperacion).filas[0]!
  }
  const { tabla, id, campos } = await guardar({ nivelPrecio: 'taller' })
  expect({ tabla, clave: campos.clave }).toEqual({
    tabla: 'configuracion',
    clave: `clientes.perfil_taller.${id}`,
  })
  const visto = perfiles.deCliente(ana)
  // Only the price level was given: `cambioDe` sets `esTaller` itself for any level but "publico".
  // The 15 days come from `SIN_PERFIL`.
  expect(visto).toMatchObject({ cliente: ana.idUuid, nivelPrecio: 'taller', esTaller: true, diasCredito: 15 })
  await guardar({ mecanicosAutorizados: 'Luis' }, visto)
  // Opened before that, and saved after it.
  expect((await guardar({ diasCredito: 30 }, visto)).campos).toEqual({ dias_credito: 30 })
  // Both saves started from the same `visto`. Had the second sent whole profiles, its empty
  // `mecanicosAutorizados` would have wiped out "Luis".
  expect(perfiles.deCliente(ana)).toMatchObject({ mecanicosAutorizados: 'Luis', diasCredito: 30 })
})

test('a ticket that was open before a restart finds the profile of its customer, though no customer has been read yet', async () => {
  await abrirBaseDePrueba()
  const perfiles = registrar('ListaPerfilesTaller', new ListaPerfilesTaller())
  await perfiles.carga
  const ana = { idUuid: nuevoUuid() }
  const idCliente = asignarNumero('cliente', ana.idUuid)
  const suyo = perfiles.cambioDe(ana, { ...SIN_PERFIL, nivelPrecio: 'taller' }, SIN_PERFIL)
  await registrarOperacion({ tipo: 'cliente.actualizar', descripcion: 'Ana', ...suyo })
  // From here on the number leads to no UUID, as after a restart.
  vaciarNumeros()
  // The number is given out again only after a timer, so `cargarPerfilTaller` has to await
  // `ListaClientes.carga`. Without that it would look for the customer '' and return the usual
  // profile, with "publico".
  const carga = new Promise(leida => setTimeout(leida)).then(() => asignarNumero('cliente', ana.idUuid))
  registrar('ListaClientes', { carga } as never)
  expect(await cargarPerfilTaller(idCliente)).toMatchObject({ nivelPrecio: 'taller' })
})

test('what an early version kept on this device goes to all tills, but for what they know already', async () => {
  const { base } = await abrirBaseDePrueba()
  const perfiles = registrar('ListaPerfilesTaller', new ListaPerfilesTaller())
  await perfiles.carga
  const [ana, luis] = [{ idUuid: nuevoUuid() }, { idUuid: nuevoUuid() }]
  // Luis gets a shared profile before the old rows are read, Ana gets none.
  const deLuis = perfiles.cambioDe(luis, { ...SIN_PERFIL, diasCredito: 30 }, SIN_PERFIL)
  await registrarOperacion({ tipo: 'cliente.actualizar', descripcion: 'Luis', ...deLuis })
  // Both old rows say the same, so that any difference afterwards comes from the profile that Luis
  // already had. The vehicles are written with `aliasUnidad`, which the query renames to the
  // column's `alias_unidad`.
  for (const { idUuid } of [ana, luis])
    await base.ejecutar(
      `INSERT INTO cliente_refac_local (idCliente, nivelPrecio, esTaller, jsonVehiculos, updatedAt) VALUES (?, 'taller', 1, ?, '')`,
      [
        asignarNumero('cliente', idUuid),
        JSON.stringify([{ id: 'v', aliasUnidad: 'Camioneta', placa: 'ABC' }]),
      ],
    )
  await tomarPerfilesDeAntes()
  expect(perfiles.deCliente(ana)).toMatchObject({
    nivelPrecio: 'taller',
    esTaller: true,
    diasCredito: 15,
    vehiculos: [{ aliasUnidad: 'Camioneta', placa: 'ABC' }],
  })
  // His old row said "taller". It is dropped whole, not merged column by column.
  expect(perfiles.deCliente(luis)).toMatchObject({ nivelPrecio: 'publico', diasCredito: 30 })
  // The row of Luis goes too, though it was not used. With the table empty, another run returns at
  // once.
  expect(await base.consultar('SELECT * FROM cliente_refac_local')).toEqual([])
})
