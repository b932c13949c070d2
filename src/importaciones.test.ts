/*
 * Checks the rules of the source tree by reading its files as text, without running them.
 * `nombrados` finds the imports of a file by pattern and turns them into keys of `archivos`; on it
 * rest `importa`, for what really loads, and `conoce`, which adds types and later parts. Most
 * tests gather offenders as "file → import" and expect an empty list, so a failure names the
 * culprits. The patterns expect an import to begin its line and to use single quotes.
 */
import { expect, it } from 'vitest'

/** The kit's own page stands beside the house: it shows pieces of every floor. */
const archivos = import.meta.glob<string>(
  ['./**/*.{ts,tsx}', '!./**/*.test.*', '!./**/pruebas.ts', '!./app/limpiarEntreArchivos.ts', '!./kit/**'],
  {
    query: '?raw',
    import: 'default',
    eager: true,
  },
)

function nombrados(archivo: string, por: RegExp): string[] {
  return Array.from(archivos[archivo]?.matchAll(por) ?? [], ([, nombre = '']) => {
    // Names of packages stay as they are, so the rules can test for them too.
    if (!/^[#.]/.test(nombre)) return nombre
    if (nombre === '#registry') return './registry.ts'
    // "#ui/dialogs/avisos" becomes "/ui/dialogs/avisos". A relative one is resolved by `URL`:
    // "../c" seen from "./features/a/b.ts" gives "/features/c".
    const ruta = nombre.startsWith('#') ? `/${nombre.slice(1)}` : new URL(nombre, `file:/${archivo}`).pathname
    // A path that matches no file is kept without extension instead of being dropped; `in
    // archivos` sorts it out where only own files count.
    return [`.${ruta}.tsx`, `.${ruta}.ts`].find(uno => uno in archivos) ?? `.${ruta}`
  })
}

/** What loads along with a file: neither types nor what comes later by `import()`. */
const importa = (archivo: string) =>
  nombrados(archivo, /^(?:im|ex)port (?!type )(?:[^'"]* from )?'([^']+)'/gm)

/** All that a file knows of, types and later parts too. */
const conoce = (archivo: string) => [
  ...nombrados(archivo, /^(?:im|ex)port (?:[^'"]* from )?'([^']+)'/gm),
  ...nombrados(archivo, /\bimport\('([^']+)'\)/g),
]

/** Imports run only to the left. `features` and `system` are the rooms of one floor. */
const plantas = [
  'registry',
  'platform',
  'data',
  'nav',
  'ui',
  'business',
  'features|system',
  'shell',
  'app',
  'conectar',
  'main|navegador',
]

it('every floor stands only on those below it', () => {
  // The place in `plantas` is the height: "./data/" is 2 and "./ui/" is 4, so data importing ui is
  // a fault. Packages get -1 and never count as higher.
  const planta = (archivo: string) =>
    plantas.findIndex(nombres => new RegExp(`^\\./(${nombres})[/.]`).test(archivo))
  const faltas = Object.keys(archivos).flatMap(archivo =>
    importa(archivo)
      .filter(otro => planta(otro) > planta(archivo))
      .map(otro => `${archivo} → ${otro}`),
  )
  expect(faltas).toEqual([])
})

it.each([
  ['below the kit nothing is drawn', /^\.\/(data|platform)\//, /^react|^@mui/],
  // What stands beside the engine of a browser finds the browser's private files there.
  ['only the host’s side of the ports is for Node', /^\.\/(?!platform\/(node|browser\/sqlite)\/)/, /^node:/],
  ['a feature draws no view of another one', /^\.\/features\/(modules\/)?[^/]+\//, /^\.\/features\/.*\.tsx$/],
])('%s', (_, desde, hacia) => {
  const faltas = Object.keys(archivos).flatMap(archivo => {
    const [propio] = desde.exec(archivo) ?? []
    // `propio` is the part of the path that `desde` matched, such as "./features/warehouse/".
    // Imports that begin with it stay at home and are allowed.
    const ajenos = importa(archivo).filter(otro => propio && hacia.test(otro) && !otro.startsWith(propio))
    return ajenos.map(otro => `${archivo} → ${otro}`)
  })
  expect(faltas).toEqual([])
})

it('the rooms of another area are entered by their doors, or by what lies in its hall', () => {
  const area = (archivo: string) => /^\.\/features\/([^/]+)\//.exec(archivo)?.[1]
  // "./features/warehouse/departamentos.ts" splits into 4 pieces and lies in the hall. One folder
  // deeper makes 5, and then only a file called `puertas` may be imported from another area.
  const faltas = Object.keys(archivos).flatMap(archivo =>
    // The tills of the simulation are made of everything.
    archivo.includes('/simulation/')
      ? []
      : importa(archivo)
          .filter(otro => area(archivo) && area(otro) && area(otro) !== area(archivo))
          .filter(otro => otro.split('/').length > 4 && !/\/puertas\.tsx?$/.test(otro))
          .map(otro => `${archivo} → ${otro}`),
  )
  expect(faltas).toEqual([])
})

it('whoever changes accounts has asked before: nobody answers inside of a turn, and none waits for itself', () => {
  const conTurno = Object.entries(archivos).filter(([, texto]) => /^import .*deUnoEnUno'/m.test(texto))
  // Without this floor, a pattern that no longer matches would find no files and the test would
  // pass without checking anything.
  expect(conTurno.length).toBeGreaterThan(10)
  const propios = conTurno.flatMap(([, texto]) =>
    Array.from(texto.matchAll(/^export const (\w+) = deUnoEnUno\(/gm), ([, nombre]) => nombre),
  )
  const preguntan = /^(confirmar|elegir|ingresar|pedir|preguntar|abrirDialogo|mostrarModal|aviso[AE])/
  // The list between the braces may run over several lines. An entry such as "type X" keeps its
  // first word and so doesn't match `preguntan`.
  const faltas = conTurno.flatMap(([archivo, texto]) =>
    Array.from(texto.matchAll(/^import \{([^}]+)\} from/gm), ([, nombres = '']) => nombres.split(','))
      .flat()
      .map(nombre => nombre.trim())
      .filter(nombre => propios.includes(nombre) || preguntan.test(nombre))
      .map(nombre => `${archivo} → ${nombre}`),
  )
  expect(faltas).toEqual([])
})

it('no more than six files go round in a circle: who changes one has to know them all', () => {
  const alcanza = new Map<string, Set<string>>()
  const desde = (archivo: string) => {
    const vistos = new Set<string>()
    const faltan = [archivo]
    // The array grows while it is walked, and `for...of` reaches what is added. `archivo` itself
    // enters `vistos` only if some path leads back to it.
    for (const uno of faltan)
      for (const otro of vecinos.get(uno) ?? [])
        if (!vistos.has(otro)) {
          vistos.add(otro)
          faltan.push(otro)
        }
    return vistos
  }
  const vecinos = new Map(
    Object.keys(archivos).map(uno => [uno, conoce(uno).filter(otro => otro in archivos)]),
  )
  for (const archivo of vecinos.keys()) alcanza.set(archivo, desde(archivo))
  // Two files share a circle when each reaches the other. Sorting gives all members of a circle
  // the same text, so the `Set` reports it once: six pass, seven fail.
  const ruedas = [...alcanza].map(([uno, llega]) =>
    [...llega].filter(otro => alcanza.get(otro)!.has(uno)).sort(),
  )
  expect([...new Set(ruedas.filter(({ length }) => length > 6).map(rueda => rueda.join(' ')))]).toEqual([])
})

it('nothing heavy loads before the first page', () => {
  const cargados = new Set([
    './conectar.ts',
    './app/iniciar.tsx',
    './app/pasosNegocio.ts',
    './shell/PantallaShell.tsx',
  ])
  // A `Set` also visits what is added during the walk and ignores repeats, so circles end.
  // Packages are added too, and they lead no further.
  for (const archivo of cargados) for (const otro of importa(archivo)) cargados.add(otro)
  const pesados = /pdf|htmlparser|dompurify|date|virtual|fflate|quill/i
  expect([...cargados].filter(uno => pesados.test(uno))).toEqual([])
})

it('no two files differ only in capitals: on Windows the wrong one would load', () => {
  const nombres = Object.keys(archivos).map(archivo => archivo.replace(/\.tsx?$/, ''))
  // Of names equal but for capitals the map keeps the last, and the others are reported.
  // Extensions are gone by then, so "Lote.ts" and "lote.tsx" clash as well.
  const vistos = new Map(nombres.map(nombre => [nombre.toLowerCase(), nombre]))
  expect(nombres.filter(nombre => vistos.get(nombre.toLowerCase()) !== nombre)).toEqual([])
})
