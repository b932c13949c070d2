import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { deBase64 } from '#data/secure/base64'
import { borrarSeguro, guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import type { ResultadoRecuperacion } from '#platform/Acceso'
import { crearTurno } from '#platform/crearTurno'
import type { Plataforma } from '#platform/Plataforma'

export const CLAVE_RECUPERACION = 'recuperacion_pin_v1'
const ALFABETO = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
const VIGENCIA_MS = 604_800_000
const INTENTOS_MAXIMOS = 5
/** What support signs is good for nothing else. */
const CONTEXTO = 'tiendora-recuperar-pin-v1:'

interface Solicitud {
  codigo: string
  creada: number
  intentos: number
}

const enTurno = crearTurno()

/** A forgotten PIN: support signs the code that this device shows, and no internet is needed for it. */
export class RecuperacionPin {
  /** `llave`: what support signs with, as everybody may know it; empty where there is no support. */
  constructor(
    private readonly puertos: Pick<Plataforma, 'secretos'>,
    private readonly llave: string,
  ) {}

  /** In groups of four; the same one until it is used, a week old or tried too often. */
  solicitud(): Promise<string> {
    return enTurno(async () => {
      let actual = await this.leer()
      if (!actual || vencida(actual) || actual.intentos >= INTENTOS_MAXIMOS) {
        const codigo = Array.from(
          crypto.getRandomValues(new Uint8Array(16)),
          byte => ALFABETO[byte % 32],
        ).join('')
        actual = { codigo, creada: Date.now(), intentos: 0 }
        await this.guardar(actual)
      }
      return actual.codigo.replace(/(.{4})(?=.)/g, '$1-')
    })
  }

  /** `hacer` is done once for each code. */
  usar(codigo: string, hacer: () => Promise<void>): Promise<ResultadoRecuperacion> {
    return enTurno(async () => {
      const actual = await this.leer()
      if (!actual) return 'sinSolicitud'
      if (vencida(actual)) {
        await this.borrar()
        return 'solicitudExpirada'
      }
      const intentos = actual.intentos + 1
      if (intentos <= INTENTOS_MAXIMOS) {
        if (await this.verificar(actual.codigo, codigo)) {
          await hacer()
          await this.borrar()
          return 'ok'
        }
        await this.guardar({ ...actual, intentos })
        if (intentos < INTENTOS_MAXIMOS) return 'codigoInvalido'
      }
      await this.borrar()
      return 'demasiadosIntentos'
    })
  }

  private async leer(): Promise<Solicitud | undefined> {
    const guardada = leerObjeto(leerJson(await leerSeguro(CLAVE_RECUPERACION, this.puertos).catch(() => '')))
    const codigo = leerTexto(guardada.codigo)
    return codigo
      ? { codigo, creada: Number(guardada.creada), intentos: Number(guardada.intentos) || 0 }
      : undefined
  }

  private guardar = (solicitud: Solicitud) =>
    guardarSeguro(CLAVE_RECUPERACION, JSON.stringify(solicitud), this.puertos)

  private borrar = () => borrarSeguro(CLAVE_RECUPERACION, this.puertos)

  private async verificar(solicitud: string, codigo: string): Promise<boolean> {
    const firma = decodificarBase32(codigo)
    const bytes = deBase64(this.llave)
    if (firma?.length !== 64 || !bytes) return false
    try {
      const llave = await crypto.subtle.importKey('raw', bytes, 'Ed25519', false, ['verify'])
      const mensaje = new TextEncoder().encode(CONTEXTO + solicitud)
      return await crypto.subtle.verify('Ed25519', llave, firma, mensaje)
    } catch {
      return false
    }
  }
}

/** Too old; or from the future, since somebody set the clock. */
function vencida({ creada }: Solicitud): boolean {
  const edad = Date.now() - creada
  return !(edad >= 0 && edad <= VIGENCIA_MS)
}

/** Blanks, dashes and small letters don't matter. */
function decodificarBase32(texto: string): Uint8Array<ArrayBuffer> | undefined {
  const bytes: number[] = []
  let bits = 0
  let valor = 0
  for (const letra of texto.replace(/[\s-]/g, '').toUpperCase()) {
    const lugar = ALFABETO.indexOf(letra)
    if (lugar < 0) return undefined
    valor = ((valor << 5) | lugar) & 0xfff
    bits += 5
    if (bits < 8) continue
    bits -= 8
    bytes.push((valor >> bits) & 0xff)
  }
  return Uint8Array.from(bytes)
}
