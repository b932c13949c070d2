import { computed, makeObservable, observableRef } from 'mobx'
import { buscarLocalId } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { leerTexto } from '#data/database/valores'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import type { CambiosTabla } from '#data/sync/Cambios'
import type { Coleccion } from '#data/sync/Coleccion'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import type { AbonoCobrado } from './AbonoVenta'
import { conPagos, type ResumenVenta, seFio } from './DocumentoVenta'
import { PagosVentas } from './PagosVentas'
import { resumenDesdeFilaVentas, unirConNube } from './resumenNube'
import { cabeceraDeFilaLocal } from './ventaGuardada'

declare module '#registry' {
  interface Servicios {
    ListaVentas: ListaVentas
  }
}

type Json = Record<string, unknown>

/** 20250305: the day here. */
const numeroDia = (fecha: Date) =>
  fecha.getFullYear() * 10_000 + (fecha.getMonth() + 1) * 100 + fecha.getDate()

/** What no list shows, or the row says anyway: most of a document. */
const sobra = [
  ...['items', 'notas', 'idVenta', 'idUuid', 'folio', 'tipoDocumento', 'estadoCobro', 'saldoPendiente'],
  ...['subtotal', 'ivaPorcentaje', 'ivaMonto', 'descuentoMonto'],
].map(clave => `'$.${clave}'`)

const deEmpresa = '(? IS NULL OR idEmpresa IS NULL OR idEmpresa = ?)'
const empresa = () => [idEmpresaActiva() ?? null, idEmpresaActiva() ?? null]

/** Of each sale what a list needs, as one text: see `documentos` of `RepositorioLocal`. */
type FilaBreve = [
  localId: string,
  uuid: string | null,
  serverId: number | null,
  folio: string,
  tipoDocumento: string,
  estadoSync: string,
  createdAt: string | null,
  documento: Json,
]
const filasLocales = `SELECT rowid clave, iif(json_valid(payloadJson), json_array(localId, nullif(uuid, localId), serverId,
    folio, tipoDocumento, estadoSync, iif(payloadJson ->> '$.fechaDocumento' IS NULL, createdAt, NULL),
    json_remove(payloadJson, ${sobra})), localId) fila
  FROM venta_local WHERE rowid > ? AND ${deEmpresa} ORDER BY rowid`

const filasAbonos = `SELECT rowid clave, * FROM abono_local WHERE rowid > ? AND ${deEmpresa} ORDER BY rowid`

/** All that the cloud mirrors here of one table. */
const filasNube = (tabla: string) =>
  `SELECT id clave, json FROM sync_hecho WHERE tabla = '${tabla}' AND id > ? AND borradoEn IS NULL ORDER BY id`

/** What the list knows besides its sales. */
class Complementos {
  readonly pagos = new PagosVentas()
  /** What the cloud tells of sales that are kept here. */
  readonly deNube = new Map<string, ResumenVenta>()

  /** The sale with what was paid on it. */
  cobrar = (venta: ResumenVenta | undefined) =>
    venta && seFio(venta) ? conPagos(venta, this.pagos.pagado(venta)) : venta

  /** The sales that these payments belong to, as they stand now. */
  ventasDe = (pagos: readonly AbonoCobrado[], ventas: Coleccion<ResumenVenta>) =>
    pagos.flatMap(pago => this.cobrar(ventaDePago(pago, ventas)) ?? [])

  /** What the cloud tells, together with what is known here of the same sale. */
  unir(nube: ResumenVenta | undefined, conocidas: Coleccion<ResumenVenta>): ResumenVenta | undefined {
    if (!nube) return undefined
    const conocida = conocidas.porUuid(nube.idUuid)
    if (conocida?.guardadaAqui) {
      this.deNube.set(nube.idUuid, nube)
      return unirConNube(conocida, nube)
    }
    // A sale of this device that came back under another identity is no second one.
    const folio = nube.folio.trim().toUpperCase()
    return folio && conocidas.por('codigo', folio).some(venta => venta.guardadaAqui) ? undefined : nube
  }

  anotarPago(tabla: unknown, id: unknown, json: unknown): string | [] {
    const fila = leerDocumento('sync_hecho', id, json)
    if (!fila) return []
    return tabla === 'abonos' ? this.pagos.anotarDeNube(fila) : this.pagos.anotarComplemento(fila)
  }
}

/** All sales and quotes that this device knows, made here or elsewhere, and what was paid on them. */
export class ListaVentas extends ListaEnMemoria<ResumenVenta> {
  /** Payments on sales, those made here first. */
  abonos: readonly AbonoCobrado[] = []
  private otros = new Complementos()
  private leidos = this.otros

