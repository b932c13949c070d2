// Saves a picture of every page, wide and on a phone, by day and by night: `npm run retratos [-- part of an address …]`
import path from 'node:path'
import { conVite } from './conVite.mjs'
import { raiz } from './correr.mjs'

const cargar = await conVite()
const { retratar } = await cargar('/e2e/retratos.ts')
await retratar(path.join(raiz, 'retratos'), process.argv.slice(2))
process.exit()
