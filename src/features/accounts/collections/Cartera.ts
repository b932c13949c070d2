import { makeAutoObservable } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { nombreVisible } from '#business/customer/textosCliente'
import { estaCancelada, esVenta, seDebe } from '#business/document/DocumentoVenta'
import { buscar } from '#registry'
import { hoy } from '#ui/hoy'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'

const MS_DIA = 86_400_000

const ANTIGUEDADES = [
  ['d0a7', '0–7d', 0, 7],
  ['d8a15', '8–15d', 8, 15],
  ['d16a30', '16–30d', 16, 30],
  ['mas30', '+30d', 31, Number.POSITIVE_INFINITY],
] as const

/** Who owes the shop, how much and for how long. */
export class Cartera {
  readonly lista: ListaFiltrada<Cliente>

  constructor() {
    const perfiles = obtenerPerfilesTaller()
    this.lista = new ListaFiltrada<Cliente>({
      fuente: () => {
        const { cargada, falla } = buscar('ListaClientes')
        return { todos: this.deudores, cargada, falla }
      },
      texto: cliente => [
        cliente.aliasCliente,
        cliente.nombreCliente,
        String(cliente.idCliente),
        cliente.telefonoCliente,
        ...perfiles.deCliente(cliente).vehiculos.flatMap(unidad => [unidad.aliasUnidad, unidad.placa]),
      ],
      ordenes: {
        saldo: { etiqueta: 'Mayor saldo', por: c => c.deudaCliente, descendente: true },
        atraso: { etiqueta: 'Más atraso', por: this.diasAtraso, descendente: true },
        nombre: { etiqueta: 'Nombre', por: nombreVisible },
      },
      filtros: [
        { clave: 'todos', grupo: 'antiguedad', etiqueta: 'Todos' },
        ...ANTIGUEDADES.map(([clave, etiqueta, desde, hasta]) => ({
          clave,
          grupo: 'antiguedad',
          etiqueta,
          pasa: (cliente: Cliente) => {
            const dias = this.diasAtraso(cliente)
            return dias >= desde && dias <= hasta
          },
        })),
        {
          clave: 'talleres',
          etiqueta: 'Solo talleres',
          icono: 'build_outlined',
          pasa: ({ idCliente }) => perfiles.talleres.has(idCliente),
          visible: () => perfiles.talleres.size > 0,
        },
      ],
    })
    makeAutoObservable(this, { lista: false, diasAtraso: false })
    // Their notes are counted, however old.
    void buscar('ListaVentas').traerPorCobrar()
  }

  get deudores(): readonly Cliente[] {
    return buscar('ListaClientes').todos.filter(({ deudaCliente }) => deudaCliente > 0.009)
  }

  /** By customer: the day on which the first of his unpaid notes falls due, and how many there are. */
  private get notas(): ReadonlyMap<number, { desde: number; cuantas: number }> {
    const notas = new Map<number, { desde: number; cuantas: number }>()
    for (const venta of buscar('ListaVentas').todos) {
      if (!venta.idCliente || !seDebe(venta) || !esVenta(venta) || estaCancelada(venta)) continue
      const dia = (venta.vence ?? venta.fechaDocumento)?.getTime() ?? Number.POSITIVE_INFINITY
      const { desde = dia, cuantas = 0 } = notas.get(venta.idCliente) ?? {}
      notas.set(venta.idCliente, { desde: Math.min(desde, dia), cuantas: cuantas + 1 })
    }
    return notas
  }

  notasDe({ idCliente }: Cliente): number {
    return this.notas.get(idCliente)?.cuantas ?? 0
  }

  /** Since the first of his unpaid notes fell due; one without a term did so on the day it was sold. */
  diasAtraso = ({ idCliente }: Pick<Cliente, 'idCliente'>): number => {
    const { desde = Number.POSITIVE_INFINITY } = this.notas.get(idCliente) ?? {}
    if (!Number.isFinite(desde)) return 0
    const [dia, vence] = [hoy().setHours(0, 0, 0, 0), new Date(desde).setHours(0, 0, 0, 0)]
    return Math.max(0, Math.round((dia - vence) / MS_DIA))
  }
}
