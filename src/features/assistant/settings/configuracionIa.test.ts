/*
 * Checks the AI settings through their controller, against a cloud server that is started for each
 * test and closed after it. `abrir` signs in and waits for the configuration; the tests then edit
 * engines with `cambiar`, save with `guardar` or try them with `probar`, and look at the form
 * again. `servidor.fallar` sets the answer to a chosen request. The table at the end calls the
 * reader of the configuration directly, without a controller.
 */
import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { leerConfiguracionIa } from './ConfiguracionIa'
import { ControladorConfigIa } from './ControladorConfigIa'

let servidor: ServidorNube
beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes' })
})
afterEach(() => servidor.cerrar())

/**
 * Waits until loading has ended, because the tests read the engines of the form right away.
 */
async function abrir() {
  const { plataforma } = await entrarDePrueba(servidor.url)
  const ia = new ControladorConfigIa()
  await vi.waitUntil(() => !ia.cargando)
  return { ia, plataforma }
}
/**
 * Looks the engine up in the form at each call, so that a test sees what it holds after a change
 * or a save.
 */
const motor = (ia: ControladorConfigIa, id: string) =>
  ia.f.datos.motores.find(({ proveedor }) => proveedor === id)!
/**
 * An undefined result means that the save failed, and then `alGuardar` must not run.
 */
const guardar = async (ia: ControladorConfigIa) => {
  const guardado = await ia.f.guardar()
  if (guardado !== undefined) await ia.alGuardar(guardado)
  return guardado
}
/** Closes the dialog that tells of a failure. */
const cerrarAviso = async () => {
  // The condition ends in `navegador.tope`, so the wait gives back the entry itself, once the one
  // on top is no page.
  const aviso = await vi.waitUntil(() => navegador.tope && !navegador.tope.esPagina && navegador.tope)
  navegador.cerrarEntrada(aviso)
}

it('keeps the order, models and own key in the cloud, which never gives the key back', async () => {
  const { ia } = await abrir()
  expect(ia.f.datos.motores.map(({ proveedor }) => proveedor)).toEqual(['gemini', 'groq', 'openai'])
  // The third engine goes first: gemini, groq, openai becomes openai, gemini, groq.
  ia.mover(2, 0)
  // The key has blanks around it, yet the mask expected below ends in 9876.
  ia.cambiar(motor(ia, 'openai'), { llave: ' sk-una-llave-9876 ', activo: true })
  expect(await guardar(ia)).toBe('Configuración guardada')
  const [primero] = ia.f.datos.motores
  // After the save the key field is empty again; only origin and mask tell that there is a key.
  expect(primero).toEqual({ proveedor: 'openai', activo: true, modelo: '', llave: '', borrarLlave: false })
  expect(ia.datosDe(primero!)).toMatchObject({ origenLlave: 'bd', llaveEnmascarada: '••••9876' })
  expect(ia.conLlavePropia).toBe(true)
  expect(ia.f.tocado).toBe(false)

  ia.cambiar(motor(ia, 'openai'), { borrarLlave: true })
  await guardar(ia)
  expect(ia.conLlavePropia).toBe(false)
})

it('keeps how long an engine may take where the cloud does not tell it', async () => {
  const { ia } = await abrir()
  ia.f.cambiar('segundos', 60)
  // The answer succeeds but names no time. 60 differs from the 25 that the reader gives for an
  // unreadable time, so the default can't pass for it.
  servidor.fallar({ ruta: 'GET /v1/ia/config', estado: 200, cuerpo: { proveedores: [] } })
  await guardar(ia)
  expect(ia.f.datos.segundos).toBe(60)
})

it('tries what is typed before it is kept, and says what is wrong with it', async () => {
  const { ia } = await abrir()
  ia.cambiar(motor(ia, 'groq'), { llave: 'mala-1' })
  await ia.probar(motor(ia, 'groq'))
  expect(ia.resultadoDe(motor(ia, 'groq'))).toEqual({
    ok: false,
    mensaje: 'El proveedor no acepta esta llave.',
  })
  ia.cambiar(motor(ia, 'groq'), { llave: 'buena-1' })
  // A result belongs to the key that was tried; typing another one drops it.
  expect(ia.resultadoDe(motor(ia, 'groq'))).toBeUndefined()
  await ia.probar(motor(ia, 'groq'))
  expect(ia.resultadoDe(motor(ia, 'groq'))?.ok).toBe(true)
  // An answer that is cut short counts as a failed test and replaces the good result.
  servidor.fallar({ ruta: 'POST /v1/ia/probar/groq', respuesta: 'cortada' })
  await ia.probar(motor(ia, 'groq'))
  expect(ia.resultadoDe(motor(ia, 'groq'))?.ok).toBe(false)
})

it('a key that could not be saved is on this device nowhere but in its field', async () => {
  const { ia, plataforma } = await abrir()
  const anotado = vi.fn()
  registrar('ConsolaSistema', { logError: anotado, logWarn: anotado, logAtInfo: anotado } as never)
  const llave = 'sk-no-se-guarda-1234'
  ia.cambiar(motor(ia, 'groq'), { llave })
  // The refusal repeats the key in its body, so that logging the whole answer would make this test
  // fail.
  servidor.fallar({
    ruta: 'PUT /v1/ia/config',
    estado: 422,
    cuerpo: { error: 'datos_invalidos', recibido: llave },
  })
  // Both run together, so that the dialog can be closed while the save is still pending.
  const [guardado] = await Promise.all([guardar(ia), cerrarAviso()])
  expect(guardado).toBeUndefined()
  expect(motor(ia, 'groq').llave).toBe(llave)
  // Without a logged call the next check would pass for nothing; the count of files below guards
  // its loop in the same way.
  expect(anotado).toHaveBeenCalled()
  expect(JSON.stringify(anotado.mock.calls)).not.toContain(llave)
  const { carpeta } = plataforma
  const archivos = readdirSync(carpeta, { recursive: true, withFileTypes: true }).filter(uno => uno.isFile())
  expect(archivos.length).toBeGreaterThan(0)
  for (const { parentPath, name } of archivos)
    expect(readFileSync(path.join(parentPath, name)).includes(llave)).toBe(false)
})

// 2000 ms is raised to 5 seconds, and 25 500 ms is rounded to 26. In the last case the 7 is
// dropped, 'a' with its order 2 comes before 'b' without one, and the recommended 'y' becomes the
// model of 'a'.
it.each([
  [{ timeoutMs: 2000 }, { segundos: 5 }],
  [{ timeoutMs: 25_500 }, { segundos: 26 }],
  [{ timeoutMs: 'x' }, { segundos: 25, cifradoDisponible: true, ocrLocalActivo: true, proveedores: [] }],
  [{ modo: 'propia' }, { etiquetaModo: 'Usando tu key' }],
  [
    {
      proveedores: [
        { proveedor: 'b' },
        7,
        { proveedor: 'a', orden: 2, modelosSugeridos: [{ id: 'x' }, { id: 'y', recomendado: true }] },
      ],
    },
    {
      proveedores: [
        { proveedor: 'a', modelo: 'y' },
        { proveedor: 'b', modelo: '' },
      ],
    },
  ],
])('reads %j', (json, leida) => expect(leerConfiguracionIa(json)).toMatchObject(leida))
