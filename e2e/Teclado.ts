import type { CDPSession, Page } from '@playwright/test'

/** A hand takes longer than this from the last letter to Enter … */
const PAUSA_MS = 120
const OTRA_VEZ_MS = 550
/** … and than this from a word typed as fast as here, or it would be the code of a scanner that falters. */
const HASTA_LECTOR_MS = 750

/** Nobody answers a question before he can have read it, and the program takes no such key. */
const leer = async () => {
  const pregunta = [...document.querySelectorAll('.MuiDialog-root')].at(-1)
  if (!pregunta || pregunta.querySelector('input, textarea')) return
  // What keeps a finger from it lies over it as long, give or take a frame of a busy browser.
  while (pregunta.isConnected && getComputedStyle(pregunta, '::after').visibility !== 'hidden')
    await new Promise(seguir => setTimeout(seguir, 50))
  await new Promise(seguir => setTimeout(seguir, 50))
}

/** For tests that use the program as a busy cashier does: without a mouse. */
export class Teclado {
  private lector?: Promise<CDPSession>
  private escrito = 0
  private pausa = PAUSA_MS
  private funcion = { tecla: '', ms: 0 }

  constructor(private page: Page) {}

  private abrirLector(): Promise<CDPSession> {
    this.lector ??= this.page.context().newCDPSession(this.page)
    return this.lector
  }

  /** Keys one after the other, as in `pulsar('F2', 'Enter', 'Control+k')`. */
  async pulsar(...teclas: string[]) {
    // Letters come as fast as from a scanner here, and what follows them at once would end a code.
    const pausa = this.escrito + this.pausa - Date.now()
    // Nor does anybody finish two things with one key that fast: the second press would be a slip.
    const otraVez = teclas[0] === this.funcion.tecla ? this.funcion.ms + OTRA_VEZ_MS - Date.now() : 0
    const espera = Math.max(pausa, otraVez)
    if (espera > 0) await new Promise(seguir => setTimeout(seguir, espera))
    if (/^(Enter|.)$/.test(teclas[0]!)) await this.page.evaluate(leer)
    for (const tecla of teclas) await this.page.keyboard.press(tecla)
    const ultima = teclas.at(-1)!
    if (/^(F\d|Escape)/.test(ultima)) this.funcion = { tecla: ultima, ms: Date.now() }
  }

  /** Letters that a keyboard from elsewhere lacks have a key of their own here, too. */
  async escribir(texto: string) {
    for (const parte of texto.match(/[ -~]+|[^ -~]/g) ?? [])
      if (/^[ -~]/.test(parte)) await this.page.keyboard.type(parte)
      else {
        const lector = await this.abrirLector()
        await lector.send('Input.dispatchKeyEvent', { type: 'keyDown', key: parte, text: parte })
        await lector.send('Input.dispatchKeyEvent', { type: 'keyUp', key: parte })
      }
    this.escrito = Date.now()
    this.pausa = texto.length < 4 ? PAUSA_MS : HASTA_LECTOR_MS
  }

  /**
   * As a scanner does it: no key waits for what the one before it brings about. Each carries the moment at which the
   * scanner sent it, so that a machine busy with other things makes no hand of it.
   */
  async escanear(codigo: string) {
    // Nor does anybody reach for it that fast.
    await new Promise(seguir => setTimeout(seguir, this.escrito + HASTA_LECTOR_MS - Date.now()))
    const lector = await this.abrirLector()
    const desde = Date.now() / 1000
    await Promise.all(
      [...codigo, 'Enter'].flatMap((key, i) => {
        const enter = key === 'Enter'
        const tecla = {
          key,
          timestamp: desde + i / 500,
          windowsVirtualKeyCode: enter ? 13 : key.toUpperCase().charCodeAt(0),
        }
        return [
          lector.send('Input.dispatchKeyEvent', { ...tecla, type: 'keyDown', text: enter ? '\r' : key }),
          lector.send('Input.dispatchKeyEvent', { ...tecla, type: 'keyUp' }),
        ]
      }),
    )
  }

  /** What a screen reader would call the control that has the focus. */
  enfocado(): Promise<string> {
    return this.page.evaluate(() => {
      const control = document.activeElement as HTMLInputElement | null
      // The page itself has it until something in it is chosen.
      if (control?.querySelector('main')) return ''
      const etiqueta = control?.getAttribute('aria-label') || control?.labels?.[0]?.textContent
      return (etiqueta || control?.getAttribute('placeholder') || control?.textContent || '').trim()
    })
  }

  /** Tab until the control of that name has the focus. */
  async ir(nombre: string | RegExp) {
    const vistos: string[] = []
    for (let i = 0; i < 80; i++) {
      const actual = await this.enfocado()
      if (typeof nombre === 'string' ? actual.includes(nombre) : nombre.test(actual)) return
      vistos.push(actual)
      await this.pulsar('Tab')
    }
    throw new Error(`Tab never reaches ${nombre}. It passes: ${[...new Set(vistos)].join(' · ')}`)
  }
}
