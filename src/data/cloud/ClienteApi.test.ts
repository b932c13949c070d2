/*
 * Runs `ClienteApi` against a `ServidorNube` that listens anew for each test, with a session
 * opened through `ServicioSesion` as a user would open it. Tests make the server age, fail or
 * close that session, or put a mock in place of `http.pedir`, then look at the error, the log or
 * the session state. The services meet in the registry, so whatever a test registers there
 * replaces what the client finds.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { BaseLocal } from '#data/database/BaseLocal'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { RolActual } from '#nav/access/RolActual'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { ClienteApi, esRutaLegado } from './ClienteApi'
import { type ErrorApi, esFalloSinRed, esTokenExpirado, mensajeErrorApi } from './errores'

const si = async () => true
let servidor: ServidorNube
/**
 * The server's clock reads this at each call, so raising it ages a session without waiting.
 */
let ahora: number

// The order matters: the platform is given the server's address, so the server must listen first,
// and the account must exist before anybody signs in to it.
beforeEach(async () => {
  ahora = Date.now()
  servidor = new ServidorNube({ reloj: () => ahora })
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  instalarPlataforma(await plataformaDePrueba(undefined, servidor.url))
  registrar('BaseLocal', new BaseLocal())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  const sesion = registrar('ServicioSesion', new ServicioSesion())
  sesion.preguntas = { pasarTrabajo: si, guardarTrabajoAparte: si, otroNegocio: si, pinDelEquipo: si }
  const eleccion = await sesion.identificar({ correo: 'ana@x.mx', contrasena: 'secreta123' })
  expect(await sesion.entrarANegocio(eleccion, eleccion.negocios[0]!.id)).toBe(true)
})
// The database is looked up in the registry, so it must be closed before the registry is emptied.
afterEach(async () => {
  await buscar('BaseLocal').cerrar()
  vaciarRegistro()
  await servidor.cerrar()
})

/**
 * Turns the expected refusal into a value. Both handlers go into one `then`, so the failure raised
 * for a request that succeeded isn't caught by the second and does fail the test.
 */
const falla = async (peticion: Promise<unknown>) =>
  peticion.then(
    () => expect.fail('no falló'),
    (error: ErrorApi) => error,
  )

