import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { Permiso } from '#business/consent/pedirPermiso'
import { anotarEntrada } from '#business/drawer/anotarEnCaja'
import { categoriasGasto, traerCategoriasGasto } from '#business/drawer/categoriasGasto'
import {
  anulados,
  entregaDesdeFila,
  type MovimientoCaja,
  movimientoDesdeFila,
  movimientosEnOrden,
  seAnula,
} from '#business/drawer/MovimientoCaja'
import { type DeQuien, personaActual } from '#business/drawer/PersonaCaja'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { leerFechaFlexible, redondear2 } from '#data/database/valores'
import { turnoDeCuentas } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { exigirMismoMonto } from '#data/records/ErrorGuardadoDistinto'
import { exigirMismaBase } from '#data/records/exigirMismaBase'
import { calcularEstadoCorte, inicioCaja, periodoDeAjustes } from '#data/settings/estadoCorte'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { alCambiarTabla, type Cambios, type CambiosTabla } from '#data/sync/Cambios'
import { seDescarto } from '#data/sync/finales'
import { documentoLocal, guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { buscar, buscarOpcional } from '#registry'
import { fechaCorta, fechaIso, formatearDinero } from '#ui/text/formato'
import { type CorteCaja, corteDesdeFilaLocal, leerCorteCaja, quedoEnCorte } from './CorteCaja'
import { obtenerCierres } from './ListaCierres'
import {
  type CajaInicial,
  type CuentasCaja,
  type ResumenCaja,
  reservaPorEntregar,
  resumirCaja,
} from './resumirCaja'

declare module '#registry' {
  interface Servicios {
    ServicioCaja: ServicioCaja
  }
}

interface ConIdentidad {
  /** Noted a second time, it is still one. */
  readonly uuid?: string
}

interface NuevaEntrega extends ConIdentidad {
  readonly montoEntregado: number
  readonly montoReserva: number
  readonly detalleReserva: string
  readonly observaciones: string
  /** Some of it is money that nobody had noted. */
  readonly deAntes?: boolean
  /** What lies there for expenses may go out, too. */
  readonly conReserva?: boolean
}

interface NuevoGasto extends ConIdentidad {
  readonly monto: number
  readonly categoria: string
  readonly concepto: string
}

const MINIMO = 0.009

/** Whether it was saved before. Fails where that was another amount: nobody would hear that the new one wasn't. */
async function yaAnotado(
  tabla: 'caja_mov_local' | 'entrega_local',
  uuid: string,
  monto: number,
): Promise<boolean> {
  const [fila] = await exigirBase().consultar(
    `SELECT uuid, tipo, descripcion, payloadJson, createdAt FROM ${tabla} WHERE uuid = ?`,
    [uuid],
  )
  if (!fila) return false
  const { efectivo, reserva } = (tabla === 'entrega_local' ? entregaDesdeFila : movimientoDesdeFila)(fila)
  exigirMismoMonto(Math.max(0, reserva) - efectivo, monto)
  return true
}

/** Cash beyond what was noted, which came to light with that delivery. */
const sobranteDe = (entrega: string) => uuidDeNombre(`caja:sobrante:${entrega}`)

/** Something is wrong with what the user typed; its message is for him. */
export class ErrorCaja extends ErrorExplicado {}

export const GASTO_SIN_MONTO = 'El monto del gasto debe ser mayor que cero'

/**
 * The cash drawer of this device: what was sold, collected, spent and handed over here. Another station has a drawer and
 * cuts of its own. A cut counts all that no other has counted, whatever the clock says, and what it leaves in the drawer
 * opens the next period.
 */
export class ServicioCaja {
  /** All that moved money here since the last cut, as it happened. */
  movimientos: readonly MovimientoCaja[] = []
  /** The newest first. */
  cortes: readonly CorteCaja[] = []
  /** What an expense may be for. */
  categorias = categoriasGasto()
  cargada = false
  /** In words, when it couldn't be read: `leer` tries it again. */
  falla: string | undefined
  /** Before the first cut: what the days left that aren't among the movements here. */
  private deAntes: readonly CajaInicial[] = []
  /** Ends when the day's figures are there, or couldn't be read. */
  lectura: Promise<void> = Promise.resolve()
  #cortando = false
  readonly #soltar: (() => void)[]

  constructor() {
    makeAutoObservable<this, 'deAntes'>(
      this,
      {
        movimientos: observableRef,
        cortes: observableRef,
        categorias: observableRef,
        deAntes: observableRef,
        lectura: false,
      },
      { autoBind: true },
    )
    this.#soltar = [
      reaction(
        () => baseLocalAbierta(),
        () => {
          this.lectura = this.leerTodo()
        },
        { fireImmediately: true },
      ),
      alCambiarTabla('caja_mov_local', cambios => {
        this.movimientos = conCambios(this.movimientos, cambios, movimientoDesdeFila)
      }),
      alCambiarTabla('entrega_local', cambios => {
        this.movimientos = conCambios(this.movimientos, cambios, entregaDesdeFila)
      }),
      alCambiarTabla('corte_local', ({ guardadas }) => {
        this.cortes = [...guardadas.map(corteDesdeFilaLocal), ...this.cortes]
      }),
    ]
  }

  /** Waits until it has been read; what failed is tried again. */
  leer(): Promise<void> {
    if (this.falla) this.lectura = this.leerTodo()
    return this.lectura
  }

  /** Nobody counts or hands over what nobody knows. */
  private exigirLeida() {
    if (!this.cargada)
      throw new ErrorCaja(this.falla ?? 'La caja aún no se ha leído. Inténtalo en un momento.')
  }

  /** A cut that another station made closes its own drawer; only where nobody ever cut here the common setting holds. */
  get ultimoCorte(): Date | undefined {
    const propio = leerFechaFlexible(this.cortes[0]?.cerradoEn)
    return propio ?? leerFechaFlexible(buscar('PreferenciasApp').ultimoCorteIso)
  }

  /** Whether this drawer is due to be counted, by the period of the shop. */
  estadoCorte(ahora: Date) {
    const periodo = periodoDeAjustes(buscar('PreferenciasApp'))
    const corte = calcularEstadoCorte({ ...periodo, ultimoCorte: this.ultimoCorte }, ahora)
    if (this.cargada || corte.estado !== 'pendiente') return corte
    // There may have been one: nobody knows yet.
    return { ...corte, estado: 'alDia' as const, texto: this.falla ?? '…' }
  }

  /**
   * From when on money counts as "since the last cut", here and everywhere else. Before this drawer's first cut that is each
   * day, week or month; the cash that it leaves opens the next one all the same.
   */
  desde(ahora: Date): Date {
    const propio = leerFechaFlexible(this.cortes[0]?.cerradoEn)
    return propio ?? inicioCaja(periodoDeAjustes(buscar('PreferenciasApp')), ahora)
  }

  /** All that moved money in this period, as it happened. */
  delPeriodo(ahora: Date): readonly MovimientoCaja[] {
    if (this.cortes.length) return this.movimientos
    const desde = this.desde(ahora)
    return this.movimientos.filter(({ fecha }) => fecha !== undefined && fecha >= desde)
  }

  /** What lay in the drawer when this period began: it doesn't leave it at midnight. */
  inicial(ahora: Date): readonly CajaInicial[] {
    if (this.cortes.length) return quedoEnCorte(this.cortes[0])
    const desde = this.desde(ahora)
    const antes = this.movimientos.filter(({ fecha }) => fecha !== undefined && fecha < desde)
    return antes.length ? resumirCaja(antes, this.deAntes).personas : this.deAntes
  }

  /** The figures of this period: card, breakdown, cut and paper show these and no others. */
  cuentas(ahora: Date): CuentasCaja {
    return resumirCaja(this.delPeriodo(ahora), this.inicial(ahora))
  }

  /** In all, or of one person. */
  resumen(ahora: Date, quien?: DeQuien): ResumenCaja {
    const { total, de } = this.cuentas(ahora)
    return quien ? de(quien) : total
  }

  /** Cash that by all that was noted lies in the drawer, reserved or not. */
  enCaja(ahora: Date): number {
    const { pendiente, reserva } = this.resumen(ahora)
    return Math.max(0, redondear2(pendiente + reserva))
  }

  /** Cash leaves the drawer for the owner or the bank; a part may stay for expenses. */
  async registrarEntrega(entrega: NuevaEntrega, quien?: DeQuien): Promise<void> {
    const base = baseLocalAbierta()
    await this.leer()
    exigirMismaBase(base)
    return turnoDeCuentas(() => this.entregar(entrega, quien))
  }

  private async entregar(
    { deAntes, conReserva, uuid = nuevoUuid(), ...entrega }: NuevaEntrega,
    quien?: DeQuien,
  ): Promise<void> {
    const { montoEntregado, montoReserva } = entrega
    const suma = redondear2(montoEntregado + montoReserva)
    if (await yaAnotado('entrega_local', uuid, suma)) return
    if (!(montoEntregado >= 0 && montoReserva >= 0 && suma > 0))
      throw new ErrorCaja('Escribe cuánto entregas o cuánto dejas en reserva.')
    this.exigirLeida()
    const caja = this.resumen(new Date(), quien)
    const { cobrado, anterior } = caja
    const porEntregar = Math.max(0, caja.pendiente)
    const deReserva =
      conReserva && !montoReserva
        ? redondear2(Math.min(reservaPorEntregar(caja), Math.max(0, suma - porEntregar)))
        : 0
    const hay = redondear2(porEntregar + deReserva)
    const seSabe = cobrado > MINIMO || anterior > MINIMO
    if (suma > hay + MINIMO && seSabe && !(deAntes && this.sinLibros))
      throw new ErrorCaja(
        `Entregado + reserva supera lo que tienes: puedes entregar hasta ${formatearDinero(hay)}`,
      )
    const autor = personaActual()
    const body = { ...entrega, ...(deReserva && { deReserva }), fecha: fechaIso(new Date()) }
    const documento = { ...autor, body }
    const descripcion = `Entrega ${formatearDinero(montoEntregado)}`
    const paraTodos = obtenerCierres().anotar(uuid, {
      tipo: 'entrega',
      monto: montoEntregado,
      reserva: montoReserva,
      nota: [entrega.detalleReserva, entrega.observaciones].filter(Boolean).join(' · '),
    })
    await registrarOperacion({
      tipo: 'caja.entrega',
      descripcion,
      registro: uuid,
      enEquipo: tx => {
        // What nobody had noted was there all the same: without it today's sales would have to make up for it.
        if (suma > hay + MINIMO)
          anotarEntrada(tx, sobranteDe(uuid), redondear2(suma - hay), 'Efectivo que no estaba anotado')
        tx.guardar('entrega_local', documentoLocal('caja.entrega', uuid, descripcion, documento))
        paraTodos?.enEquipo(tx)
      },
      filas: paraTodos?.filas,
    })
  }

  /** Before the first cut: there may be money of days before the first sale here. */
  get sinLibros(): boolean {
    return this.cortes.length === 0
  }

  async leerCategorias(): Promise<void> {
    const categorias = await traerCategoriasGasto()
    runInAction(() => {
      if (categorias) this.categorias = categorias
    })
  }

  /** A small expense that is paid out of the drawer. */
  async registrarGasto({ uuid = nuevoUuid(), ...gasto }: NuevoGasto): Promise<void> {
    if (!(gasto.monto > 0)) throw new ErrorCaja(GASTO_SIN_MONTO)
    if (!this.categorias.includes(gasto.categoria)) throw new ErrorCaja('Elige una categoría de gasto')
    await turnoDeCuentas(async () => {
      if (!(await yaAnotado('caja_mov_local', uuid, gasto.monto))) await this.anotarGasto({ ...gasto, uuid })
    })
  }

  /**
   * An expense or a delivery that was typed wrong: a movement more takes it back, so that whoever has the drawer owes that money
   * again. What is in a cut stays.
   */
  anular(movimiento: MovimientoCaja): Promise<void> {
    return turnoDeCuentas(() => this.regresar(movimiento))
  }

  private async regresar({ idUuid }: MovimientoCaja): Promise<void> {
    this.exigirLeida()
    const abiertos = this.delPeriodo(new Date())
    const movimiento = abiertos.find(uno => uno.idUuid === idUuid)
    if (!movimiento) throw new ErrorCaja('Ya está en un corte: no se puede anular.')
    if (anulados(abiertos).has(idUuid)) return
    const { tipo, efectivo, reserva, categoria, concepto } = movimiento
    if (!seAnula(movimiento)) throw new ErrorCaja('Se anula donde se registró: en Deudas o en Ahorros.')
    if (tipo === 'salida')
      return this.anotarGasto({ monto: efectivo, categoria, concepto: `Anulado: ${concepto}` }, idUuid)
    const sobrante = abiertos.find(uno => uno.idUuid === sobranteDe(idUuid))
    const body = { montoEntregado: efectivo, montoReserva: -reserva, observaciones: 'Anulada' }
    const cierres = obtenerCierres()
    await cierres.carga
    const conocida = cierres.porUuid(idUuid)
    const paraTodos = conocida && cierres.baja([conocida])
    const guardar = (tx: Cambios) => {
      const documento = { ...personaActual(), documento: idUuid, body }
      tx.guardar('entrega_local', documentoLocal('caja.entrega', nuevoUuid(), 'Entrega anulada', documento))
      if (sobrante)
        anotarEntrada(tx, nuevoUuid(), -sobrante.efectivo, `Anulado: ${sobrante.concepto}`, {
          documento: sobrante.idUuid,
        })
      paraTodos?.enEquipo(tx)
    }
    await registrarOperacion({
      tipo: 'caja.entrega',
      descripcion: 'Entrega anulada',
      registro: idUuid,
      enEquipo: guardar,
      filas: paraTodos?.filas,
    })
  }

  /** With `documento` it takes that one back: its amount is below zero, and all that add expenses up come to nothing. */
  private async anotarGasto(
    { monto, categoria, concepto, uuid = nuevoUuid() }: NuevoGasto,
    documento?: string,
  ): Promise<void> {
    const campos = {
      id_sucursal: idSucursalActual(),
      id_caja: await idDispositivo(),
      tipo: 'salida',
      monto: redondear2(monto),
      concepto: concepto.trim() || categoria,
      categoria,
      fecha_movimiento: isoUtc(),
    }
    // The cloud never heard of what this takes back.
    const soloAqui = documento !== undefined && (await seDescarto(exigirBase(), documento))
    await registrarOperacion({
      tipo: 'caja.movimiento',
      uuid,
      registro: uuid,
      descripcion: `Gasto ${categoria}`,
      enEquipo: tx =>
        tx.guardar(
          'caja_mov_local',
          documentoLocal('salida', uuid, campos.concepto, { ...campos, ...personaActual(), documento }),
        ),
      filas: soloAqui ? [] : [{ tabla: 'movimientos_caja', id: uuid, campos }],
    })
  }

  /** Closes the period of this drawer: what comes in from now on belongs to the next cut. */
  async registrarCorte(_permiso: Permiso<'acc.ventas.ver_todas'>): Promise<CorteCaja> {
    if (this.#cortando) throw new ErrorCaja('Ya se está haciendo un corte.')
    this.#cortando = true
    try {
      const base = exigirBase()
      // The first cut counts what all days before it left.
      await this.leer()
      exigirMismaBase(base)
      return await turnoDeCuentas(() => this.cortar())
    } finally {
      this.#cortando = false
    }
  }

  private async cortar(): Promise<CorteCaja> {
    // What was charged before this moment is saved by then, and counted.
    await guardarEnEquipo(() => {})
    this.exigirLeida()
    const cierre = new Date()
    const corte = this.armarCorte(cierre)
    const { idUuid, fecha, contado, observaciones } = corte
    const documento = { body: { fecha, observaciones, contado, uuid: idUuid }, corte }
    const contados = JSON.stringify(this.delPeriodo(cierre).map(movimiento => movimiento.idUuid))
    const deAntes = isoLocal(this.sinLibros ? this.desde(cierre) : new Date(0))
    const paraTodos = obtenerCierres().anotar(idUuid, {
      tipo: 'corte',
      fecha: cierre,
      monto: corte.cobrado,
      corte: JSON.stringify(corte),
    })
    const guardar = (tx: Cambios) => {
      paraTodos?.enEquipo(tx)
      tx.guardar('corte_local', documentoLocal('caja.corte', idUuid, `Corte ${fechaCorta(fecha)}`, documento))
      for (const tabla of ['caja_mov_local', 'entrega_local'])
        tx.actualizarCon(
          tabla,
          `UPDATE ${tabla} SET corte = ?
           WHERE corte IS NULL AND (createdAt < ? OR uuid IN (SELECT value FROM json_each(?)))`,
          [idUuid, deAntes, contados],
        )
    }
    await registrarOperacion({
      tipo: 'caja.corte',
      descripcion: `Corte ${fechaCorta(fecha)}`,
      registro: idUuid,
      enEquipo: guardar,
      filas: paraTodos?.filas,
    })
    // The cut is made: told that it failed, somebody would make another one.
    await buscar('PreferenciasApp')
      .cambiar({ ultimoCorteIso: corte.cerradoEn })
      .catch(traza =>
        buscarOpcional('ConsolaSistema')?.logError({
          fuente: 'Caja',
          mensaje: 'No se pudo anotar en los ajustes cuándo fue el último corte',
          traza,
        }),
      )
    buscarOpcional('ControladorRecorridos')?.notificar('corte_realizado')
    return corte
  }

  private armarCorte(cierre: Date): CorteCaja {
    const { total, personas } = this.cuentas(cierre)
    const { usuario, nombreCompleto } = buscar('EstadoSesion').usuarioActual
    // The first, the second …: no other station has cuts of this drawer.
    const numero = this.cortes.length + 1
    return leerCorteCaja({
      ...total,
      idUuid: nuevoUuid(),
      idCorte: numero,
      folio: numero,
      fecha: fechaIso(cierre),
      desde: isoLocal(this.desde(cierre)),
      cerradoEn: isoLocal(cierre),
      nombreUsuarioCierre: nombreCompleto,
      idSucursal: idSucursalActual(),
      usuarioCierre: usuario,
      totalCredito: total.credito,
      totalImporte: redondear2(total.contado + total.credito + total.saldoFavor + total.anticipo),
      porUsuario: personas,
    })
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }

  private async leerTodo() {
    this.cargada = false
    this.falla = undefined
    this.movimientos = []
    this.cortes = []
    this.deAntes = []
    const base = baseLocalAbierta()
    if (!base) return
    try {
      await this.leerDe(base)
    } catch (traza) {
      // A database that closes while another business comes in is no failure.
      if (baseLocalAbierta() !== base) return
      const mensaje = 'No se pudo leer la caja.'
      buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Caja', mensaje, traza })
      runInAction(() => {
        this.falla = mensaje
      })
    }
  }

  private async leerDe(base: BaseAbierta) {
    const inicio = isoLocal(inicioCaja(periodoDeAjustes(buscar('PreferenciasApp'))))
    // All that no cut has counted; before the first one only this period's.
    const leer = (tabla: string) =>
      base.consultar(
        `SELECT uuid, tipo, descripcion, payloadJson, createdAt FROM ${tabla}
         WHERE corte IS NULL AND (createdAt >= ? OR EXISTS (SELECT 1 FROM corte_local)) ORDER BY rowid`,
        [inicio],
      )
    const abierta = () => baseLocalAbierta() === base
    const [movimientos, entregas, cortes] = await Promise.all([
      leer('caja_mov_local'),
      leer('entrega_local'),
      base.consultar('SELECT uuid, payloadJson, createdAt FROM corte_local ORDER BY rowid DESC'),
    ])
    if (!abierta()) return
    runInAction(() => {
      // What was written meanwhile is there already.
      const leidos = [...movimientos.map(movimientoDesdeFila), ...entregas.map(entregaDesdeFila)]
      this.movimientos = movimientosEnOrden(unir(leidos, this.movimientos))
      this.cortes = unir(this.cortes, cortes.map(corteDesdeFilaLocal))
    })
    // A sale is cancelled, and its money given back, without waiting for what years have left in the drawer.
    const deAntes = cortes.length ? [] : await sinCortes(base, inicio)
    if (!abierta()) return
    runInAction(() => {
      this.deAntes = deAntes
      this.cargada = true
    })
  }
}

/** Most shops have cut their drawer. */
const sinCortes = async (...de: [base: BaseAbierta, inicio: string]) =>
  (await import('./quedoDeAntes')).quedoDeAntes(...de)

type ConUuid = { readonly idUuid: string }

function unir<T extends ConUuid>(unos: readonly T[], otros: readonly T[]): T[] {
  const uuids = new Set(unos.map(uno => uno.idUuid))
  return [...unos, ...otros.filter(uno => !uuids.has(uno.idUuid))]
}

/** At once, and not when the table has been read again: the next delivery must know of this one. */
function conCambios(
  lista: readonly MovimientoCaja[],
  { guardadas, borradas }: CambiosTabla,
  leer: (fila: FilaSql) => MovimientoCaja,
): MovimientoCaja[] {
  const tocadas = new Set([...guardadas, ...borradas].map(fila => String(fila.uuid)))
  return [
    ...lista.filter(uno => !tocadas.has(uno.idUuid)),
    // A cut has counted the others.
    ...guardadas.filter(fila => fila.corte === null).map(leer),
  ]
}
