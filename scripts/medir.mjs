// Measures the program on a large generated shop:
//   npm run bench                        everything but "diezAnios", which first makes a million sales
//   npm run bench -- filas               the measurements whose name holds "filas"
//   npm run bench -- --llenar CARPETA    only fills a data folder, to try the program with; a number behind it is how many sales
//   npm run bench -- --con CARPETA filas measures with a folder that was filled so: it stays as it is
import path from 'node:path'
import { conVite } from './conVite.mjs'

const cargar = await conVite()
const { medir } = await cargar('/bench/medir.ts')
const { llenarCarpeta } = await cargar('/bench/llenarCarpeta.ts')
const [opcion, carpeta, ...resto] = process.argv.slice(2)
if (opcion === '--llenar') {
  if (!carpeta) throw new Error('--llenar pide una carpeta')
  const ventas = Number(resto[0]) || 100_000
  console.log(
    `Llenando una tienda con 50,000 productos y ${ventas.toLocaleString('es-MX')} ventas. Tarda unos minutos…`,
  )
  await llenarCarpeta(path.resolve(process.env.INIT_CWD ?? '.', carpeta), { ventas })
  console.log(`Lista. Ábrela con: npm start -- --datos ${carpeta}`)
} else if (opcion === '--con') await medir(resto, path.resolve(process.env.INIT_CWD ?? '.', carpeta))
else await medir([opcion, carpeta, ...resto].filter(Boolean))
process.exit()
