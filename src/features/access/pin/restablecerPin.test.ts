/*
 * Takes a forgotten PIN through the whole recovery, with support played by a key pair made on the
 * spot. `soporte` signs requests, and `arrancar` starts a device that knows the matching public
 * key. Starting again on the same folder stands for a restart, so each test can change what is
 * stored and see what the next start makes of it.
 */
import fs from 'node:fs'
import { expect, it } from 'vitest'
import { acceso } from '#data/access/acceso'
import { Porteria } from '#data/access/Porteria'
import { aBase64 } from '#data/secure/base64'
import { guardarSeguro } from '#data/secure/colaSegura'
import { hashPin } from '#data/secure/pin'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { restablecerPin } from './restablecerPin'

const ALFABETO = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
/**
 * The last group is filled up with zeros on the right: the byte 97 is 01100001, cut into 01100 and
 * 001, which becomes 00100, and gives "ME".
 */
const enBase32 = (bytes: Uint8Array) => {
  const bits = [...bytes].map(byte => byte.toString(2).padStart(8, '0')).join('')
  return bits.replace(/.{1,5}/g, grupo => ALFABETO[Number.parseInt(grupo.padEnd(5, '0'), 2)]!)
}

/** As support does it, once it knows that he is the owner. */
async function soporte() {
  const { privateKey, publicKey } = (await crypto.subtle.generateKey('Ed25519', true, [
    'sign',
    'verify',
  ])) as CryptoKeyPair
  const llave = aBase64(new Uint8Array(await crypto.subtle.exportKey('raw', publicKey)))
  const firmar = async (solicitud: string) => {
    // The dashes are for reading and not part of what is signed. The prefix has to match the
    // service's letter for letter, or no signature would pass.
    const texto = `tiendora-recuperar-pin-v1:${solicitud.replaceAll('-', '')}`
    return enBase32(
      new Uint8Array(await crypto.subtle.sign('Ed25519', privateKey, new TextEncoder().encode(texto))),
    )
  }
  return { llave, firmar }
}

/**
 * Without a folder the device is new. The states are registered afresh each time, so nothing held
 * in memory by the former start carries over.
 */
async function arrancar(llaveSoporte: string, carpeta?: string) {
  const { plataforma } = await abrirBaseDePrueba({ carpeta })
  plataforma.acceso = new Porteria(plataforma, { llaveSoporte, estricta: true })
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  const sesion = registrar('ServicioSesion', new ServicioSesion())
  return { carpeta: plataforma.carpeta, entrada: await sesion.arranqueSesion() }
}

it('opens a shop without an account again whose secrets are gone, and nobody can use the code twice', async () => {
  const { llave, firmar } = await soporte()
  const { carpeta } = await arrancar(llave)
  const sesion = () => buscar('ServicioSesion')
  await sesion().cambiarPin('2468')
  sesion().bloquear()
  // Both the secrets and their copy have to go, or the second could stand in for the first.
  for (const secretos of ['secretos', 'secretos-copia'])
    fs.rmSync(`${carpeta}/${secretos}`, { recursive: true })
  expect((await arrancar(llave, carpeta)).entrada).toBe('/auth-usuarios')

  const solicitud = await acceso().solicitudRecuperacion()
  const codigo = await firmar(solicitud)
  // A signature over another request is refused but leaves this one open, so the right code still
  // works after it.
  expect(await restablecerPin('1357', await firmar('OTRA'))).toBe('codigoInvalido')
  expect(await restablecerPin('1357', codigo)).toBe('ok')
  expect((await sesion().entrarConPin('administrador', '1357')).bien).toBe(true)
  expect(buscar('EstadoSesion').usuarioActual.rol).toBe('ADMINISTRADOR')
  // Success removed the request, so the same code now finds nothing to answer, whatever PIN comes
  // with it.
  expect(await restablecerPin('9999', codigo)).toBe('sinSolicitud')
})

it('changes the owner’s PIN, and not that of the manager who came in last', async () => {
  const { llave, firmar } = await soporte()
  // Just the middle part carries data, the role; the signature is a filler word.
  const token = (rol: string) => `e30.${Buffer.from(JSON.stringify({ rol })).toString('base64url')}.firma`
  const { carpeta } = await arrancar(llave)
  // Both accounts have the same `rol` on the device; what tells owner from manager is the role
  // inside the token.
  const cuenta = async (correo: string, rol: string, pin: string) => ({
    correo,
    idTenant: 'tienda',
    rol: 'ADMINISTRADOR',
    token: token(rol),
    pin: await hashPin(pin),
  })
  // The manager stands first on purpose: picking the first account would change the wrong PIN.
  const cuentas = [await cuenta('leo@x.mx', 'encargado', '1111'), await cuenta('ana@x.mx', 'dueno', '2468')]
  await guardarSeguro('cuentas_equipo_v1', JSON.stringify(cuentas))
  await buscar('EstadoAcceso').fijar({ cuentaLigada: 'tienda', tieneClaveLocal: true })
  await arrancar(llave, carpeta)
  expect(await restablecerPin('1357', await firmar(await acceso().solicitudRecuperacion()))).toBe('ok')
  const abre = async (correo: string, pin: string) => (await acceso().probarPin('tienda', correo, pin)).bien
  // The manager's old PIN has to open as before, and the owner's account has to take the new one.
  expect([await abre('leo@x.mx', '1111'), await abre('ana@x.mx', '1357')]).toEqual([true, true])
})
