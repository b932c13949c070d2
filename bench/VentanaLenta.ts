/*
 * Starts a headless browser as a child process and steers it with DevTools protocol messages over
 * two pipes, each message being JSON that ends in a zero byte. `pedir` numbers a command and
 * leaves a resolver in `esperas`; `recibir` cuts the incoming text into messages and settles the
 * resolver with the same number. `abrir` comes first, because it sets the page and the session
 * that the other calls lean on, and `cerrar` ends the process and deletes its profile folder.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { Readable, Writable } from 'node:stream'

type Datos = Record<string, unknown>

/**
 * A browser of its own whose processor is braked, and of which nothing else is asked: the tool of the browser tests
 * listens to each request and each message, which took a slow page a second of its start. The page tells what is drawn
 * in its title.
 */
export class VentanaLenta {
  private readonly carpeta = fs.mkdtempSync(path.join(os.tmpdir(), 'tiendora-ventana-'))
  private readonly navegador: ChildProcess
  private readonly esperas = new Map<number, (resultado: Datos) => void>()
  private numero = 0
  /**
   * The beginning of a message whose zero byte has not arrived yet.
   */
  private recibido = ''
  /**
   * While this is undefined, `JSON.stringify` leaves `sessionId` out and a command goes to the
   * browser itself instead of to the page.
   */
  private sesion?: string
  private pagina?: string

  constructor(
    programa: string,
    private readonly freno: number,
    /** Runs in each page before anything else. */
    private readonly guion: string,
    medidas = '1280,800',
  ) {
    const opciones = ['--headless=new', '--no-sandbox', '--no-first-run', `--window-size=${medidas}`]
    // Entries 3 and 4 of `stdio` become the file descriptors on which `--remote-debugging-pipe`
    // reads commands and writes replies.
    this.navegador = spawn(
      programa,
      [...opciones, `--user-data-dir=${this.carpeta}`, '--remote-debugging-pipe', 'about:blank'],
      { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
    )
    const salida = this.navegador.stdio[4] as Readable
    // With an encoding set, a character whose bytes fall into two chunks still arrives whole.
    salida.setEncoding('utf8').on('data', texto => this.recibir(texto))
  }

  async abrir(direccion: string) {
    // The page starts blank, so that the brake and the script are in place before the real address
    // loads.
    const { targetId } = await this.pedir('Target.createTarget', { url: 'about:blank' })
    this.pagina = String(targetId)
    const { sessionId } = await this.pedir('Target.attachToTarget', { targetId, flatten: true })
    this.sesion = String(sessionId)
    await this.pedir('Page.enable')
    await this.pedir('Emulation.setFocusEmulationEnabled', { enabled: true })
    // A factor: 1 is full speed, 4 makes the processor four times slower.
    await this.pedir('Emulation.setCPUThrottlingRate', { rate: this.freno })
    await this.pedir('Page.addScriptToEvaluateOnNewDocument', { source: this.guion })
    await this.pedir('Page.navigate', { url: direccion })
  }

  /** What `leer` first finds in the title. The browser knows it without asking the page. */
  async titulo<T>(leer: (titulo: string) => T | undefined): Promise<T> {
    // 2400 rounds with 50 ms between them: it gives up after two minutes at the earliest.
    for (let vez = 0; vez < 2400; vez++) {
      const { targetInfo } = await this.pedir('Target.getTargetInfo', { targetId: this.pagina })
      const leido = leer((targetInfo as { title: string }).title)
      if (leido !== undefined) return leido
      await new Promise(seguir => setTimeout(seguir, 50))
    }
    throw new Error('The page never showed what was waited for')
  }

  async evaluar(expression: string): Promise<unknown> {
    const { result, exceptionDetails } = await this.pedir('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    })
    // An exception in the page comes back as an ordinary reply, so it has to be turned into a
    // rejection here.
    if (exceptionDetails) throw new Error(JSON.stringify(exceptionDetails))
    return (result as { value?: unknown }).value
  }

  async escribir(texto: string) {
    for (const text of texto) {
      await this.pedir('Input.dispatchKeyEvent', { type: 'keyDown', key: text, text })
      await this.pedir('Input.dispatchKeyEvent', { type: 'keyUp', key: text })
    }
  }

  async cerrarPagina() {
    // Cleared first, so that the closing is asked of the browser and not through the session that
    // ends with the page.
    this.sesion = undefined
    await this.pedir('Target.closeTarget', { targetId: this.pagina })
  }

  async cerrar() {
    // Listens before anything is closed, or the exit could pass unnoticed and `fin` would never
    // settle.
    const fin = new Promise(cumplir => this.navegador.once('exit', cumplir))
    await this.cerrarPagina()
    // Not awaited: the process may be gone before it answers. Its exit is the sign that counts.
    void this.pedir('Browser.close')
    await fin
    // Only after the exit, since a running browser still writes to its profile.
    fs.rmSync(this.carpeta, { recursive: true, force: true, maxRetries: 5 })
  }

  private pedir(method: string, params: Datos = {}): Promise<Datos> {
    const id = ++this.numero
    const entrada = this.navegador.stdio[3] as Writable
    entrada.write(`${JSON.stringify({ id, method, params, sessionId: this.sesion })}\0`)
    // Registered after the write but in the same turn of the event loop, so no reply can overtake
    // it.
    return new Promise(cumplir => this.esperas.set(id, cumplir))
  }

  private recibir(texto: string) {
    // The piece after the last zero byte is unfinished: "A\0B" handles A and keeps B, while "A\0"
    // keeps an empty text.
    const mensajes = (this.recibido + texto).split('\0')
    this.recibido = mensajes.pop() ?? ''
    for (const mensaje of mensajes) {
      const { id, result } = JSON.parse(mensaje)
      // Events carry no number, so they find no resolver and are dropped.
      this.esperas.get(id)?.(result ?? {})
      this.esperas.delete(id)
    }
  }
}
