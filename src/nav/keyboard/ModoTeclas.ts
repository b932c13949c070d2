import { makeAutoObservable, observableRef } from 'mobx'
import { teclado } from './ControladorTeclado'
import { recolectarObjetivos } from './objetivos'
import { codigosPistas, type PistaTeclado } from './pistasTeclado'

/** F8: every control in view gets a letter, and typing it presses the control. */
export class ModoTeclas {
  /** Empty outside of this mode. */
  pistas: readonly PistaTeclado[] = []
  letras = ''

  constructor(private readonly recolectar = () => recolectarObjetivos([document.body])) {
    makeAutoObservable<this, 'recolectar'>(
      this,
      { pistas: observableRef, recolectar: false },
      { autoBind: true },
    )
  }

  get activo() {
    return this.pistas.length > 0
  }

  /** Those that the letters typed so far can still mean. */
  get posibles() {
    return this.pistas.filter(({ codigo }) => codigo.startsWith(this.letras))
  }

  alternar() {
    if (this.activo) return this.salir()
    const objetivos = this.recolectar()
    this.pistas = codigosPistas(objetivos.length).map((codigo, i) => ({ codigo, objetivo: objetivos[i]! }))
  }

  salir() {
    this.pistas = []
    this.letras = ''
  }

  /** True for every key while the letters show, but a digit: that is a scan, or the key of a tile. */
  tecla({ key }: Pick<KeyboardEvent, 'key'>): boolean {
    if (!this.activo) return false
    if (/^[a-z]$/i.test(key)) this.escribir(key)
    else if (key === 'Backspace' && this.letras) this.letras = this.letras.slice(0, -1)
    else if (/^(Escape|F8|Backspace|\d)$/.test(key)) this.salir()
    return !/^\d$/.test(key)
  }

  private escribir(letra: string) {
    const letras = this.letras + letra.toUpperCase()
    const posible = this.pistas.find(({ codigo }) => codigo.startsWith(letras))
    const elegida = posible?.codigo === letras ? posible : undefined
    if (!posible || elegida) this.salir()
    else this.letras = letras
    teclado.rafaga.tomar(letra, elegida?.objetivo.accion)
  }
}

export const modoTeclas = new ModoTeclas()
