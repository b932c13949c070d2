import { type AbonoCobrado, type AbonoVenta, efectoEnSaldo } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { uuidONulo } from '#data/database/ids'
import { leerTexto } from '#data/database/valores'
import { Coleccion } from '#data/sync/Coleccion'
import type { FilaSql } from '#platform/BaseSqlite'
import { abonoCobradoDesdeFila, abonoDesdeFilaLocal } from './filasAbono'

type Json = Record<string, unknown>
type Complemento = Pick<AbonoVenta, 'uuidCfdiPago' | 'estadoFacturaPago'>
type Identidad = Pick<ResumenVenta, 'idVenta' | 'folio'>

/** Payments on sales: of each one the copy made here, else the cloud's. */
export class ListaPagosVentas {
  private locales = new Map<string, AbonoCobrado>()
  private deNube = new Map<string, AbonoCobrado>()
  /** Complements by payment and by their own id: one that failed undoes no other. */
  private complementos = new Map<string, Map<string, Complemento>>()
  private coleccion = new Coleccion<AbonoCobrado>({
    // A payment that doesn't name its sale by number does so by folio.
    venta: pago => [pago.abono.idVenta || pago.folioVenta.trim()],
  })

  get todos(): readonly AbonoCobrado[] {
    return this.coleccion.todos
  }

  porUuid = (uuid: string): AbonoCobrado | undefined => this.coleccion.porUuid(uuid)

  de({ idVenta, folio }: Identidad): AbonoCobrado[] {
    const deFolio = folio.trim() ? this.coleccion.por('venta', folio.trim()) : []
    return [...this.coleccion.por('venta', idVenta), ...deFolio]
  }

  pagado(venta: Identidad): number {
    return this.de(venta).reduce((suma, { abono }) => suma - efectoEnSaldo(abono), 0)
  }

  anotarLocal(fila: FilaSql): string {
    const pago = abonoDesdeFilaLocal(fila)
    this.locales.set(pago.idUuid, pago)
    return pago.idUuid
  }

  anotarDeNube(fila: Json): string {
    const pago = abonoCobradoDesdeFila(fila)
    this.deNube.set(pago.idUuid, pago)
    return pago.idUuid
  }

  /** From a row of the cloud table "complementos_pago". */
  anotarComplemento(fila: Json): string {
    const pago = uuidONulo(fila.id_abono) ?? leerTexto(fila.id_abono).trim()
    const suyos = this.complementos.get(pago) ?? new Map<string, Complemento>()
    const uuidCfdiPago = leerTexto(fila.uuid_fiscal).trim()
    const estadoFacturaPago = leerTexto(fila.estado).trim().toUpperCase()
    if (uuidCfdiPago) suyos.set(leerTexto(fila.id), { uuidCfdiPago, estadoFacturaPago })
    this.complementos.set(pago, suyos)
    return pago
  }

  olvidarLocal(uuid: string): string {
    this.locales.delete(uuid)
    return uuid
  }

  olvidarDeNube(uuid: string): string {
    this.deNube.delete(uuid)
    return uuid
  }

  /** Brings these payments up to date. The answer is what they were and are, so that their sales can follow. */
  actualizar(uuids: Iterable<string>): AbonoCobrado[] {
    const unicos = [...new Set(uuids)]
    const antes = unicos.flatMap(uuid => this.coleccion.porUuid(uuid) ?? [])
    const ahora = unicos.flatMap(uuid => this.armar(uuid) ?? [])
    this.coleccion.quitar(unicos.filter(uuid => !this.locales.has(uuid) && !this.deNube.has(uuid)))
    this.coleccion.poner(ahora)
    return [...antes, ...ahora]
  }

  private armar(uuid: string): AbonoCobrado | undefined {
    const pago = this.locales.get(uuid) ?? this.deNube.get(uuid)
    const complementos = [...(this.complementos.get(uuid)?.values() ?? [])]
    const vigente = complementos.findLast(uno => uno.estadoFacturaPago === 'TIMBRADA') ?? complementos.at(-1)
    return pago && vigente ? { ...pago, abono: { ...pago.abono, ...vigente } } : pago
  }
}
