/*
 * Exercises sealing through its public functions, then looks beneath them at the raw preferences
 * and the secret store to check what was really left there. Tests damage, move or plant stored
 * text directly and then read it through `leerCifrado`, so both views must share the platform
 * installed before each test. The second group drives the queue and its retries with functions
 * that fail on demand.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ErrorSellado } from '#platform/ErrorSellado'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { borrarCifrado, faltaLlave, guardarCifrado, leerCifrado, reponerLlave } from './AlmacenCifrado'
import { colaSegura, leerSeguro } from './colaSegura'

beforeEach(async () => instalarPlataforma(await plataformaDePrueba()))

const clave = (nombre: string) => `tdra.enc.v1.${nombre}`
const guardado = (nombre: string) => plataforma().preferencias.leer(clave(nombre))
/**
 * Cuts off the 7 characters of "enc:v1:" and decodes the rest into raw packet bytes.
 */
const paquete = (nombre: string) => Buffer.from(String(guardado(nombre)).slice(7), 'base64')

describe('sealed values', () => {
  it('are stored as a versioned packet and read back, the empty one too', async () => {
    await guardarCifrado('usuario_nombre', 'abc')
    await guardarCifrado('vacio', '')
    expect(guardado('usuario_nombre')).toMatch(/^enc:v1:/)
    // 12 bytes of nonce and 16 of tag make 28; "abc" adds 3, the empty text none.
    expect([paquete('usuario_nombre').length, paquete('vacio').length]).toEqual([31, 28])
    expect([await leerCifrado('usuario_nombre'), await leerCifrado('vacio')]).toEqual(['abc', ''])
    expect(await leerCifrado('otro')).toBeUndefined()
  })

  // Index 12 is the sixth Base64 character, inside the nonce, so the tag no longer matches. The 20
  // bytes fall below the minimum of 28, and the plain word lacks the prefix. `leer` turns all
  // three failures into `ErrorSellado`.
  it.each([
    ['changed', (texto: string) => texto.slice(0, 12) + (texto[12] === 'A' ? 'B' : 'A') + texto.slice(13)],
    ['cut short', () => `enc:v1:${Buffer.alloc(20).toString('base64')}`],
    ['planted in the clear', () => 'administrador'],
  ])('that were %s stay closed, and stay', async (_, danar) => {
    await guardarCifrado('rol', 'VENDEDOR')
    const danado = danar(String(guardado('rol')))
    await plataforma().preferencias.guardar(clave('rol'), danado)
    await expect(leerCifrado('rol')).rejects.toThrow(ErrorSellado)
    expect(guardado('rol')).toBe(danado)
  })

  it('don’t open under another name', async () => {
    await guardarCifrado('a', 'secreto')
    // The name is authenticated with the value, so a's packet fails its tag check under b.
    await plataforma().preferencias.guardar(clave('b'), String(guardado('a')))
    await expect(leerCifrado('b')).rejects.toThrow(ErrorSellado)
  })

  it('wait for their key when it is gone, until their owner shows up in another way', async () => {
    await guardarCifrado('a', 'secreto')
    const antes = guardado('a')
    // Takes effect only where the platform offers no `llaves`, since the key is then read from
    // `secretos`.
    await plataforma().secretos.borrar('tdra.llave_maestra_v1')
    await expect(leerCifrado('a')).rejects.toThrow(ErrorSellado)
    // Writing is refused too: a new key made here would leave the old packet unopenable.
    await expect(guardarCifrado('a', 'otro')).rejects.toThrow(ErrorSellado)
    expect([guardado('a'), await faltaLlave()]).toEqual([antes, true])
    await reponerLlave()
    await guardarCifrado('a', 'otro')
    expect([await leerCifrado('a'), await faltaLlave()]).toEqual(['otro', false])
    expect(plataforma().preferencias.leer('tdra.apartado.v1.a')).toBe(antes)
  })

  it('take over a plain value of an older version once, and discard one planted later', async () => {
    const { preferencias } = plataforma()
    await preferencias.guardar('viejo', 'abc')
    expect(await leerCifrado('nombre', 'viejo')).toBe('abc')
    expect(preferencias.leer('viejo')).toBeUndefined()
    // This time the value comes from the sealed copy that the first read made.
    expect(await leerCifrado('nombre', 'viejo')).toBe('abc')

    // Deleting keeps the name in the list of sealed names, which is why the plain value planted
    // next is dropped, not adopted.
    await borrarCifrado('nombre', 'viejo')
    await preferencias.guardar('viejo', 'plantado')
    expect(await leerCifrado('nombre', 'viejo')).toBeUndefined()
    expect(preferencias.leer('viejo')).toBeUndefined()
  })

  it('written at the same time all open later, and the last write of a name wins', async () => {
    const nombres = ['a', 'b', 'c']
    // Index is value: a gets 0, b 1, c 2, then a again 3.
    await Promise.all([...nombres, 'a'].map((nombre, i) => guardarCifrado(nombre, String(i))))
    expect(await Promise.all(nombres.map(nombre => leerCifrado(nombre)))).toEqual(['3', '1', '2'])
  })
})

describe('the secure store', () => {
  it('is asked one thing at a time, in order, whatever fails', async () => {
    const pasos: string[] = []
    const paso = (nombre: string, falla = false) =>
      colaSegura(async () => {
        pasos.push(`${nombre} empieza`)
        // Yields midway, so that without the queue b would start before a ends.
        await Promise.resolve()
        pasos.push(`${nombre} acaba`)
        if (falla) throw new Error('sin permiso')
      })
    const [primero] = await Promise.allSettled([paso('a', true), paso('b')])
    expect(primero.status).toBe('rejected')
    expect(pasos).toEqual(['a empieza', 'a acaba', 'b empieza', 'b acaba'])
  })

  it('gets three more tries while its file is in use', async () => {
    const enUso = () => Promise.reject(new Error('FileSystemException: errno = 32'))
    const pasajera = vi.fn().mockImplementationOnce(enUso).mockImplementationOnce(enUso).mockResolvedValue(1)
    expect(await colaSegura(pasajera)).toBe(1)
    const duradera = vi.fn(enUso)
    // Real pauses of 25, 50 and 75 ms pass before the fourth and last failure.
    await expect(colaSegura(duradera)).rejects.toThrow('errno = 32')
    expect(duradera).toHaveBeenCalledTimes(4)
  })

  it('keeps an entry that this machine can’t decrypt any more', async () => {
    const { secretos } = plataforma()
    await secretos.guardar('x', 'algo')
    // This message matches neither pattern, so it comes through unchanged and without a retry; the
    // next call reaches the real store.
    const leer = vi.spyOn(secretos, 'leer').mockRejectedValueOnce(new Error('sin permiso'))
    await expect(leerSeguro('x')).rejects.toThrow('sin permiso')
    expect(await leerSeguro('x')).toBe('algo')
    leer.mockRejectedValueOnce(new Error('BAD_DECRYPT'))
    await expect(leerSeguro('x')).rejects.toThrow(ErrorSellado)
    expect(await leerSeguro('x')).toBe('algo')
  })
})
