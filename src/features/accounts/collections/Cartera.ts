import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { estaCancelada, esVenta, type ResumenVenta, seDebe, seFio } from '#business/document/DocumentoVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { alCambiarCuentas } from '#data/ledger/alCambiarCuentas'
import { alistarTextos, filtrarClientes } from '#features/customers/buscarClientes'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { debidaDesde } from '#features/sales/debidaDesde'
import { traerPorFolio } from '#features/sales/traerPorFolio'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { hoy } from '#ui/hoy'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'

const MS_DIA = 86_400_000

const ANTIGUEDADES = [
  ['d0a7', '0–7d', 0, 7],
  ['d8a15', '8–15d', 8, 15],
  ['d16a30', '16–30d', 16, 30],
  ['mas30', '+30d', 31, Number.POSITIVE_INFINITY],
] as const

/**
 * By customer, the day of the oldest charge of his tape that isn't paid: what he paid went to the older ones, so the newest
 * ones that come to what he still owes are open. What was moved here from a note fell due with that note (`vencida`).
 */
const CARGOS_ABIERTOS = `SELECT de, min(s.json ->> '$.debida_desde') vencida,
    min(iif(s.json ->> '$.debida_desde' IS NULL, nullif(fecha, ''), NULL)) anotado FROM (
    SELECT id, de, fecha, cantidad, SUM(cantidad) OVER (PARTITION BY de) debe,
      SUM(max(cantidad, 0)) OVER (PARTITION BY de ORDER BY fecha DESC, rowid DESC) cargado
    FROM libro WHERE de IN (SELECT value FROM json_each(?)) AND cuenta = 'cliente' AND vale = 1 AND documento IS NULL) abierto
  LEFT JOIN sync_hecho s ON s.tabla = 'abonos' AND s.id = abierto.id
  WHERE cantidad > 0 AND cargado - cantidad < debe - 0.009 GROUP BY de`

const PAUSA_MS = 500
/** Of those who owe nothing: a few letters fit thousands. */
const MAXIMO_AL_CORRIENTE = 8

/** Whole, or its number alone: "117" of "V-000117". */
export const esFolio = ({ folio }: Pick<ResumenVenta, 'folio'>, buscado: string): boolean =>
  folio.toUpperCase() === buscado || /0*(\d*)$/.exec(folio)?.[1] === buscado.replace(/^0+/, '')

/** Moments; infinite where there is no such charge. */
interface CargosAbiertos {
  /** When the first that came from a note fell due. */
  readonly vencida: number
  /** When the first that was typed was made: his term begins then. */
  readonly anotado: number
}

const NUNCA = Number.POSITIVE_INFINITY
const momento = (fecha: string | null) => (fecha ? Date.parse(fecha) : NUNCA)

interface NotasDebidas {
  /** When the first of them fell due, or will. */
  desde: number
  cuantas: number
  saldo: number
}

/** Who owes the shop, how much and for how long. */
export class Cartera {
  readonly lista: ListaFiltrada<Cliente>
  /** What is open on his tape, by the customer's UUID. */
  private cargos: ReadonlyMap<string, CargosAbiertos> = new Map()
  /** Until the notes are read nobody seems to have any. */
  leida = false
  /** Ends then, too. */
  readonly carga: Promise<void>
  readonly #soltar: (() => void)[]

