import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'

export const raiz = fileURLToPath(new URL('..', import.meta.url))

/** Runs a program with its output on this terminal; the answer is its exit code. */
export function correr(programa, argumentos, env = {}) {
  return new Promise(cumplir => {
    // npm and npx are command files on Windows, which only a shell can start.
    const shell = process.platform === 'win32' && programa.startsWith('np')
    const opciones = { cwd: raiz, stdio: 'inherit', shell, env: { ...process.env, ...env } }
    spawn(programa, argumentos, opciones)
      .on('error', () => cumplir(127))
      .on('close', codigo => cumplir(codigo ?? 1))
  })
}