  constructor() {
    super('venta', {
      codigo: v => [v.folio.trim().toUpperCase()].filter(Boolean),
      cliente: v => [v.idCliente].filter(Boolean),
      dia: v => (v.fechaDocumento ? [numeroDia(v.fechaDocumento)] : []),
    })
    makeObservable(this, { abonos: observableRef, recientes: computed })
    this.seguir('venta_local', cambios => this.alCambiarLocales(cambios))
    this.seguir('abono_local', cambios => this.alCambiarAbonos(cambios))
    this.seguir('sync_hecho', cambios => this.alCambiarNube(cambios))
  }

  /** Newest first; without a date last. */
  get recientes(): readonly ResumenVenta[] {
    const hora = (venta: ResumenVenta) => venta.fechaDocumento?.getTime() ?? 0
    return this.todos.toReversed().sort((a, b) => hora(b) - hora(a))
  }

  /** The sales and quotes of a customer, by number. */
  deCliente(idCliente: number): ResumenVenta[] {
    return this.por('cliente', idCliente)
  }

  /** The sales and quotes of one day. */
  delDia(fecha: Date): ResumenVenta[] {
    return this.por('dia', numeroDia(fecha))
  }

  /** What was paid on a sale. */
  abonosDe(venta: Pick<ResumenVenta, 'idVenta' | 'folio'>): AbonoCobrado[] {
    void this.abonos
    return this.otros.pagos.de(venta)
  }

  protected override vaciar() {
    this.abonos = []
    this.otros = new Complementos()
  }

  protected override alPublicar() {
    this.otros = this.leidos
    this.abonos = this.otros.pagos.todos
  }

  protected async *leerRegistros(base: BaseAbierta, leidas: Coleccion<ResumenVenta>) {
    const otros = new Complementos()
    for await (const filas of base.recorrer(filasLocales, 0, empresa()))
      yield () => filas.flatMap(({ fila }) => leerLocalBreve(fila) ?? [])
    for await (const filas of base.recorrer(filasNube('ventas'), ''))
      yield () => filas.flatMap(fila => otros.unir(leerDeNube(fila.clave, fila.json), leidas) ?? [])
    const pagados: string[] = []
    const anotar = (uuids: readonly string[]) => {
      pagados.push(...uuids)
      return []
    }
    for await (const filas of base.recorrer(filasAbonos, 0, empresa()))
      yield () => anotar(filas.map(fila => otros.pagos.anotarLocal(fila)))
    for (const tabla of ['complementos_pago', 'abonos'])
      for await (const filas of base.recorrer(filasNube(tabla), ''))
        yield () => anotar(filas.flatMap(fila => otros.anotarPago(tabla, fila.clave, fila.json)))
    for (let i = 0; i < pagados.length; i += 500)
      yield () => otros.ventasDe(otros.pagos.actualizar(pagados.slice(i, i + 500)), leidas)
    this.leidos = otros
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
      ...de(guardadas, 'abonos', 'complementos_pago').flatMap(f =>
        this.otros.anotarPago(f.tabla, f.id, f.json),
      ),
      ...de(borradas, 'abonos').map(fila => this.otros.pagos.olvidarDeNube(leerTexto(fila.id))),
    ])
  }

  private actualizarPagos(uuids: readonly string[]) {
    if (!uuids.length) return
    const pagos = this.otros.pagos.actualizar(uuids)
    this.abonos = this.otros.pagos.todos
    this.poner(this.otros.ventasDe(pagos, this.conocidas))
  }
}

const ventaDePago = ({ abono, folioVenta }: AbonoCobrado, ventas: Coleccion<ResumenVenta>) =>
  abono.idVenta
    ? ventas.porUuid(buscarLocalId('venta', abono.idVenta) ?? '')
    : ventas.por('codigo', folioVenta.trim().toUpperCase())[0]

/** From a whole row … */
function leerLocal(fila: FilaSql): ResumenVenta | undefined {
  const documento = leerDocumento('venta_local', fila.localId, fila.payloadJson)
  return documento && cabeceraDeFilaLocal(fila, documento)
}

/** … or from one of `filasLocales`. */
function leerLocalBreve(texto: unknown): ResumenVenta | undefined {
  const fila = leerDocumento<FilaBreve>('venta_local', texto, texto)
  if (!fila) return undefined
  const [localId, uuid, serverId, folio, tipoDocumento, estadoSync, createdAt, documento] = fila
  const columnas = { localId, uuid, serverId, folio, tipoDocumento, estadoSync, createdAt }
  return cabeceraDeFilaLocal(columnas, documento)
}

function leerDeNube(id: unknown, json: unknown): ResumenVenta | undefined {
  const fila = leerDocumento('sync_hecho', id, json)
  return fila && resumenDesdeFilaVentas(fila)
}
