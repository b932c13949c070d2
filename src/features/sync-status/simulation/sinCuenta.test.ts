import fs from 'node:fs'
import { expect, test } from 'vitest'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { empacarCola } from '#data/sync/empacarCola'
import { tablasDeSync } from '#data/sync/tablas'
import { CajaSimulada } from './CajaSimulada'
import { NubeInsegura } from './NubeInsegura'
import { azar, HORA, reloj } from './pruebas'

/** `PASOS=3000 SEMILLA=7 npx vitest run sinCuenta` makes it a longer time. */
const PASOS = Number(process.env.PASOS ?? 150)

const enTexto = () =>
  baseLocalAbierta()!.consultar("SELECT COUNT(*) n FROM outbox WHERE typeof(payloadJson) = 'text'")

/** Nothing is as good as not a word. */
const sinVacios = (fila: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fila).filter(([, valor]) => valor !== '' && valor !== null))

/**
 * All that the cloud has after this device got an account; when it came there doesn't count. `fallas`: of a hundred messages so
 * many go wrong at first, and the program dies now and then.
 */
async function subir(carpeta: string, antes: () => Promise<unknown>, fallas = 0) {
  const n = azar(Number(process.env.SEMILLA ?? 1))
  const nube = new NubeInsegura(n)
  nube.fallas = fallas
  const caja = await new CajaSimulada(nube.linea({ sinRed: false }), n).abrir(carpeta)
  await antes()
  for (let vez = 0; vez < fallas / 2; vez++) {
    const corrida = caja.sincronizar({ bajar: true }).catch(() => {})
    if (n(3) === 0) {
      await new Promise(seguir => setTimeout(seguir, n(150)))
      await caja.morir()
    }
    await corrida
  }
  nube.sanar()
  await baseLocalAbierta()!.ejecutar('UPDATE outbox SET siguienteIntentoEn = NULL')
  await caja.sincronizar({ bajar: true })
  await caja.sincronizar({ bajar: true })
  await caja.cerrar()
  return tablasDeSync.flatMap(tabla =>
    nube
      .vivas(tabla)
      // What travels beside rows stands in them already.
      .filter(({ clave }) => !String(clave).startsWith('resto.'))
      .map(sinVacios)
      .map(({ version: _, actualizado_en: __, borrado_en: ___, ...fila }) => ({ tabla, ...fila }))
      .sort((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1)),
  )
}

test('a shop that worked for weeks without an account sends the same, whatever was packed, lost or cut off meanwhile', async () => {
  const n = azar(Number(process.env.SEMILLA ?? 1))
  const hora = { desfase: -30 * 24 * HORA }
  const carpeta = await reloj.run(hora, async () => {
    const caja = await new CajaSimulada(new NubeInsegura(n).linea({ sinRed: true }), n).abrir()
    await caja.surtir()
    for (let paso = 0; paso < PASOS; paso++) {
      hora.desfase += (30 * 24 * HORA) / PASOS
      // What may not be done is refused.
      await (n(3) ? caja.trabajarConDinero() : caja.trabajar())?.catch(() => {})
      // Sales that are packed are changed, cancelled and paid later on.
      if (n(10) === 0) await empacarCola(baseLocalAbierta()!)
    }
    await caja.cerrar()
    return caja.carpeta
  })
  const copia = `${carpeta}-copia`
  fs.cpSync(carpeta, copia, { recursive: true })

  const empacada = await subir(
    carpeta,
    async () => {
      const [antes] = await enTexto()
      await empacarCola(baseLocalAbierta()!)
      expect((await enTexto())[0]!.n).toBeLessThan(Number(antes!.n) + 1)
    },
    20,
  )
  const enClaro = await subir(copia, async () => {
    const { cambios } = await baseLocalAbierta()!.ejecutar(
      "UPDATE outbox SET payloadJson = desempacar(payloadJson) WHERE typeof(payloadJson) = 'blob'",
    )
    expect(cambios).toBeGreaterThan(PASOS / 4)
  })
  expect(empacada.length).toBeGreaterThan(PASOS)
  expect(empacada).toEqual(enClaro)
}, 600_000)
