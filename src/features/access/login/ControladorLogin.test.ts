/*
 * Drives the login controller through whole sign-ins, by PIN and by password, mostly against a
 * real local database and a cloud server run inside the test. Two helpers prepare the usual
 * starting points: a locked till without a server, and a device with work done before any account
 * existed. Since a sign-in doesn't finish while a question is open, the tests start it, answer
 * through the navigation stack and only then await it. The results are read from the registered
 * services, the banner and the tables.
 */
import path from 'node:path'
import { autorun, when } from 'mobx'
import { expect, it, vi } from 'vitest'
import { anotar } from '#cloud/filas'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nombreArchivoBase } from '#data/database/archivosBase'
import { nuevoUuid } from '#data/database/ids'
import { hashPin } from '#data/secure/pin'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo, identidadDe } from '#data/session/EstadoBloqueo'
import { DUENO, EstadoSesion } from '#data/session/EstadoSesion'
import { negociosDeCuenta } from '#data/session/negociosDeCuenta'
import { probarPin } from '#data/session/probarPin'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { agregarVendedorLocal } from '#data/session/UsuariosLocales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba, entrarDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { estropear } from '#platform/node/sqlite/pruebas'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { claveBorrador, formulariosGuardados } from '#ui/forms/borradores'
import { soporte } from '../pin/soporte'
import { ControladorLogin } from './ControladorLogin'

/** Its owner has just locked it; he opens it with 2468. */
async function cajaBloqueada(cuentaLigada = '') {
  // The database and the linked account get the same key, so the till opens on the data prepared
  // here. An empty key means a till without an account.
  const { plataforma } = await abrirBaseDePrueba({ empresa: cuentaLigada })
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  registrar('ServicioSesion', new ServicioSesion())
  await buscar('EstadoAcceso').fijar({ cuentaLigada })
  const dueno = { correo: '', idTenant: cuentaLigada, rol: 'ADMINISTRADOR', pin: await hashPin('2468') }
  // The owner's record with the hashed PIN has to be stored before the session service starts up,
  // which is why the start comes last.
  await plataforma.secretos.guardar('cuentas_equipo_v1', JSON.stringify([dueno]))
  await buscar('ServicioSesion').arranqueSesion()
}

// Without a linked account there is nothing to tell, so no banner is expected. With account A, for
// which this device holds no session, the till opens too but the banner says that the account was
// closed.
it.each([
  ['', undefined],
  ['A', 'Tu cuenta se cerró'],
])('the PIN opens the till; its account «%s» without a session is told', async (cuentaLigada, titulo) => {
  await cajaBloqueada(cuentaLigada)
  const login = new ControladorLogin()
  login.cambiar({ usuario: 'administrador', secreto: '2468' })
  await login.enviar()
  expect(buscar('EstadoSesion').tieneSesion).toBe(true)
  expect(avisos.banner?.titulo).toBe(titulo)
})

it('whose data turn out damaged behind the lock may have them repaired, and is in', async () => {
  await cajaBloqueada('A')
  // The database is closed before its file is damaged, so that the damage is met when the login
  // opens it again.
  await buscar('BaseLocal').cerrar()
  const { carpeta } = plataforma() as PlataformaDePrueba
  estropear(path.join(carpeta, 'bases', nombreArchivoBase('A')), 'idx_outbox_estado')
  const login = new ControladorLogin()
  // Types the PIN again on each call and answers the question about the repair. It returns whether
  // there is a session and which database is open.
  const entrar = async (repara: boolean) => {
    login.cambiar({ usuario: 'administrador', secreto: '2468' })
    const entrada = login.enviar()
    const pregunta = await vi.waitUntil(() => !navegador.tope?.esPagina && navegador.tope)
    navegador.cerrarEntrada(pregunta, repara)
    await entrada
    return [buscar('EstadoSesion').tieneSesion, buscar('BaseLocal').claveEmpresa]
  }
  // Refusing the repair leaves neither a session nor an open database, and the same controller can
  // then try again.
  expect(await entrar(false)).toEqual([false, undefined])
  expect(await entrar(true)).toEqual([true, 'A'])
})

