import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { exigirBase } from '#data/database/BaseLocal'
import { deCinta } from '#data/database/indices'
import { leerFechaFlexible, leerJson, leerObjeto, leerTexto, redondear2 } from '#data/database/valores'
import { alCambiarCuentas } from '#data/ledger/alCambiarCuentas'
import { avisoError } from '#ui/dialogs/avisos'
import { type FiltroLista, ListaFiltrada } from '#ui/lists/ListaFiltrada'

/** A movement of anybody's account. */
export interface MovimientoHistorial {
  /** Of the row that counts. */
  readonly idUuid: string
  /** Whose account it is (UUID). */
  readonly de: string
  readonly cantidad: number
  readonly tipo: string
  readonly metodo: string
  readonly concepto: string
  readonly grupo: string
  readonly fuente: string
  readonly usuario: string
  readonly fecha?: Date
  readonly anulado: boolean
  readonly automatico: boolean
  /** UUID of the document on which it was invoiced. */
  readonly factura: string
}

/** As the ledger calls them, which rows of it, and where the rest of them is told. */
const CUENTAS = {
  cinta: ['cliente', deCinta, "sync_hecho d ON d.tabla = 'abonos' AND d.id = l.id"],
  deudas: [
    'proveedor',
    "cuenta = 'proveedor'",
    "sync_hecho d ON d.tabla = 'movimientos_deuda' AND d.id = l.id",
  ],
  ahorros: [
    'ahorro',
    "cuenta = 'ahorro'",
    "registros_locales d ON d.tipo = 'ahorro_movimiento' AND d.id = l.id",
  ],
} as const

const PRIMEROS = 300
/** Whoever looks for something older has a year's statement for it. */
const TODOS = 50_000

type Elecciones = ConstructorParameters<typeof ListaFiltrada<MovimientoHistorial>>[0]['elecciones']

interface OpcionesHistorial {
  /** Who it is; nobody may see what has no name here. */
  nombre: (de: string) => string | undefined
  /** What kind of movement it was, in words. */
  etiqueta: (movimiento: MovimientoHistorial) => string
  filtros: readonly FiltroLista<MovimientoHistorial>[]
  elecciones?: Elecciones
  /** Of this account alone (UUID): its newest movements, not everybody's. */
  solo?: string
}

/** The movements of all accounts of a kind, the newest first; older ones follow as soon as somebody looks for them. */
export class HistorialMovimientos {
  todos: readonly MovimientoHistorial[] = []
  cargada = false
  falla: string | undefined = undefined
  hayMas = true
  readonly lista: ListaFiltrada<MovimientoHistorial>
  readonly nombre: OpcionesHistorial['nombre']
  readonly etiqueta: OpcionesHistorial['etiqueta']
  private cuantos: number
  private readonly solo: string
  readonly #soltar: (() => void)[]

  constructor(
    private readonly cuenta: keyof typeof CUENTAS,
    { nombre, etiqueta, filtros, elecciones, solo = '' }: OpcionesHistorial,
  ) {
    makeAutoObservable<this, 'cuenta'>(
      this,
      { todos: observableRef, lista: false, nombre: false, etiqueta: false, cuenta: false },
      { autoBind: true },
    )
    this.solo = solo
    // Few, and whoever looks for a pot chooses it among those that ever moved.
    this.cuantos = cuenta === 'ahorros' ? TODOS : PRIMEROS
    this.nombre = nombre
    this.etiqueta = etiqueta
    this.lista = new ListaFiltrada<MovimientoHistorial>({
      fuente: () => this,
      entra: ({ de }) => nombre(de) !== undefined,
      texto: uno => [
        nombre(uno.de),
        uno.concepto,
        uno.grupo,
        etiqueta(uno),
        uno.usuario,
        Math.abs(uno.cantidad),
      ],
      fecha: ({ fecha }) => fecha,
      filtros,
      elecciones,
    })
    this.#soltar = [
      alCambiarCuentas(CUENTAS[cuenta][0], this.leer),
      reaction(
        () => this.lista.filtrada,
        busca => {
          if (busca) void this.traerMas()
        },
      ),
    ]
    void this.leer()
  }

  async traerMas(): Promise<void> {
    if (!this.hayMas || this.cuantos === TODOS) return
    this.cuantos = TODOS
    await this.leer()
  }

  private async leer(): Promise<void> {
    const [, donde, detalle] = CUENTAS[this.cuenta]
    const { cuantos } = this
    try {
      const filas = await exigirBase().consultar<Record<string, string | number | null>>(
        `SELECT l.*, d.json FROM (SELECT rowid orden, id, de, cantidad, tipo, motivo, nota, usuario, fecha, vale
           FROM libro WHERE ${donde} ${this.solo && 'AND de = ?'} ORDER BY fecha DESC, rowid DESC LIMIT ?) l
         LEFT JOIN ${detalle} ORDER BY l.fecha DESC, l.orden DESC`,
        [...(this.solo ? [this.solo] : []), cuantos],
      )
      runInAction(() => {
        // Whoever has asked for more meanwhile gets those.
        if (cuantos < this.cuantos) return
        this.todos = filas.map(leerMovimiento)
        this.hayMas = filas.length === cuantos && cuantos < TODOS
        this.cargada = true
        this.falla = undefined
      })
    } catch (error) {
      const falla = 'No se pudo leer el historial.'
      runInAction(() => {
        this.falla = falla
      })
      void avisoError(falla, { error })
    }
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }
}

function leerMovimiento(fila: Record<string, string | number | null>): MovimientoHistorial {
  const detalle = leerObjeto(leerJson(fila.json))
  // A line that was put right says so in its row alone.
  const concepto = leerTexto(detalle.nota ?? fila.nota)
  return {
    idUuid: leerTexto(fila.id),
    de: leerTexto(fila.de),
    cantidad: redondear2(Number(fila.cantidad)),
    tipo: leerTexto(fila.tipo),
    metodo: leerTexto(fila.motivo) || leerTexto(detalle.forma_pago),
    concepto: concepto.trim() || leerTexto(detalle.texto_captura),
    grupo: leerTexto(detalle.grupo).trim(),
    fuente: leerTexto(detalle.fuente),
    usuario: leerTexto(fila.usuario),
    fecha: leerFechaFlexible(fila.fecha),
    anulado: fila.vale === 0,
    automatico: leerTexto(detalle.id_cargo_auto) !== '',
    factura: leerTexto(detalle.id_factura),
  }
}
