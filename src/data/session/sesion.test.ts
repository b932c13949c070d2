import { describe, expect, it } from 'vitest'
import { EstadoSesion } from './EstadoSesion'
import { expiracionJwt, jwtPorVencer, leerClaimsJwt, normalizarRol, sujetoJwt } from './jwt'

const token = (carga: unknown) => `e30.${Buffer.from(JSON.stringify(carga)).toString('base64url')}.firma`
const AHORA = Date.UTC(2026, 0, 1)
const enSegundos = (s: number) => token({ exp: AHORA / 1000 + s, sub: 7 })

describe('session token', () => {
  it('reads its claims, whatever it holds', () => {
    expect(leerClaimsJwt(token({ nombre: 'Muñoz ñ' }))).toEqual({ nombre: 'Muñoz ñ' })
    expect(sujetoJwt(enSegundos(1))).toBe('7')
    expect(['', 'x', 'a.###', token([1])].map(leerClaimsJwt)).toEqual([
      undefined,
      undefined,
      undefined,
      undefined,
    ])
  })

  it('is due when it expires within the margin, and without a date', () => {
    expect(expiracionJwt(enSegundos(0))).toEqual(new Date(AHORA))
    expect([200, 100, -1].map(s => jwtPorVencer(enSegundos(s), undefined, AHORA))).toEqual([
      false,
      true,
      true,
    ])
    expect(jwtPorVencer(enSegundos(100), 0, AHORA)).toBe(false)
    expect(jwtPorVencer(token({}), 0, AHORA)).toBe(true)
  })

  it('knows the server’s roles', () => {
    expect(['dueno', 'ENCARGADO', 'cajero', ''].map(normalizarRol)).toEqual([
      'ADMINISTRADOR',
      'ADMINISTRADOR',
      'VENDEDOR',
      'VENDEDOR',
    ])
  })
})

describe('EstadoSesion', () => {
  it('starts without anybody, lets the owner in, and names a seller in what they record', () => {
    const sesion = new EstadoSesion()
    expect(sesion.tieneSesion).toBe(false)
    sesion.activarUsuarioLocal()
    expect(sesion.tieneSesion).toBe(true)
    expect(sesion.usuarioActual.rol).toBe('ADMINISTRADOR')
    expect(sesion.identidadGuardada).toBeUndefined()
    sesion.activarUsuarioLocal({ idUsuario: 4, usuario: 'lupita', rol: 'VENDEDOR' })
    expect(sesion.identidadGuardada).toEqual({ id: 4, nombre: 'lupita' })
    sesion.cerrar()
    expect([sesion.tieneSesion, sesion.resuelta]).toEqual([false, true])
  })
})
