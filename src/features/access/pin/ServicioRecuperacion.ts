/*
 * Makes a request code, keeps it in the preferences with its time and its count of wrong tries,
 * and sets a new administrator PIN when a signature over that code checks out. The request is the
 * shared state: `codigoSolicitud` creates or repeats it, and `restablecerPinAdmin` uses it up.
 * Checking needs the public key alone, which is why it works offline.
 */
import { deBase64 } from '#data/secure/base64'
import { esPin } from '#data/secure/pin'
import { restablecerClaveAdministrador } from '#data/session/claveCuenta'
import { olvidarFallosPin } from '#data/session/probarPin'
import { ADMINISTRADOR } from '#data/session/UsuariosLocales'
import { crearTurno } from '#platform/crearTurno'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'

const SOLICITUD = 'recuperacion_clave.solicitud'
const CREADA = 'recuperacion_clave.creada_ms'
const INTENTOS = 'recuperacion_clave.intentos'
const ALFABETO = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
const VIGENCIA_MS = 604_800_000
const INTENTOS_MAXIMOS = 5
/** What support signs is good for nothing else. */
const CONTEXTO = 'tiendora-recuperar-pin-v1:'

/** Who answers for the program, as it was built: `VITE_CORREO_SOPORTE` and the key from `scripts/soporte.mjs`. */
export const soporte = {
  correo: String(import.meta.env?.VITE_CORREO_SOPORTE ?? ''),
  llave: String(import.meta.env?.VITE_LLAVE_SOPORTE ?? ''),
}

export type ResultadoRecuperacion =
  'ok' | 'pinInvalido' | 'sinSolicitud' | 'solicitudExpirada' | 'codigoInvalido' | 'demasiadosIntentos'

/**
 * One for the module and not one per instance, since all instances read and write the same stored
 * counter.
 */
const enTurno = crearTurno()

/** A forgotten PIN: support signs the code that this device shows, and no internet is needed for it. */
export class ServicioRecuperacion {
  constructor(
    private readonly llave = soporte.llave,
    private readonly reloj = Date.now,
  ) {}

  /** In groups of four; the same one until it is used, a week old or tried too often. */
  async codigoSolicitud(): Promise<string> {
    const { preferencias } = plataforma()
    let codigo = this.solicitud
    if (!codigo || this.vencida || this.intentos >= INTENTOS_MAXIMOS) {
      // 256 is a multiple of 32, so the remainder favours no letter: each one stands for 8 byte
      // values.
      codigo = Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => ALFABETO[byte % 32]).join('')
      await preferencias.guardar(SOLICITUD, codigo)
      await preferencias.guardar(CREADA, this.reloj())
      await preferencias.guardar(INTENTOS, 0)
    }
    // The lookahead keeps a dash off the end: 16 letters become four groups with three dashes. The
    // stored code has none, and that form is the one signed.
    return codigo.replace(/(.{4})(?=.)/g, '$1-')
  }

  restablecerPinAdmin(pin: string, codigo: string): Promise<ResultadoRecuperacion> {
    return enTurno(async () => {
      // The PIN comes first, so a badly formed one costs no try.
      if (!esPin(pin)) return 'pinInvalido'
      const { solicitud, intentos } = this
      if (!solicitud) return 'sinSolicitud'
      if (this.vencida) {
        await this.borrarSolicitud()
        return 'solicitudExpirada'
      }
      if (intentos < INTENTOS_MAXIMOS) {
        if (await this.verificar(solicitud, codigo)) {
          await buscar('EstadoAcceso').abrirSellado()
          await restablecerClaveAdministrador(pin)
          await olvidarFallosPin(ADMINISTRADOR)
          // The request goes last: if a step before it throws, the same code still works on the
          // next attempt.
          await this.borrarSolicitud()
          return 'ok'
        }
        // With 4 wrong tries stored, another one saves 5, skips 'codigoInvalido' and drops the
        // request.
        await plataforma().preferencias.guardar(INTENTOS, intentos + 1)
        if (intentos + 1 < INTENTOS_MAXIMOS) return 'codigoInvalido'
      }
      await this.borrarSolicitud()
      return 'demasiadosIntentos'
    })
  }

  private get solicitud() {
    return String(plataforma().preferencias.leer(SOLICITUD) ?? '')
  }

  private get intentos() {
    return Number(plataforma().preferencias.leer(INTENTOS)) || 0
  }

  /** Too old; or from the future, since somebody set the clock. */
  private get vencida() {
    const edad = this.reloj() - Number(plataforma().preferencias.leer(CREADA) ?? Number.NaN)
    // Written as a negation because a missing time gives NaN, which fails both comparisons and so
    // counts as expired.
    return !(edad >= 0 && edad <= VIGENCIA_MS)
  }

  private async borrarSolicitud() {
    for (const clave of [SOLICITUD, CREADA, INTENTOS]) await plataforma().preferencias.quitar(clave)
  }

  private async verificar(solicitud: string, codigo: string): Promise<boolean> {
    const firma = decodificarBase32(codigo)
    const bytes = deBase64(this.llave)
    // An Ed25519 signature has 64 bytes; any other length is refused before the key is imported.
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

/** Blanks, dashes and small letters don't matter. */
function decodificarBase32(texto: string): Uint8Array<ArrayBuffer> | undefined {
  const bytes: number[] = []
  let bits = 0
  let valor = 0
  for (const letra of texto.replace(/[\s-]/g, '').toUpperCase()) {
    const lugar = ALFABETO.indexOf(letra)
    if (lugar < 0) return undefined
    // At most 7 bits are left over from the letter before, and 5 more make 12, hence the mask.
    valor = ((valor << 5) | lugar) & 0xfff
    bits += 5
    if (bits < 8) continue
    bits -= 8
    // "ME" gives 12 and 4, so 12 · 32 + 4 = 388 with 10 bits; shifted right by 2 that is the byte
    // 97.
    bytes.push((valor >> bits) & 0xff)
  }
  // Leftover bits are dropped: 64 bytes take 103 letters, or 515 bits, and 3 remain.
  return Uint8Array.from(bytes)
}
