/*
 * Carries a backup from one cloud to another, with a ServidorNube started for each device.
 * entrarEnOtra makes the cloud, an account and the device, and returns functions that work on the
 * cloud's own store, so that a check sees what really arrived there. What buscar finds belongs to
 * the device entered last, while functions returned earlier still look into their former cloud.
 * The backup itself passes between them as bytes in a variable.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { anotar, vivas } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { Porteria } from '#data/access/Porteria'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { Adjuntos, adjuntosPorSubir, ListaAdjuntos } from '#data/media/Adjuntos'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba, entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { buscar, registrar } from '#registry'
import { abrirRespaldoLocal, aplicarRespaldoLocal, cifrarRespaldoLocal } from './respaldoLocal'

const CLAVE = 'mi tienda 1'
const abiertas: ServidorNube[] = []
afterEach(async () => {
  // splice(0) empties the list as it hands it over, so no server is closed a second time after the
  // next test.
  for (const servidor of abiertas.splice(0)) await servidor.cerrar()
})

/** A device of its own in the only business of a cloud that has nothing else. */
async function entrarEnOtra(antes: () => Promise<unknown> = async () => {}) {
  const servidor = new ServidorNube()
  abiertas.push(servidor)
  await servidor.escuchar()
  const datos = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes' }
  const { negocio } = crearCuenta(servidor.nube, datos)
  await entrarDePrueba(servidor.url, async () => {
    // Both are registered before `antes` runs: a restore looks for the photo store in the
    // registry, and passes over its index without a word where there is none.
    registrar('PreferenciasApp', new PreferenciasApp())
    registrar('MediaLocalStore', new MediaLocalStore())
    await antes()
  })
  const sincronizacion = registrar('ServicioSincronizacion', new ServicioSincronizacion())
  return {
    // Writes straight into the cloud, past this device, which has yet to fetch the row.
    anotar: (tabla: string) =>
      anotar(servidor.nube.almacen, negocio, { tabla, id: nuevoUuid(), campos: { nombre: 'DE ANTES' } }),
    sincronizar: () => sincronizacion.sincronizar({ forzar: true }),
    proveedores: () => vivas(servidor.nube.almacen, negocio, 'proveedores').map(({ nombre }) => nombre),
    medios: () =>
      servidor.nube.almacen
        .todas<{ contenido: Buffer }>('SELECT contenido FROM medios')
        .map(m => [...m.contenido]),
  }
}

test('a new account gets what the former cloud had of a backup: rows, photos and papers', async () => {
  const id = nuevoUuid()
  const antes = await entrarEnOtra()
  const filas = [{ tabla: 'proveedores', id, campos: { nombre: 'NORTE' } }]
  await registrarOperacion({ tipo: 'proveedor.crear', descripcion: 'NORTE', filas })
  const bytes = Uint8Array.of(1, 2, 3)
  await new Adjuntos({ de: 'proveedor', id }).agregar({
    nombre: 'contrato.pdf',
    tipo: 'application/pdf',
    bytes,
  })
  await buscar('MediaLocalStore').guardarMedioLocal('productos', id, 'jpg', bytes)
  // The photo now counts as uploaded, at an address of the former cloud. In the new one it must be
  // pending again, which the last check of this test looks for.
  await buscar('MediaLocalStore').anotarEnNube(
    buscar('MediaLocalStore').entrada('productos', id)!,
    'https://x.mx/a',
  )
  // It is given the papers alone. The photo has the same three bytes, yet the cloud is expected to
  // hold them once.
  await new SincronizadorMedia([adjuntosPorSubir]).subir()
  for (const _ of [1, 2]) await antes.sincronizar()
  expect([antes.proveedores(), antes.medios()]).toEqual([['NORTE'], [[1, 2, 3]]])
  const respaldo = await cifrarRespaldoLocal(CLAVE)

  const ahora = await entrarEnOtra(async () =>
    aplicarRespaldoLocal(await abrirRespaldoLocal(respaldo, CLAVE)),
  )
  const lista = registrar('ListaAdjuntos', new ListaAdjuntos())
  await lista.carga
  await ahora.sincronizar()
  await new SincronizadorMedia([adjuntosPorSubir]).subir()
  expect([ahora.proveedores(), ahora.medios()]).toEqual([['NORTE'], [[1, 2, 3]]])
  expect(buscar('MediaLocalStore').pendientes('productos')).toMatchObject([{ idRecurso: id }])
})

test('what was done without an account enters one that has nothing, and none where anybody has worked', async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('MediaLocalStore', new MediaLocalStore())
  const filas = [{ tabla: 'proveedores', id: nuevoUuid(), campos: { nombre: 'SUR' } }]
  await registrarOperacion({ tipo: 'proveedor.crear', descripcion: 'SUR', filas })
  await exigirBase().ejecutar(
    `INSERT INTO sync_hecho (tabla, id, json, updatedAt)
     VALUES ('configuracion', 'ajuste', '{"clave":"modulos","deudas":true}', '')`,
  )
  const respaldo = await cifrarRespaldoLocal(CLAVE)
  const restaurar = async () => aplicarRespaldoLocal(await abrirRespaldoLocal(respaldo, CLAVE))

  const taller = await entrarEnOtra()
  // One row is enough to keep the backup out. At first it lies only in the cloud, and the refusal
  // says that data are still to come down; after sincronizar it is here, and the refusal says that
  // the account has data.
  taller.anotar('crm_servicios')
  await expect(restaurar()).rejects.toThrow('aún no terminan de bajar')
  await taller.sincronizar()
  await expect(restaurar()).rejects.toThrow('ya tiene datos')

  const nueva = await entrarEnOtra()
  await nueva.sincronizar()
  const avalar = vi.spyOn(Porteria.prototype, 'avalar')
  await restaurar()
  await nueva.sincronizar()
  // `taller` still reads the cloud that refused the backup: SUR must not have got in there either.
  expect([taller.proveedores(), nueva.proveedores()]).toEqual([[], ['SUR']])
  // Or its settings would wait here, unknown to all other tills.
  expect(avalar).toHaveBeenCalledWith('modulos', expect.objectContaining({ deudas: true }), true)
})