  /** `conTodos`: by his name anybody is found, for his old payments. */
  constructor(private readonly conTodos = false) {
    const perfiles = obtenerPerfilesTaller()
    this.lista = new ListaFiltrada<Cliente>({
      fuente: () => {
        const { cargada, falla } = buscar('ListaClientes')
        return { todos: [...this.deudores, ...this.conNotaPagada, ...this.alCorriente], cargada, falla }
      },
      texto: cliente => [
        cliente.aliasCliente,
        cliente.nombreCliente,
        cliente.nombreFacturacion,
        String(cliente.idCliente),
        cliente.telefonoCliente,
        ...(perfiles.unidades.get(cliente.idUuid) ?? []),
      ],
      textoCon: () => [perfiles.unidades],
      // Somebody comes with his note in his hand.
      ademas: ({ idCliente }) => this.porFolio.has(idCliente),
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
    makeAutoObservable<this, 'cargos' | 'conTodos'>(this, {
      lista: false,
      carga: false,
      conTodos: false,
      diasAtraso: false,
      cargos: observableRef,
    })
    const { lista } = this
    this.#soltar = [
      alCambiarCuentas('cliente', () => this.leerCargos()),
      reaction(
        () => lista.busqueda.trim(),
        buscado => void traerPorFolio(buscado, () => buscado === lista.busqueda.trim()),
        { delay: PAUSA_MS },
      ),
    ]
    this.carga = this.leerCargos()
  }

  private async leerCargos(): Promise<void> {
    try {
      // Their notes are counted, however old.
      await Promise.all([buscar('ListaClientes').carga, buscar('ListaVentas').traerPorCobrar()])
      if (this.conTodos) alistarTextos(obtenerServicioClientes().paraElegir)
      const sinNota = this.deudores.filter(
        uno => uno.deudaCliente > (this.notas.get(uno.idCliente)?.saldo ?? 0) + 0.009,
      )
      const filas = await exigirBase().consultar<{
        de: string
        vencida: string | null
        anotado: string | null
      }>(CARGOS_ABIERTOS, [JSON.stringify(sinNota.map(({ idUuid }) => idUuid))])
      runInAction(() => {
        this.cargos = new Map(
          filas.map(({ de, vencida, anotado }) => [
            de,
            { vencida: momento(vencida), anotado: momento(anotado) },
          ]),
        )
        this.leida = true
      })
    } catch (error) {
      void avisoError('No se pudo leer desde cuándo se debe.', { titulo: 'Cobranza', error })
    }
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }

  get deudores(): readonly Cliente[] {
    return buscar('ListaClientes').todos.filter(({ deudaCliente }) => deudaCliente > 0.009)
  }

  /** What the largest debtor owes: the others are measured by it. */
  get mayorDeuda(): number {
    return this.deudores.reduce((mayor, { deudaCliente }) => Math.max(mayor, deudaCliente), 0)
  }

  /**
   * The note that is searched for by its folio, by customer: whoever has typed all of its number means that one, not a later one in which
   * it stands, too. One that is paid has to be named whole: half a folio is a part of thousands.
   */
  private get porFolio(): ReadonlyMap<number, ResumenVenta> {
    const buscado = this.lista.busqueda.trim().toUpperCase()
    if (!/\d/.test(buscado)) return new Map()
    const suyo = (venta: ResumenVenta) =>
      esVenta(venta) &&
      !estaCancelada(venta) &&
      (seDebe(venta) ? venta.folio.toUpperCase().includes(buscado) : seFio(venta) && esFolio(venta, buscado))
    const halladas = buscar('ListaVentas').todos.filter(suyo)
    const esEntera = (venta: ResumenVenta) => esFolio(venta, buscado)
    // The last one counts.
    const enOrden = [
      ...halladas.filter(venta => !esEntera(venta)),
      ...halladas.filter(venta => esEntera(venta) && !seDebe(venta)),
      ...halladas.filter(venta => esEntera(venta) && seDebe(venta)),
    ]
    return new Map(enOrden.flatMap(venta => (venta.idCliente ? [[venta.idCliente, venta]] : [])))
  }

  notaBuscada({ idCliente }: Cliente): ResumenVenta | undefined {
    return this.porFolio.get(idCliente)
  }

  /** Who owes nothing, but has the note that is searched for. */
  private get conNotaPagada(): readonly Cliente[] {
    return [...this.porFolio.keys()].flatMap(idCliente => {
      const cliente = buscar('ListaClientes').porNumero(idCliente)
      return cliente && cliente.deudaCliente <= 0.009 ? cliente : []
    })
  }

  /** Who owes nothing, and is asked for by his name. */
  private get alCorriente(): readonly Cliente[] {
    const buscado = this.lista.busqueda.trim()
    if (!this.conTodos || !buscado) return []
    return filtrarClientes(obtenerServicioClientes().paraElegir, buscado)
      .filter(({ idCliente, deudaCliente }) => deudaCliente <= 0.009 && !this.porFolio.has(idCliente))
      .slice(0, MAXIMO_AL_CORRIENTE)
  }

  private get notas(): ReadonlyMap<number, NotasDebidas> {
    const notas = new Map<number, NotasDebidas>()
    for (const venta of buscar('ListaVentas').todos) {
      if (!venta.idCliente || !seDebe(venta) || !esVenta(venta) || estaCancelada(venta)) continue
      const dia = debidaDesde(venta)?.getTime() ?? NUNCA
      const { desde = dia, cuantas = 0, saldo = 0 } = notas.get(venta.idCliente) ?? {}
      notas.set(venta.idCliente, {
        desde: Math.min(desde, dia),
        cuantas: cuantas + 1,
        saldo: saldo + venta.saldoPendiente,
      })
    }
    return notas
  }

  notasDe({ idCliente }: Cliente): number {
    return this.notas.get(idCliente)?.cuantas ?? 0
  }

  /** When the first open charge of each tape falls due, by the customer's UUID: he has as many days for it as for a note. */
  private get vencenCintas(): ReadonlyMap<string, number> {
    const plazos = new Map(obtenerPerfilesTaller().todos.map(uno => [uno.cliente, uno.diasCredito]))
    return new Map(
      [...this.cargos].map(([uuid, { vencida, anotado }]) => [
        uuid,
        Math.min(vencida, anotado + (plazos.get(uuid) ?? SIN_PERFIL.diasCredito) * MS_DIA),
      ]),
    )
  }

  /**
   * Of all debtors, by UUID: how many days ago the first thing that he hasn't paid fell due; a note without a term did so on its
   * own day. Reckoned once for order, filters and rows.
   */
  private get atrasos(): ReadonlyMap<string, number> {
    const dia = hoy().setHours(0, 0, 0, 0)
    const { vencenCintas } = this
    return new Map(
      this.deudores.flatMap(cliente => {
        const desde = Math.min(
          this.notas.get(cliente.idCliente)?.desde ?? NUNCA,
          vencenCintas.get(cliente.idUuid) ?? NUNCA,
        )
        const dias = desde < dia ? Math.round((dia - new Date(desde).setHours(0, 0, 0, 0)) / MS_DIA) : 0
        return dias > 0 ? [[cliente.idUuid, dias]] : []
      }),
    )
  }

  diasAtraso = ({ idUuid }: Pick<Cliente, 'idUuid'>): number => this.atrasos.get(idUuid) ?? 0
}
