import type { Ajustes } from '#data/settings/ajustes'
import type { Linea } from '#platform/Linea'
import { plataforma } from '#platform/Plataforma'
import type { Bloque } from './escpos'
import { esHostValido, esSistemaDirecto } from './impresora'

/** The way to a printer, for one job. Every failure is an error in words for the user. */
export interface EnlaceImpresora {
  conectar(): Promise<void>
  escribir(bloque: Bloque): Promise<void>
  cerrar(): Promise<void>
  /** Names the device: jobs for the same one wait for each other. */
  readonly equipo: string
  /** Time that the printer needs after each block. */
  readonly pausaMs?: number
}

const MS_CONECTAR = 6000

class EnlaceRed implements EnlaceImpresora {
  readonly equipo: string
  private conexion: Linea | undefined

  constructor(
    private readonly host: string,
    private readonly puerto: number,
  ) {
    this.equipo = `red ${host.trim().toLowerCase()}`
  }

  async conectar() {
    this.conexion = await plataforma().tcp.conectar(this.host.trim(), this.puerto, MS_CONECTAR)
  }

  async escribir(bloque: Bloque) {
    await this.conexion?.escribir(bloque)
  }

  async cerrar() {
    await this.conexion?.cerrar()
    this.conexion = undefined
  }
}

/** A printer installed in the system, which takes a job as a whole. */
class EnlaceSistema implements EnlaceImpresora {
  readonly equipo: string
  private bloques: Bloque[] = []

  constructor(private readonly impresora: string) {
    this.equipo = `sistema ${impresora}`
  }

  async conectar() {
    this.bloques = []
  }

  async escribir(bloque: Bloque) {
    this.bloques.push(bloque)
  }

  async cerrar() {
    const trabajo = new Blob(this.bloques)
    this.bloques = []
    if (trabajo.size === 0) return
    const bytes = new Uint8Array(await trabajo.arrayBuffer())
    const { impreso, motivo } = await plataforma().sistema.imprimirCrudo(this.impresora.trim(), bytes)
    if (!impreso) throw new Error(motivo ?? 'La impresora no aceptó el trabajo.')
  }
}

/** The way to the ticket printer; nothing where the system prints pages for us. */
export function enlaceTickets(p: Ajustes): EnlaceImpresora | undefined {
  if (p.impresoraTipo === 'BLUETOOTH') throw new Error('Aún no hay impresora. Elígela en Impresoras.')
  if (p.impresoraTipo === 'SISTEMA')
    return esSistemaDirecto(p) ? new EnlaceSistema(p.impresoraSistemaTicketNombre) : undefined
  if (!esHostValido(p.impresoraIp)) throw new Error('Configura la IP de la impresora en Impresoras.')
  return new EnlaceRed(p.impresoraIp, p.impresoraPuerto)
}