// Both accounts have a shop of their own, but only Ana's data lie on this device. Ana needs them
// repaired, Eva merely has to get past them; either must end up signed in.
it.each(['ana@x.mx', 'eva@x.mx'])('damaged data of Ana’s shop don’t keep %s out', async correo => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  for (const uno of ['ana@x.mx', 'eva@x.mx'])
    crearCuenta(servidor.nube, { correo: uno, contrasena: 'secreta123', negocio: `De ${uno}` })
  const { plataforma } = await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  // The file name is taken while the database is still open, because it comes from the key of the
  // open one.
  const archivo = nombreArchivoBase(buscar('BaseLocal').claveEmpresa)
  buscar('ServicioSesion').bloquear()
  await buscar('BaseLocal').cerrar()
  estropear(path.join(plataforma.carpeta, 'bases', archivo), 'idx_outbox_estado')
  // Says yes to whatever is asked, however many questions come. The closing waits for a timer, so
  // the stack isn't changed from within the reaction that watches it.
  const decirQueSi = autorun(() => {
    const { tope } = navegador
    if (tope && !tope.esPagina) setTimeout(() => navegador.cerrarEntrada(tope, true))
  })
  const login = new ControladorLogin()
  login.cambiar({ usuario: correo, secreto: 'secreta123' })
  await login.enviar()
  // Ends the automatic yes, which would otherwise answer the questions of later tests.
  decirQueSi()
  expect(buscar('EstadoSesion').usuarioActual.email).toBe(correo)
  await servidor.cerrar()
})

it('who thinks better of it stays outside', async () => {
  await cajaBloqueada()
  const login = new ControladorLogin()
  login.cambiar({ usuario: 'administrador', secreto: '2468' })
  // Cancels the moment the controller becomes busy, in the middle of the sending. The method is
  // handed over without its object, so it has to stay bound to the controller.
  when(() => login.ocupado, login.cancelar)
  await login.enviar()
  // An empty failure text matters here: calling it off is no error to be shown.
  expect([buscar('EstadoSesion').tieneSesion, login.falla]).toEqual([false, ''])
})

// The form is refreshed while the PIN of lupita is being checked. That attempt must not open the
// till, and the form goes back to the owner's name with an empty PIN.
it('who begins again while he waits types his PIN anew, under the name of the till', async () => {
  await cajaBloqueada()
  const login = new ControladorLogin()
  login.cambiar({ usuario: 'lupita', secreto: '2468' })
  when(() => login.ocupado, login.refrescarFormulario)
  await login.enviar()
  expect([buscar('EstadoSesion').tieneSesion, login.usuario, login.secreto]).toEqual([
    false,
    'administrador',
    '',
  ])
})

// One controller lives through all three states, so the user name has to follow the stored flag by
// itself: empty without a local PIN, the owner with one, and empty again once it is gone.
it('asks for the PIN of the owner where the account leaves while he stands there', async () => {
  await cajaBloqueada()
  const acceso = buscar('EstadoAcceso')
  await acceso.fijar({ tieneClaveLocal: false })
  const login = new ControladorLogin()
  expect(login.usuario).toBe('')
  await acceso.fijar({ tieneClaveLocal: true })
  expect(login.usuario).toBe('administrador')
  // That is no address of the next account either.
  await acceso.fijar({ tieneClaveLocal: false })
  expect(login.usuario).toBe('')
})

it('who calls off his account finds the till as he left it, also where somebody has come in meanwhile', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  await buscar('ServicioSesion').cambiarPin('2468')
  await agregarVendedorLocal('lupita', '1357')
  buscar('ServicioSesion').bloquear()
  const login = new ControladorLogin()
  login.cambiarModo()
  login.cambiar({ usuario: 'ana@x.mx', secreto: 'secreta123' })
  // Holds back the answer of one request for 300 ms, which leaves time to cancel after it was sent
  // and before it is answered.
  servidor.fallar({ ruta: 'POST /v1/sesion/negocio', veces: 1, espera: 300 })
  const pedidas = vi.spyOn(plataforma().http, 'pedir')
  const entrada = login.enviar()
  // Cancelling sooner would test an easier case, in which the request for the business hasn't gone
  // out yet.
  await vi.waitUntil(() => pedidas.mock.calls.some(([{ url }]) => url.endsWith('/v1/sesion/negocio')))
  login.cancelar()
  // Lupita comes in by PIN while the cancelled sign-in is still running. When that one ends, it
  // must not take her session away or put Ana in her place.
  await buscar('ServicioSesion').entrarConPin('lupita', '1357')
  await entrada
  const { tieneSesion, usuarioActual } = buscar('EstadoSesion')
  expect([tieneSesion, usuarioActual.usuario]).toEqual([true, 'lupita'])
  await servidor.cerrar()
})

