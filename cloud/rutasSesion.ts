/*
 * Takes a person from credentials to an open session in one business, and creates accounts with a
 * business of their own. Password and Google sign-in both end in elegir, which hands out a
 * token_eleccion; /v1/sesion/negocio trades it, with the chosen business, for a session that
 * renovar later extends. Registration skips the choice and opens a session at once, unless the
 * email must first be confirmed through a link. The /prueba/google routes play Google's part with
 * tokens signed by the cloud's own secret.
 */
import { createHash, randomUUID } from 'node:crypto'
import { esClave, firmarJwt, leerJwt, sellarClave } from './claves'
import { subir } from './filas'
import { legales } from './legales'
import type { Cuenta, Nube } from './Nube'
import { Rechazo } from './Rechazo'
import type { Abiertas, Pedido } from './rutas'

const correoValido = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/
/**
 * Looks at the name right after the @, whatever its capitals or ending.
 */
const temporales = /@(mailinator|tempmail|10minutemail)\./i

interface NegocioDeCuenta {
  id: string
  nombre: string
  rol: string
}

/** Who somebody is has been settled; which business he works for may still be a choice. */
function elegir(nube: Nube, cuenta: Cuenta, metodo: string) {
  if (!cuenta.confirmada) throw new Rechazo(403, 'correo_no_confirmado', { correo: cuenta.correo })
  // Businesses with sin_nube set are left out of the list, yet /v1/sesion/negocio still accepts
  // their id when asked to reactivate them.
  const negocios = nube.almacen.todas<NegocioDeCuenta>(
    `SELECT n.id, n.nombre, p.rol FROM personal p JOIN negocios n ON n.id = p.id_negocio
     WHERE p.id_cuenta = ? AND n.sin_nube = 0 ORDER BY n.nombre`,
    cuenta.id,
  )
  // Sets aside who signed in and how, so the next request needs to prove neither again.
  return { token_eleccion: nube.apartar({ cuenta: cuenta.id, metodo }), negocios }
}

/** Tokens of the simulated chooser are signed by this cloud; nothing here is Google's. */
export function leerTokenGoogle(nube: Nube, token: unknown): { email: string; name: string } {
  const datos = leerJwt(String(token), nube.almacen.secreto)
  // A good signature alone does not tell what a token was made for, so the issuer is checked as
  // well. An unreadable token falls through to the 401.
  if (datos?.iss === 'google-simulado') return datos as { email: string; name: string }
  throw new Rechazo(401, 'token_google_invalido', { mensaje: 'No pudimos validar tu cuenta de Google.' })
}

/**
 * An email vouched for by a Google token goes before the one in the body, needs no password and
 * counts as confirmed. Everything is checked before crearCuenta writes.
 */
function registrar({ nube, cuerpo, ip }: Pedido) {
  const google = cuerpo.token_google ? leerTokenGoogle(nube, cuerpo.token_google) : undefined
  const correo = String(google?.email ?? cuerpo.correo ?? '')
    .trim()
    .toLowerCase()
  const nombreNegocio = String(cuerpo.nombre_negocio ?? '').trim()
  const contrasena = String(cuerpo.contrasena ?? '')
  // Without Google the password needs at least 8 characters; with it, any password sent is
  // ignored.
  const faltan = !correoValido.test(correo) || !nombreNegocio || !(google || contrasena.length >= 8)
  if (faltan) throw new Rechazo(422, 'datos_invalidos', { mensaje: 'Revisa los datos de la cuenta.' })
  if (temporales.test(correo)) throw new Rechazo(422, 'correo_temporal_no_permitido')
  if (nube.cuenta(correo)) throw new Rechazo(409, 'correo_existe')
  const confirmada = Boolean(google) || !nube.confirmarCorreo
  const { cuenta, negocio } = crearCuenta(nube, {
    correo,
    contrasena: google ? undefined : contrasena,
    nombre: String(google?.name ?? cuerpo.nombre ?? ''),
    negocio: nombreNegocio,
    confirmada,
    documentos: Array.isArray(cuerpo.documentos) ? cuerpo.documentos.map(String) : [],
    sinAvisos: true,
  })
  if (confirmada) return nube.abrirSesion(cuenta, negocio, google ? 'google' : 'correo', ip, cuerpo)
  enviarLiga(nube, correo)
  return { resultado: 'correo_pendiente', correo }
}

