import type { Page } from '@playwright/test'

/** For tests that use the program as a busy cashier does: without a mouse. */
export class Teclado {
  constructor(private page: Page) {}

  /** Keys one after the other, as in `pulsar('F2', 'Enter', 'Control+k')`. */
  async pulsar(...teclas: string[]) {
    for (const tecla of teclas) await this.page.keyboard.press(tecla)
  }

  async escribir(texto: string) {
    await this.page.keyboard.type(texto)
  }

  /** As a scanner does it: no key waits for what the one before it brings about. */
  async escanear(codigo: string) {
    const { keyboard } = this.page
    await Promise.all([...codigo, 'Enter'].flatMap(tecla => [keyboard.down(tecla), keyboard.up(tecla)]))
  }

  /** What a screen reader would call the control that has the focus. */
  enfocado(): Promise<string> {
    return this.page.evaluate(() => {
      const control = document.activeElement as HTMLInputElement | null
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
