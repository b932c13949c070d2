import { expect, it, vi } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { guardarPinAdministrador } from './vendedores'

const confirmar = vi.hoisted(() => vi.fn(async (..._pregunta: unknown[]) => false))
vi.mock(import('#ui/dialogs/dialogos'), async original => ({ ...(await original()), confirmar }))

it.each([
  ['', 'sin él no se abre este equipo'],
  ['A', 'entra con tu cuenta'],
])(
  'before he chooses a PIN the owner reads what helps if he forgets it: account «%s»',
  async (cuentaLigada, salida) => {
    await abrirBaseDePrueba()
    registrar('EstadoSesion', new EstadoSesion())
    registrar('EstadoAcceso', new EstadoAcceso())
    await buscar('EstadoAcceso').fijar({ cuentaLigada })
    expect(await guardarPinAdministrador('2468')).toBe(false)
    expect(JSON.stringify(confirmar.mock.lastCall)).toContain(salida)
  },
)