function enviarLiga(nube: Nube, correo: string) {
  nube.escribir(correo, 'Confirma tu correo', `/prueba/confirmar/${nube.apartar({ correo }, 60 * 24)}`)
}

interface DatosCuenta {
  correo: string
  contrasena?: string
  nombre?: string
  negocio: string
  confirmada?: boolean
  /** Ids of the legal documents that its owner has accepted; all where missing. */
  documentos?: string[]
  /** Nobody has said yet who is told what happens in the business: the program asks its owner. */
  sinAvisos?: boolean
}

/** Also for tests and the first start: an account with a business of its own. */
export function crearCuenta(nube: Nube, datos: DatosCuenta) {
  // The default covers a missing list, not an empty one: registrar passes [] when no documents
  // came, and then none is recorded as accepted.
  const { documentos = legales.map(({ id }) => id) } = datos
  // Both ids are made up front, because the rows refer to each other and the caller gets them
  // back.
  const [cuenta, negocio] = [randomUUID(), randomUUID()]
  nube.almacen.junto(() => {
    nube.almacen.hacer(
      'INSERT INTO cuentas (id, correo, nombre, clave, confirmada) VALUES (?, ?, ?, ?, ?)',
      cuenta,
      datos.correo,
      datos.nombre?.trim() || datos.correo,
      datos.contrasena ? sellarClave(datos.contrasena) : null,
      datos.confirmada === false ? 0 : 1,
    )
    agregarNegocio(nube, cuenta, datos.negocio, negocio)
    for (const documento of documentos) aceptar(nube, cuenta, documento)
  })
  // Unless sinAvisos is set, the owner's email becomes the first recipient of notices. This comes
  // after the business exists, since subir writes into it.
  const campos = { clave: 'avisos', correos: [datos.correo] }
  if (!datos.sinAvisos)
    subir(nube.almacen, negocio, 'dueno', [{ tabla: 'configuracion', id: randomUUID(), campos }])
  return { cuenta, negocio }
}

/**
 * A repeat that collides with a stored row is ignored, so the date of the first acceptance stands.
 */
export const aceptar = (nube: Nube, cuenta: string, documento: string) =>
  nube.almacen.hacer(
    'INSERT OR IGNORE INTO aceptados VALUES (?, ?, ?)',
    cuenta,
    documento,
    new Date(nube.reloj()).toISOString(),
  )

/**
 * Business and owner are written together, so callers need not add the owner themselves.
 */
function agregarNegocio(nube: Nube, cuenta: string, nombre: string, id: string = randomUUID()) {
  nube.almacen.hacer('INSERT INTO negocios (id, nombre) VALUES (?, ?)', id, nombre)
  agregarPersona(nube, id, cuenta, 'dueno')
  return id
}

/**
 * When the row collides with an existing one, it is replaced whole, with the new role and a new
 * creado_en, the field that orders the employee list.
 */
export function agregarPersona(nube: Nube, negocio: string, cuenta: string, rol: string) {
  const ahora = new Date(nube.reloj()).toISOString()
  nube.almacen.hacer(
    'INSERT OR REPLACE INTO personal (id_negocio, id_cuenta, rol, creado_en) VALUES (?, ?, ?, ?)',
    negocio,
    cuenta,
    rol,
    ahora,
  )
}

/**
 * Turns < into &#60; and a double quote into &#34;. Apostrophes pass unchanged, so the attributes
 * built from it have to stay in double quotes.
 */
