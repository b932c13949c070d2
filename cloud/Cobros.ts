/*
 * Keeps the card charges and the terminal settings of a business as JSON text in the database.
 * Reads parse that text, and writes spread the changes over what was read, so fields that a change
 * doesn't name stay as they are. A charge starts as PENDIENTE; terminar then works out the fee and
 * hands the outcome to cambiar, which stores it.
 */
import type { Almacen } from './Almacen'
import { negar } from './Rechazo'

/** A charge by terminal or link, as the program is told of it. */
export interface Cobro {
  idPagoTerminal: number
  origen: string
  canal: 'POINT' | 'CHECKOUT'
  monto: number
  terminalId: string
  aliasTerminal?: string
  estado: string
  aplicado: boolean
  montoReembolsado: number
  folioVenta?: string
  initPoint?: string
  mpPaymentId?: string
  tipoTarjeta?: string
  marcaTarjeta?: string
  last4?: string
  detalleEstadoMp?: string
  comision?: number
  neto?: number
  nombreUsuario?: string
  fechaCreacion: string
  fechaAprobacion?: string
}

export interface Terminal {
  terminalId: string
  alias: string
  modoOperacion: string
  activo: boolean
}

export interface ConfigTerminal {
  accessToken: string
  activo: boolean
  modoPrueba: boolean
  origenCredencial: 'manual' | 'oauth'
  terminales: Terminal[]
}

const SIN_CONFIG: ConfigTerminal = {
  accessToken: '',
  activo: false,
  modoPrueba: false,
  origenCredencial: 'manual',
  terminales: [],
}

const COMISION = 0.035

/** The card charges of one business. No card is ever charged: a test says how each one ends. */
export class Cobros {
  constructor(
    private readonly almacen: Almacen,
    private readonly negocio: string,
  ) {}

  /**
   * Without a row the spread adds nothing and the defaults stand; a stored object that lacks a
   * field gets that one from the defaults.
   */
  get config(): ConfigTerminal {
    const fila = this.almacen.una<{ json: string }>(
      'SELECT json FROM terminales WHERE id_negocio = ?',
      this.negocio,
    )
    return { ...SIN_CONFIG, ...(fila && JSON.parse(fila.json)) }
  }

  configurar(cambios: Partial<ConfigTerminal>) {
    const json = JSON.stringify({ ...this.config, ...cambios })
    this.almacen.hacer('INSERT OR REPLACE INTO terminales VALUES (?, ?)', this.negocio, json)
  }

  todos(): Cobro[] {
    return this.almacen
      .todas<{ json: string }>('SELECT json FROM cobros WHERE id_negocio = ? ORDER BY id DESC', this.negocio)
      .map(({ json }) => JSON.parse(json))
  }

  uno(id: unknown): Cobro {
    const fila = this.almacen.una<{ json: string }>(
      'SELECT json FROM cobros WHERE id_negocio = ? AND id = ?',
      this.negocio,
      Number(id),
    )
    if (!fila) throw negar(404, 'no_encontrado', 'El cobro no existe.')
    return JSON.parse(fila.json)
  }

  crear(datos: Omit<Cobro, 'idPagoTerminal' | 'estado' | 'aplicado' | 'montoReembolsado'>): Cobro {
    // Numbered across all businesses, starting at 1 in an empty table, so that an id alone names
    // one charge.
    const { id } = this.almacen.una<{ id: number }>('SELECT coalesce(max(id), 0) + 1 id FROM cobros')!
    const cobro = { ...datos, idPagoTerminal: id, estado: 'PENDIENTE', aplicado: false, montoReembolsado: 0 }
    this.almacen.hacer('INSERT INTO cobros VALUES (?, ?, ?)', id, this.negocio, JSON.stringify(cobro))
    return cobro
  }

  cambiar(id: unknown, cambios: Partial<Cobro>): Cobro {
    // The lookup goes first: it throws 404 for a charge of another business, while the UPDATE
    // below goes by id alone.
    const cobro = { ...this.uno(id), ...cambios }
    this.almacen.hacer('UPDATE cobros SET json = ? WHERE id = ?', JSON.stringify(cobro), cobro.idPagoTerminal)
    return cobro
  }

  /** The customer held his card to the terminal, or went away. */
  terminar(id: unknown, estado: string, datos: Partial<Cobro> = {}): Cobro {
    const { monto } = this.uno(id)
    // Rounded to cents: for 250.50 the fee is 8.7675, kept as 8.77, and the net is 241.73.
    const comision = Math.round(monto * COMISION * 100) / 100
    const pagado = estado === 'APROBADO' && {
      mpPaymentId: String(9_000_000 + Number(id)),
      tipoTarjeta: 'debit',
      marcaTarjeta: 'visa',
      last4: '1234',
      comision,
      neto: Math.round((monto - comision) * 100) / 100,
      fechaAprobacion: new Date().toISOString(),
    }
    // Spreading false adds nothing, so an end other than APROBADO gets no card data. What the
    // caller passes comes last and wins.
    return this.cambiar(id, { ...pagado, estado, ...datos })
  }
}
