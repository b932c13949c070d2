import { leerObjeto } from '#data/database/valores'
import type { FallaHttp } from '#platform/Http'

export interface PeticionHecha {
  metodo: string
  /** As it was asked for, without the base. */
  ruta: string
  url: string
}

type CausaCancelada = 'modo_sin_cuenta' | 'ruta_legado_celda'

const textosCancelada: Record<CausaCancelada, string> = {
  modo_sin_cuenta: 'Tus datos se guardan aquí. Cuando quieras, crea una cuenta para respaldarlos.',
  ruta_legado_celda: 'Esta operación aún no está disponible en la nube.',
}

/** A request to the cloud that didn't succeed: refused before it left, without an answer, or answered with an error. */
export class ErrorApi extends Error {
  override name = 'ErrorApi'
  readonly peticion: PeticionHecha
  readonly falla?: FallaHttp
  readonly causa?: CausaCancelada
  readonly estado?: number
  readonly cuerpo?: unknown
  /** Stands in the log already. */
  anotado = false

  constructor(
    peticion: PeticionHecha,
    datos: { falla?: FallaHttp; causa?: CausaCancelada; estado?: number; cuerpo?: unknown; mensaje?: string },
  ) {
    super(datos.mensaje ?? (datos.causa ? textosCancelada[datos.causa] : `HTTP ${datos.estado}`))
    this.peticion = peticion
    this.falla = datos.falla
    this.causa = datos.causa
    this.estado = datos.estado
    this.cuerpo = datos.cuerpo
  }

  /** What the cloud calls this refusal. */
  get codigo(): string {
    const { error, codigo } = leerObjeto(this.cuerpo)
    // Invoicing wraps it: `{ error: { codigo } }`.
    const texto = leerObjeto(error).codigo ?? error ?? codigo
    return texto == null ? '' : String(texto)
  }
}

/** Something answered that isn't our cloud: the page of a hotel's network, of a proxy, of maintenance. It did nothing. */
export const respuestaIlegible = (peticion: PeticionHecha) =>
  new ErrorApi(peticion, { falla: 'sin-red', mensaje: 'Respuesta ilegible' })

/** A refusal with a code, as the row sync and the legal documents tell it. */
export class ErrorSync extends Error {
  override name = 'ErrorSync'
  constructor(
    readonly codigo: string,
    mensaje: string,
  ) {
    super(mensaje)
  }
}

const texto = (valor: unknown) => (typeof valor === 'string' ? valor.trim() : '')

const SIN_LINEA: readonly (FallaHttp | undefined)[] = ['sin-red', 'limite-conexion']
const TARDE: readonly (FallaHttp | undefined)[] = ['limite-conexion', 'limite-envio', 'limite-recepcion']

/** Worth another try later: no network, no answer in time, or no account yet. */
export const esFalloSinRed = (error: unknown) =>
  (error instanceof ErrorApi && error.causa === 'modo_sin_cuenta') ||
  [...SIN_LINEA, ...TARDE].includes(fallaDe(error) ?? 'otra')

/** Answers after which the same request may still succeed, or has already. */
const QUIZA = [401, 408, 409, 425, 428, 429]

/** Refused for good, or never sent. After any other failure nobody knows whether it was done. */
export const estaRechazado = (error: unknown): boolean =>
  error instanceof ErrorApi &&
  (error.causa !== undefined ||
    (error.estado !== undefined &&
      error.estado >= 400 &&
      error.estado < 500 &&
      !QUIZA.includes(error.estado)))

const fallaDe = (error: unknown): FallaHttp | undefined =>
  error instanceof Error && 'falla' in error ? (error.falla as FallaHttp | undefined) : undefined

export const esRutaNoEncontrada = (error: unknown) =>
  error instanceof ErrorApi &&
  (error.causa === 'ruta_legado_celda' || (error.estado === 404 && error.codigo === 'ruta_no_encontrada'))

export const esTokenExpirado = (error: unknown) =>
  error instanceof ErrorApi && error.estado === 401 && error.codigo === 'token_expirado'

export const esCodigoLegal = (codigo: string) => ['legal_pendiente', 'legal_pendiente_dueno'].includes(codigo)

/** The cloud waits for new documents to be accepted: which of the two codes it gave. */
export function codigoLegalPendiente(error: unknown): string | undefined {
  if (!(error instanceof ErrorApi) || error.estado !== 428) return undefined
  const sinObjeto = Object.keys(leerObjeto(error.cuerpo)).length === 0
  if (sinObjeto) return 'legal_pendiente'
  return esCodigoLegal(error.codigo) ? error.codigo : undefined
}

