import { expect, it } from 'vitest'

const archivos = import.meta.glob<string>(['./**/*.{ts,tsx}', '!./**/*.test.*', '!./**/pruebas.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

/** What loads along with a file: neither types nor what comes later by `import()`. */
function importa(archivo: string): string[] {
  const lineas = archivos[archivo]?.matchAll(/^(?:im|ex)port (?!type )(?:[^'"]* from )?'([^']+)'/gm) ?? []
  return Array.from(lineas, ([, nombre = '']) => {
    if (!/^[#.]/.test(nombre)) return nombre
    const ruta = nombre.startsWith('#') ? `/${nombre.slice(1)}` : new URL(nombre, `file:/${archivo}`).pathname
    return [`.${ruta}.tsx`, `.${ruta}.ts`].find(uno => uno in archivos) ?? `.${ruta}`
  })
}

it.each([
  ['data and ports know no views', /^\.\/(data|platform)\//, /^\.\/(ui|nav|features|system)\/|^react|^@mui/],
  ['the kit and the routes know no features', /^\.\/(ui|nav\/routes)\//, /^\.\/features\//],
  ['only the host’s side of the ports is for Node', /^\.\/(?!platform\/node\/)/, /^node:/],
  ['a feature draws no view of another one', /^\.\/features\/(modules\/)?[^/]+\//, /^\.\/features\/.*\.tsx$/],
])('%s', (_, desde, hacia) => {
  const faltas = Object.keys(archivos).flatMap(archivo => {
    const [propio] = desde.exec(archivo) ?? []
    const ajenos = importa(archivo).filter(otro => propio && hacia.test(otro) && !otro.startsWith(propio))
    return ajenos.map(otro => `${archivo} → ${otro}`)
  })
  expect(faltas).toEqual([])
})

it('nothing heavy loads before the first page', () => {
  const cargados = new Set(['./main.tsx', './app/iniciar.tsx', './nav/shell/PantallaShell.tsx'])
  for (const archivo of cargados) for (const otro of importa(archivo)) cargados.add(otro)
  const pesados = /pdf|htmlparser|dompurify|date|virtual|fflate|quill/i
  expect([...cargados].filter(uno => pesados.test(uno))).toEqual([])
})
