import { computed, makeObservable, observable, observableRef, runInAction } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import type { AbonoCobrado } from '#business/document/AbonoVenta'
import { esDeCinta, fiado, type ResumenVenta } from '#business/document/DocumentoVenta'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { enTurno } from '#data/database/enTurno'
import { buscarLocalId, fechaDeUuid } from '#data/database/ids'
import { sumarDias } from '#data/database/tiempo'
import { leerTexto, redondear2 } from '#data/database/valores'
import { inicioCaja, periodoDeAjustes } from '#data/settings/estadoCorte'
import type { CambiosTabla } from '#data/sync/Cambios'
import type { Claves, Coleccion } from '#data/sync/Coleccion'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import { type BaseAbierta, ErrorBaseDanada, type FilaSql } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { buscarOpcional } from '#registry'
import { Complementos } from './Complementos'
import { leerDeNube, leerLocal, leerLocalBreve } from './leerResumen'
import { unirConNube } from './resumenNube'
import {
  abonosLocales,
  cotizacionesAbiertas,
  type FilaClave,
  filasNube,
  inicioDeUltimas,
  quienesCompraron,
  type Tramo,
  uuidDesde,
  ventasConDeuda,
  ventasDeCliente,
  ventasDeFechas,
  ventasDeFolios,
  ventasLocales,
  ventasNube,
  ventasPorUuid,
} from './ventasEnBase'

declare module '#registry' {
  interface Servicios {
    ListaVentas: ListaVentas
  }
}

/** 20250305: the day here. */
const numeroDia = (fecha: Date) =>
  fecha.getFullYear() * 10_000 + (fecha.getMonth() + 1) * 100 + fecha.getDate()

/** So many of the newest are always there, and all of so many days. */
const RECIENTES = 20_000
const DIAS_RECIENTES = 35
/** How many older ones come at a time. */
const OTRAS = 5000

/**
 * The sales and quotes that this device knows, made here or elsewhere, and what was paid on them. A shop of many years
 * has too many to keep them all: the newest are there from the start, older ones once somebody has looked for them
 * (`traer…`), and from then on like any other.
 */
export class ListaVentas extends ListaEnMemoria<ResumenVenta> {
  /** Payments on sales, those made here first. */
  abonos: readonly AbonoCobrado[] = []
  /** Older ones than this aren't all here; "" once they are. */
  desde = ''
  private otros = new Complementos()
  private leidos = this.otros
  private inicio = ''
  private pagosAnteriores: Promise<void> = Promise.resolve()

  constructor(private readonly minimo = RECIENTES) {
    const claves: Claves<ResumenVenta> = {
      codigo: v => [v.folio.trim().toUpperCase()].filter(Boolean),
      cliente: v => [v.idCliente].filter(Boolean),
      dia: v => (v.fechaDocumento ? [numeroDia(v.fechaDocumento)] : []),
    }
    super('venta', claves)
    makeObservable(this, { abonos: observableRef, desde: observable, recientes: computed })
    this.seguir('venta_local', cambios => this.alCambiarLocales(cambios))
    this.seguir('abono_local', cambios => this.alCambiarAbonos(cambios))
    this.seguir('sync_hecho', cambios => this.alCambiarNube(cambios))
  }

  /** Newest first; without a date last. What only invoices a tape was sold by nobody. */
  get recientes(): readonly ResumenVenta[] {
    const hora = (venta: ResumenVenta) => venta.fechaDocumento?.getTime() ?? 0
    const ventas = this.todos.filter(venta => !esDeCinta(venta))
    return ventas.reverse().sort((a, b) => hora(b) - hora(a))
  }

  /** The sales and quotes of a customer, by number. */
  deCliente(idCliente: number): ResumenVenta[] {
    return this.por('cliente', idCliente)
  }

  /** The sales and quotes of one day. */
  delDia(fecha: Date): ResumenVenta[] {
    return this.por('dia', numeroDia(fecha)).filter(venta => !esDeCinta(venta))
  }

  /** Those that got other lines on a later day. */
  get ampliadas(): readonly ResumenVenta[] {
    return this.todos.filter(({ yaVendido }) => yaVendido)
  }

  /** What was paid on a sale. */
  abonosDe(venta: Pick<ResumenVenta, 'idVenta' | 'folio'>): AbonoCobrado[] {
    void this.abonos
    return this.otros.pagos.de(venta)
  }

  abono(uuid: string): AbonoCobrado | undefined {
    return this.otros.pagos.porUuid(uuid)
  }

  /** What came in on a credit sale beyond what was owed. */
  pagadoDeMas(venta: ResumenVenta): number {
    void this.abonos
    return Math.max(0, redondear2(this.otros.pagos.pagado(venta) - fiado(venta)))
  }

  protected override vaciar() {
    this.abonos = []
    this.desde = ''
    this.otros = new Complementos()
  }

  protected override alPublicar() {
    this.otros = this.leidos
    this.abonos = this.otros.pagos.todos
    this.desde = this.inicio
    this.pagosAnteriores = this.leerPagosAnteriores(this.inicio)
  }

