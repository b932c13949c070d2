import { computed, makeObservable, observableRef, runInAction } from 'mobx'
import { buscarOpcional } from '#app/registry'
import { leerObjeto, leerTexto } from '#data/database/valores'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import type { CambiosTabla } from '#data/sync/Cambios'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import type { BaseAbierta, FilaSql, ValorSql } from '#platform/BaseSqlite'
import type { AbonoCobrado } from './AbonoVenta'
import { conPagos } from './DocumentoVenta'
import { PagosVentas } from './PagosVentas'
import { type ResumenVenta, resumenDesdeFilaLocal, resumenDesdeFilaVentas, unirConNube } from './ResumenVenta'

declare module '#app/registry' {
  interface Servicios {
    ListaVentas: ListaVentas
  }
}

type Json = Record<string, unknown>

const POR_TANDA = 2000

/** What a list shows of a document in `venta_local`; the rest of it is read when somebody opens it. */
const deDocumento = [
  'idCliente',
  'nombreCliente',
  'descripcion',
  'formaPago',
  'total',
  'montoCredito',
  'estadoDocumento',
  'fechaDocumento',
  'estadoFactura',
  'uuidCfdi',
  'serieFactura',
  'folioCfdi',
  'formaPagoSat',
  'terminacionTarjeta',
  'folioPago',
  'tipoCobro',
  'idVentaGenerada',
  'folioVentaGenerada',
  'idVentaUnion',
  'folioUnion',
  'idUsuarioCreador',
  'usuarioCreador',
  'nombreUsuarioCreador',
  'idUsuarioCierre',
  'usuarioCierre',
  'nombreUsuarioCierre',
]
const deFila = [
  'localId',
  'uuid',
  'folio',
  'tipoDocumento',
  'estadoSync',
  'createdAt',
  'updatedAt',
  'origenCanal',
  'ramaVersion',
  'origenEquipoId',
  'origenNombre',
]
const deVentas = [
  'id',
  'folio',
  'estado',
  'forma_pago',
  'total',
  'pago_credito',
  'id_cliente',
  'nombre_cliente',
  'nombre_cliente_factura',
  'nota',
  'fecha_venta',
  'actualizado_en',
  'uuid_fiscal',
  'uuid_cfdi',
  'estado_factura',
  'serie_factura',
  'folio_cfdi',
  'forma_pago_sat',
  'origen_canal',
  'rama_version',
  'origen_equipo_id',
  'origen_nombre',
]

const rutas = (claves: string[]) => claves.map(clave => `'$.${clave}'`).join(', ')
const objeto = (claves: string[], valores: unknown[]): Json =>
  Object.fromEntries(claves.map((clave, i) => [clave, valores[i]]))

/** A query's rows a few thousand at a time, as one text each time: that travels and decodes fastest. */
async function* tandas(base: BaseAbierta, consulta: string, desde: ValorSql, args: ValorSql[] = []) {
  let clave = desde
  for (;;) {
    const [tanda] = await base.consultar<{ filas: string | null; ultima: ValorSql; cuantas: number }>(
      `SELECT '[' || group_concat(valores) || ']' filas, MAX(clave) ultima, COUNT(*) cuantas
       FROM (${consulta} LIMIT ${POR_TANDA})`,
      [clave, ...args],
    )
    if (!tanda?.filas) return
    yield JSON.parse(tanda.filas) as unknown[][]
    if (tanda.cuantas < POR_TANDA) return
    clave = tanda.ultima
  }
}

const filasNube = (tabla: string, valores: string) =>
  `SELECT id clave, ${valores} valores FROM sync_hecho
   WHERE tabla = '${tabla}' AND id > ?1 AND borradoEn IS NULL ORDER BY id`

/** All sales and quotes that this device knows, made here or elsewhere, and what was paid on them. */
export class ListaVentas extends ListaEnMemoria<ResumenVenta> {
  /** Payments on sales, those made here first. */
  abonos: readonly AbonoCobrado[] = []
  private pagos = new PagosVentas()
  private locales = new Map<string, ResumenVenta>()
  private deNube = new Map<string, ResumenVenta>()
  private foliosLocales = new Map<string, string>()

