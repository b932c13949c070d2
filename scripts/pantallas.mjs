// Counts the pages of the route table that are built, and names those that aren't.
import fs from 'node:fs'

const tabla = fs.readFileSync(new URL('../src/nav/routes/tablaRutas.ts', import.meta.url), 'utf8')
const filas = tabla.split('\n').filter(linea => linea.startsWith("  { ruta: '"))
const faltan = filas.filter(fila => !fila.includes(' pagina: ')).map(fila => fila.split("'")[1])
console.log(
  `${filas.length - faltan.length} of ${filas.length} pages are built. Missing:\n${faltan.join('\n')}`,
)
