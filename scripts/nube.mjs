// Starts the stand-in of the cloud, to try the program with an account on this machine.
import { construir } from './construir.mjs'
import { instalar } from './instalar.mjs'

try {
  await instalar()
  await construir(['nube'])
  const { principal } = await import('../dist/nube/principal.js')
  await principal(process.argv.slice(2))
} catch (error) {
  console.error(`\n  La nube de prueba no pudo iniciar: ${error.message}\n`)
  process.exit(1)
}
