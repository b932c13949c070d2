import { computed } from 'mobx'
import { esClientePublicoGeneral } from '#business/customer/publicoGeneral'
import { compradorDe, type DetalleVenta } from '#business/document/DocumentoVenta'
import { piezaDeDeposito } from '#business/document/depositoCasco'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { idsConUnidas } from '#business/document/notasUnidas'
import { importesPagados } from '#business/document/totales'
import { buscarLocalId, uuidDeNombre } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscarOpcional, obtener } from '#registry'
import { hoy } from '#ui/hoy'
import { fechaIso } from '#ui/text/formato'
import { reglasRefaccionaria } from '../reglasRefaccionaria'

declare module '#registry' {
  interface Servicios {
    ListaCascos: ListaCascos
  }
}

const COLUMNAS = {
  tipo: columna.opcion(['pendiente_devolver', 'recibido_cliente', 'enviado_reconstruccion']),
  idVenta: columna.referencia('id_venta'),
  folioVenta: columna.texto('folio_venta'),
  /** UUIDs, as everywhere. */
  idCliente: columna.referencia('id_cliente'),
  nombreCliente: columna.texto('nombre_cliente'),
  idProducto: columna.referencia('id_producto'),
  nombrePieza: columna.texto('nombre_pieza'),
  cantidad: columna.numero(),
  /** What the customer paid for all of them. */
  importeDeposito: columna.numero('importe_deposito'),
  importeReembolsado: columna.numero('importe_reembolsado'),
  formaReembolso: columna.texto('forma_reembolso'),
  /** The movement with which it was given back. */
  idReembolso: columna.referencia('id_reembolso'),
  /** What it is now comes from this step: a new UUID each time, in their order, as it may go back and forth. */
  paso: columna.referencia('id_movimiento_origen'),
  estadoCascoRecibido: columna.texto('estado_casco_recibido'),
  fechaLimite: columna.fecha('fecha_limite'),
  notas: columna.texto(),
  fecha: columna.fecha(),
}

/** Used parts that a customer still has to bring, or has brought, for the deposit that he paid. */
export type MovimientoCasco = RegistroDe<typeof COLUMNAS>

/** For which part a line is the deposit. */
const productoDe = ({ cascoDe }: LineaDocumento) => (cascoDe && buscarLocalId('articulo', cascoDe)) || ''

function sumarPorProducto(cascos: readonly Pick<MovimientoCasco, 'idProducto' | 'cantidad'>[]) {
  const sumas = new Map<string, number>()
  for (const { idProducto, cantidad } of cascos)
    sumas.set(idProducto, (sumas.get(idProducto) ?? 0) + cantidad)
  return sumas
}

export class ListaCascos extends RegistrosNube<MovimientoCasco> {
  /**
   * Who owes some, and on which sales: by its folio where somebody has noted them by hand. One that somebody unknown owes says nothing
   * of all others.
   */
  readonly deben = computed<ReadonlySet<string>>(
    () =>
      new Set(
        this.pendientes.flatMap(({ idVenta, folioVenta, idCliente }) => {
          const cliente = buscarOpcional('ListaClientes')?.porUuid(idCliente)
          const deQuien = esClientePublicoGeneral(cliente) ? '' : idCliente
          return [idVenta || folioVenta.trim().toUpperCase(), deQuien].filter(Boolean)
        }),
      ),
  )

  constructor() {
    super({
      tabla: 'movimientos_cascos',
      tipo: 'movimiento_casco',
      titulo: 'Casco a cambio',
      nombre: ({ nombrePieza }) => nombrePieza,
      ...describir(COLUMNAS),
      claves: { venta: ({ idVenta }) => [idVenta] },
      sinNumero: true,
    })
  }

  get pendientes(): readonly MovimientoCasco[] {
    return this.todos.filter(({ tipo }) => tipo === 'pendiente_devolver')
  }

  /** Why a sale can't have only these lines: a deposit that was given back would be so twice. */
  fallaSin(venta: DetalleVenta, items: readonly LineaDocumento[] = []): string | undefined {
    const devueltos = this.deNota(venta).filter(({ importeReembolsado }) => importeReembolsado > 0)
    const cobrados = sumarPorProducto(items.map(linea => ({ ...linea, idProducto: productoDe(linea) })))
    return [...sumarPorProducto(devueltos)].some(([id, cantidad]) => cantidad > (cobrados.get(id) ?? 0))
      ? 'Ya se le devolvió el depósito de su casco. Deshaz esa recepción en Cascos a cambio, y vuelve a intentarlo.'
      : undefined
  }