  protected async *leerRegistros(base: BaseAbierta, leidas: Coleccion<ResumenVenta>) {
    const otros = new Complementos()
    const desde = await inicioReciente(base, this.minimo).catch(todasSiDanada)
    for await (const filas of ventasLocales(base, { desde }))
      yield () => filas.flatMap(({ fila }) => leerLocalBreve(fila) ?? [])
    for await (const filas of ventasNube(base, { desde }))
      yield () => filas.flatMap(({ clave, fila }) => otros.unir(leerDeNube(clave, fila), leidas) ?? [])
    if (desde) {
      // Old quotes that became sales lately.
      const tardias = await ventasDeFechas(base, fechaDeUuid(desde), new Date(9999, 0), desde)
      const { locales, nube } = await ventasPorUuid(base, tardias)
      yield () => locales.flatMap(({ fila }) => leerLocalBreve(fila) ?? [])
      yield () => nube.flatMap(({ clave, fila }) => otros.unir(leerDeNube(clave, fila), leidas) ?? [])
    }
    for await (const leer of leerPagos(base, otros, { desde }))
      yield () => otros.ventasDe(otros.pagos.actualizar(leer()), leidas)
    this.leidos = otros
    this.inicio = desde
  }

  /** Payments of earlier times: nobody waits for them to see what came in today. */
  private async leerPagosAnteriores(hasta: string) {
    const base = baseLocalAbierta()
    const { otros } = this
    if (!base || !hasta) return
    for await (const leer of leerPagos(base, otros, { desde: '', hasta })) {
      if (this.otros !== otros) return
      runInAction(() => this.actualizarPagos(leer()))
      await ceder()
    }
  }

  /** Reads these sales into the list; those that are there stay as they are. */
  async traer(uuids: readonly string[]): Promise<void> {
    await this.carga
    const base = baseLocalAbierta()
    const faltan = uuids.filter(uuid => !this.porUuid(uuid))
    for (let i = 0; base && i < faltan.length; i += OTRAS) {
      // A change must not be undone by what was read before it.
      await enTurno(async () => {
        const { locales, nube } = await ventasPorUuid(base, faltan.slice(i, i + OTRAS))
        if (base === baseLocalAbierta()) this.sumar(locales, nube)
      })
      await ceder()
    }
  }

  /** One of them, however old. */
  async traerUna(uuid: string): Promise<ResumenVenta | undefined> {
    if (uuid) await this.traer([uuid])
    return this.porUuid(uuid)
  }

  /** The next older ones. */
  async traerAnteriores(): Promise<void> {
    const base = baseLocalAbierta()
    const hasta = this.desde
    if (!base || !hasta) return
    await this.traerTramo({ desde: await inicioDeUltimas(base, OTRAS, hasta), hasta })
  }

  /** All of a stretch of time. */
  async traerPeriodo(inicio: Date, fin: Date): Promise<void> {
    await this.carga
    const base = baseLocalAbierta()
    if (base && this.desde && inicio < fechaDeUuid(this.desde))
      await this.traer(await ventasDeFechas(base, inicio, fin))
  }

  /** Those on which something is owed, however old. */
  async traerPorCobrar(): Promise<void> {
    await this.carga
    const base = baseLocalAbierta()
    if (base && this.desde) await this.traer(await ventasConDeuda(base))
  }

  /** All that a customer bought and paid, however old. */
  async traerDeCliente(idCliente: number): Promise<void> {
    await this.carga
    const base = baseLocalAbierta()
    if (base && this.desde)
      await this.traer(await ventasDeCliente(base, idCliente, buscarLocalId('cliente', idCliente) ?? ''))
    await this.pagosAnteriores
  }

  /** Those with these folios, however old: one that isn't here takes a look at all of them. */
  async traerFolios(folios: readonly string[]): Promise<void> {
    await this.carga
    const base = baseLocalAbierta()
    const faltan = [...new Set(folios)].filter(folio => !this.porCodigo(folio))
    if (base && this.desde && faltan.length > 0) await this.traer(await ventasDeFolios(base, faltan))
  }

  /** Of these customers those (UUID) to whom something was sold or quoted, however long ago. */
  async compradores(
    clientes: readonly Pick<Cliente, 'idCliente' | 'idUuid'>[],
  ): Promise<ReadonlySet<string>> {
    const pares = clientes.map(({ idCliente, idUuid }) => [idCliente, idUuid] as const)
    return new Set(await quienesCompraron(exigirBase(), pares))
  }

  /** The open quotes, however old. */
  async traerCotizaciones(): Promise<void> {
    await this.carga
    const base = baseLocalAbierta()
    if (base && this.desde) await this.traer(await cotizacionesAbiertas(base))
  }

  private async traerTramo(tramo: Tramo): Promise<void> {
    const base = baseLocalAbierta()
    if (!base) return
    await enTurno(async () => {
      const [locales, nube]: [FilaClave[], FilaClave[]] = [[], []]
      for await (const filas of ventasLocales(base, tramo)) locales.push(...filas)
      for await (const filas of ventasNube(base, tramo)) nube.push(...filas)
      if (base !== baseLocalAbierta()) return
      runInAction(() => {
        this.sumar(locales, nube)
        if (tramo.hasta === this.desde) this.desde = tramo.desde
      })
    })
  }

