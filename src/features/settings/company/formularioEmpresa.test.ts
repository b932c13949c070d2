/*
 * Runs the company form against a test database and real preferences, and looks at both ends of a
 * save: what this device keeps and what is queued for the cloud. The cases cover a plain save,
 * changes that arrive from elsewhere before or during typing, texts that are refused, and a user
 * without permission. Each test starts from a new database and newly registered services, with an
 * administrator at work.
 */
import { beforeEach, expect, it } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { guardarEmpresaEnEquipo } from '#data/settings/guardarEmpresaEnEquipo'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { nuevoFormularioEmpresa, seguirEmpresa } from './formularioEmpresa'

let base: Awaited<ReturnType<typeof abrirBaseDePrueba>>['base']
beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  // Without a role that may edit, the saves below would be refused; the last test puts a lesser
  // profile in its place.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
})

/** What waits for the cloud. */
const porSubir = async () =>
  (await base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')).map(
    ({ payloadJson }) => JSON.parse(payloadJson).filas[0].campos,
  )

it('puts the data where documents read them, and tells the cloud what was cleared too', async () => {
  await buscar('PreferenciasApp').cambiar({
    empresaTelefono: '331-234-5678',
    empresaDireccion: 'Calle 5',
    empresaLogoUrl: 'https://nube.mx/logo.png',
  })
  // Created after the preferences are set, because the form copies them at this moment.
  const datos = nuevoFormularioEmpresa()
  datos.cambiar('nombreEmpresa', ' La Esquina ')
  datos.cambiar('direccionEmpresa', '')
  // Its weighted digits add up to 89, so fallaClabe would object, yet it is saved: the form
  // doesn't check the CLABE.
  datos.cambiar('clabeFiscal', '012345678901234567')
  await datos.guardar()
  // A second instance is read on purpose: it can only know these values from storage, not from the
  // memory of the registered one. The phone was never typed here, yet its hyphens are gone, since
  // a save normalises it in any case.
  expect(new PreferenciasApp()).toMatchObject({
    empresaNombre: 'La Esquina',
    empresaTelefono: '3312345678',
    empresaDireccion: '',
    empresaClabeFiscal: '012345678901234567',
    empresaLogoUrl: 'https://nube.mx/logo.png',
  })
  expect(buscar('EstadoAcceso').nombreNegocio).toBe('La Esquina')
  // The cleared address has to travel as an empty text; left out, the cloud would have no way to
  // know that it was removed.
  expect(await porSubir()).toMatchObject([
    {
      clave: 'negocio',
      nombre_comercial: 'La Esquina',
      direccion: '',
      telefono: '3312345678',
      clabe_fiscal: '012345678901234567',
    },
  ])
})

it('leaves what another device has told meanwhile', async () => {
  await guardarEmpresaEnEquipo({ nombreEmpresa: 'La Esquina', clabeNormal: '012345678901234567' })
  const datos = nuevoFormularioEmpresa()
  // Plays the other device: it writes after the form has taken its copy, which now holds an older
  // name and CLABE.
  await guardarEmpresaEnEquipo({ nombreEmpresa: 'La Esquina Dos', clabeNormal: '002010077777777771' })
  // The only change made in the form, so the save lays just this over the current preferences.
  datos.cambiar('telefonoEmpresa', '3312345678')
  await datos.guardar()
  expect(buscar('PreferenciasApp')).toMatchObject({
    empresaNombre: 'La Esquina Dos',
    empresaClabeNormal: '002010077777777771',
    empresaTelefono: '3312345678',
  })
  // The earlier saves are queued too, so the last entry is the one to look at.
  expect((await porSubir()).at(-1)).toMatchObject({
    clabe_normal: '002010077777777771',
    telefono: '3312345678',
  })
})

it('shows what arrives while it is open, wherever nobody has typed', async () => {
  const datos = nuevoFormularioEmpresa()
  const soltar = seguirEmpresa(datos)
  // Marks the phone as typed, which shields it from the number that arrives next.
  datos.cambiar('telefonoEmpresa', '33')
  await buscar('PreferenciasApp').cambiar({ empresaTelefono: '2221234567', empresaDireccion: 'Calle 5' })
  expect(datos.datos).toMatchObject({ telefonoEmpresa: '33', direccionEmpresa: 'Calle 5' })
  // The address that arrived must not count as a change, or a later save would treat it as typed
  // here.
  expect(datos.cambios).toEqual({ telefonoEmpresa: '33' })
  soltar()
})

it.each([
  ['nombreEmpresa', '  ', 'El nombre de empresa es obligatorio'],
  ['telefonoEmpresa', '331234567', 'El teléfono debe estar vacío o tener 10 dígitos'],
] as const)('keeps nothing while %s is %j', async (campo, texto, mensaje) => {
  const datos = nuevoFormularioEmpresa()
  // A sound text beside the wrong one: finding the bank still empty afterwards proves that nothing
  // is saved in part.
  datos.cambiar('bancoNormal', 'Banco del Centro')
  datos.cambiar(campo, texto)
  await datos.guardar()
  expect(datos.falla).toEqual({ campo, mensaje })
  expect([buscar('PreferenciasApp').empresaBancoNormal, await porSubir()]).toEqual(['', []])
  // This passes both checks, being a name that isn't blank and a phone without digits.
  datos.cambiar(campo, 'x')
  expect(datos.falla).toBeUndefined()
})

it('is only read by somebody who may not change it', async () => {
  // The profile holds a permission of a similar name, but not the one that the form asks for.
  buscar('RolActual').fijarPerfil(perfilDeJson({ rol: 'VENDEDOR', permisos: ['mod.empresa'] }))
  const datos = nuevoFormularioEmpresa()
  expect(datos.puedeEditar).toBe(false)
  datos.cambiar('nombreEmpresa', 'Otra')
  await datos.guardar()
  // The name is still the default and nothing is queued, so the refusal lies in the save itself
  // and not just in a disabled button.
  expect([buscar('PreferenciasApp').empresaNombre, await porSubir()]).toEqual(['Mi negocio', []])
})