it('once the till is opening nobody is told that he has called that off', async () => {
  await cajaBloqueada()
  const login = new ControladorLogin()
  login.cambiar({ usuario: 'administrador', secreto: '2468' })
  const ocupadoTrasCancelar: boolean[] = []
  // Tries to cancel as soon as the till begins to open. The controller must still be busy right
  // afterwards, and the sign-in goes on to its end, since by then calling off has no effect.
  when(
    () => login.entrando,
    () => {
      login.cancelar()
      ocupadoTrasCancelar.push(login.ocupado)
    },
  )
  await login.enviar()
  expect([buscar('EstadoSesion').tieneSesion, ocupadoTrasCancelar]).toEqual([true, [true]])
})

it('whoever takes over may type his PIN before his name stands there', async () => {
  await cajaBloqueada()
  await agregarVendedorLocal('lupita', '1357')
  // Makes the owner the last one remembered, so that the controller starts with him and not with
  // the seller.
  await buscar('EstadoBloqueo').recordar(identidadDe(DUENO))
  const login = new ControladorLogin()
  // Not awaited on purpose: the PIN is typed while the change of person is still under way. No
  // user name is given either, so 1357 alone has to lead to lupita.
  void login.noSoyYo()
  login.cambiar({ secreto: '1357' })
  await login.enviar()
  expect([login.falla, buscar('EstadoSesion').usuarioActual.usuario]).toEqual(['', 'lupita'])
})

it('whoever chooses a PIN on his way in isn’t asked for it while the till opens', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  const login = new ControladorLogin()
  login.cambiar({ usuario: 'ana@x.mx', secreto: 'secreta123' })
  const pidenPin: boolean[] = []
  // Records the pair of states at once and again after each change, so even a short moment in
  // which a busy login shows the PIN form would leave a true in the list.
  const soltar = autorun(() => pidenPin.push(login.ocupado && login.modos.modoPin))
  const entrada = login.enviar()
  const pregunta = () => navegador.pila.find(({ esPagina }) => !esPagina)
  // The only question on this way asks for a new PIN; closing it with 1357 chooses that one.
  navegador.cerrarEntrada(await vi.waitUntil(pregunta, 20_000), '1357')
  await entrada
  soltar()
  expect([buscar('EstadoAcceso').tieneClaveLocal, pidenPin.includes(true)]).toEqual([true, false])
  await servidor.cerrar()
})

it('whose PIN this till doesn’t know yet reads how he comes in the first time', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  await buscar('ServicioSesion').cambiarPin('2468')
  buscar('ServicioSesion').bloquear()
  const login = new ControladorLogin()
  const fallaDe = async (usuario: string) => {
    login.cambiar({ usuario, secreto: '1111' })
    await login.enviar()
    return login.falla
  }
  expect(await fallaDe('ana@x.mx')).toBe('Usuario o PIN incorrectos')
  expect(await fallaDe('cris@x.mx')).toContain('La primera vez en este equipo entra con tu correo')
  // Changing to the other way of signing in keeps the address already typed, so the advice just
  // read can be followed at once.
  login.cambiarModo()
  expect(login.usuario).toBe('cris@x.mx')
  await servidor.cerrar()
})