  private sumar(locales: readonly FilaClave[], nube: readonly FilaClave[]) {
    const nuevas = (ventas: readonly ResumenVenta[]) =>
      ventas.filter(({ idUuid }) => !this.porUuid(idUuid)).flatMap(venta => this.otros.cobrar(venta) ?? [])
    runInAction(() => {
      this.poner(nuevas(locales.flatMap(({ fila }) => leerLocalBreve(fila) ?? [])))
      const deAlla = nube.flatMap(
        ({ clave, fila }) => this.otros.unir(leerDeNube(clave, fila), this.conocidas) ?? [],
      )
      this.poner(deAlla.flatMap(venta => this.otros.cobrar(venta) ?? []))
    })
  }

  private alCambiarLocales({ guardadas, borradas }: CambiosTabla) {
    const uuids = borradas.map(fila => leerTexto(fila.localId))
    const quedan = uuids.flatMap(uuid => this.otros.deNube.get(uuid) ?? [])
    for (const uuid of uuids) this.otros.deNube.delete(uuid)
    this.quitar(uuids)
    const puestas = guardadas.flatMap(fila => {
      const local = leerLocal(fila)
      if (!local) return []
      const conocida = this.porUuid(local.idUuid)
      if (conocida && !conocida.guardadaAqui) this.otros.deNube.set(local.idUuid, conocida)
      return unirConNube(local, this.otros.deNube.get(local.idUuid))
    })
    this.poner([...quedan, ...puestas].flatMap(venta => this.otros.cobrar(venta) ?? []))
  }

  private alCambiarAbonos({ guardadas, borradas }: CambiosTabla) {
    this.actualizarPagos([
      ...guardadas.map(fila => this.otros.pagos.anotarLocal(fila)),
      ...borradas.map(fila => this.otros.pagos.olvidarLocal(leerTexto(fila.uuid))),
    ])
  }

  private alCambiarNube(cambios: CambiosTabla) {
    // A row that was deleted stays, marked.
    const guardadas = cambios.guardadas.filter(fila => !fila.borradoEn)
    const borradas = [...cambios.borradas, ...cambios.guardadas.filter(fila => fila.borradoEn)]
    const de = (filas: FilaSql[], ...tablas: string[]) =>
      filas.filter(f => tablas.includes(leerTexto(f.tabla)))
    const ventas = de(guardadas, 'ventas').flatMap(
      fila => this.otros.unir(leerDeNube(fila.id, fila.json), this.conocidas) ?? [],
    )
    const borradasAlla = de(borradas, 'ventas').map(fila => leerTexto(fila.id))
    for (const uuid of borradasAlla) this.otros.deNube.delete(uuid)
    this.quitar(borradasAlla.filter(uuid => !this.porUuid(uuid)?.guardadaAqui))
    this.poner(ventas.flatMap(venta => this.otros.cobrar(venta) ?? []))
    this.actualizarPagos([
      ...[...de(cambios.guardadas, 'abonos'), ...de(guardadas, 'complementos_pago')].flatMap(f =>
        this.otros.anotarPago(f.tabla, f.id, f.json),
      ),
      ...de(cambios.borradas, 'abonos').map(fila => this.otros.pagos.olvidarDeNube(leerTexto(fila.id))),
    ])
  }

  private actualizarPagos(uuids: readonly string[]) {
    if (!uuids.length) return
    const pagos = this.otros.pagos.actualizar(uuids)
    this.abonos = this.otros.pagos.todos
    this.poner(this.otros.ventasDe(pagos, this.conocidas))
  }
}

/** Counting doesn't get past a damaged part of the file, reading does. */
function todasSiDanada(error: unknown): string {
  if (error instanceof ErrorBaseDanada) return ''
  throw error
}

/** From where on all sales are there at once: the newest, a month and more, and all since the last cut. */
async function inicioReciente(base: BaseAbierta, minimo: number): Promise<string> {
  const ultimas = await inicioDeUltimas(base, minimo)
  if (!ultimas) return ''
  const hoy = new Date()
  const mes = sumarDias(hoy, -DIAS_RECIENTES)
  const ajustes = buscarOpcional('PreferenciasApp')
  const corte = ajustes ? inicioCaja(periodoDeAjustes(ajustes), hoy) : mes
  return [ultimas, uuidDesde(mes), uuidDesde(corte)].sort()[0]!
}

/** Payments a few at a time, noted down when asked for; the answer is which. */
async function* leerPagos(base: BaseAbierta, otros: Complementos, tramo: Tramo) {
  for await (const filas of abonosLocales(base, tramo)) yield () => filas.map(f => otros.pagos.anotarLocal(f))
  for (const tabla of ['complementos_pago', 'abonos'])
    for await (const filas of filasNube(base, tabla, tramo))
      yield () => filas.flatMap(({ clave, fila }) => otros.anotarPago(tabla, clave, fila))
}
