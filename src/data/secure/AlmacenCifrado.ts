import type { ValorPreferencia } from '#platform/AlmacenClaveValor'
import { crearTurno } from '#platform/crearTurno'
import { ErrorSellado } from '#platform/ErrorSellado'
import { plataforma } from '#platform/Plataforma'
import { unaVez } from '#platform/unaVez'
import { unirBytes } from '#platform/unirBytes'
import { aBase64, deBase64 } from './base64'
import { guardarSeguro, leerSeguro } from './colaSegura'

/**
 * Small values that nobody with the device's files may read or plant: they lie in the preferences, sealed under a
 * key that only the secure store knows. Stored text: "enc:v1:" + Base64 of nonce (12 bytes), tag (16), cipher text.
 */

const PREFIJO = 'enc:v1:'
const SELLADAS = 'tdra.enc.v1.'
const APARTADAS = 'tdra.apartado.v1.'
const CLAVE_LLAVE = 'tdra.llave_maestra_v1'
const CLAVE_NOMBRES = 'tdra.claves_selladas_v1'
/** One after the other: the last write of a name wins, and two first uses don't make two master keys. */
const enOrden = crearTurno()

const claveSellada = (nombre: string) => SELLADAS + nombre

const soloTexto = (viejo: ValorPreferencia) => (typeof viejo === 'string' ? viejo : undefined)

/**
 * The value of that name, or nothing. One that is there but can't be opened fails with `ErrorSellado`, and stays as it
 * is: whoever decides by it who may come in lets nobody in. `claveVieja`: the plain preference in which an older version kept it. */
export const leerCifrado = async (nombre: string, claveVieja?: string, textoDeViejo = soloTexto) =>
  (await enOrden(() => leer([{ nombre, claveVieja }], textoDeViejo)))[0]

/** Several at once, each of which an older version kept under its own name: the secure store is asked as for one. */
export const leerCifrados = (nombres: readonly string[], textoDeViejo = soloTexto) =>
  enOrden(() =>
    leer(
      nombres.map(nombre => ({ nombre, claveVieja: nombre })),
      textoDeViejo,
    ),
  )

async function leer(
  pedidos: readonly { nombre: string; claveVieja?: string }[],
  textoDeViejo: (viejo: ValorPreferencia) => string | undefined,
): Promise<(string | undefined)[]> {
  const { preferencias } = plataforma()
  const llave = unaVez(llaveMaestra)
  const sellados = await nombresSellados()
  const valores: (string | undefined)[] = []
  try {
    for (const { nombre, claveVieja } of pedidos) {
      const guardado = preferencias.leer(claveSellada(nombre))
      const viejo = claveVieja === undefined ? undefined : preferencias.leer(claveVieja)
      let valor: string | undefined
      if (typeof guardado === 'string') {
        const abierta = await llave()
        valor = await abrir(nombre, guardado, abierta).catch(() => Promise.reject(new ErrorSellado()))
      } else if (viejo !== undefined && !sellados.includes(nombre)) {
        // A plain value counts once. Later ones were not written by this program.
        valor = textoDeViejo(viejo)
        if (valor !== undefined)
          await preferencias.guardar(claveSellada(nombre), await sellar(nombre, valor, await llave()))
      }
      if (claveVieja !== undefined && viejo !== undefined) await preferencias.quitar(claveVieja)
      valores.push(valor)
    }
  } finally {
    const leidos = pedidos.slice(0, valores.length)
    await recordarSellados(
      leidos.map(({ nombre }) => nombre),
      sellados,
    )
  }
  return valores
}

export const guardarCifrado = (nombre: string, valor: string, claveVieja?: string): Promise<void> =>
  enOrden(async () => {
    const sellado = await sellar(nombre, valor, await llaveMaestra())
    await plataforma().preferencias.guardar(claveSellada(nombre), sellado)
    await olvidarViejo(nombre, claveVieja)
  })

export const borrarCifrado = (nombre: string, claveVieja?: string): Promise<void> =>
  enOrden(async () => {
    await plataforma().preferencias.quitar(claveSellada(nombre))
    await olvidarViejo(nombre, claveVieja)
  })

