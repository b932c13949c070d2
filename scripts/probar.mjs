// Types, lint, unit tests and browser tests, closed by one line that counts them together.
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { correr } from './correr.mjs'
import { instalar } from './instalar.mjs'

/**
 * Shared tally that contar alone adds to. The closing line and the exit code are both worked out
 * from it, so a step that skips contar goes unnoticed.
 */
const total = { pasaron: 0, fallaron: 0, omitidas: 0 }

/** A step that fails without a failed test of its own still counts as one failure. */
function contar(paso, bien, { pasaron = 0, fallaron = 0, omitidas = 0 } = {}) {
  total.pasaron += pasaron
  // A step that ends badly with 3 failed tests adds 3. One that ends badly with 0, such as a type
  // check, adds 1.
  total.fallaron += bien ? fallaron : Math.max(fallaron, 1)
  total.omitidas += omitidas
  if (!bien) console.error(`\n✗ ${paso}`)
}

/**
 * With --no-install npx runs what the project has installed and fetches nothing.
 */
const herramienta = (...argumentos) => correr('npx', ['--no-install', ...argumentos])

/**
 * Takes a run that has already been started, so several of them can go on side by side; here it is
 * only awaited.
 */
async function revisar(paso, corrida) {
  const bien = (await corrida) === 0
  contar(paso, bien)
  return bien
}

async function intentar(paso, hacer) {
  try {
    // A step that returns nothing yields true, so callers can tell it from a failed one, which
    // yields undefined.
    return (await hacer()) ?? true
  } catch (error) {
    console.error(error.message)
    contar(paso, false)
    return undefined
  }
}

const informes = fs.mkdtempSync(path.join(os.tmpdir(), 'tiendora-informes-'))
const leerInforme = nombre => {
  const archivo = path.join(informes, nombre)
  // A run that dies early may leave no report. The counts are then undefined and contar takes them
  // as 0.
  return fs.existsSync(archivo) ? JSON.parse(fs.readFileSync(archivo, 'utf8')) : undefined
}

/** Whatever keeps data is tried on the engine of a phone, too. */
const CON_DATOS = ['data/', 'platform/', 'features/sales/', 'features/pos/', 'features/accounts/']

/** Nobody can ask the real cloud what it refuses and how it answers: what goes from till to till must get there all the same. */
const CON_NUBE = [
  'data/sync/',
  'features/access/quienManda',
  'data/lan/',
  'features/sync-status/simulation/simulacion',
  'features/sync-status/simulation/tiendaDeAntes',
  'features/modules/dosCajas',
  'features/sales/changes/',
  'features/sales/cotizacionesComunes',
  'features/crm/dosEquipos',
  'features/fleet/',
]

async function unidad(como = '', carpetas = [], entorno = {}) {
  // The suffix gives each run its own report, unidad.json or unidadwasm.json, so one that writes
  // none can't be counted with the numbers of the run before.
  const nombre = `unidad${como}.json`
  const salida = `--outputFile.json=${path.join(informes, nombre)}`
  const opciones = ['--no-install', 'vitest', 'run', '--reporter=default', '--reporter=json', salida]
  // Without folders there are no filters, and vitest runs every test it finds.
  const filtros = carpetas.map(carpeta => `src/${carpeta}`)
  const codigo = await correr('npx', [...opciones, ...filtros], entorno)
  const informe = leerInforme(nombre)
  // The skipped ones are guarded by "informe &&" because adding two undefined values gives NaN,
  // which the default of 0 in contar wouldn't replace.
  contar(`unit tests ${como}`.trim(), codigo === 0, {
    pasaron: informe?.numPassedTests,
    fallaron: informe?.numFailedTests,
    omitidas: informe && informe.numPendingTests + informe.numTodoTests,
  })
}

async function navegador(ejecutable) {
  const codigo = await correr('npx', ['--no-install', 'playwright', 'test', '--reporter=list,json'], {
    CHROME_PATH: ejecutable,
    PLAYWRIGHT_JSON_OUTPUT_FILE: path.join(informes, 'navegador.json'),
  })
  // A flaky test passed on a retry, so it counts as passed.
  const conteo = leerInforme('navegador.json')?.stats
  contar('browser tests', codigo === 0, {
    pasaron: conteo && conteo.expected + conteo.flaky,
    fallaron: conteo?.unexpected,
    omitidas: conteo?.skipped,
  })
}

if (await intentar('packages', instalar)) {
  // Imported only after the packages are in place, not at the top with the rest.
  const { instalarChromium } = await import('./instalarChromium.mjs')
  const [ejecutable, construido] = await Promise.all([
    intentar('Chromium', instalarChromium),
    revisar('build', correr(process.execPath, ['scripts/construir.mjs', 'host', 'pagina', 'web'])),
    revisar('types', herramienta('tsc', '--noEmit', '-p', '.')),
    revisar('lint', herramienta('biome', 'check', '.')),
  ])
  await unidad()
  await unidad('wasm', CON_DATOS, { TIENDORA_MOTOR: 'wasm' })
  await unidad('strict', CON_NUBE, { TIENDORA_NUBE: 'rechaza,rara' })
  // Without a browser or a build these tests can't run. Whichever is missing has been counted as a
  // failure already, so the exit code is still 1.
  if (ejecutable && construido) await navegador(ejecutable)
}
fs.rmSync(informes, { recursive: true, force: true })

const omitidas = total.omitidas ? `, ${total.omitidas} skipped` : ''
console.log(`\n${total.pasaron} passed, ${total.fallaron} failed${omitidas}`)
process.exitCode = total.fallaron ? 1 : 0
