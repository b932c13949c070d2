import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { AbonoCobrado } from '#business/document/AbonoVenta'
import { cobradoEn } from '#business/document/cobros'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { leerFechaFlexible, redondear2, textoONulo } from '#data/database/valores'
import { inicioCaja, periodoDeAjustes } from '#data/settings/estadoCorte'
import { alCambiarTabla, type CambiosTabla, type FilaLocal } from '#data/sync/Cambios'
import { documentoLocal, guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import type { Permiso } from '#features/access/pedirPermiso'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { fechaIso, formatearDinero } from '#ui/text/formato'
import { abonoDesdeFilaLocal } from '../filasAbono'
import { leerLocalBreve } from '../ListaVentas'
import { abonosLocales, uuidDesde, ventasLocalesDeFechas } from '../ventasEnBase'
import { type CorteCaja, corteDesdeFilaLocal, leerCorteCaja } from './CorteCaja'
import { categoriasGasto, traerCategoriasGasto } from './categoriasGasto'
import {
  type Autor,
  type EntregaCaja,
  entregaDesdeFila,
  type MovimientoCaja,
  movimientoDesdeFila,
} from './movimientosCaja'
import { type CajaDeUsuario, cajaPorUsuario, type DeQuien, movimientosDe } from './porUsuario'
import { type MovimientosCaja, type ResumenCaja, resumirCaja } from './ResumenCaja'

declare module '#registry' {
  interface Servicios {
    ServicioCaja: ServicioCaja
  }
}

interface NuevaEntrega {
  readonly montoEntregado: number
  readonly montoReserva: number
  readonly detalleReserva: string
  readonly observaciones: string
}

interface NuevoGasto {
  readonly monto: number
  readonly categoria: string
  readonly concepto: string
}

interface Alcance {
  /** A seller's own money; without one it is everybody's. */
  readonly quien?: DeQuien
  /** Up to this moment, as a cut counts. */
  readonly hasta?: Date
}

const UN_DIA = 86_400_000
const MINIMO = 0.009

/** Something is wrong with what the user typed; its message is for him. */
export class ErrorCaja extends Error {}

const autor = (): Autor => {
  const { idUsuario, usuario } = buscar('EstadoSesion').usuarioActual
  return { idUsuario: idUsuario || undefined, usuario }
}

/**
 * The cash drawer of this device: what was sold, collected, spent and handed over here. Another station has a drawer and
 * cuts of its own.
 */
export class ServicioCaja {
  entregas: readonly EntregaCaja[] = []
  movimientos: readonly MovimientoCaja[] = []
  /** The newest first. */
  cortes: readonly CorteCaja[] = []
  /** What an expense may be for. */
  categorias = categoriasGasto()
  /** Sales and payments of this period, until the list of all has been read: the day's figures don't wait for it. */
  private primeras: Pick<MovimientosCaja, 'ventas' | 'abonos'> | undefined
  /** Until then nobody asks for the list: it would only hold up these. */
  private empezando = true
  /** All three have been read. */
  cargada = false
  /** Ends when the day's figures are there. */
  lectura: Promise<void> = Promise.resolve()
  private cortando = false
  private readonly soltar: (() => void)[]

  constructor() {
    makeAutoObservable<this, 'soltar' | 'cortando' | 'primeras' | 'empezando'>(
      this,
      {
        entregas: observableRef,
        movimientos: observableRef,
        cortes: observableRef,
        categorias: observableRef,
        primeras: observableRef,
        empezando: true,
        soltar: false,
        lectura: false,
        cortando: false,
      },
      { autoBind: true },
    )
    this.soltar = [
      reaction(
        () => baseLocalAbierta(),
        () => {
          this.lectura = this.leerTodo()
        },
        { fireImmediately: true },
      ),
      alCambiarTabla('entrega_local', cambios => {
        this.entregas = conCambios(this.entregas, cambios, entregaDesdeFila)
      }),
      alCambiarTabla('caja_mov_local', cambios => {
        this.movimientos = conCambios(this.movimientos, cambios, movimientoDesdeFila)
      }),
      alCambiarTabla('corte_local', cambios => {
        this.cortes = conCambios(this.cortes, cambios, corteDesdeFilaLocal)
      }),
    ]
  }

  /** A cut that another station made closes its own drawer; only where nobody ever cut here the common setting holds. */
  get ultimoCorte(): Date | undefined {
    const propio = leerFechaFlexible(this.cortes[0]?.cerradoEn)
    return propio ?? leerFechaFlexible(buscar('PreferenciasApp').ultimoCorteIso)
  }

  /** From when on money counts as "since the last cut", here and everywhere else. */
  desde(ahora: Date): Date {
    const periodo = periodoDeAjustes(buscar('PreferenciasApp'))
    return inicioCaja({ ...periodo, ultimoCorte: this.ultimoCorte }, ahora)
  }

  /** Money given back for a sale of an earlier cut comes out of this one's drawer. */
  devolucionPor(venta: ResumenVenta): FilaLocal | undefined {
    const monto = cobradoEn(venta, 'EFECTIVO')
    const cortada = (venta.fechaDocumento ?? 0) < this.desde(new Date())
    if (!venta.guardadaAqui || !cortada || monto <= MINIMO) return undefined
    const concepto = `Devolución de ${venta.folio}`
    const campos = { tipo: 'salida', monto, concepto, categoria: 'Devolución', ...autor() }
    return documentoLocal('salida', nuevoUuid(), concepto, campos)
  }

  /** Whether the figures below are those of all sales. */
  get hayCifras(): boolean {
    return !this.empezando && (buscar('ListaVentas').cargada || this.primeras !== undefined)
  }

  /** All that happened in the drawer since the last cut. Only the days since then are looked at. */
  desdeCorte(ahora: Date, { quien, hasta }: Alcance = {}): MovimientosCaja & { desde: Date } {
    const desde = this.desde(ahora)
    const toca = (fecha: Date | undefined) =>
      fecha !== undefined && fecha >= desde && (!hasta || fecha < hasta)
    const lista = buscar('ListaVentas')
    const { ventas, abonos } = this.empezando
      ? { ventas: [], abonos: [] }
      : (!lista.cargada && this.primeras) || {
          ventas: dias(desde, ahora).flatMap(dia => lista.delDia(dia)),
          abonos: lista.abonos,
        }
    const todo = {
      ventas: ventas.filter(venta => venta.guardadaAqui && toca(venta.fechaDocumento)),
      abonos: abonos.filter(pago => !pago.deNube && toca(pago.abono.fechaAbono)),
      entregas: this.entregas.filter(({ fecha }) => toca(fecha)),
      movimientos: this.movimientos.filter(({ fecha }) => toca(fecha)),
    }
    return { desde, ...(quien ? movimientosDe(todo, quien) : todo) }
  }

  resumen(ahora: Date, alcance?: Alcance): ResumenCaja {
    const { desde, ...caja } = this.desdeCorte(ahora, alcance)
    return resumirCaja(desde, caja)
  }

  /** Cash that by all that was noted lies in the drawer, reserved or not. */
  enCaja(ahora: Date): number {
    const { saldo, reserva } = this.resumen(ahora)
    return Math.max(0, redondear2(saldo + reserva))
  }

  porUsuario(ahora: Date, alcance?: Alcance): CajaDeUsuario[] {
    const { desde, ...caja } = this.desdeCorte(ahora, alcance)
    return cajaPorUsuario(desde, caja)
  }

  /** Cash leaves the drawer for the owner or the bank; a part may stay for expenses. */
  async registrarEntrega(entrega: NuevaEntrega, quien?: DeQuien): Promise<void> {
    const { montoEntregado, montoReserva } = entrega
    const suma = redondear2(montoEntregado + montoReserva)
    if (!(montoEntregado >= 0 && montoReserva >= 0 && suma > 0))
      throw new ErrorCaja('Escribe cuánto entregas o cuánto dejas en reserva.')
    const { cobrado, pendiente } = this.resumen(new Date(), { quien })
    if (cobrado > MINIMO && suma > pendiente + MINIMO)
      throw new ErrorCaja(
        `Entregado + reserva supera lo que tienes: puedes entregar hasta ${formatearDinero(pendiente)}`,
      )
    const uuid = nuevoUuid()
    const documento = { ...autor(), body: { ...entrega, fecha: fechaIso(new Date()) } }
    const descripcion = `Entrega $${montoEntregado.toFixed(2)}`
    await guardarEnEquipo(tx =>
      tx.guardar('entrega_local', documentoLocal('caja.entrega', uuid, descripcion, documento)),
    )
  }

  async leerCategorias(): Promise<void> {
    const categorias = await traerCategoriasGasto()
    runInAction(() => {
      if (categorias) this.categorias = categorias
    })
  }

  /** A small expense that is paid out of the drawer. */
  async registrarGasto({ monto, categoria, concepto }: NuevoGasto): Promise<void> {
    if (!(monto > 0)) throw new ErrorCaja('El monto del gasto debe ser mayor que cero')
    if (!this.categorias.includes(categoria)) throw new ErrorCaja('Elige una categoría de gasto')
    const uuid = nuevoUuid()
    const campos = {
      id_sucursal: textoONulo(buscar('PreferenciasApp').sucursalOperativa),
      id_caja: await idDispositivo(),
      tipo: 'salida',
      monto: redondear2(monto),
      concepto: concepto.trim() || categoria,
      categoria,
      fecha_movimiento: isoUtc(),
    }
    await registrarOperacion({
      tipo: 'caja.movimiento',
      uuid,
      registro: uuid,
      descripcion: `Gasto ${categoria}`,
      enEquipo: tx =>
        tx.guardar(
          'caja_mov_local',
          documentoLocal('salida', uuid, campos.concepto, { ...campos, ...autor() }),
        ),
      filas: [{ tabla: 'movimientos_caja', id: uuid, campos }],
    })
  }

  /** Closes the cash of this device: what comes in from now on belongs to the next cut. */
  async registrarCorte(_permiso: Permiso<'acc.ventas.ver_todas'>): Promise<CorteCaja> {
    if (this.cortando) throw new ErrorCaja('Ya se está haciendo un corte.')
    this.cortando = true
    try {
      exigirBase()
      const cierre = new Date()
      // What was charged before this moment is saved by then, and counted.
      await guardarEnEquipo(() => {})
      await this.traerVentas()
      const corte = this.armarCorte(cierre)
      const { idUuid, fecha, contado, observaciones } = corte
      const documento = { body: { fecha, observaciones, contado, uuid: idUuid }, corte }
      await guardarEnEquipo(tx =>
        tx.guardar('corte_local', documentoLocal('caja.corte', idUuid, `Corte ${fecha}`, documento)),
      )
      await buscar('PreferenciasApp').cambiar({ ultimoCorteIso: corte.cerradoEn })
      return corte
    } finally {
      this.cortando = false
    }
  }

  /** Who cuts once in a while has money from before what the list holds by itself. */
  private async traerVentas() {
    const ventas = buscar('ListaVentas')
    const ahora = new Date()
    await ventas.traerPeriodo(this.desde(ahora), ahora)
    if (!ventas.cargada || !this.cargada)
      throw new ErrorCaja(
        ventas.falla ?? 'Las ventas de este equipo aún no se han leído. Inténtalo en un momento.',
      )
  }

  private armarCorte(cierre: Date): CorteCaja {
    const { credito, saldo, desde, ...caja } = this.resumen(cierre, { hasta: cierre })
    const { usuario, nombreCompleto } = buscar('EstadoSesion').usuarioActual
    // The first, the second …: no other station has cuts of this drawer.
    const numero = this.cortes.length + 1
    return leerCorteCaja({
      ...caja,
      idUuid: nuevoUuid(),
      idCorte: numero,
      folio: numero,
      fecha: fechaIso(cierre),
      desde: isoLocal(desde),
      cerradoEn: isoLocal(cierre),
      nombreUsuarioCierre: nombreCompleto,
      usuarioCierre: usuario,
      totalCredito: credito,
      totalImporte: redondear2(caja.contado + credito),
      porUsuario: this.porUsuario(cierre, { hasta: cierre }).map(({ resumen, ...quien }) => ({
        ...resumen,
        ...quien,
        pendiente: resumen.saldo,
      })),
    })
  }

  alCerrar() {
    for (const soltar of this.soltar) soltar()
  }

  private async leerTodo() {
    this.cargada = false
    this.entregas = []
    this.movimientos = []
    this.cortes = []
    this.primeras = undefined
    this.empezando = true
    const base = baseLocalAbierta()
    const leer = (tabla: string) =>
      base?.consultar(
        `SELECT uuid, tipo, descripcion, payloadJson, createdAt FROM ${tabla} ORDER BY createdAt DESC`,
      )
    const abierta = () => baseLocalAbierta() === base
    const filas = await Promise.all(['entrega_local', 'caja_mov_local', 'corte_local'].map(leer)).catch(
      error => {
        // A database that closes while another business comes in is no failure.
        if (!abierta()) return undefined
        runInAction(() => {
          this.empezando = false
        })
        throw error
      },
    )
    if (!filas || !abierta()) return
    runInAction(() => {
      const [entregas = [], movimientos = [], cortes = []] = filas
      // What was written meanwhile is there already.
      this.entregas = unir(this.entregas, entregas.map(entregaDesdeFila))
      this.movimientos = unir(this.movimientos, movimientos.map(movimientoDesdeFila))
      this.cortes = unir(this.cortes, cortes.map(corteDesdeFilaLocal))
      this.cargada = true
    })
    const primeras = await leerPrimeras(this.desde(new Date())).catch(() => undefined)
    runInAction(() => {
      if (!abierta()) return
      this.primeras = primeras
      this.empezando = false
    })
  }
}

async function leerPrimeras(desde: Date): Promise<Pick<MovimientosCaja, 'ventas' | 'abonos'> | undefined> {
  const base = baseLocalAbierta()
  if (!base) return undefined
  const leerAbonos = async () => {
    const abonos: AbonoCobrado[] = []
    for await (const filas of abonosLocales(base, { desde: uuidDesde(desde) }))
      abonos.push(...filas.map(abonoDesdeFilaLocal))
    return abonos
  }
  const [filas, abonos] = await Promise.all([
    ventasLocalesDeFechas(base, desde, new Date(Date.now() + UN_DIA)),
    leerAbonos(),
  ])
  return { ventas: filas.flatMap(({ fila }) => leerLocalBreve(fila) ?? []), abonos }
}

type ConUuid = { readonly idUuid: string }

function unir<T extends ConUuid>(nuevos: readonly T[], otros: readonly T[]): T[] {
  const uuids = new Set(nuevos.map(uno => uno.idUuid))
  return [...nuevos, ...otros.filter(uno => !uuids.has(uno.idUuid))]
}

/** At once, and not when the table has been read again: the next delivery must know of this one. */
function conCambios<T extends ConUuid>(
  lista: readonly T[],
  { guardadas, borradas }: CambiosTabla,
  leer: (fila: FilaSql) => T,
): T[] {
  const quitadas = new Set(borradas.map(fila => String(fila.uuid)))
  return unir(
    guardadas.map(leer),
    lista.filter(uno => !quitadas.has(uno.idUuid)),
  )
}

/** From noon to noon, which no change of the clocks can skip. */
function dias(desde: Date, hasta: Date): Date[] {
  const mediodia = (fecha: Date) => new Date(fecha.getFullYear(), fecha.getMonth(), fecha.getDate(), 12)
  const [primero, ultimo] = [mediodia(desde), mediodia(hasta)]
  const cuantos = Math.round((ultimo.getTime() - primero.getTime()) / UN_DIA)
  return Array.from(
    { length: Math.max(0, cuantos + 1) },
    (_, n) => new Date(primero.getFullYear(), primero.getMonth(), primero.getDate() + n, 12),
  )
}