/** Removes the plain value and remembers that this name is sealed from now on. */
async function olvidarViejo(nombre: string, claveVieja: string | undefined) {
  const { preferencias } = plataforma()
  if (claveVieja !== undefined && preferencias.leer(claveVieja) !== undefined)
    await preferencias.quitar(claveVieja)
  await recordarSellados([nombre], await nombresSellados())
}

async function recordarSellados(nombres: readonly string[], conocidos: readonly string[]) {
  const todos = new Set([...conocidos, ...nombres])
  if (todos.size > conocidos.length) await guardarSeguro(CLAVE_NOMBRES, [...todos].join(','))
}

const nombresSellados = async () =>
  ((await leerSeguro(CLAVE_NOMBRES)) ?? '')
    .split(',')
    .map(nombre => nombre.trim())
    .filter(Boolean)

/** Whether sealed values are waiting for a key that is gone. */
export const faltaLlave = (): Promise<boolean> =>
  enOrden(async () => (await leerLlave()) === undefined && selladas().length > 0)

/**
 * For who has just proved in another way that this device is theirs: a new key. What only the old one would open is
 * put aside.
 */
export const reponerLlave = (): Promise<void> =>
  enOrden(async () => {
    const { preferencias } = plataforma()
    for (const clave of selladas()) {
      await preferencias.guardar(APARTADAS + clave.slice(SELLADAS.length), preferencias.leer(clave)!)
      await preferencias.quitar(clave)
    }
    await nuevaLlave()
  })

const selladas = () => plataforma().preferencias.claves(SELLADAS)

/** Where the machine keeps keys that nobody can read out, this is one of them. */
async function leerLlave(): Promise<CryptoKey | undefined> {
  const { llaves } = plataforma()
  if (llaves) return llaves.leer(CLAVE_LLAVE)
  const bytes = deBase64((await leerSeguro(CLAVE_LLAVE)) ?? '')
  return bytes?.length === 32 ? importar(bytes) : undefined
}

async function nuevaLlave(): Promise<CryptoKey> {
  const { llaves } = plataforma()
  if (llaves) return llaves.nueva(CLAVE_LLAVE)
  const bytes = crypto.getRandomValues(new Uint8Array(32))
  await guardarSeguro(CLAVE_LLAVE, aBase64(bytes))
  return importar(bytes)
}

const importar = (bytes: Uint8Array<ArrayBuffer>) =>
  crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, ['encrypt', 'decrypt'])

/** Without its key a device stays locked: a new one would make it forget who it belongs to. */
async function llaveMaestra(): Promise<CryptoKey> {
  const llave = await leerLlave()
  if (llave) return llave
  if (selladas().length) throw new ErrorSellado()
  return nuevaLlave()
}

const codificador = new TextEncoder()

/** The name is sealed along: a text copied to another name doesn't open. */
const parametros = (nombre: string, iv: Uint8Array<ArrayBuffer>) => ({
  name: 'AES-GCM',
  iv,
  additionalData: codificador.encode(`tdra-valor1:${nombre}`),
})

async function sellar(nombre: string, valor: string, llave: CryptoKey): Promise<string> {
  const nonce = crypto.getRandomValues(new Uint8Array(12))
  const cifrado = new Uint8Array(
    await crypto.subtle.encrypt(parametros(nombre, nonce), llave, codificador.encode(valor)),
  )
  // WebCrypto puts the tag last, the packet has it before the cipher text.
  return PREFIJO + aBase64(unirBytes([nonce, cifrado.subarray(-16), cifrado.subarray(0, -16)]))
}

async function abrir(nombre: string, sellado: string, llave: CryptoKey): Promise<string> {
  const paquete = sellado.startsWith(PREFIJO) ? deBase64(sellado.slice(PREFIJO.length)) : undefined
  if (!paquete || paquete.length < 28) throw new Error('Paquete cifrado incompleto')
  const cifrado = unirBytes([paquete.subarray(28), paquete.subarray(12, 28)])
  const claro = await crypto.subtle.decrypt(parametros(nombre, paquete.slice(0, 12)), llave, cifrado)
  return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(claro)
}