it.each([
  ['the owner', 'ana@x.mx'],
  ['an employee', 'cris@x.mx'],
])('%s who forgot his PIN chooses another, and nobody else’s changes', async (_, correo) => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  const datos = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' }
  const { negocio } = crearCuenta(servidor.nube, datos)
  const { cuenta } = crearCuenta(servidor.nube, { ...datos, correo: 'cris@x.mx' })
  // A new account comes with a business of its own. Removing that membership and adding one as
  // cashier makes Cris an employee of Ana's shop and nothing else.
  servidor.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ?', cuenta)
  agregarPersona(servidor.nube, negocio, cuenta, 'cajero')
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  await buscar('ServicioSesion').cambiarPin('2468')
  buscar('ServicioSesion').bloquear()

  const login = new ControladorLogin()
  // After this call the form takes the account's password instead of a PIN, and a successful
  // sign-in then asks for the new PIN.
  await login.olvideMiPin()
  login.cambiar({ usuario: correo, secreto: 'secreta123' })
  const entrada = login.enviar()
  const pregunta = () => navegador.pila.find(({ esPagina }) => !esPagina)
  navegador.cerrarEntrada(await vi.waitUntil(pregunta, 20_000), '1357')
  // To its end: what it still stores would land on the device of the next test.
  await entrada
  expect((await probarPin(correo, '1357')).bien).toBe(true)
  // For Cris the owner's 2468 must still work. For Ana it must not, because 1357 has just replaced
  // it.
  expect((await probarPin('ana@x.mx', '2468')).bien).toBe(correo === 'cris@x.mx')
  await servidor.cerrar()
})

it('the PIN that support has let the owner choose is asked of him, though a seller was here last', async () => {
  await cajaBloqueada()
  const lupita = await agregarVendedorLocal('lupita', '1357')
  // The stored seller carries its identifier as id, while an identity is built from idUsuario,
  // hence the added field.
  await buscar('EstadoBloqueo').recordar(identidadDe({ ...lupita, idUsuario: lupita.id }))
  const { llave } = soporte
  // The support object is shared between tests, so its key is set for this test only and put back
  // afterwards. With a key present, the forgotten PIN can be recovered through support.
  soporte.llave = 'x'
  const login = new ControladorLogin()
  expect(login.usuario).toBe('lupita')
  const recuperado = login.olvideMiPin()
  // The banner speaks of the seller whose name stands in the form, although the question that
  // follows concerns the owner's PIN.
  expect(avisos.banner?.titulo).toBe('PIN de lupita')
  const pregunta = () => navegador.pila.find(({ esPagina }) => !esPagina)
  navegador.cerrarEntrada(await vi.waitUntil(pregunta, 20_000), true)
  await recuperado
  soporte.llave = llave
  // Afterwards the form asks for the owner and no longer shows the unlocking of the last person,
  // who was lupita.
  expect([login.usuario, login.modos.modoDesbloqueo]).toEqual(['administrador', false])
})

const EVA = { correo: 'eva@x.mx', contrasena: 'secreta12345', negocio: 'Dulces Eva' }

/** Eva has worked here without an account, and begins one. */
async function trabajoSinCuenta(opciones?: ConstructorParameters<typeof ServidorNube>[0]) {
  // Ana's account only serves to set up the device. She leaves it and the last local account is
  // cleared before work goes on without one, so nothing done afterwards is tied to her.
  const servidor = new ServidorNube(opciones)
  await servidor.escuchar()
  crearCuenta(servidor.nube, { ...EVA, correo: 'ana@x.mx', contrasena: 'secreta123' })
  await entrarDePrueba(servidor.url)
  await buscar('ServicioSesion').salirDeLaCuenta()
  await buscar('EstadoAcceso').fijar({ ultimoTenantLocal: '' })
  await buscar('ServicioSesion').seguirSinCuenta()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  // Only two methods of this service are replaced, and the cast gets the incomplete object past
  // the type check.
  registrar('ConfiguracionNegocio', { publicarModulos: async () => {}, valorDe: () => undefined } as never)
  // This one customer marks the work done without an account: later counts of 1 or 0 tell whether
  // it came along.
  await buscar('BaseLocal').base!.ejecutar(
    "INSERT INTO cliente_cache (localId, json, updatedAt) VALUES ('beto', '{}', '')",
  )
  // A form that was begun and not saved is kept apart from the database, so it needs a mark of its
  // own.
  await plataforma().preferencias.guardar(claveBorrador('/agregar-cliente'), '{"nombre":"Carla"}')
  const login = new ControladorLogin(true)
  /** Answers what is asked, in this order. */
  const responder = async (...respuestas: unknown[]) => {
    // Takes the questions one at a time, waiting up to 20 seconds for each. An undefined is an
    // answer too: it closes its question without a result.
    for (const respuesta of respuestas) {
      const pregunta = await vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina), 20_000)
      navegador.cerrarEntrada(pregunta, respuesta)
    }
  }
  return {
    servidor,
    login,
    // The registration and its answers have to run side by side: it waits for its form to be
    // filled in, and the form only opens once it has begun.
    registrarse: (...despues: unknown[]) =>
      Promise.all([login.registrarse(), responder({ ...EVA, nombre: 'Eva' }, ...despues)]),
    /** "Pasar tu trabajo a la cuenta", else "Guardar tu trabajo sin cuenta", and no PIN. */
    async entrar(...respuestas: unknown[]) {
      login.cambiar({ usuario: EVA.correo, secreto: EVA.contrasena })
      await Promise.all([login.enviar(), responder(...respuestas)])
      expect(buscar('EstadoSesion').usuarioActual.email).toBe(EVA.correo)
      return buscar('BaseLocal').base!.consultar('SELECT localId FROM cliente_cache')
    },
  }
}

