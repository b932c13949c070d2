/*
 * Reads the command line, starts a local trial cloud on a SQLite file, makes sure the sample
 * account exists and prints the messages the cloud would send. It then runs until a signal closes
 * the server and ends the process.
 */
import fs from 'node:fs'
import path from 'node:path'
import { carpetaDatos } from '#host/carpetaDatos'
import { crearCuenta } from './rutasSesion'
import { ServidorNube } from './ServidorNube'

const PUERTO = 8790
const ejemplo = { correo: 'dueno@ejemplo.mx', contrasena: 'abarrotes123', negocio: 'Abarrotes de ejemplo' }

/** Starts the stand-in and tells how to sign in to it. */
export async function principal(argumentos: readonly string[]) {
  const valor = (nombre: string) => argumentos[argumentos.indexOf(nombre) + 1]
  // Without the includes test, a missing option would have index -1 and valor would return the
  // first argument.
  const dado = (nombre: string) => (argumentos.includes(nombre) ? valor(nombre) : undefined)
  // npm runs scripts from the package folder and keeps the caller's folder in INIT_CWD, so
  // relative paths start where the user typed the command.
  const archivo = path.resolve(
    process.env.INIT_CWD ?? '.',
    dado('--archivo') ?? `${carpetaDatos()}-nube-de-prueba.sqlite`,
  )
  fs.mkdirSync(path.dirname(archivo), { recursive: true })
  const servidor = new ServidorNube({
    archivo,
    confirmarCorreo: argumentos.includes('--confirmar-correo'),
    segundosAcceso: Number(dado('--segundos') ?? 900),
  })
  await servidor.escuchar(Number(dado('--puerto') ?? PUERTO))
  const pagina = dado('--pagina')
  if (pagina) servidor.publicar(path.resolve(process.env.INIT_CWD ?? '.', pagina))
  // The file outlives a run, so the account may already be there.
  if (!servidor.nube.cuenta(ejemplo.correo)) crearCuenta(servidor.nube, { ...ejemplo, nombre: 'Dueña' })
  servidor.nube.alEscribir = ({ para, asunto, codigo }) =>
    console.log(`  Para ${para}: ${asunto}\n    ${codigo.startsWith('/') ? servidor.url : ''}${codigo}\n`)
  for (const senal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
    process.on(senal, () => void servidor.cerrar().then(() => process.exit()))
  console.log(`
  Nube de PRUEBA en ${servidor.url}
  Solo para probar Tiendora con cuenta en este equipo: no respalda nada ni la ve nadie más.

    ${pagina ? `Tiendora en el navegador: ${servidor.url}` : `npm start -- --nube ${servidor.url}`}

  Cuenta de ejemplo: ${ejemplo.correo}, contraseña ${ejemplo.contrasena}
  Los correos y mensajes que la nube enviaría se leen aquí.
`)
}
