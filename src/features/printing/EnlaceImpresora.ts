import type { Ajustes } from '#data/settings/ajustes'
import type { Linea } from '#platform/Linea'
import { plataforma } from '#platform/Plataforma'
import type { Bloque } from './escpos'
import { esHostValido, esSistemaDirecto } from './impresora'
import type { ConfigEtiquetas } from './labels/ConfigEtiquetas'
import { abrirPuerto, medirConexion, mismoPuerto, partirDireccion } from './puertosImpresora'
import { impresoraBluetooth } from './ServicioImpresoraBluetooth'

/** The way to a printer, for one job. Every failure is an error in words for the user. */
export interface EnlaceImpresora {
  conectar(): Promise<void>
  escribir(bloque: Bloque): Promise<void>
  cerrar(): Promise<void>
  /** Names the device: jobs for the same one wait for each other. */
  readonly equipo: string
}

const MS_CONECTAR = 6000

/** A line that is opened for one job. */
class EnlaceDeUnaVez implements EnlaceImpresora {
  private linea: Linea | undefined

  constructor(
    readonly equipo: string,
    private readonly transporte: 'red' | 'bluetooth',
    private readonly abrir: () => Promise<Linea>,
  ) {}

  async conectar() {
    this.linea = await medirConexion(this.transporte, this.abrir)
  }

  async escribir(bloque: Bloque) {
    await this.linea?.escribir(bloque)
  }

  async cerrar() {
    await this.linea?.cerrar()
    this.linea = undefined
  }
}

const enRed = (ip: string, puerto: number) => {
  const host = ip.trim()
  return new EnlaceDeUnaVez(`red ${host.toLowerCase()}`, 'red', () =>
    plataforma().tcp.conectar(host, puerto, MS_CONECTAR),
  )
}

const equipoSerie = (direccion: string) => `serie ${partirDireccion(direccion).puerto.toUpperCase()}`

/** The ticket printer that the system knows by Bluetooth or cable: its line stays open. */
class EnlaceBluetooth implements EnlaceImpresora {
  readonly equipo: string
  /** Nothing has arrived yet, and the line is an old one: the printer may have been off since. */
  private dudosa = false

  constructor(private readonly puerto: string) {
    this.equipo = equipoSerie(puerto)
  }

  async conectar() {
    this.dudosa = !(await impresoraBluetooth().conectar(this.puerto))
  }

  async escribir(bloque: Bloque) {
    const { dudosa } = this
    this.dudosa = false
    try {
      await impresoraBluetooth().escribir(bloque)
    } catch (error) {
      if (!dudosa) throw error
      await impresoraBluetooth().conectar(this.puerto)
      await impresoraBluetooth().escribir(bloque)
    }
  }

  async cerrar() {}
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
  if (p.impresoraTipo === 'SISTEMA')
    return esSistemaDirecto(p) ? new EnlaceSistema(p.impresoraSistemaTicketNombre) : undefined
  if (p.impresoraTipo === 'RED') {
    if (!esHostValido(p.impresoraIp)) throw new Error('Configura la IP de la impresora en Impresoras.')
    return enRed(p.impresoraIp, p.impresoraPuerto)
  }
  if (p.impresoraTipo === '') throw new Error('Aún no hay impresora. Elígela en Impresoras.')
  if (!p.impresoraDireccion)
    throw new Error('No hay impresora Bluetooth seleccionada. Elígela en Impresoras.')
  return new EnlaceBluetooth(p.impresoraDireccion)
}

/** The way to the label printer; nothing where labels are pages for the system. */
export function enlaceEtiquetas(
  { tipo, ip, puerto, direccionBluetooth }: ConfigEtiquetas,
  p: Ajustes,
): EnlaceImpresora | undefined {
  if (tipo === 'SISTEMA') return undefined
  if (tipo === 'RED') {
    if (!esHostValido(ip)) throw new Error('Configura la IP de la impresora de etiquetas en Impresoras.')
    return enRed(ip, puerto)
  }
  const direccion = direccionBluetooth.trim()
  if (!direccion) throw new Error('Elige la impresora Bluetooth de etiquetas en Impresoras.')
  return mismoPuerto(direccion, p.impresoraDireccion)
    ? new EnlaceBluetooth(p.impresoraDireccion)
    : new EnlaceDeUnaVez(equipoSerie(direccion), 'bluetooth', () => abrirPuerto(direccion))
}