// The last column holds the answers at sign-in. With [true, undefined] the work is taken along and
// no PIN chosen; with [false, true, undefined] it is left out, then kept without an account, and
// again no PIN is chosen. The column before answers the question after the registration form.
it.each([
  [
    'comes along into the account that was made here, also after his address is confirmed',
    true,
    undefined,
    [true, undefined],
  ],
  ['comes along also after he has thought better of it once', false, false, [true, undefined]],
  ['stays apart where he wants to begin anew in that account', false, false, [false, true, undefined]],
])('what was done here %s', async (_, confirmarCorreo, antes, despues) => {
  const { servidor, login, registrarse, entrar } = await trabajoSinCuenta({ confirmarCorreo })
  await registrarse(antes)
  // Confirms the address straight in the server's table, since no mail is read here.
  servidor.nube.almacen.hacer('UPDATE cuentas SET confirmada = 1')
  await login.ocultarPorConfirmar()
  const clientes = await entrar(...despues)
  // The first answer decides what to expect: true must bring one customer and the begun form,
  // false neither.
  const [trae] = despues
  expect(clientes).toHaveLength(trae ? 1 : 0)
  // What he had only begun goes the same way.
  expect(formulariosGuardados()).toEqual(trae ? ['/agregar-cliente'] : [])
  await servidor.cerrar()
})

it.each([
  ['comes along into the account that was made all the same', false],
  ['stays apart from an account in which others have worked', true],
])('what was done here, where the answer to a new account was lost, %s', async (_, conTrabajo) => {
  const { servidor, login, registrarse, entrar } = await trabajoSinCuenta()
  // The server carries out the registration and then cuts off its answer. The account therefore
  // exists although the device reports a lost connection, and the second attempt learns that the
  // address is taken.
  servidor.fallar({ ruta: 'POST /v1/registro', veces: 1, trasHacer: true, respuesta: 'cortada' })
  await registrarse()
  expect(login.falla).toContain('Sin internet')
  await registrarse()
  expect(login.falla).toContain('ya tiene cuenta')
  const { almacen } = servidor.nube
  // The lost answer would have told the identifier of the business, so it is looked up by the
  // address.
  const suyo = almacen.una<{ id: string }>(
    'SELECT id_negocio id FROM personal JOIN cuentas ON cuentas.id = id_cuenta WHERE correo = ?',
    EVA.correo,
  )!
  // One row in the shop is enough to make it an account with work in it. The answers are the same
  // in both cases; what differs is the result, one customer in the untouched account and none in
  // the other.
  if (conTrabajo)
    anotar(almacen, suyo.id, { tabla: 'crm_servicios', id: nuevoUuid(), campos: { titulo: 'PINTAR' } })
  expect(await entrar(true, undefined)).toHaveLength(conTrabajo ? 0 : 1)
  await servidor.cerrar()
})

