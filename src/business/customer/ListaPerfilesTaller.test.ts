import { expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import type { CargaOperacion } from '#data/sync/EntradaOutbox'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaPerfilesTaller } from './ListaPerfilesTaller'
import { SIN_PERFIL } from './PerfilTallerCliente'

test('a trade profile goes to all tills by column, so that two may change one each', async () => {
  const { base } = await abrirBaseDePrueba()
  const perfiles = new ListaPerfilesTaller()
  await perfiles.carga
  const ana = { idUuid: nuevoUuid() }
  const guardar = async (cambios: Partial<typeof SIN_PERFIL>, visto = SIN_PERFIL) => {
    const parte = perfiles.cambioDe(ana, { ...visto, ...cambios }, visto)
    await registrarOperacion({ tipo: 'cliente.actualizar', descripcion: 'Ana', ...parte })
    const [fila] = await base.consultar(
      "SELECT payloadJson FROM outbox WHERE estado <> 'hecho' ORDER BY id DESC",
    )
    await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
    return (JSON.parse(String(fila!.payloadJson)) as CargaOperacion).filas[0]!
  }
  const { tabla, id, campos } = await guardar({ nivelPrecio: 'taller' })
  expect({ tabla, clave: campos.clave }).toEqual({
    tabla: 'configuracion',
    clave: `clientes.perfil_taller.${id}`,
  })
  const visto = perfiles.deCliente(ana)
  expect(visto).toMatchObject({ cliente: ana.idUuid, nivelPrecio: 'taller', esTaller: true, diasCredito: 15 })
  await guardar({ mecanicosAutorizados: 'Luis' }, visto)
  // Opened before that, and saved after it.
  expect((await guardar({ diasCredito: 30 }, visto)).campos).toEqual({ dias_credito: 30 })
  expect(perfiles.deCliente(ana)).toMatchObject({ mecanicosAutorizados: 'Luis', diasCredito: 30 })
})
