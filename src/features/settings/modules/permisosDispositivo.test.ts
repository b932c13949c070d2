/*
 * Plays the user's part in the permission dialogs on a test platform: `estados` is what the device
 * grants so far, `respuestas` what a request yields, and `pedidos` records the requests made. A
 * test starts a request without awaiting it, closes the dialogs through responder, and then awaits
 * the result. Platform, registry and navigation stack are renewed before each test, but the
 * answers remembered inside permisosDispositivo are not, so the order of the location tests
 * matters.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { anotarPresencia } from '#data/sync/hayAlguien'
import { navegador } from '#nav/routes/navegador'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { vaciarRegistro } from '#registry'
import { explicacionPermisos } from '../permisosModulo'
import {
  asegurarPermisosModulo,
  olvidarNegativaUbicacion,
  pedirUbicacionMonitoreo,
} from './permisosDispositivo'

let equipo: PlataformaDePrueba
beforeEach(async () => {
  vaciarRegistro()
  navegador.retirar([...navegador.pila])
  equipo = await plataformaDePrueba()
  instalarPlataforma(equipo)
})

/** Answers the explanations that come, one after the other. */
async function responder(...respuestas: boolean[]) {
  for (const respuesta of respuestas) {
    // Dialogs open after asynchronous permission checks, so each one has to be waited for before
    // it can be answered.
    const dialogo = await vi.waitUntil(() => navegador.tope, { interval: 1 })
    navegador.cerrarEntrada(dialogo, respuesta)
  }
}

it('asks nothing where nothing is missing', async () => {
  expect(await asegurarPermisosModulo('deudas', 'Deudas')).toBe(true)
  // clientes has no entry among the modules with permissions, so a denied notification doesn't
  // concern it.
  equipo.permisos.estados = { notificaciones: 'negado' }
  expect(await asegurarPermisosModulo('clientes', 'Clientes')).toBe(true)
  expect(equipo.permisos.pedidos).toEqual([])
})

it('asks for everything that a module lacks, also after a refusal, but not against the user’s will', async () => {
  const { permisos } = equipo
  permisos.estados = { notificaciones: 'negado', alarmasExactas: 'negado' }
  // A blocked answer makes the request open the settings, but the loop still goes on to
  // alarmasExactas; one refusal is enough for the overall result to be false.
  permisos.respuestas = { notificaciones: 'bloqueado' }
  const primera = asegurarPermisosModulo('agenda_crm', 'Agenda CRM')
  await responder(false)
  expect(await primera).toBe(false)
  expect(permisos.pedidos).toEqual([])

  const segunda = asegurarPermisosModulo('agenda_crm', 'Agenda CRM')
  await responder(true)
  expect(await segunda).toBe(false)
  expect(permisos.pedidos).toEqual(['notificaciones', 'alarmasExactas'])
  expect(permisos.ajustesAbiertos).toBe(1)
  expect(explicacionPermisos('agenda_crm')).toContain('alarmas exactas')
})

it('gets the location of a closed program in two steps, and asks once about the battery', async () => {
  const { permisos } = equipo
  permisos.estados = { ubicacion: 'negado', ubicacionSiempre: 'negado', bateriaSinLimite: 'negado' }
  const dado = asegurarPermisosModulo('monitoreo', 'Monitoreo')
  // In order: the module's explanation, step 1 for the location in use, step 2 for all the time,
  // and the battery question, which is refused. That refusal leaves the result true and adds no
  // request.
  await responder(true, true, true, false)
  expect(await dado).toBe(true)
  expect(permisos.pedidos).toEqual(['ubicacion', 'ubicacionSiempre'])

  permisos.estados.ubicacionSiempre = 'negado'
  const otraVez = asegurarPermisosModulo('monitoreo', 'Monitoreo')
  // Two answers are enough now: ubicacion is still granted, so step 1 is skipped, and the battery
  // question was marked as asked in the preferences.
  await responder(true, true)
  expect(await otraVez).toBe(true)
})

it('asks for the location once a session, and lets go whoever refuses', async () => {
  const { permisos } = equipo
  permisos.estados = { ubicacion: 'bloqueado', ubicacionSiempre: 'bloqueado' }
  permisos.respuestas = { ubicacion: 'bloqueado' }
  const pregunta = pedirUbicacionMonitoreo()
  // Callers that come while a question is open share its promise, so no second dialog is stacked
  // on the first.
  expect(pedirUbicacionMonitoreo()).toBe(pregunta)
  await responder(true)
  await pregunta
  // The first promise has settled by now, so this call starts anew and ends at the remembered
  // answer without a dialog.
  await pedirUbicacionMonitoreo()
  expect([permisos.pedidos, navegador.tope]).toEqual([['ubicacion'], undefined])
  // Whoever switches it on again in the settings reads that he will be asked.
  olvidarNegativaUbicacion()
  await Promise.all([pedirUbicacionMonitoreo(), responder(true)])
  expect(permisos.pedidos).toEqual(['ubicacion', 'ubicacion'])
})

it('asks a driver who leaves for his location at once, though he is at the screen', async () => {
  // The test before left an answer in the module's memory; with it no dialog would come.
  olvidarNegativaUbicacion()
  equipo.permisos.estados = { ubicacion: 'negado', ubicacionSiempre: 'negado' }
  anotarPresencia()
  const pregunta = pedirUbicacionMonitoreo()
  await new Promise(seguir => setTimeout(seguir, 20))
  expect(navegador.tope).toBeUndefined()
  // Joins the question that is already waiting and only makes it urgent. The waiting code learns
  // this through the function it was given, so the dialog may take a moment, hence the longer
  // timeout.
  void pedirUbicacionMonitoreo({ ya: true })
  const dialogo = await vi.waitUntil(() => navegador.tope, { timeout: 4000 })
  navegador.cerrarEntrada(dialogo, false)
  expect(await pregunta).toBe(false)
})
