/*
 * Tests licences from the form down to the database, with a till opened and the list loaded before
 * each test. Most tests fill in a form, save it and look at the record that comes back, and some
 * open a second form on that record to see what an edit leaves alone. The expiry test needs no
 * form: it gives vencimientoDe a day of its own.
 */
import { beforeEach, expect, it } from 'vitest'
import { exigirBase } from '#data/database/BaseLocal'
import { abrirCaja } from '#features/pos/pruebas'
import { plataforma } from '#platform/Plataforma'
import { nuevoFormularioLicencia } from './form/formularioLicencia'
import { type Licencia, textoCompartir, usoDe, vencimientoDe } from './Licencia'
import { obtenerLicencias } from './ListaLicencias'

beforeEach(async () => {
  await abrirCaja()
  await obtenerLicencias().carga
})

const seat = (persona: string) => ({ persona, equipo: '', usuario: '' })

it('a shared account keeps its seats, and its password on this device alone', async () => {
  const lista = obtenerLicencias()
  const f = nuevoFormularioLicencia()
  // Tries to save and tells which field was complained of. The same form goes on through the
  // steps, so each one mends what the last one found.
  const falla = async () => {
    await f.guardar()
    return f.falla?.campo
  }
  expect(await falla()).toBe('clave')
  f.cambiar('clave', 'M365-1')
  f.cambiar('compartida', true)
  for (const maximo of ['0', 'abc', '1.5']) {
    f.cambiar('maxAsientos', maximo)
    expect(await falla()).toBe('maxAsientos')
  }
  f.cambiar('maxAsientos', '2')
  // Three seats pass a maximum of 2 because the blank one isn't counted, and it is dropped on
  // saving.
  f.cambiar('asientos', [seat('Rosa'), seat(''), seat('Beto')])
  f.cambiar('contrasena', 'no-la-digas')
  const guardada = (await f.guardar())!
  expect(guardada).toMatchObject({ maxAsientos: 2, asientos: [{ persona: 'Rosa' }, { persona: 'Beto' }] })
  // A single record also shows that the four failed attempts before it left nothing in the list.
  expect([usoDe(guardada), lista.todos.length]).toEqual(['en_uso', 1])
  // Both what is stored and what waits in the outbox are searched, since the password must be in
  // neither.
  const todo = await exigirBase().consultar(
    'SELECT json FROM sync_hecho UNION ALL SELECT payloadJson FROM outbox',
  )
  expect(JSON.stringify(todo)).not.toContain('no-la-digas')
  expect(textoCompartir(guardada, await lista.contrasenaDe(guardada))).toBe(
    'Windows\nClave: M365-1\nTipo: Windows\nContraseña: no-la-digas',
  )

  // An edit of its notes touches neither seats nor password, nor revives what was thrown away.
  const descartada = await lista.guardar({ ...guardada, estado: 'DESCARTADA' }, guardada)
  const edicion = nuevoFormularioLicencia(descartada)
  // Polled because the form opens before its password has been read.
  await expect.poll(() => edicion.datos.contrasena).toBe('no-la-digas')
  edicion.cambiar('notas', 'Baja')
  const editada = (await edicion.guardar())!
  // The empty objects ask only that there still be two seats.
  expect(editada).toMatchObject({ notas: 'Baja', estado: 'DESCARTADA', asientos: [{}, {}] })
  expect(await lista.contrasenaDe(editada)).toBe('no-la-digas')
  await lista.borrar([editada])
  expect(await lista.contrasenaDe(editada)).toBe('')
})

it('a single licence is only of whom its form shows', async () => {
  const f = nuevoFormularioLicencia()
  f.cambiar('clave', 'W11')
  // The blank seat is the one shown. Saving cuts to the first seat before it drops blanks; the
  // other way round, Beto would be kept unseen.
  f.cambiar('asientos', [seat(''), seat('Beto')])
  expect(await f.guardar()).toMatchObject({ maxAsientos: 1, asientos: [] })
})

it('keeps the telephone of who sold it as it is written, extension and country too', async () => {
  const f = nuevoFormularioLicencia()
  f.cambiar('clave', 'W11')
  f.cambiar('proveedorTelefono', '+1 425 882 8080 ext. 12')
  expect(await f.guardar()).toMatchObject({ proveedorTelefono: '+1 425 882 8080 ext. 12' })
})

it('what is half typed lies on the disk without its password', async () => {
  const f = nuevoFormularioLicencia()
  const soltar = f.recordar('borrador')
  f.cambiar('clave', 'XYZ')
  f.cambiar('contrasena', 'no-la-digas')
  // Waiting for the key first proves that a draft was written. Without one, the check below would
  // pass for nothing.
  await expect.poll(() => plataforma().preferencias.leer('borrador')).toContain('XYZ')
  expect(plataforma().preferencias.leer('borrador')).not.toContain('no-la-digas')
  soltar()
})

it.each([
  [-1, 'vencida'],
  [0, 'por_vencer'],
  [30, 'por_vencer'],
  [31, 'vigente'],
])('%s days from today it is "%s"', (dias, estado) => {
  const hoy = new Date(2026, 9, 20, 18)
  // Day 51 of October rolls over to 20 November. Expiry is at midnight and today is at 18:00, so
  // the row with 0 shows that the day itself still counts.
  const vencimiento = new Date(2026, 9, 20 + dias)
  expect(vencimientoDe({ vencimiento } as Licencia, hoy)).toBe(estado)
})

it('belongs to the customer to whom others have tied it, until somebody writes another name', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'MARÍA' }] })
  const lista = obtenerLicencias()
  await lista.carga
  const idCliente = cliente('MARÍA').idUuid
  const atada = await lista.guardar(lista.nuevo({ clave: 'K1', idCliente }))
  expect(textoCompartir(atada, '')).toContain('Cliente: MARÍA')

  const f = nuevoFormularioLicencia(atada)
  f.cambiar('notas', 'Renovada')
  const igual = (await f.guardar())!
  // The form showed MARÍA, yet the name isn't copied into the record: the tie alone goes on naming
  // her.
  expect(igual).toMatchObject({ idCliente, cliente: '' })

  const otra = nuevoFormularioLicencia(igual)
  otra.cambiar('cliente', 'Taller Ruiz')
  expect(textoCompartir((await otra.guardar())!, '')).toContain('Cliente: Taller Ruiz')
})