describe('the client of the cloud', () => {
  it('renews an expired session once for all who need it, and repeats what they asked', async () => {
    // 901 000 ms are 15 minutes and one second, by which the server counts the token as expired.
    ahora += 901_000
    const renovar = vi.spyOn(servidor.nube, 'darLlaves')
    const api = new ClienteApi()
    // Each of the three gets its own 401 and asks for a renewal, yet the server may hand out new
    // keys only once.
    const respuestas = await Promise.all([1, 2, 3].map(() => api.get('/v1/mensajes')))
    expect(respuestas).toEqual(Array(3).fill({ saldo: 100 }))
    expect(renovar).toHaveBeenCalledTimes(1)
    ahora += 901_000
    // With `renovarEn401` off, `tras401` gives up at once and the 401 reaches the caller as it
    // came.
    expect(esTokenExpirado(await falla(new ClienteApi({ renovarEn401: false }).get('/v1/mensajes')))).toBe(
      true,
    )
  })

  it('hears of new legal documents also when the session had to be renewed first', async () => {
    const recibirCodigoLegal = vi.fn()
    registrar('ServicioLegal', { recibirCodigoLegal } as never)
    vi.spyOn(buscar('ServicioSesion'), 'renovarSesion').mockResolvedValue(true)
    const respuesta = (estado: number, error: string) => ({
      estado,
      encabezados: {},
      cuerpo: new TextEncoder().encode(JSON.stringify({ error })),
    })
    // Used up in order: the 401 leads to the mocked renewal, and the repeated request meets the
    // 428.
    vi.spyOn(plataforma().http, 'pedir')
      .mockResolvedValueOnce(respuesta(401, 'token_expirado'))
      .mockResolvedValueOnce(respuesta(428, 'legal_pendiente'))
    expect((await falla(new ClienteApi().get('/v1/mensajes'))).estado).toBe(428)
    expect(recibirCodigoLegal).toHaveBeenCalledExactlyOnceWith('legal_pendiente')
  })

  it.each([
    ['/v1/avisos/autorizacion', { codigo: '4821' }],
    ['/v1/empleados', { pin: '4821' }],
    ['/v1/mercadopago/config', { access_token: '4821' }],
  ])('shows nobody a secret that %s sends back', async (ruta, cuerpo) => {
    const logWarn = vi.fn()
    registrar('ConsolaSistema', { logWarn } as never)
    // The answer repeats what was sent, as `anotarFalla` would otherwise write it into the log.
    const eco = new TextEncoder().encode(JSON.stringify({ codigo: 'datos_invalidos', recibido: cuerpo }))
    vi.spyOn(plataforma().http, 'pedir').mockResolvedValue({ estado: 422, encabezados: {}, cuerpo: eco })
    await falla(new ClienteApi().post(ruta, cuerpo))
    // Without this, an empty log would pass the next check as well.
    expect(logWarn).toHaveBeenCalledOnce()
    expect(JSON.stringify(logWarn.mock.calls)).not.toContain('4821')
  })

  it('sends everybody to the entrance when the session was closed from far away', async () => {
    const { familia } = servidor.nube.almacen.una<{ familia: string }>('SELECT familia FROM sesiones')!
    // The device still holds its token and learns of the closing only from the answer to its next
    // request.
    servidor.nube.cerrarSesion(familia)
    await falla(new ClienteApi().get('/v1/mensajes'))
    expect(buscar('EstadoSesion').tieneSesion).toBe(false)
    expect(buscar('RolActual').perfil.permisos).toContain('acl.sesion_cerrada')
  })

  it('keeps the session while the cloud itself is out of order', async () => {
    ahora += 901_000
    // A 502 on the renewal says nothing about the session, so nobody may be signed out for it.
    servidor.fallar({ ruta: 'POST /v1/sesion/renovar', estado: 502, cuerpo: '<html>Bad gateway</html>' })
    await falla(new ClienteApi().get('/v1/mensajes'))
    expect(buscar('EstadoSesion').tieneSesion).toBe(true)
  })

  it('never sends what the cloud can’t serve, nor anything without an account', async () => {
    const vieja = await falla(new ClienteApi().get('/clientes'))
    expect([vieja.causa, vieja.message]).toEqual([
      'ruta_legado_celda',
      'Esta operación aún no está disponible en la nube.',
    ])
    // Only now, because `exigirPermitida` looks at the account before the path and would hide the
    // other cause.
    buscar('EstadoSesion').activarUsuarioLocal()
    const sinCuenta = await falla(new ClienteApi().get('/v1/mensajes'))
    expect([sinCuenta.causa, esFalloSinRed(sinCuenta)]).toEqual(['modo_sin_cuenta', true])
    // The query is cut off before the path is judged, and "v1" must end there or at a slash:
    // "/v10/x" and "v1x" are refused, an empty path is not.
    expect(['/v1', 'v1/x?a=/b', '', '/v10/x', '/clientes', 'v1x'].map(esRutaLegado)).toEqual([
      false,
      false,
      false,
      true,
      true,
      true,
    ])
  })

  // The body's own words win over those for the status, as with the 503; a text that begins with
  // "<" is passed over, so the 502 gets the general sentence.
  it.each([
    [
      { estado: 422, cuerpo: { error: 'datos_invalidos', campo: 'rfc' } },
      'Datos inválidos en "rfc". Revisa la información capturada.',
    ],
    [
      { estado: 404, cuerpo: { error: 'ruta_no_encontrada' } },
      'Esta operación aún no está disponible en la nube.',
    ],
    [{ estado: 503, cuerpo: { mensaje: 'Volvemos a las 3.' } }, 'Volvemos a las 3.'],
    [
      { estado: 502, cuerpo: '<html>proxy</html>' },
      'El servidor no pudo completar la solicitud. Intente de nuevo.',
    ],
    [
      { estado: 500, cuerpo: { error: 'interno' } },
      'El servidor no pudo completar la solicitud. Intente de nuevo.',
    ],
    [{ estado: 403 }, 'No tiene permiso para esta operación.'],
    [{ respuesta: 'cortada' as const }, 'No hay conexión con el servidor.'],
    [{ espera: 300 }, 'La operación tardó demasiado. Intente de nuevo.'],
  ])('tells %j in words', async (como, texto) => {
    servidor.fallar({ ruta: 'GET /v1/mensajes', ...como })
    // The server's delay of 300 ms outlasts this limit of 100 ms, which makes the last row a
    // timeout.
    const error = await falla(new ClienteApi({ recepcion: 100 }).get('/v1/mensajes'))
    expect(mensajeErrorApi(error)).toBe(texto)
  })
})
