// Counts the pages that are built, and names those that aren't.
import fs from 'node:fs'

const src = new URL('../src/', import.meta.url)
const filas = fs
  .readdirSync(src, { recursive: true, encoding: 'utf8' })
  .filter(archivo => archivo.endsWith('lugares.ts'))
  .flatMap(archivo => fs.readFileSync(new URL(archivo, src), 'utf8').match(/\{ ruta: '.*/g) ?? [])
const faltan = filas.filter(fila => !fila.includes(' pagina: ')).map(fila => fila.split("'")[1])
console.log(
  `${filas.length - faltan.length} of ${filas.length} pages are built. Missing:\n${faltan.join('\n')}`,
)
