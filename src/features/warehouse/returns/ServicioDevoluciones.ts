/*
 * Records goods sent back to a supplier and cancels such returns. A return is stored as lines that
 * share an idDevolucion, and whole returns are grouped from them when read. Saving and cancelling
 * both take a turn in turnoDeCuentas, wait for the lists they judge by, gather their changes with
 * unirPartes and hand them to registrarOperacion as one operation. The return's UUID is also that
 * of its debt entry and the seed for that of its drawer movement, so both can be found again
 * later.
 */
import type { Articulo } from '#business/article/Articulo'
import { nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import type { CobroSinVenta } from '#business/drawer/cobroSinVenta'
import { idDeDevolucionCancelada } from '#business/drawer/dineroQuitado'
import { moverCaja } from '#business/drawer/moverCaja'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { regresarMercancia } from '#business/goods/moverMercancia'
import type { Proveedor } from '#business/supplier/Proveedor'
import { folioDeUuid, nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear3 } from '#data/database/valores'
import { turnoDeCuentas } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { exigirMismasLineas } from '#data/records/ErrorGuardadoDistinto'
import { unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { registrarOperacion } from '#data/sync/operaciones'
import { codigoDeArticulo } from '#features/autoparts/nombreConClave'
import { buscar, obtener } from '#registry'
import type { PermisoAjuste } from '../permisoAjuste'
import type { Ingreso, LineaIngreso } from '../receipts/Ingreso'
import { obtenerIngresos } from '../receipts/ServicioIngresos'
import {
  agruparDevoluciones,
  type Devolucion,
  importeDevuelto,
  type LineaDevolucion,
  lineaAFila,
  lineaDesdeFila,
} from './Devolucion'

/**
 * Adds the service to the typed names of the registry, so that obtener knows what belongs to this
 * key.
 */
declare module '#registry' {
  interface Servicios {
    ServicioDevoluciones: ServicioDevoluciones
  }
}

/**
 * What a caller knows of a return before ids and missing costs are filled in. Where descontarDeuda
 * and enEfectivo are both set, cash wins unless the total is zero, and nothing comes off the debt.
 */
interface DevolucionNueva {
  /** Saved again after a doubtful failure it counts once. */
  idUuid?: string
  /**
   * The name is copied into each line along with the id, so a return can still be read after its
   * supplier was deleted.
   */
  proveedor: Proveedor
  motivo: string
  referencia: string
  /** What they had cost is owed no longer; what was paid already is owed to the shop. */
  descontarDeuda: boolean
  /** He gave that much in cash, and it went into the drawer. */
  enEfectivo?: boolean
  lineas: readonly {
    articulo: Articulo
    variante?: VarianteProducto
    /** UUID of the batch that it is. */
    lote?: string
    cantidad: number
    /** What he gives for one, VAT included: else as much as he charged. */
    costo?: number
    series: readonly string[]
  }[]
}

/**
 * Cancelling from the list passes deOtraCaja; withdrawing a return that the cloud refuses passes
 * sinSubir.
 */
interface OpcionesAlCancelar {
  /** Its records of which the cloud will never hear: they count no longer. */
  readonly sinSubir?: readonly string[]
  /** What he gave for it lies in another till's drawer, and leaves that one. */
  readonly deOtraCaja?: CobroSinVenta
}

/** The movement of the drawer that had his money. */
export const idDeDinero = (devolucion: string): string => uuidDeNombre(`devolucion:caja:${devolucion}`)

/** What went back to suppliers. */
export class ServicioDevoluciones {
  /**
   * One record is one line and not one return, so a change to a return has to be written to each
   * of its lines.
   */
  readonly lineas = new RegistrosNube<LineaDevolucion>({
    tabla: 'devoluciones_proveedor',
    tipo: 'devolucion_proveedor',
    titulo: 'Devolución a proveedor',
    nombre: ({ nombre }) => nombre,
    leer: lineaDesdeFila,
    escribir: lineaAFila,
  })

  alCerrar() {
    this.lineas.alCerrar()
  }

  /**
   * Cancelled returns are among them; whoever wants only those that count filters by canceladaEn.
   */
  get todas(): Devolucion[] {
    return agruparDevoluciones(this.lineas.todos)
  }

  /**
   * Before the first load an existing return would seem absent, hence the wait. A cancelled one
   * counts as present too.
   */
  async tiene(uuid: string): Promise<boolean> {
    await this.lineas.carga
    return this.lineas.todos.some(({ idDevolucion }) => idDevolucion === uuid)
  }

  /** How many pieces of a receipt's products went back to its supplier since. Nobody says of which receipt they were. */
  async devueltasTras(ingreso: Ingreso, recibidas: readonly LineaIngreso[]): Promise<number> {
    await this.lineas.carga
    const articulos = new Set(recibidas.map(({ idArticulo }) => idArticulo))
    // "Since" is judged by comparing UUIDs as text, which relies on ids that sort by the time they
    // were made. Cancelled lines are left out because those goods came back.
    const suyas = this.lineas.todos.filter(
      ({ idUuid, idProveedor, idArticulo, canceladaEn }) =>
        !canceladaEn &&
        idProveedor === ingreso.idProveedor &&
        articulos.has(idArticulo) &&
        idUuid > ingreso.idUuid,
    )
    // Fractions add up inexactly, as 0.1 + 0.2 does, so the sum is cut back to three decimals.
    return redondear3(suyas.reduce((suma, { cantidad }) => suma + cantidad, 0))
  }

  /** Takes the goods out of the stock, and notes what the supplier gives for them. */
  registrar(nueva: DevolucionNueva): Promise<Devolucion> {
    return turnoDeCuentas(() => this.crear(nueva))
  }

  /**
   * Only a caller that passes the same idUuid again gets the protection against counting twice;
   * without one, each call is a new return.
   */
  private async crear({ idUuid = nuevoUuid(), proveedor, ...datos }: DevolucionNueva): Promise<Devolucion> {
    const ingresos = obtenerIngresos()
    // The lines show whether this is a repeat, the numbered units are about to move, and the
    // receipts tell what was charged, so all of them must be loaded before they are read.
    await Promise.all([
      this.lineas.carga,
      obtenerSeries().carga,
      ingresos.ingresos.carga,
      ingresos.lineas.carga,
    ])
    // Settled before costs or money are worked out, so a repeat gets the first return back and
    // writes nothing.
    const guardada = this.yaGuardada(idUuid, datos.lineas)
    if (guardada) return guardada

    // A given cost wins even when it is 0, since ?? gives way only to null and undefined.
    // Otherwise cobrado looks for what this supplier charged, narrowed to the variant and, where
    // the batch is known, to the receipt it came with.
    const devueltas = datos.lineas.map(linea => ({
      ...linea,
      costo:
        linea.costo ??
        ingresos.cobrado(linea.articulo, proveedor.idUuid, {
          cantidad: linea.cantidad,
          variante: linea.variante?.idUuid,
          idIngreso: (linea.lote && obtenerLotes().porUuid(linea.lote)?.idIngreso) || undefined,
        }),
    }))
    const total = importeDevuelto(devueltas)
    // The money goes one way only: cash takes the whole total, and aplicadoDeuda below is then
    // zero. Three pieces at 116 are 348, either into the drawer or off the debt.
    const enEfectivo = datos.enEfectivo ? total : 0
    // The lines share these values, the very same date included. Both amounts are those of the
    // whole return repeated on each line, so they must not be added up over the lines.
    const comunes = {
      idDevolucion: idUuid,
      idProveedor: proveedor.idUuid,
      nombreProveedor: proveedor.nombre,
      motivo: datos.motivo,
      referencia: datos.referencia,
      aplicadoDeuda: datos.descontarDeuda && !enEfectivo ? total : 0,
      enEfectivo,
      usuario: nombreUsuario(),
      fecha: new Date(),
    }
    // Name, code and cost are copied as they are now, so later changes to the article do not alter
    // what the voucher says.
    const lineas = devueltas.map(
      ({ articulo, variante, lote, cantidad, costo, series }): LineaDevolucion => ({
        ...comunes,
        idUuid: nuevoUuid(),
        idArticulo: articulo.idUuid,
        idVariante: variante?.idUuid,
        idLote: lote,
        nombre: nombreConVariante(articulo.nombre, variante),
        sku: codigoDeArticulo(articulo),
        cantidad,
        costo,
        series: series.join(', '),
      }),
    )
    // The lines, the numbered units and the cash go into one operation, so that none of them is
    // recorded without the others. A drawer entry exists only where cash came in.
    const { enEquipo, filas } = unirPartes([
      ...lineas.map(linea => this.lineas.cambio(linea)),
      ...datos.lineas.flatMap(({ articulo, series }) =>
        obtenerSeries().mover(articulo.idUuid, series, {
          documento: idUuid,
          estado: 'DEVUELTA_PROVEEDOR',
          datos: { idDevolucion: idUuid },
        }),
      ),
      enEfectivo > 0 &&
        moverCaja(idDeDinero(idUuid), {
          tipo: 'entrada',
          monto: enEfectivo,
          concepto: `Devolución a ${proveedor.nombre} #${folioDeUuid(idUuid)}`,
          categoria: 'Compra de mercancía',
        }),
    ])
    const { aplicadoDeuda, fecha } = comunes
    await registrarOperacion({
      uuid: idUuid,
      registro: idUuid,
      tipo: 'proveedor.devolucion',
      descripcion: `Devolución a ${proveedor.nombre}`,
      enEquipo,
      filas:
        aplicadoDeuda > 0 ? [...filas, abonoPorDevolucion(idUuid, proveedor, aplicadoDeuda, fecha)] : filas,
    })
    // The new lines share one id and so form one return. The caller must pass at least one line,
    // or there is none to give back.
    return agruparDevoluciones(lineas)[0]!
  }

  /**
   * Only articles and quantities are compared with the earlier save. Costs, serial numbers, reason
   * and the choice about the debt are not, and the return comes back as it was first stored.
   */
  private yaGuardada(idUuid: string, lineas: DevolucionNueva['lineas']): Devolucion | undefined {
    const guardada = this.todas.find(devolucion => devolucion.idUuid === idUuid)
    if (guardada)
      exigirMismasLineas(
        this.lineas.todos.filter(({ idDevolucion }) => idDevolucion === idUuid),
        lineas.map(({ articulo, cantidad }) => ({ idArticulo: articulo.idUuid, cantidad })),
      )
    return guardada
  }

  /** The goods are here after all: stock, numbered units and what was given for them are as before. The return stays, marked. */
  cancelar(
    devolucion: Pick<Devolucion, 'idUuid'>,
    _permiso: PermisoAjuste,
    opciones: OpcionesAlCancelar = {},
  ): Promise<void> {
    return turnoDeCuentas(() => this.regresar(devolucion, opciones))
  }

  private async regresar(
    { idUuid }: Pick<Devolucion, 'idUuid'>,
    { sinSubir = [], deOtraCaja }: OpcionesAlCancelar,
  ): Promise<void> {
    await Promise.all([this.lineas.carga, obtenerSeries().carga, buscar('ListaArticulos').carga])
    // Looked up anew because the caller's copy may date from before somebody else cancelled it. A
    // return that is not found ends with the same message.
    const actual = this.todas.find(devolucion => devolucion.idUuid === idUuid)
    if (!actual || actual.canceladaEn) throw new ErrorExplicado('Esa devolución ya se había cancelado.')
    const { lineas, enEfectivo, aplicadoDeuda } = actual
    const nota = `Devolución #${folioDeUuid(idUuid)} cancelada`
    // The lines stay and only gain canceladaEn. The cash leaves as a movement of its own under
    // another id, so the drawer shows both the entry and the exit.
    const { enEquipo, filas } = unirPartes([
      ...lineas.flatMap(linea => this.lineas.cambio({ ...linea, canceladaEn: new Date() }, linea) ?? []),
      await regresarMercancia(idUuid, { motivo: 'CORRECCION', nota, sinLineas: sinSubir.length > 0 }),
      ...(enEfectivo > 0
        ? [
            moverCaja(
              idDeDevolucionCancelada(idUuid),
              { tipo: 'salida', monto: enEfectivo, concepto: nota, categoria: 'Compra de mercancía' },
              deOtraCaja,
            ),
          ]
        : []),
    ])
    // The debt entry carries the return's UUID, so it is marked as deleted without searching for
    // it. It is left out where nothing was applied to the debt, or where the return itself never
    // reaches the cloud.
    await registrarOperacion({
      registro: idUuid,
      tipo: 'proveedor.devolucion',
      descripcion: nota,
      enEquipo,
      filas:
        aplicadoDeuda > 0 && !sinSubir.includes(idUuid)
          ? [...filas, { tabla: 'movimientos_deuda', id: idUuid, campos: { borrado_en: isoUtc() } }]
          : filas,
    })
  }
}

/**
 * The amount is positive; the type abono is what makes it lower the debt. It takes the return's
 * id, which the cancellation relies on.
 */
const abonoPorDevolucion = (id: string, { idUuid }: Proveedor, monto: number, fecha: Date) => ({
  tabla: 'movimientos_deuda',
  id,
  campos: {
    id_titular: idUuid,
    tipo_titular: 'PROVEEDOR',
    tipo: 'abono',
    monto,
    nota: 'Devolución de mercancía',
    fecha_movimiento: fecha.toISOString(),
  },
})

/** Made when somebody first sends goods back. */
export const obtenerDevoluciones = () => obtener('ServicioDevoluciones', () => new ServicioDevoluciones())
