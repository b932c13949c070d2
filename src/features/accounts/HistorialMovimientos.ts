import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { exigirBase } from '#data/database/BaseLocal'
import { folioDeUuid } from '#data/database/ids'
import { deCinta } from '#data/database/indices'
import { leerFechaFlexible, leerJson, leerObjeto, leerTexto, redondear2 } from '#data/database/valores'
import { alCambiarCuentas } from '#data/ledger/alCambiarCuentas'
import { alCambiarTabla } from '#data/sync/Cambios'
import { avisoError } from '#ui/dialogs/avisos'
import { type FiltroLista, ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { conceptoVisible } from './tape/leerCargo'
import { guardados } from './tape/RenglonCinta'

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
  /** When it was taken back, and who agreed. */
  readonly anulacion: string
  readonly automatico: boolean
  /** It is paid and was put away: on its tape it is out of sight. */
  readonly archivado: boolean
  /** UUID of the document on which it was invoiced. */
  readonly factura: string
}

/** As the ledger calls them, which rows of it, and where the rest of them is told. */
const CUENTAS = {
  cinta: { cuenta: 'cliente', donde: deCinta, en: 'sync_hecho', clase: 'tabla', clases: ['abonos'] },
  deudas: {
    cuenta: 'proveedor',
    donde: "cuenta = 'proveedor'",
    en: 'sync_hecho',
    clase: 'tabla',
    clases: ['movimientos_deuda', 'compras'],
  },
  ahorros: {
    cuenta: 'ahorro',
    donde: "cuenta = 'ahorro'",
    en: 'registros_locales',
    clase: 'tipo',
    clases: ['ahorro_movimiento'],
  },
} as const

/** What the invoice or receipt of a purchase is called. */
export const papelDeCompra = (id: string, compra: Record<string, unknown>): string =>
  leerTexto(compra.folio_proveedor).trim() || leerTexto(compra.folio).trim() || `#${folioDeUuid(id)}`

const PRIMEROS = 300
/** Whoever looks for something older has a year's statement for it. */
const TODOS = 50_000

type Elecciones = ConstructorParameters<typeof ListaFiltrada<MovimientoHistorial>>[0]['elecciones']

interface OpcionesHistorial {
  /** Who it is; nobody may see what has no name here. */
  nombre: (de: string) => string | undefined
  /** All else that somebody may look for him by. */
  otrosNombres?: (de: string) => string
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
  /** How many readings have begun, and the last one that is shown. */
  readonly #lecturas = { empezadas: 0, vista: 0 }

  constructor(
    private readonly cuenta: keyof typeof CUENTAS,
    { nombre, otrosNombres, etiqueta, filtros, elecciones, solo = '' }: OpcionesHistorial,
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
        otrosNombres?.(uno.de),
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
    const { en, clase, clases } = CUENTAS[cuenta]
    const suyas: readonly unknown[] = clases
    this.#soltar = [
      alCambiarCuentas(CUENTAS[cuenta].cuenta, this.leer),
      // Its sum stays the same where a line gets other words, or another subgroup.
      alCambiarTabla(en, ({ guardadas }) => {
        if (guardadas.some(fila => suyas.includes(fila[clase]))) void this.leer()
      }),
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

  /** After a failure. */
  reintentar(): Promise<void> {
    this.falla = undefined
    return this.leer()
  }

  private async leer(): Promise<void> {
    const { donde, en, clase, clases } = CUENTAS[this.cuenta]
    const { cuantos } = this
    const lectura = ++this.#lecturas.empezadas
    try {
      const filas = await exigirBase().consultar<Fila>(
        `SELECT l.*, d.json FROM (SELECT rowid orden, id, de, cantidad, tipo, motivo, nota, usuario, fecha, vale
           FROM libro WHERE ${donde} ${this.solo && 'AND de = ?'} ORDER BY fecha DESC, rowid DESC LIMIT ?) l
         LEFT JOIN ${en} d ON d.${clase} IN (${clases.map(una => `'${una}'`).join(', ')}) AND d.id = l.id
         ORDER BY l.fecha DESC, l.orden DESC`,
        [...(this.solo ? [this.solo] : []), cuantos],
      )
      const todos = await leerMovimientos(filas)
      runInAction(() => {
        // Whoever has asked for more meanwhile gets those. During a download there is always a newer one on its way.
        if (cuantos < this.cuantos || lectura < this.#lecturas.vista) return
        this.#lecturas.vista = lectura
        this.todos = todos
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

type Fila = Record<string, string | number | null>

/** What was put away together comes to so much, with what is older than all that is read here. */
const ARCHIVADO = `SELECT s.json ->> '$.archivo' archivo, sum(l.cantidad) monto
  FROM libro l CROSS JOIN sync_hecho s ON s.tabla = 'abonos' AND s.id = l.id
  WHERE l.de IN (SELECT value FROM json_each(?)) AND l.cuenta = 'cliente' AND l.vale = 1
    AND s.json ->> '$.archivo' IN (SELECT value FROM json_each(?)) GROUP BY 1`

async function leerMovimientos(filas: readonly Fila[]): Promise<MovimientoHistorial[]> {
  const leidos = filas.map(leerMovimiento)
  const vivos = leidos.filter(({ anulado, archivo }) => !anulado && archivo)
  const aqui = guardados(vivos.map(({ archivo, cantidad }) => ({ archivo, monto: cantidad })))
  const aMedias = vivos.filter(({ archivo }) => !aqui.has(archivo))
  const unicos = (textos: string[]) => JSON.stringify([...new Set(textos)])
  const fuera = aMedias.length
    ? guardados(
        await exigirBase().consultar<{ archivo: string; monto: number }>(ARCHIVADO, [
          unicos(aMedias.map(({ de }) => de)),
          unicos(aMedias.map(({ archivo }) => archivo)),
        ]),
      )
    : aqui
  return leidos.map(({ archivo, ...uno }) => ({
    ...uno,
    archivado: !uno.anulado && (aqui.has(archivo) || fuera.has(archivo)),
  }))
}

function leerMovimiento(fila: Fila): Omit<MovimientoHistorial, 'archivado'> & { archivo: string } {
  const detalle = leerObjeto(leerJson(fila.json))
  const [id, asentado] = [leerTexto(fila.id), leerTexto(fila.tipo)]
  // A line that was put right says so in its row alone.
  const nota = leerTexto(detalle.nota ?? fila.nota).trim()
  const concepto =
    asentado === 'COMPRA'
      ? papelDeCompra(id, detalle)
      : nota || conceptoVisible('', leerTexto(detalle.texto_captura))
  return {
    idUuid: id,
    de: leerTexto(fila.de),
    cantidad: redondear2(Number(fila.cantidad)),
    // What was owed more and is a correction now, or the other way round.
    tipo:
      asentado === 'CARGO' || asentado === 'AJUSTE'
        ? leerTexto(detalle.tipo).toUpperCase() || asentado
        : asentado,
    metodo: leerTexto(fila.motivo) || leerTexto(detalle.forma_pago),
    concepto,
    grupo: leerTexto(detalle.grupo).trim(),
    fuente: leerTexto(detalle.fuente),
    usuario: leerTexto(fila.usuario),
    fecha: leerFechaFlexible(fila.fecha),
    anulado: fila.vale === 0,
    anulacion: leerTexto(detalle.anulacion),
    automatico: leerTexto(detalle.id_cargo_auto) !== '',
    factura: leerTexto(detalle.id_factura),
    archivo: leerTexto(detalle.archivo),
  }
}
