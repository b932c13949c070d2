import { type ChildProcess, spawn } from 'node:child_process'
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import Database from 'better-sqlite3'

/** The host ends with the test that started it, however that ends: then its standard input closes. */
const arranque = `process.stdin.resume().on('close', () => process.exit())
  import('./dist/host/principal.js').then(m => m.principal(process.argv.slice(1)))`

/** The real host, on a data folder that starts empty unless one is given. */
export class Tienda {
  /** What opens the program, its secret included. */
  direccion = ''
  /** The page from before would find the program again and load itself anew: it is left before that. */
  entreArranques?: () => Promise<unknown>
  private host?: ChildProcess
  private argumentos: string[] = []

  constructor(readonly carpeta = fs.mkdtempSync(path.join(os.tmpdir(), 'tiendora-e2e-'))) {}

  /** What is given once holds for later starts too. */
  async iniciar(...argumentos: string[]): Promise<void> {
    if (argumentos.length) this.argumentos = argumentos
    const opciones = ['--sin-abrir', '--datos', this.carpeta, ...this.argumentos]
    const host = spawn(process.execPath, ['-e', arranque, '--', ...opciones], {
      cwd: path.join(import.meta.dirname, '..'),
      stdio: ['pipe', 'pipe', 'inherit'],
    })
    this.host = host
    this.direccion = await new Promise((cumplir, rechazar) => {
      host.stdout.on('data', texto => {
        const direccion = /http:\S+/.exec(String(texto))
        // A tab in which it was open loads nothing anew where only what follows the # is different.
        if (direccion) cumplir(direccion[0].replace('#', this.direccion ? `?${host.pid}#` : '#'))
      })
      host.on('exit', codigo => rechazar(new Error(`The host ended with ${codigo}`)))
    })
  }

  /** "SIGKILL" is a power cut: nothing gets the chance to finish. */
  async detener(senal: NodeJS.Signals = 'SIGTERM'): Promise<void> {
    const { host } = this
    if (!host || host.exitCode !== null || host.signalCode !== null) return
    const fin = new Promise(cumplir => host.once('exit', cumplir))
    host.kill(senal)
    await fin
  }

  /** The same shop, opened again: the data stay. */
  async reiniciar(senal?: NodeJS.Signals): Promise<void> {
    await this.detener(senal)
    await this.entreArranques?.()
    await this.iniciar()
  }

  /** Whether what somebody is writing has reached the disk: a form keeps it a moment after the last key. */
  anotado(texto: RegExp): boolean {
    const base = new Database(path.join(this.carpeta, 'bases/_preferencias.db'), { readonly: true })
    try {
      return (base.prepare('SELECT valor FROM preferencia').pluck().all() as string[]).some(valor =>
        texto.test(valor),
      )
    } finally {
      base.close()
    }
  }

  async borrar() {
    await this.detener('SIGKILL')
    fs.rmSync(this.carpeta, { recursive: true, force: true })
  }
}
