/*
 * Runs the telemetry queue against a real test server, from queueing to what arrives there.
 * `abrir` signs in, registers the services that the queue looks up and watches the requests
 * without replacing them. The cases cover the limit and the restart, failed and refused batches,
 * the user's switch, and the notice that has to be read before anything but failures leaves.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { guardarPrivacidadAvisada } from '#data/settings/avisoPrivacidad'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { registrar } from '#registry'
import { ColaTelemetria } from './ColaTelemetria'

let nube: ServidorNube
afterEach(() => nube.cerrar())

/**
 * The account has to exist before the sign-in, and the server must listen before its address is
 * used.
 */
async function abrir({ avisada = true } = {}) {
  nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana', nombre: 'Ana' })
  const { plataforma } = await entrarDePrueba(nube.url)
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  if (avisada) await guardarPrivacidadAvisada()
  const pedir = vi.spyOn(plataforma.http, 'pedir')
  // The size of each batch in the order it was tried, those that failed or were refused included.
  const lotes = () =>
    pedir.mock.calls.flatMap(([{ url, cuerpo }]) =>
      url.endsWith('/v1/telemetria') && cuerpo?.tipo === 'json'
        ? [(cuerpo.valor as { eventos: unknown[] }).eventos.length]
        : [],
    )
  return { preferencias, cola: new ColaTelemetria(), lotes }
}

const error = { tipo: 'error', nombre: 'http' } as const

// Of the values 0 to 619 the last 500 stay, so the oldest left is 120; they go out as 10 batches
// of 50.
it('keeps the newest 500 through a restart, and sends them by fifties', async () => {
  const { cola, lotes } = await abrir()
  for (let i = 0; i < 620; i++) cola.registrarRendimiento('cobro', i)
  // Stops the timer and listener of the first queue, so that only the second one, which reads the
  // stored events, can send.
  cola.alCerrar()
  const otra = new ColaTelemetria()
  expect(otra.pendientes).toHaveLength(500)
  expect(otra.pendientes[0]?.valor_ms).toBe(120)
  expect(await otra.enviar()).toBe(true)
  expect(lotes()).toEqual(Array(10).fill(50))
  expect(nube.nube.telemetria).toHaveLength(500)
})

it('what fails stays for later, what is refused goes, and what comes meanwhile isn’t lost', async () => {
  const { cola, lotes } = await abrir()
  for (let i = 0; i < 60; i++) cola.registrarAperturaPieza(`/p${i}`)
  // A 500 may pass, so all 60 stay and the loop ends after one batch.
  nube.fallar({ ruta: 'POST /v1/telemetria', estado: 500, veces: 1 })
  expect(await cola.enviar()).toBe(false)
  expect(cola.pendientes).toHaveLength(60)
  // A 413 would come again, so these 50 are dropped and sending goes on. The failure queued during
  // the request joins the 10 that are left, which makes the last batch 11.
  nube.fallar({ ruta: 'POST /v1/telemetria', estado: 413, veces: 1 })
  const enviado = cola.enviar()
  cola.encolarEvento(error)
  expect(await enviado).toBe(true)
  expect(lotes()).toEqual([50, 50, 11])
  expect(nube.nube.telemetria).toHaveLength(11)
})

// The page queued before the switch is filtered out when sending begins, the one after it is never
// queued. The queue ends empty, hence true.
it('switched off, nothing but failures leaves, not even what waited from before', async () => {
  const { preferencias, cola } = await abrir()
  cola.registrarAperturaPieza('/cobranza')
  cola.encolarEvento(error)
  await preferencias.cambiar({ telemetriaDesactivada: true })
  cola.registrarAperturaPieza('/ayuda')
  expect(await cola.enviar()).toBe(true)
  expect(nube.nube.telemetria).toEqual([error])
})

it('tells nothing but failures before anybody here has read what is sent', async () => {
  const { cola } = await abrir({ avisada: false })
  cola.registrarAperturaPieza('/auth-usuarios')
  cola.encolarEvento(error)
  // The failure has gone, but the opened page still waits for the notice, and false says so.
  expect(await cola.enviar()).toBe(false)
  expect(nube.nube.telemetria).toEqual([error])
  await guardarPrivacidadAvisada()
  expect(await cola.enviar()).toBe(true)
  expect(nube.nube.telemetria).toHaveLength(2)
})
