// Starts the program: installs what is missing, builds what changed, then runs the host in this process.
import { construir } from './construir.mjs'
import { instalar } from './instalar.mjs'

try {
  await instalar()
  await construir()
  const { principal } = await import('../dist/host/principal.js')
  await principal(process.argv.slice(2))
} catch (error) {
  console.error(`\n  Tiendora no pudo iniciar: ${error.message}\n`)
  process.exit(1)
}
