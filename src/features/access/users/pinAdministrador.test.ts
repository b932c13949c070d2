/*
 * Checks which way back the owner is told before he saves a first PIN, by support key and by
 * linked account. The confirmation is replaced by one that answers no, so its text can be read
 * from the call and the PIN isn't changed.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { soporte } from '../pin/soporte'
import { guardarPinAdministrador } from './vendedores'

/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs this function by then.
 */
const confirmar = vi.hoisted(() => vi.fn(async (..._pregunta: unknown[]) => false))
vi.mock(import('#ui/dialogs/dialogos'), async original => ({ ...(await original()), confirmar }))

afterEach(() => {
  // The soporte object is shared by the whole module, so a key left in it would change the next
  // case.
  soporte.llave = ''
})

it.each([
  ['', '', 'sin él no se abre este equipo'],
  ['A', '', 'entra con tu cuenta'],
  ['', 'llave', 'envía el código a ayuda@x.mx'],
])(
  'before he chooses a PIN the owner reads what helps if he forgets it: account «%s», support «%s»',
  async (cuentaLigada, llave, salida) => {
    const { plataforma } = await abrirBaseDePrueba()
    Object.assign(plataforma.nube.direcciones, { correoSoporte: 'ayuda@x.mx' })
    soporte.llave = llave
    registrar('EstadoSesion', new EstadoSesion())
    registrar('EstadoAcceso', new EstadoAcceso())
    await buscar('EstadoAcceso').fijar({ cuentaLigada })
    expect(await guardarPinAdministrador('2468')).toBe(false)
    expect(JSON.stringify(confirmar.mock.lastCall)).toContain(salida)
  },
)