const sinHtml = (texto: string) => texto.replace(/[&<>"]/g, c => `&#${c.charCodeAt(0)};`)

const tokenGoogle = ({ almacen }: Nube, correo: string, otros = {}) =>
  firmarJwt({ iss: 'google-simulado', email: correo, name: correo.split('@')[0], ...otros }, almacen.secreto)

function paginaGoogle(consulta: URLSearchParams): string {
  // The query travels on as hidden fields, so that redirect_uri, state and code_challenge reach
  // /prueba/google/elegir along with the email.
  const datos = [...consulta].map(
    ([nombre, valor]) => `<input type="hidden" name="${sinHtml(nombre)}" value="${sinHtml(valor)}">`,
  )
  return `<!doctype html><html lang="es"><meta charset="utf-8"><title>Google simulado</title>
<body style="font-family:sans-serif;max-width:28rem;margin:15vh auto"><h2>Google simulado</h2>
<p>Esta página solo sirve para probar. ¿Con qué correo quieres entrar?</p>
<form action="/prueba/google/elegir">${datos.join('')}
<input name="correo" type="email" required autofocus aria-label="Correo"> <button>Continuar</button></form></body></html>`
}

/** Into an account, and from there into one of its businesses. */
export const rutasSesion: Abiertas = {
  'POST /v1/sesion': ({ nube, cuerpo }) => {
    const cuenta = nube.cuenta(cuerpo.correo)
    // An unknown email and a wrong password get the same answer, which does not reveal who has an
    // account.
    if (!cuenta || !esClave(String(cuerpo.contrasena ?? ''), cuenta.clave))
      throw new Rechazo(401, 'credenciales_invalidas', { mensaje: 'Correo o contraseña incorrectos.' })
    return elegir(nube, cuenta, 'correo')
  },
  'POST /v1/sesion/google': ({ nube, cuerpo }) => {
    const { email, name } = leerTokenGoogle(nube, cuerpo.id_token)
    const cuenta = nube.cuenta(email)
    // The email and name go back with the refusal, so the program can start a registration with
    // them.
    if (!cuenta) throw new Rechazo(404, 'registro_requerido', { correo: email, nombre: name })
    return elegir(nube, cuenta, 'google')
  },
  'POST /v1/sesion/negocio': ({ nube, cuerpo, ip }) => {
    const eleccion = nube.tomar<{ cuenta: string; metodo: string }>(cuerpo.token_eleccion)
    if (!eleccion) throw new Rechazo(401, 'sesion_expirada', { mensaje: 'Vuelve a iniciar sesión.' })
    // Joining personal makes sure that the id asked for is a business where this account works.
    const negocio = nube.almacen.una<{ id: string; sin_nube: number }>(
      `SELECT n.id, n.sin_nube FROM personal p JOIN negocios n ON n.id = p.id_negocio
       WHERE p.id_cuenta = ? AND n.id = ?`,
      eleccion.cuenta,
      String(cuerpo.id_tenant ?? ''),
    )
    if (!negocio) throw new Rechazo(403, 'sin_permiso', { mensaje: 'Tu cuenta no pertenece a ese negocio.' })
    if (negocio.sin_nube && cuerpo.reactivar !== true) throw new Rechazo(410, 'negocio_sin_nube')
    // Coming back also clears borrar_en, so no such date stays on a business in use again.
    if (negocio.sin_nube)
      nube.almacen.hacer('UPDATE negocios SET sin_nube = 0, borrar_en = NULL WHERE id = ?', negocio.id)
    // Deleted after the refusals, so that a program told 'negocio_sin_nube' can return with the
    // same token and reactivar set to true.
    nube.pendientes.delete(String(cuerpo.token_eleccion))
    return nube.abrirSesion(eleccion.cuenta, negocio.id, eleccion.metodo, ip, cuerpo)
  },
  'POST /v1/sesion/renovar': ({ nube, cuerpo }) => {
    const refresh = String(cuerpo.refresh ?? '')
    // A refresh token begins with its familia, up to the first dot: "abc.123" belongs to session
    // "abc". The token before the current one is accepted too, so a program that missed the last
    // answer can still renew.
    const sesion = nube.sesion(refresh.split('.')[0]!)
    if (!sesion) throw new Rechazo(401, 'sesion_invalida')
    // Whoever comes with a token from long ago may have found a copy of it: the session ends for everybody.
    if (![sesion.refresh, sesion.refresh_anterior].includes(refresh)) {
      nube.cerrarSesion(sesion.familia)
      throw new Rechazo(401, 'sesion_invalida')
    }
    const negocio = nube.almacen.una<{ sin_nube: number }>(
      'SELECT sin_nube FROM negocios WHERE id = ?',
      sesion.id_negocio,
    )
    if (negocio?.sin_nube) throw new Rechazo(410, 'negocio_sin_nube')
    return nube.darLlaves(sesion.familia)
  },
  'POST /v1/sesion/cerrar': ({ nube, cuerpo }) => {
    const refresh = String(cuerpo.refresh ?? '')
    const sesion = nube.sesion(refresh.split('.')[0]!)
    // Closing takes the current token; an older or unknown one changes nothing and gets the same
    // empty answer.
    if (sesion?.refresh === refresh) nube.cerrarSesion(sesion.familia)
    return {}
  },
  'POST /v1/registro': registrar,
  'POST /v1/cuenta/correo/reenviar': ({ nube, cuerpo }) => {
    const cuenta = nube.cuenta(cuerpo.correo)
    // The answer is the same whether or not a link was sent, so it tells nothing about the
    // account.
    if (cuenta && !cuenta.confirmada) enviarLiga(nube, cuenta.correo)
    return {}
  },
  'GET /prueba/google': ({ consulta }) => paginaGoogle(consulta),
  'GET /prueba/google/elegir': ({ nube, consulta }) => {
    const correo = (consulta.get('correo') ?? '').trim()
    const regreso = new URL(consulta.get('redirect_uri') ?? '')
    // Tokens and codes go back to this machine's loopback address alone; even "localhost" by name
    // is refused.
    if (regreso.hostname !== '127.0.0.1') throw new Rechazo(400, 'regreso_no_permitido')
    const state = consulta.get('state') ?? ''
    // Two ways back: an id_token goes in the fragment, which browsers do not send to servers, with
    // the caller's nonce inside. Otherwise a code goes in the query, tied to the code_challenge,
    // and has to be exchanged.
    if (consulta.get('response_type') === 'id_token') {
      const id_token = tokenGoogle(nube, correo, { nonce: consulta.get('nonce') })
      regreso.hash = String(new URLSearchParams({ state, id_token }))
      return regreso
    }
    regreso.searchParams.set('state', state)
    regreso.searchParams.set('code', nube.apartar({ correo, reto: consulta.get('code_challenge') }))
    return new URL(regreso)
  },
  'POST /prueba/google/canje': ({ nube, cuerpo }) => {
    const { correo, reto } = nube.tomar<{ correo: string; reto: string }>(cuerpo.code) ?? {}
    // This is the S256 method of PKCE: the hash of code_verifier must equal the challenge kept
    // with the code, so the code is of no use without the verifier.
    const verificador = createHash('sha256').update(String(cuerpo.code_verifier)).digest('base64url')
    if (!correo || reto !== verificador) throw new Rechazo(400, 'invalid_grant')
    return { id_token: tokenGoogle(nube, correo) }
  },
  'GET /prueba/confirmar/:id': ({ nube, partes }) => {
    // An id that is no longer known gives an empty object, hence no correo and a 404.
    const { correo } = nube.tomar<{ correo: string }>(partes.id) ?? {}
    if (!correo) throw new Rechazo(404, 'liga_vencida')
    nube.almacen.hacer('UPDATE cuentas SET confirmada = 1 WHERE correo = ?', correo)
    return 'Tu correo quedó confirmado. Vuelve a Tiendora e inicia sesión.'
  },
}
