/*
 * Checks the pure rules of the entrance: which ways in a situation offers, what a new account's
 * data must satisfy, and what passes for an e-mail address. The situations and accounts start from
 * a complete base object and change a few fields, so each row shows only what matters to it. The
 * initials of a business are checked here as well.
 */
import { expect, it } from 'vitest'
import { inicialesNegocio } from '#ui/text/inicialesNegocio'
import { esCorreoLogin, modosLogin, revisarCuentaNueva, type SituacionLogin } from './modosLogin'

const nuevo: SituacionLogin = {
  tieneClaveLocal: false,
  tieneUsuarios: false,
  cuentaLigada: false,
  haySoporte: false,
  sinLlaves: false,
  hayNube: true,
  hayGoogle: true,
  modoCuenta: false,
  modoVincular: false,
  hayIdentidad: false,
  sesionAbierta: false,
}
/**
 * The same device after it got a PIN and was tied to an account.
 */
const conPin = { ...nuevo, tieneClaveLocal: true, cuentaLigada: true }

// The last column names the flags that must be true; those left out must be false. Employees alone
// don't stop work without an account: that takes tieneUsuarios and cuentaLigada together, as the
// third and fourth rows show.
it.each<[string, SituacionLogin, string]>([
  ['a new device', nuevo, 'modoNube ofreceRegistro ofreceSinCuenta ofreceGoogle'],
  ['one without any cloud', { ...nuevo, hayNube: false }, 'ofreceSinCuenta'],
  [
    'work without an account whose former employees are still known',
    { ...nuevo, hayNube: false, tieneUsuarios: true },
    'ofreceSinCuenta',
  ],
  ['an account with employees', { ...nuevo, hayNube: false, cuentaLigada: true, tieneUsuarios: true }, ''],
  ['one with a PIN', conPin, 'modoPin recuperaConCuenta recuperaPin puedeCambiarACuenta cuentaConGoogle'],
  [
    'one that knows its owner',
    { ...conPin, hayIdentidad: true },
    'modoPin modoDesbloqueo recuperaConCuenta recuperaPin puedeCambiarACuenta cuentaConGoogle',
  ],
  [
    'the account instead of the PIN',
    { ...conPin, modoCuenta: true },
    'modoNube puedeVolverAlPin ofreceRegistro ofreceGoogle',
  ],
  [
    'tying the device to an account',
    { ...conPin, modoVincular: true, sesionAbierta: true },
    'modoNube ofreceRegistro ofreceVolver ofreceGoogle',
  ],
  ['a PIN and no cloud', { ...conPin, hayNube: false }, 'modoPin'],
  [
    'a PIN and somebody at support',
    { ...conPin, cuentaLigada: false, haySoporte: true },
    'modoPin recuperaConSoporte recuperaPin puedeCambiarACuenta cuentaConGoogle',
  ],
])('%s offers the ways in that it has', (_, situacion, ofrecidos) => {
  // Keeps the names of the true flags in the order in which modosLogin returns them, so reordering
  // its result breaks these rows too.
  const modos = Object.entries(modosLogin(situacion)).flatMap(([modo, si]) => (si ? [modo] : []))
  expect(modos.join(' ')).toBe(ofrecidos)
})

/**
 * Passes every rule. Its password has exactly ten characters, the shortest allowed, and its
 * address has a plus sign inside, which is fine anywhere but at the start.
 */
const cuenta = {
  correo: 'ana+caja@tienda.mx',
  nombre: 'Ana',
  negocio: 'Abarrotes',
  contrasena: '1234567890',
  confirmar: '1234567890',
  aceptados: true,
}

// Each row breaks one rule. The nine-character password is changed in both fields so that they
// still match, and the blank after the confirmation shows that passwords are compared untrimmed.
it.each([
  [{}, undefined],
  [{ correo: '.ana@x.mx' }, 'correo'],
  [{ correo: 'a..b@x.mx' }, 'correo'],
  [{ correo: '+a@x.mx' }, 'correo'],
  [{ correo: 'ana.@x.mx' }, 'correo'],
  [{ nombre: ' ' }, 'nombre'],
  [{ contrasena: '123456789', confirmar: '123456789' }, 'contrasena'],
  [{ confirmar: '1234567890 ' }, 'confirmar'],
  [{ aceptados: false }, 'aceptados'],
])('a new account with %j fails at %s', (cambio, campo) =>
  expect(revisarCuentaNueva({ ...cuenta, ...cambio })?.campo).toBe(campo),
)

it('knows an e-mail address from a user name', () => {
  expect(['a@b.mx', ' a@b.mx ', 'a b@c.mx', 'a@b.m', 'ana'].map(esCorreoLogin)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ])
})

// An empty name still gets a letter, repeated blanks add nothing, and the "la" in the middle isn't
// counted.
it.each([
  ['', 'E'],
  ['ferretería', 'F'],
  ['Abarrotes  la   Esquina', 'AE'],
  ['Sin nombre', 'SN'],
])('the business "%s" is known by %s', (nombre, iniciales) =>
  expect(inicialesNegocio(nombre)).toBe(iniciales),
)
