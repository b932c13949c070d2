/*
 * Drives the watch over the shop's data by hand, through the fault of the preferences and the
 * browser's promise to keep data, and reads the notices that follow. CopiasDiarias has to be
 * registered before cuidarDatos, which looks it up at once.
 */
import { expect, it, vi } from 'vitest'
import { CopiasDiarias } from '#data/backup/CopiasDiarias'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { responder, ultimoAviso } from '#features/pos/pruebas'
import { AVISO, navegador } from '#nav/routes/navegador'
import type { PreferenciasSqlite } from '#platform/PreferenciasSqlite'
import { registrar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { cuidarDatos } from './cuidarDatos'

it('the user knows while open tickets and settings aren’t saved, and when they are again', async () => {
  const { falla } = (await abrirBaseDePrueba()).plataforma.preferencias as PreferenciasSqlite
  registrar('CopiasDiarias', new CopiasDiarias())
  cuidarDatos()
  falla.cambiar('El disco está lleno.')
  await responder(['aviso'])
  // The good news comes only after a fault: the reminder timer that the fault started is what
  // tells a recovery from a quiet start.
  falla.cambiar(undefined)
  expect(ultimoAviso()).toBe('Listo: Ya se guarda todo otra vez.')
})

it('a full disk is told once, whoever else has found it out', async () => {
  const { falla } = (await abrirBaseDePrueba()).plataforma.preferencias as PreferenciasSqlite
  registrar('CopiasDiarias', new CopiasDiarias())
  cuidarDatos()
  const antes = avisoError('El disco está lleno.')
  falla.cambiar('El disco está lleno.')
  // This settles with nobody having answered: the longer notice took the place of the first, which
  // had the same message.
  await antes
  const despues = avisoError('El disco está lleno.')
  const dichos = navegador.pila.filter(({ nombre }) => nombre === AVISO).map(({ argumentos }) => argumentos)
  expect(dichos).toEqual([expect.stringContaining('las ventas abiertas y los ajustes no se guardan')])
  await responder(['aviso'])
  await despues
  // Ends the reminder, which would otherwise repeat every ten minutes.
  falla.cambiar(undefined)
})

it('tells what a browser asks that wants the user to say whether it keeps the data', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  registrar('CopiasDiarias', new CopiasDiarias())
  let contestar = (_: boolean) => {}
  // Left open until contestar is called, so the 600 ms timer runs out and the hint appears; an
  // earlier answer would cancel it.
  plataforma.conservarDatos = () => new Promise(cumplir => (contestar = cumplir))
  cuidarDatos()
  await vi.waitFor(() => expect(ultimoAviso()).toContain('Elige "Permitir"'), 5000)
  contestar(true)
})