  /** What he has left on a sale for the old parts of so many of these, and would get back if he brought them. */
  depositoPendiente(idVenta: string, idProducto: string, cuantas: number): number {
    // Those that belong to no sale may be anybody's.
    const suyos = idVenta ? this.por('venta', idVenta) : []
    let [quedan, suma] = [cuantas, 0]
    for (const { tipo, idProducto: suyo, cantidad, importeDeposito } of suyos) {
      if (tipo !== 'pendiente_devolver' || suyo !== idProducto || cantidad <= 0) continue
      const tomadas = Math.min(cantidad, quedan)
      suma += (importeDeposito * tomadas) / cantidad
      quedan -= tomadas
    }
    return redondear2(suma)
  }

  /** How much of its deposits was paid back. */
  devueltoDe(venta: DetalleVenta): number {
    return redondear2(
      this.deNota(venta).reduce((suma, { importeReembolsado }) => suma + importeReembolsado, 0),
    )
  }

  traidosDe(venta: DetalleVenta): readonly MovimientoCasco[] {
    return this.deNota(venta).filter(({ tipo }) => tipo !== 'pendiente_devolver')
  }

  private deNota(venta: DetalleVenta): readonly MovimientoCasco[] {
    return idsConUnidas(venta).flatMap(uuid => this.por('venta', uuid))
  }

  /**
   * What a sale owes as its lines stand now, for the operation that saves, changes or cancels it. What has been brought
   * stays, and isn't owed again. Ask once the list has been read, unless the sale is new.
   */
  deVenta(venta: DetalleVenta, items = venta.items): ParteOperacion {
    const falla = this.fallaSin(venta, items)
    if (falla) throw new ErrorExplicado(falla)
    const antes = this.deNota(venta)
    const pendientes = antes.filter(({ tipo }) => tipo === 'pendiente_devolver')
    const traidos = sumarPorProducto(antes.filter(uno => !pendientes.includes(uno)))
    const pagados = importesPagados(venta.items, venta)
    const porRelevar = pendientes
      .map(({ idProducto, cantidad, fecha, fechaLimite }) => ({ idProducto, cantidad, fecha, fechaLimite }))
      .sort((uno, otro) => uno.cantidad - otro.cantidad)
    /** Other lines on his note don't put off the day for the same ones; where he owes more of them now, all have a new one. */
    const plazoDe = (idProducto: string, cantidad: number) => {
      const suyos = porRelevar.filter(uno => uno.idProducto === idProducto && uno.cantidad > 0)
      const justo = suyos.find(uno => uno.cantidad >= cantidad)
      let quedan = cantidad
      // One that was noted as brought, and wasn't, is owed beside the others.
      for (const anterior of justo ? [justo] : suyos) {
        const relevadas = Math.min(anterior.cantidad, quedan)
        anterior.cantidad -= relevadas
        quedan -= relevadas
        if (quedan <= 0) return { fecha: anterior.fecha, fechaLimite: anterior.fechaLimite }
      }
      const fecha = new Date()
      return { fecha, fechaLimite: new Date(+fecha + reglasRefaccionaria().diasCasco * 86_400_000) }
    }
    const nuevos = items.flatMap((linea, i) => {
      const idProducto = productoDe(linea)
      if (!idProducto) return []
      // In a joined note the same part may stand on several lines: what was brought counts once.
      const yaTraidos = traidos.get(idProducto) ?? 0
      traidos.set(idProducto, Math.max(0, yaTraidos - linea.cantidad))
      const cantidad = linea.cantidad - yaTraidos
      if (cantidad <= 0) return []
      return this.nuevo({
        // Saved twice it is still owed once.
        idUuid: uuidDeNombre(`casco:${venta.edicion ?? venta.idUuid}:${i}`),
        idVenta: venta.idUuid,
        folioVenta: venta.folio,
        idCliente: (venta.idCliente && buscarLocalId('cliente', venta.idCliente)) || '',
        nombreCliente: compradorDe(venta),
        idProducto,
        nombrePieza: piezaDeDeposito(linea.nombreArticulo),
        cantidad,
        importeDeposito: ((pagados[i] ?? 0) * cantidad) / linea.cantidad,
        ...plazoDe(idProducto, cantidad),
      })
    })
    const cambios = nuevos.flatMap(nuevo => this.cambio(nuevo) ?? [])
    return unirPartes([...(pendientes.length ? [this.baja(pendientes)] : []), ...cambios])
  }
}

/** Its last day counts until it ends: that is what the customer was told. */
export const seVencio = ({ tipo, fechaLimite }: MovimientoCasco): boolean =>
  tipo === 'pendiente_devolver' && fechaLimite !== undefined && fechaIso(fechaLimite) < fechaIso(hoy())

export const obtenerCascos = (): ListaCascos => obtener('ListaCascos', () => new ListaCascos())