  constructor() {
    super({
      numero: v => [v.idVenta],
      codigo: v => [v.folio.trim().toUpperCase()].filter(Boolean),
      cliente: v => [v.idCliente].filter(Boolean),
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

  /** What was paid on a sale. */
  abonosDe(venta: Pick<ResumenVenta, 'idVenta' | 'folio'>): AbonoCobrado[] {
    void this.abonos
    return this.pagos.de(venta)
  }

  protected async leerPendientes() {
    this.pagos = new PagosVentas()
    this.locales = new Map()
    this.deNube = new Map()
    this.foliosLocales = new Map()
  }

  protected async *leerRegistros(base: BaseAbierta) {
    await this.leerPagos(base)
    const locales = tandas(
      base,
      `SELECT rowid clave, json_array(${deFila.join(', ')},
         iif(json_valid(payloadJson), json_extract(payloadJson, ${rutas(deDocumento)}), NULL)) valores
       FROM venta_local WHERE rowid > ?1 AND (?2 IS NULL OR idEmpresa IS NULL OR idEmpresa = ?2)
       ORDER BY rowid`,
      0,
      [idEmpresaActiva() ?? null],
    )
    for await (const tanda of locales)
      yield this.armarTodas(
        tanda.flatMap(valores => {
          const fila = objeto(deFila, valores)
          const documento = valores.at(-1)
          return Array.isArray(documento)
            ? this.anotarLocal(fila, objeto(deDocumento, documento))
            : anotarIlegible('venta_local', fila.localId)
        }),
      )
    const deNube = `iif(json_valid(json), json_extract(json, ${rutas(deVentas)}), json_array(id))`
    for await (const tanda of tandas(base, filasNube('ventas', deNube), ''))
      yield this.armarTodas(
        tanda.flatMap(valores =>
          valores.length > 1
            ? this.anotarDeNube(objeto(deVentas, valores))
            : anotarIlegible('sync_hecho', valores[0]),
        ),
      )
  }

  private async leerPagos(base: BaseAbierta) {
    const json = "iif(json_valid(json), json, '{}')"
    const leidos: string[] = []
    for (const fila of await base.consultar('SELECT * FROM abono_local ORDER BY rowid'))
      leidos.push(this.pagos.anotarLocal(fila))
    for await (const tanda of tandas(base, filasNube('complementos_pago', json), ''))
      for (const fila of tanda) this.pagos.anotarComplemento(leerObjeto(fila))
    for await (const tanda of tandas(base, filasNube('abonos', json), ''))
      for (const fila of tanda) leidos.push(this.pagos.anotarDeNube(leerObjeto(fila)))
    this.pagos.actualizar(leidos, { enSuSitio: true })
    this.publicarPagos()
  }

  private publicarPagos() {
    runInAction(() => {
      this.abonos = this.pagos.todos
    })
  }

  /** The sale as it stands: the copies of it that there are, and what was paid. */
  private armar(uuid: string): ResumenVenta | undefined {
    const local = this.locales.get(uuid)
    const nube = this.deNube.get(uuid)
    // A copy that came back under another identity is no second sale.
    if (!local && nube?.folio && this.foliosLocales.has(nube.folio)) return undefined
    const venta = local ? unirConNube(local, nube) : nube
    return venta && conPagos(venta, this.pagos.pagado(venta))
  }

  private armarTodas = (uuids: readonly string[]) => uuids.flatMap(uuid => this.armar(uuid) ?? [])

  private actualizar(uuids: Iterable<string>) {
    const unicos = [...new Set(uuids)]
    const ventas = this.armarTodas(unicos)
    const vivas = new Set(ventas.map(v => v.idUuid))
    this.quitar(unicos.filter(uuid => !vivas.has(uuid)))
    this.poner(ventas)
  }

  private anotarLocal(fila: FilaSql | Json, documento: Json): string {
    const venta = resumenDesdeFilaLocal(fila, documento)
    this.locales.set(venta.idUuid, venta)
    if (venta.folio.trim()) this.foliosLocales.set(venta.folio, venta.idUuid)
    return venta.idUuid
  }

  private anotarDeNube(fila: Json): string {
    const venta = resumenDesdeFilaVentas(fila)
    this.deNube.set(venta.idUuid, venta)
    return venta.idUuid
  }

  private alCambiarLocales({ guardadas, borradas }: CambiosTabla) {
    const quitadas = borradas.map(fila => leerTexto(fila.localId))
    for (const uuid of quitadas) {
      this.foliosLocales.delete(this.locales.get(uuid)?.folio ?? '')
      this.locales.delete(uuid)
    }
    const puestas = guardadas.flatMap(fila => {
      const documento = decodificar('venta_local', fila.localId, fila.payloadJson)
      return documento ? this.anotarLocal(fila, documento) : []
    })
    this.actualizar([...quitadas, ...puestas])
  }

  private alCambiarAbonos({ guardadas, borradas }: CambiosTabla) {
    this.actualizarPagos([
      ...guardadas.map(fila => this.pagos.anotarLocal(fila)),
      ...borradas.map(fila => this.pagos.olvidarLocal(leerTexto(fila.uuid))),
    ])
  }

  private alCambiarNube({ guardadas, borradas }: CambiosTabla) {
    const ventas: string[] = []
    const pagos: string[] = []
    for (const fila of guardadas) {
      const { tabla } = fila
      if (tabla !== 'ventas' && tabla !== 'abonos' && tabla !== 'complementos_pago') continue
      const json = decodificar('sync_hecho', fila.id, fila.json)
      if (!json) continue
      if (tabla === 'ventas') ventas.push(this.anotarDeNube(json))
      else pagos.push(tabla === 'abonos' ? this.pagos.anotarDeNube(json) : this.pagos.anotarComplemento(json))
    }
    for (const { tabla, id } of borradas) {
      const uuid = leerTexto(id)
      if (tabla === 'abonos') pagos.push(this.pagos.olvidarDeNube(uuid))
      if (tabla === 'ventas' && this.deNube.delete(uuid)) ventas.push(uuid)
    }
    this.actualizar(ventas)
    this.actualizarPagos(pagos)
  }

  private actualizarPagos(uuids: readonly string[]) {
    if (!uuids.length) return
    const pagos = this.pagos.actualizar(uuids)
    this.publicarPagos()
    this.actualizar(
      pagos.flatMap(({ abono, folioVenta }) => {
        const venta = abono.idVenta ? this.porNumero(abono.idVenta) : this.porCodigo(folioVenta)
        return venta?.idUuid ?? []
      }),
    )
  }
}

function anotarIlegible(tabla: string, id: unknown): [] {
  const mensaje = `Fila ilegible en ${tabla}: ${id}`
  buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'ListaVentas', mensaje })
  return []
}

function decodificar(tabla: string, id: unknown, json: ValorSql | undefined): Json | undefined {
  try {
    return leerObjeto(JSON.parse(String(json)))
  } catch {
    anotarIlegible(tabla, id)
    return undefined
  }
}
