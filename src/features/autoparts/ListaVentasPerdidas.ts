import { columna, describir, type RegistroDe } from '#data/records/columna'
import { unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { registrarOperacion } from '#data/sync/operaciones'
import { obtener } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'

declare module '#registry' {
  interface Servicios {
    ListaVentasPerdidas: ListaVentasPerdidas
  }
}

const COLUMNAS = {
  estado: columna.opcion(['perdida', 'perdida_pedida', 'perdida_resuelta']),
  /** What the customer asked for. */
  consulta: columna.texto('descripcion_pieza'),
  vehiculoResumen: columna.texto('vehiculo_referencia'),
  /** UUID; empty where the shop doesn't carry it. */
  idProducto: columna.referencia('id_producto'),
  numeroParte: columna.mayusculas('numero_parte_solicitado'),
  precioReferencia: columna.numero('precio_acordado'),
  nombreCliente: columna.texto('nombre_cliente'),
  notas: columna.texto(),
  fecha: columna.fecha(),
}

/** A part that somebody wanted to buy, and the shop didn't have. */
export type VentaPerdida = RegistroDe<typeof COLUMNAS>

const MAXIMO = 500

/** Lost sales are counter orders in states of their own: the others are no business of this list. */
export class ListaVentasPerdidas extends RegistrosNube<VentaPerdida> {
  constructor() {
    super({
      tabla: 'encargos_mostrador',
      tipo: 'venta_perdida',
      titulo: 'Venta perdida',
      nombre: ({ consulta }) => consulta,
      es: ({ estado }) => String(estado).startsWith('perdida'),
      donde: "iif(json_valid(json), json ->> '$.estado', '') LIKE 'perdida%'",
      ...describir(COLUMNAS),
    })
  }

  /** Makes room for it by the oldest resolved ones: what is still missing is never dropped. */
  async anotar(datos: Partial<Omit<VentaPerdida, 'idUuid' | 'estado'>>): Promise<VentaPerdida> {
    await this.carga
    const venta = this.nuevo({ fecha: new Date(), ...datos, estado: 'perdida' })
    const sobran = this.todos
      .filter(({ estado }) => estado === 'perdida_resuelta')
      .sort((a, b) => Number(a.fecha ?? 0) - Number(b.fecha ?? 0))
      .slice(0, Math.max(0, this.todos.length + 1 - MAXIMO))
    await registrarOperacion({
      tipo: 'venta_perdida.guardar',
      descripcion: venta.consulta,
      registro: venta.idUuid,
      ...unirPartes([this.cambio(venta) ?? [], sobran.length ? this.baja(sobran) : []].flat()),
    })
    return venta
  }
}

export const obtenerVentasPerdidas = (): ListaVentasPerdidas =>
  obtener('ListaVentasPerdidas', () => new ListaVentasPerdidas())

async function anotar(datos: Parameters<ListaVentasPerdidas['anotar']>[0]): Promise<boolean> {
  try {
    const { consulta } = await obtenerVentasPerdidas().anotar(datos)
    avisarHecho(consulta, 'Venta perdida registrada')
    return true
  } catch (error) {
    await avisoError('No se pudo registrar la venta perdida.', { error })
    return false
  }
}

let anotando: Promise<boolean> | undefined

/**
 * A customer leaves without the part: it goes on the board of what to buy. The user reads whether it did; a second press
 * meanwhile means the same one.
 */
export function anotarVentaPerdida(datos: Parameters<typeof anotar>[0]): Promise<boolean> {
  anotando ??= anotar(datos).finally(() => {
    anotando = undefined
  })
  return anotando
}
