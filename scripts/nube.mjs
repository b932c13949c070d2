// Starts the stand-in of the cloud, to try the program with an account on this machine.
import { construir } from './construir.mjs'
import { instalar } from './instalar.mjs'

const AYUDA = `
  npm run nube -- [opciones]     una nube de prueba, en este equipo

    --puerto N            otro que el 8790
    --pagina dist/web     muestra también el programa de un teléfono
    --archivo ARCHIVO     dónde guarda lo suyo
    --confirmar-correo    una cuenta nueva abre primero el enlace que recibe
    --segundos N          cuánto vale un acceso
`

// Answered before anything is installed or built, so help comes at once.
if (process.argv.some(uno => uno === '--help' || uno === '-h')) {
  console.log(AYUDA)
  process.exit()
}

try {
  await instalar()
  // Only the cloud's part is built. It has to be finished before the import below, which loads its
  // result from dist.
  await construir(['nube'])
  const { principal } = await import('../dist/nube/principal.js')
  await principal(process.argv.slice(2))
} catch (error) {
  // Failures of installing, building and starting all end here, as one message and exit code 1.
  console.error(`\n  La nube de prueba no pudo iniciar: ${error.message}\n`)
  process.exit(1)
}
