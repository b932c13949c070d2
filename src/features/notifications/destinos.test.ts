/*
 * Checks the notice destinations from typed text to storage, the loop that asks an owner for them,
 * and the history of what was sent. The storage and sign-in tests run on a test database with real
 * session, settings and navigation objects, so they show how these react to one another. The
 * history test replaces the clock and the cloud's answers instead. The long sign-in test is one
 * sequence: each step starts from the state that the step before it left.
 */
import { when } from 'mobx'
import { afterEach, expect, it, vi } from 'vitest'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi } from '#data/cloud/errores'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import type { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ConfiguracionNegocio } from '#features/settings/ConfiguracionNegocio'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { fijarLugares } from '#nav/routes/lugares'
import { abrirEmergente, cerrarTope, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { buscar, registrar, type Servicios } from '#registry'
import { nuevoFormularioCanales, revisarCanales, seguirCanales } from './channels/nuevoFormularioCanales'
import { preguntarCanales } from './channels/preguntarCanales'
import {
  anotarDueno,
  anotarPreguntado,
  destinosDelNegocio,
  guardarDestinos,
  hayDestinos,
  leerDueno,
  volverAPreguntarDestinos,
} from './destinosAviso'
import { HistorialWhatsapp, rangosRapidos } from './history/HistorialWhatsapp'
import { type ClaseDestino, leerRenglones } from './recipients/leerRenglones'

// Puts back Date.now and ClienteApi.prototype.get, which the history test replaces.
afterEach(() => vi.restoreAllMocks())

it.each<[ClaseDestino, string, string[], string?]>([
  ['whatsapp', '222 123 4567\n2221234567\n\n', ['2221234567']],
  // As it is copied from a chat.
  ['whatsapp', '+52 1 222 123 4567', ['2221234567']],
  ['whatsapp', '2221234567\n12345', ['2221234567'], '«12345» no es un número de 10 dígitos.'],
  ['whatsapp', ' \n ', [], 'Ingrese los destinatarios.'],
  ['correos', 'Ana@X.mx, ana@x.mx; beto@x.mx', ['ana@x.mx', 'beto@x.mx']],
  ['correos', 'ana@x.mx\nbeto@x', ['ana@x.mx'], '«beto@x» no es un correo válido.'],
  [
    'correos',
    [1, 2, 3, 4, 5, 6].map(n => `a${n}@x.mx`).join('\n'),
    [1, 2, 3, 4, 5, 6].map(n => `a${n}@x.mx`),
    'Son 6 correos, y caben 5.',
  ],
])('%s: %j is %j', (clase, texto, lista, falla) => {
  // A failure doesn't discard the good entries: "2221234567" above "12345" yields the first number
  // along with the complaint about the second, and six emails all come back although only five
  // fit.
  expect(leerRenglones(clase, texto)).toEqual({ lista, ...(falla && { falla }) })
})

/**
 * Valid as a whole but written the way people type, so the same data also shows the normalising
 * when it is saved further down.
 */
const completos = {
  consentimiento: true,
  whatsappAvisos: '(222) 123-4567',
  correoAvisos: ' Ana@X.mx ',
  telefonoAutorizar: '2221234567',
  correoAutorizar: '',
}
// Rows with two faults pin the order of the checks: consent comes before the WhatsApp number, and
// that before the email.
it.each([
  [{}, undefined],
  [{ consentimiento: false, whatsappAvisos: '' }, 'consentimiento'],
  [{ whatsappAvisos: '222123', correoAvisos: '' }, 'whatsappAvisos'],
  [{ correoAvisos: 'a b@x.mx' }, 'correoAvisos'],
  [{ correoAutorizar: 'abc' }, 'correoAutorizar'],
])('with %j the first thing wrong is %s', (cambios, campo) => {
  expect(revisarCanales({ ...completos, ...cambios })?.campo).toBe(campo)
})

async function abrirNegocio() {
  await abrirBaseDePrueba()
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  const configuracion = registrar('ConfiguracionNegocio', new ConfiguracionNegocio())
  // Settings load asynchronously; the tests read and write them only after this.
  await configuracion.carga
  return configuracion
}

it('names nobody whom only the device was set up for, and changes one list without the rest', async () => {
  const configuracion = await abrirNegocio()
  await anotarDueno({ telefono: '55 1111 2222', correo: 'ana@x.mx' })
  // The owner's own details serve as a suggestion for the form but don't count as destinations.
  expect([hayDestinos(), leerDueno()]).toEqual([false, { telefono: '5511112222', correo: 'ana@x.mx' }])

  await configuracion.fijar('avisos', { whatsapp: ['5511112222', '5533334444'], corte: false, hora: '20:00' })
  // Only correos is passed; the WhatsApp list, corte and hora must survive.
  await guardarDestinos({ correos: ['beto@x.mx'] })
  expect(configuracion.valorDe('avisos')).toMatchObject({
    whatsapp: ['5511112222', '5533334444'],
    correos: ['beto@x.mx'],
    corte: false,
    hora: '20:00',
  })

  const formulario = nuevoFormularioCanales()
  expect(formulario.datos).toMatchObject({ whatsappAvisos: '5511112222', correoAvisos: 'beto@x.mx' })
  const soltar = seguirCanales(formulario)
  formulario.cambiar('correoAvisos', 'carla@x.mx')
  await guardarDestinos({ whatsapp: ['5577778888', '5533334444'], correos: ['dora@x.mx'] })
  expect(formulario.datos).toMatchObject({ whatsappAvisos: '5577778888', correoAvisos: 'carla@x.mx' })
  soltar()
  // The casts only satisfy the signature of cambiar; consentimiento goes through as the boolean it
  // is.
  for (const [campo, valor] of Object.entries(completos))
    formulario.cambiar(campo as 'correoAvisos', valor as string)
  await formulario.guardar()
  // The first of each list gives way to what was typed, and 5533334444 stays as the second
  // recipient.
  expect(destinosDelNegocio()).toEqual({ whatsapp: ['2221234567', '5533334444'], correos: ['ana@x.mx'] })
  expect(configuracion.valorDe('autorizaciones')).toMatchObject({ telefono: '2221234567' })
})

it('asks an owner who names nobody whenever he signs in, and not each time that he unlocks the till', async () => {
  await abrirNegocio()
  // The data counts as up to date from the start, so from here on only the role, the route and
  // what lies on top decide when the loop asks.
  registrar('ServicioSincronizacion', { alDia: true } as ServicioSincronizacion)
  registrar('EstadoPestanasVentas', { reiniciar() {} } as Servicios['EstadoPestanasVentas'])
  const pagina = async () => ({ default: () => null })
  fijarLugares([
    ...['/', '/canal-plancito'].map(ruta => ({ ruta, pagina })),
    { ruta: '/auth-usuarios', libre: true, pagina },
  ])
  // The timeout lets pending promise callbacks run first, so preguntarCanales can react before the
  // route is looked at.
  const limpiar = (ruta: string) => {
    void limpiarYAbrirRuta(ruta)
    return new Promise(seguir => setTimeout(seguir))
  }
  // The role sits in the middle part of the token, as base64 of JSON. The user's own rol is the
  // same for everyone here, so only the token tells owner from cashier.
  const entrar = (rol: string) =>
    buscar('EstadoSesion').abrirSesionNube(`.${btoa(JSON.stringify({ rol }))}.`, {
      idUsuario: 1,
      usuario: 'ana',
      rol: 'ADMINISTRADOR',
    })
  // Closing the session ends the loop's wait for the owner to leave, which makes a new question
  // possible. On the libre route it still holds back; opening "/" releases it.
  const trasSalirYEntrar = async () => {
    buscar('EstadoSesion').cerrar()
    await limpiar('/auth-usuarios')
    entrar('dueno')
    // There he still chooses a PIN, and all that the cloud has is here long before.
    await limpiar('/auth-usuarios')
    await limpiar('/')
    return navegador.rutaActual
  }
  // Never resolves, so it isn't awaited: the one loop serves all the sign-ins below.
  void preguntarCanales()
  expect(await trasSalirYEntrar()).toBe('/canal-plancito')
  await anotarPreguntado()
  expect(await trasSalirYEntrar()).toBe('/')
  await volverAPreguntarDestinos()
  expect(await trasSalirYEntrar()).toBe('/canal-plancito')

  // A new device asks first in which branch it stands.
  entrar('cajero')
  await limpiar('/')
  // A dialog on top is no page, so the loop waits until cerrarTope, although the owner is already
  // at "/".
  void abrirEmergente(() => null, { tipo: 'dialogo' })
  entrar('dueno')
  await new Promise(seguir => setTimeout(seguir))
  expect(navegador.rutaActual).toBe('/')
  cerrarTope()
  await new Promise(seguir => setTimeout(seguir))
  expect(navegador.rutaActual).toBe('/canal-plancito')

  // That question, too, may have waited for him to be in.
  entrar('cajero')
  await limpiar('/auth-usuarios')
  // Hangs on the same navigation as the loop. If the dialog opens first, the loop must check again
  // and wait for it to close.
  void when(() => navegador.tope?.ruta === '/').then(() => abrirEmergente(() => null, { tipo: 'dialogo' }))
  entrar('dueno')
  await limpiar('/')
  cerrarTope()
  await new Promise(seguir => setTimeout(seguir))
  expect(navegador.rutaActual).toBe('/canal-plancito')

  // The question still isn't noted as asked, so only the stored email can keep the page away; one
  // kind of destination is enough.
  await guardarDestinos({ correos: ['ana@x.mx'] })
  expect(await trasSalirYEntrar()).toBe('/')
})

it.each([
  [15, 'Mes', 1, 15],
  [15, '7 días', 9, 15],
  [15, 'Hoy', 15, 15],
  // A month of one day tells nothing.
  [1, 'Mes', -28, 1],
])('on March %i "%s" begins on day %i', (dia, nombre, desde, hasta) => {
  // Both ends count: 9 to 15 is seven days. Day -28 of March 2026 is 31 January, which makes 30
  // days up to 1 March. The 13 hours must vanish from the limits.
  expect(rangosRapidos(new Date(2026, 2, dia, 13))[nombre]).toEqual({
    desde: new Date(2026, 2, desde),
    hasta: new Date(2026, 2, hasta),
  })
})

it('lists what was sent on the evening of the last day, and says why there is nothing', async () => {
  vi.spyOn(Date, 'now').mockReturnValue(+new Date(2026, 2, 15, 21))
  // ISO text is in UTC: at UTC-6, eight in the evening on the 15th is already the 16th.
  const anoche = new Date(2026, 2, 15, 20).toISOString()
  const despues = new Date(2026, 2, 16, 1).toISOString()
  const get = vi.spyOn(ClienteApi.prototype, 'get').mockResolvedValue({
    envios: [
      { fecha: despues },
      { fecha: anoche, destino: '222', status: 'read', estado_entrega: '  ' },
      'x',
    ],
  })
  const historial = new HistorialWhatsapp()
  await historial.fijarDias({ desde: new Date(2026, 2, 15), hasta: new Date(2026, 2, 15) })
  // The query reaches one day past the chosen end so that such an evening isn't lost; what is too
  // late by local time is dropped afterwards.
  expect(get.mock.lastCall?.[1]?.consulta).toMatchObject({ desde: '2026-03-15', hasta: '2026-03-16' })
  // Only one of three entries remains: the one from 1:00 on the 16th and the bare 'x' are gone.
  // The blank estado_entrega gives way to status.
  expect(historial.envios).toMatchObject([{ destino: '222', estado: 'read' }])

  const peticion = { metodo: 'GET', ruta: '', url: '' }
  get.mockRejectedValue(new ErrorApi(peticion, { estado: 403, cuerpo: { error: 'sin_permiso' } }))
  await historial.cargar()
  // A failed load also empties the list, so old entries don't stand beside the message.
  expect([historial.envios, historial.falla]).toEqual([[], 'Solo el dueño puede ver el historial.'])
  get.mockRejectedValue(new ErrorApi(peticion, { falla: 'sin-red' }))
  await historial.cargar()
  expect(historial.falla).toContain('Sin conexión')
})