const LEGAL_PENDIENTE =
  'Hay documentos legales pendientes. Acéptalos en Configuración o al entrar de nuevo, y vuelve a intentar.'

const DUENO_ACEPTA = 'El dueño debe aceptar las políticas nuevas.'

const textoLegal = (codigo: string) => (codigo === 'legal_pendiente_dueno' ? DUENO_ACEPTA : LEGAL_PENDIENTE)

/** What the answer itself says to the user. */
function mensajeDelCuerpo({ cuerpo, codigo }: ErrorApi): string | undefined {
  if (typeof cuerpo === 'string') {
    const dicho = cuerpo.trim()
    return dicho && cuerpo.length < 200 && !/^<|validatestatus/i.test(dicho) ? dicho : undefined
  }
  const { mensaje, campo } = leerObjeto(cuerpo)
  if (texto(mensaje)) return texto(mensaje)
  if (codigo.trim() !== 'datos_invalidos') return undefined
  return campo == null || !String(campo).trim()
    ? 'Datos inválidos o incompletos. Revisa la información capturada.'
    : `Datos inválidos en "${String(campo).trim()}". Revisa la información capturada.`
}

const porEstado: Record<number, string> = {
  403: 'No tiene permiso para esta operación.',
  404: 'No se encontró el documento.',
  429: 'Demasiadas solicitudes. Espera un momento e intenta de nuevo.',
}

/** In few words, for notices. */
export function mensajeErrorApi(error: ErrorApi): string {
  if (error.causa) return textosCancelada[error.causa]
  if (TARDE.includes(error.falla)) return 'La operación tardó demasiado. Intente de nuevo.'
  if (error.falla === 'sin-red') return 'No hay conexión con el servidor.'
  const dicho = mensajeDelCuerpo(error)
  if (dicho) return dicho
  const legal = codigoLegalPendiente(error)
  if (legal) return textoLegal(legal)
  if (esRutaNoEncontrada(error)) return textosCancelada.ruta_legado_celda
  const { estado = 0 } = error
  if (estado === 401)
    return error.peticion.ruta.includes('/auth/login')
      ? 'Usuario o clave incorrectos'
      : 'No tiene permiso para esta operación.'
  if (estado >= 500) return 'El servidor no pudo completar la solicitud. Intente de nuevo.'
  return porEstado[estado] ?? 'No se pudo completar la operación.'
}

/** What machines say to each other, mostly in English. */
const esTecnico = ({ name, message }: Error) =>
  /^(Type|Range|Reference|Syntax|Sqlite)Error$/.test(name) ||
  /^\[birpc\]|\b(E(CONN[A-Z]+|(HOST|NET)(UNREACH|DOWN)|NO(BUFS|ENT|MEM|SPC|TDIR|TEMPTY|TFOUND)|ACCES|PERM|PIPE|BUSY|AI_[A-Z]+|TIMEDOUT)\b|SQLITE_)/.test(
    message,
  )

/** Any failure, told to the user: in the cloud's words, in its own, or in those given. */
export function mensajeDeError(error: unknown, siNo = 'No se pudo completar la operación.'): string {
  if (error instanceof ErrorApi) return mensajeErrorApi(error)
  if (error instanceof ErrorSync && esCodigoLegal(error.codigo)) return textoLegal(error.codigo)
  if (esFalloSinRed(error)) return 'Sin conexión al servidor. Revisa la red e intenta de nuevo.'
  return (error instanceof Error && !esTecnico(error) && error.message) || siNo
}

/** Why the catalogue couldn't be downloaded. */
export function mensajeErrorCatalogo(error: unknown): string {
  if (esFalloSinRed(error)) return 'No se pudo conectar con la nube. Revisa tu conexión e intenta de nuevo.'
  if (!(error instanceof ErrorSync)) return 'No se pudo descargar el catálogo de la nube.'
  const conocidos: Record<string, string> = {
    token_expirado: 'Sesión vencida; vuelve a iniciar sesión.',
    legal_pendiente_dueno: DUENO_ACEPTA,
    legal_pendiente: 'Hay políticas nuevas por aceptar.',
  }
  return conocidos[error.codigo] ?? `No se pudo descargar el catálogo (${error.codigo}).`
}

/** Not worth a trace in the log. */
export const esFalloEsperadoCatalogo = (error: unknown) =>
  esFalloSinRed(error) ||
  (error instanceof ErrorSync && (error.codigo === 'token_expirado' || esCodigoLegal(error.codigo)))
