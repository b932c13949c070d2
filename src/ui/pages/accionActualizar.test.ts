/*
 * Checks that the refresh action syncs by force before it reads the page's figures again.
 */
import { expect, it } from 'vitest'
import { registrar } from '#registry'
import { accionActualizar } from './accionActualizar'

it('works a page out anew once what the others did is here', async () => {
  const hecho: unknown[] = []
  registrar('MonitorConexion', { activo: true, revisada: true, enLinea: true } as never)
  const sincronizar = async (opciones: unknown) => {
    // Gives way once, so without the `await` in the action 'leído' would come first.
    await Promise.resolve()
    hecho.push(opciones)
  }
  registrar('ServicioSincronizacion', { sincronizar } as never)
  await accionActualizar('Reportes', async () => hecho.push('leído')).alPresionar?.()
  expect(hecho).toEqual([{ forzar: true }, 'leído'])
})
