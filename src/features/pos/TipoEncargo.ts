import type { ConVenta } from '#business/document/conVentas'
import { encargoConVenta, type PasosEncargo } from '#business/document/encargoConVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { cobrarAnticipo, devolverAnticipo } from '#business/drawer/anticipos'
import type { Registros } from '#data/records/Registros'
import type { Registro } from '#data/sync/Coleccion'
import { elegirFormaPago } from '#features/card-terminal/puertas'
import { avisarHecho } from '#ui/dialogs/avisos'
import type { PorCobrar } from './abrirEncargo'
import { avisarCobrado } from './avisarCobrado'

interface Encargo extends Registro {
  readonly estado: string
  /** What the customer has paid on it. */
  readonly anticipo?: number
  /** When it last went on: it came, was handed over or cancelled. */
  readonly movido?: Date
}

interface OpcionesTipo<T extends Encargo> extends PasosEncargo<T> {
  /** The kind, as sales keep it. */
  readonly tipo: string
  readonly lista: () => Registros<T>
  /** "Apartado de Ana", for the drawer, the till and the ticket. */
  readonly nombrar: (registro: T) => string
  /** Who gets what at the till. */
  readonly seVende: (registro: T) => Omit<PorCobrar, 'encargo'>
  readonly cancelado: T['estado']
}

/**
 * Records of one kind that end with a sale: from what a customer pays on one to the till, or to his getting it back. Hand its
 * `conVenta` in where all that hangs on a sale is joined (`app/conVentas.ts`).
 */
export class TipoEncargo<T extends Encargo> {
  readonly conVenta: ConVenta
  readonly nombrar: (registro: T) => string
  /** How the deposit of the last new one was paid. */
  #pago: FormaPagoElegida | undefined

  constructor(private readonly de: OpcionesTipo<T>) {
    this.conVenta = encargoConVenta(de.tipo, de.lista, de)
    this.nombrar = de.nombrar
  }

  /** A new one, with what he pays on it now. Nothing where he didn't. */
  readonly guardar = async (registro: T): Promise<T | undefined> => {
    const { lista, nombrar } = this.de
    const { idUuid, anticipo = 0 } = registro
    const pago = anticipo > 0 && (await elegirFormaPago({ titulo: 'Anticipo', total: anticipo }))
    if (pago === undefined) return undefined
    const cobro = pago && cobrarAnticipo(idUuid, anticipo, pago, nombrar(registro))
    this.#pago = pago || undefined
    return lista().guardar(registro, undefined, cobro)
  }

  /** Of the one that `guardar` has just saved: what was done, and what change its customer gets. */
  readonly avisarGuardado = (hecho: string): void => avisarCobrado(hecho, this.#pago)

  /** He pays what is left, and takes it along. */
  readonly cobrar = async (registro: T): Promise<void> => {
    const { tipo, nombrar, seVende } = this.de
    const { idUuid: id, anticipo = 0 } = registro
    const encargo = { tipo, id, titulo: nombrar(registro), anticipo }
    await (await import('./abrirEncargo')).abrirEncargo({ encargo, ...seVende(registro) })
  }

  /** He doesn't want it any more; nothing where somebody went back. */
  readonly cancelar = async (registro: T): Promise<T | undefined> => {
    const { lista, nombrar, cancelado } = this.de
    const { idUuid: id, anticipo: monto = 0 } = registro
    const nombre = nombrar(registro)
    const devuelto = await devolverAnticipo({ id, nombre, monto })
    if (!devuelto) return undefined
    const cambio = { estado: cancelado, movido: new Date() } as Partial<T>
    const queda = await lista().cambiarUnaVez(registro, 'estado', cambio, devuelto)
    avisarHecho(`${nombre} cancelado`)
    return queda
  }
}