it('a cashier who was sent away reads so; the cloud of the shop is only offered again where it is gone', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  const datos = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' }
  const { negocio } = crearCuenta(servidor.nube, datos)
  const { cuenta } = crearCuenta(servidor.nube, { ...datos, correo: 'cris@x.mx' })
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  // Locks the till, tries a sign-in by password and closes the first question without a result.
  // The name of that entry tells a mere notice from a dialog that offers a choice.
  const entrar = async (usuario: string) => {
    buscar('ServicioSesion').bloquear()
    const login = new ControladorLogin(true)
    login.cambiar({ usuario, secreto: 'secreta123' })
    const entrada = login.enviar()
    const pregunta = await vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina), 20_000)
    navegador.cerrarEntrada(pregunta, undefined)
    await entrada
    return pregunta.nombre
  }
  // Cris no longer belongs to any business, so a notice is all there is to show.
  servidor.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ?', cuenta)
  expect(await entrar('cris@x.mx')).toBe('aviso')
  // Ana still belongs to her shop, but its cloud is marked as gone, and this is the case that
  // brings up the dialog.
  servidor.nube.almacen.hacer('UPDATE negocios SET sin_nube = 1 WHERE id = ?', negocio)
  expect(await entrar('ana@x.mx')).toBe('dialogo')
  await servidor.cerrar()
})

it('who has two businesses changes between them, asked for nothing but who he is', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  const datos = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' }
  const { cuenta } = crearCuenta(servidor.nube, datos)
  // The second business is created by another account, and Ana is then added to it as an owner.
  // Her own account thus has two memberships.
  const otro = crearCuenta(servidor.nube, { ...datos, correo: 'eva@x.mx', negocio: 'Dulces Ana' })
  agregarPersona(servidor.nube, otro.negocio, cuenta, 'dueno')
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  const abiertos = () => negociosDeCuenta().map(({ nombre, abierto }) => [nombre, abierto])
  expect(abiertos()).toEqual([
    ['Abarrotes Ana', true],
    ['Dulces Ana', false],
  ])
  // The third argument names the business to open. The address is already filled in, so the
  // password is all that has to be typed.
  const login = new ControladorLogin(true, false, otro.negocio)
  expect(login.usuario).toBe('ana@x.mx')
  login.cambiar({ secreto: datos.contrasena })
  const entrada = login.enviar()
  // The data of the former one leave this device.
  const pregunta = await vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina), 20_000)
  navegador.cerrarEntrada(pregunta, true)
  // The former question is closed by now, so the entry found here is the next one, about a PIN.
  // Undefined goes on without choosing one.
  const pin = await vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina), 20_000)
  navegador.cerrarEntrada(pin, undefined)
  await entrada
  expect(abiertos()).toEqual([
    ['Abarrotes Ana', false],
    ['Dulces Ana', true],
  ])
  // The open business is listed under the name in this device's settings, so the change shows at
  // once, while the closed one keeps its name.
  await buscar('PreferenciasApp').cambiar({ empresaNombre: 'Dulces Eva' })
  expect(abiertos()).toEqual([
    ['Abarrotes Ana', false],
    ['Dulces Eva', true],
  ])
  await servidor.cerrar()
})

it('a login server that is out of order is told in words, not by its code', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
  registrar('EstadoBloqueo', new EstadoBloqueo())
  const login = new ControladorLogin(true)
  login.cambiar({ usuario: 'ana@x.mx', secreto: 'secreta123' })
  // Fails exactly one request with status 503; the text expected below must come from the
  // controller's wording and not contain that number.
  servidor.fallar({ ruta: 'POST /v1/sesion', estado: 503, veces: 1 })
  // Also waits until the list of people is defined, so the test doesn't end while it is still
  // being loaded.
  await Promise.all([login.enviar(), when(() => buscar('EstadoBloqueo').personas !== undefined)])
  expect(login.falla).toBe('No se pudo completar. Inténtalo en unos minutos.')
  await servidor.cerrar()
})

it('without internet no page of Google is opened and waited for', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
  registrar('EstadoBloqueo', new EstadoBloqueo())
  // The device has signed in before, so only the connection is missing when the server closes.
  await servidor.cerrar()
  const abrir = vi.spyOn(plataforma().nube, 'entrarConGoogle')
  const login = new ControladorLogin(true)
  await login.entrarConGoogle()
  // Zero calls show that the connection is checked before the browser page would open; the person
  // gets the message about the internet instead.
  expect([abrir.mock.calls.length, login.falla]).toEqual([0, expect.stringContaining('Sin internet')])
})
