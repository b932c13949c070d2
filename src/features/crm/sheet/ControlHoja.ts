import { makeAutoObservable, reaction } from 'mobx'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { horaDeNube } from '#data/sync/MonitorConexion'
import { ahora } from '#ui/ahora'
import { estaCerrada, type Hoja, obtenerListaHojas } from '../ListaHojas'

const MINUTO = 60_000
const RENOVAR = 5 * MINUTO
const VALE = 10 * MINUTO

/** The name of somebody else who has it open; empty where nobody does. */
export function ocupadaPor({ editor, editorHasta }: Pick<Hoja, 'editor' | 'editorHasta'>): string {
  const queda = (editorHasta?.getTime() ?? 0) - horaDeNube(ahora().getTime())
  // A phone whose clock is days ahead would keep everybody out for as long.
  if (!editor || queda < 0 || queda > 2 * VALE) return ''
  const usuarios = obtenerListaUsuarios()
  if (usuarios.esMio(editor)) return ''
  // A colleague's mark may arrive before his name does.
  return usuarios.porUuid(usuarios.actual(editor))?.nombre || 'otro usuario'
}

/**
 * Who works on a sheet. It is a mark in the sheet itself, since nobody else keeps one: others see it with the next signal, and
 * without network nobody is asked.
 */
export class ControlHoja {
  readonly #reloj = setInterval(() => void this.renovar(), RENOVAR)
  readonly #soltar: () => void

  constructor(private readonly id: string) {
    makeAutoObservable<this, 'id'>(this, { id: false }, { autoBind: true })
    void this.renovar()
    // Whoever waited for somebody to leave has it then: the next one would read that nobody does.
    this.#soltar = reaction(
      () => this.ocupadaPor,
      () => void this.renovar(),
    )
  }

  private get hoja(): Hoja | undefined {
    return obtenerListaHojas().porUuid(this.id)
  }

  get ocupadaPor(): string {
    return this.hoja ? ocupadaPor(this.hoja) : ''
  }

  async renovar(): Promise<void> {
    if (!this.ocupadaPor) await this.tomar()
  }

  /** Also from somebody else: he keeps what he has typed. */
  async tomar(): Promise<void> {
    const { hoja } = this
    if (!hoja || estaCerrada(hoja)) return
    const editorHasta = new Date(horaDeNube() + VALE)
    await obtenerListaHojas().anotar(hoja, { editor: obtenerListaUsuarios().yo, editorHasta })
  }

  alCerrar() {
    clearInterval(this.#reloj)
    this.#soltar()
    const { hoja } = this
    if (hoja?.editor && obtenerListaUsuarios().esMio(hoja.editor))
      void obtenerListaHojas()
        .anotar(hoja, { editor: '', editorHasta: undefined })
        .catch(() => {})
  }
}
