import {
  CLASES,
  CLIENTES,
  type Clase,
  type Cliente,
  CUESTA,
  PAGA,
  PROVEEDORES,
  type Proveedor,
  RENTA,
} from './surtido'

/** Pieces that went from a shelf, and are put back there when it is taken back. */
export interface Movida {
  readonly clase: Clase
  readonly talla: string
  readonly sucursal: string
  readonly cantidad: number
  readonly lote?: string
  readonly series: readonly string[]
  /** What he paid for each, where it wasn't what it costs. */
  readonly pagada?: number
}

export interface Nota {
  movidas: readonly Movida[]
  quien: Cliente
  total: number
  debe: number
  readonly aCredito: boolean
  /** What he has paid of it with money that he had left here. */
  deSaldo: number
  /** Old parts that he still has to bring, and those for which he got his money back. */
  cascos: number
  traidos: number
  /** Where it was sold. */
  readonly caja: number
  /** Cash that each drawer has of it. */
  efectivo: readonly Pago[]
  /** What ended with it, and is open again where it is cancelled. */
  readonly apartado?: string
}

/** Cash, and in whose drawer it lies. */
export interface Pago {
  /** UUID of a payment on credit; nothing for what was paid at once. */
  readonly abono?: string
  readonly caja: number
  readonly monto: number
}

/** Goods that came together. */
export interface Lote {
  readonly id: string
  readonly clase: Clase
  readonly talla: string
  /** It may turn out later whose they are. */
  consignacion?: string
  /** What customers paid for them, and still hold; of that, what its producer was paid for. */
  vendido: number
  liquidado: number
  readonly en: Map<string, number>
}

/** What a customer wants, and may get at whatever branch he comes to. */
export interface Pedido {
  readonly quien: Cliente
  readonly clase: Clase
  readonly talla: string
  readonly cantidad: number
}

/** Put aside, ordered, gathered at the counter, or used for a job: all end with a sale. */
export interface Apartado extends Pedido {
  readonly tipo: 'apartado' | 'encargo' | 'nota' | 'hoja'
  readonly anticipo: number
  /** Where he paid it. */
  readonly caja: number
  estado: 'abierto' | 'entregado' | 'cancelado'
}

export interface Consignacion {
  readonly comision: number
  readonly gastos: number
  /** What he got, once he was paid. */
  pagado?: number
}

/** How many of a line of an order are wanted, and how many have come. */
export interface Pedida {
  readonly clase: Clase
  readonly talla: string
  readonly cantidad: number
  recibida: number
}

/** Goods from a supplier. */
export interface Ingreso {
  readonly quien: Proveedor
  readonly movidas: readonly Movida[]
  readonly total: number
  readonly aCredito: boolean
  readonly deEfectivo: number
  readonly idPedido?: string
}

/** Goods back to a supplier. */
export interface Devolucion {
  readonly quien: Proveedor
  readonly movida: Movida
  readonly total: number
  readonly enEfectivo: boolean
}

/** What a customer took on his tape. */
export interface Llevado {
  readonly quien: Cliente
  readonly movidas: readonly Movida[]
}

/** What a customer brought back, and what he got for it. */
export interface Cambio {
  readonly vuelve: Movida
  readonly sale?: Movida
  /** Nobody can have it any more. */
  readonly danada: boolean
  /** He left it here, as whose. */
  readonly enSaldoDe?: Cliente
}

/** What somebody owes every week from then on. */
export interface Renta {
  readonly quien: Cliente
  /** 1 is Monday. */
  readonly diaSemana: number
  readonly desde: Date
  /** How often it has been written down. */
  veces: number
}

/** Crates that somebody has of ours, and what he left for them. */
export interface Prestados {
  cantidad: number
  deposito: number
}

export const centavos = (monto: number) => Math.round(monto * 100 + (monto < 0 ? -1e-6 : 1e-6)) / 100
const estante = (clase: Clase, talla: string, sucursal: string) => [clase, talla, sucursal].join('|')
const porNombre = <N extends string>(nombres: readonly N[]) =>
  Object.fromEntries(nombres.map(nombre => [nombre, 0])) as Record<N, number>

/** What somebody with a pencil writes down of all that happens in the shop, at whatever till: sums, and nothing that the program knows. */
export class Libreta {
  private readonly hay = new Map<string, number>()
  readonly lotes: Lote[] = []
  readonly series = new Map<string, string>()
  readonly notas = new Map<string, Nota>()
  readonly apartados = new Map<string, Apartado>()
  readonly cotizaciones = new Map<string, Pedido>()
  readonly cambios = new Map<string, Cambio>()
  readonly enCinta = new Map<string, Llevado>()
  readonly consignaciones = new Map<string, Consignacion>()
  private readonly costos = new WeakMap<Movida, number>()
  readonly rentas = new Map<string, Renta>()
  readonly pedidos = new Map<string, Pedida[]>()
  readonly ingresos = new Map<string, Ingreso>()
  readonly devoluciones = new Map<string, Devolucion>()
  /** Cash in each drawer. */
  readonly cajones: number[]
  readonly deben = porNombre(CLIENTES)
  readonly debemos = porNombre(PROVEEDORES)
  /** Money that customers left here. */
  readonly aFavor = porNombre(CLIENTES)
  readonly envases = Object.fromEntries(
    [...CLIENTES, ...PROVEEDORES].map(nombre => [nombre, { cantidad: 0, deposito: 0 }]),
  ) as Record<Cliente | Proveedor, Prestados>
  /** What is put aside at each till. */
  readonly ahorros: number[]
  vendido = 0
  costo = 0
  merma = 0
  gastos = 0
  retenido = 0
  ganadoEnCintas = 0
  /** What was changed at one till only, and at which: nobody changes it at another one that hasn't heard of it. */
  private tocado = new Map<string, number>()
  private numero = 0

  constructor(cajas: number) {
    this.cajones = Array.from({ length: cajas }, () => 0)
    this.ahorros = this.cajones.map(() => 0)
  }

  /** All tills know of everything. */
  alDia() {
    this.tocado = new Map()
  }

  get estaAlDia(): boolean {
    return this.tocado.size === 0
  }

  /** All that has fallen due by now. */
  cobrarRentas() {
    for (const renta of this.rentas.values()) {
      let veces = 0
      for (const dia = new Date(renta.desde); +dia <= Date.now(); dia.setDate(dia.getDate() + 1))
        if ((dia.getDay() || 7) === renta.diaSemana) veces++
      this.deben[renta.quien] = centavos(this.deben[renta.quien] + (veces - renta.veces) * RENTA)
      renta.veces = veces
    }
  }

  piezas = (movidas: readonly Movida[]) => movidas.reduce((suma, { cantidad }) => suma + cantidad, 0)
  importe = (movidas: readonly Movida[]) =>
    centavos(movidas.reduce((suma, { cantidad, pagada = PAGA }) => suma + cantidad * pagada, 0))

  lotesDe = (consignacion: string) => this.lotes.filter(lote => lote.consignacion === consignacion)

  /** Of what was settled before, all of which something is left or isn't paid for. */
  lotesPorSeguir = () =>
    this.lotes.filter(
      ({ consignacion = '', en, vendido, liquidado }) =>
        this.consignaciones.get(consignacion)?.pagado !== undefined &&
        (vendido !== liquidado || [...en.values()].reduce((suma, hay) => suma + hay, 0) > 0),
    )

  netoDe(consignacion: string): number {
    const { comision, gastos } = this.consignaciones.get(consignacion)!
    const vendido = this.lotesDe(consignacion).reduce((suma, lote) => suma + lote.vendido - lote.liquidado, 0)
    return centavos(vendido * (1 - comision / 100) - gastos)
  }

  sirve = (que: string, caja: number): boolean => (this.tocado.get(que) ?? caja) === caja

  tocar(que: string, caja: number) {
    this.tocado.set(que, this.sirve(que, caja) ? caja : -1)
  }

  /** Nobody else has changed it, and from now on only this till does. */
  mio(que: string, caja: number): boolean {
    const sirve = this.sirve(que, caja)
    if (sirve) this.tocar(que, caja)
    return sirve
  }

  nuevaSerie = () => `T-${++this.numero}`

  existencia = (clase: Clase, talla: string, sucursal: string) =>
    this.hay.get(estante(clase, talla, sucursal)) ?? 0

  /** Of all sizes: where two tills took the last ones of a size, there are fewer of the others. */
  existenciaDe = (clase: Clase, sucursal: string) =>
    CLASES[clase].tallas.reduce((suma, talla) => suma + this.existencia(clase, talla, sucursal), 0)

  /** 1 puts them there, -1 takes them away. */
  mover(movidas: readonly Movida[], signo: 1 | -1, caja: number) {
    for (const { clase, talla, sucursal, cantidad, lote, series } of movidas) {
      const cual = estante(clase, talla, sucursal)
      this.hay.set(cual, (this.hay.get(cual) ?? 0) + signo * cantidad)
      const suyo = this.lotes.find(({ id }) => id === lote)
      if (suyo) suyo.en.set(sucursal, (suyo.en.get(sucursal) ?? 0) + signo * cantidad)
      for (const serie of series) signo > 0 ? this.series.set(serie, sucursal) : this.series.delete(serie)
      // Whoever takes nails needn't know that others have taken some, too.
      const conLotes = series.length || this.lotes.some(otro => otro.clase === clase)
      if (signo > 0 || conLotes) this.tocar(clase + sucursal, caja)
      this.tocar(`contado ${clase + sucursal}`, caja)
    }
  }

  /** A producer gets a part of what was paid. */
  costoDe({ lote, pagada = PAGA }: Movida): number {
    const { consignacion = '' } = this.lotes.find(({ id }) => id === lote) ?? {}
    const suya = this.consignaciones.get(consignacion)
    return suya ? (pagada / 1.16) * (1 - suya.comision / 100) : CUESTA
  }

  /** What comes back had cost what it did on the day when it was sold. */
  costoAlVender(movida: Movida, signo: 1 | -1): number {
    if (signo > 0) this.costos.set(movida, this.costoDe(movida))
    return movida.cantidad * (this.costos.get(movida) ?? this.costoDe(movida))
  }

  /** A customer keeps them, or has brought them back. */
  anotarVenta(movidas: readonly Movida[], signo: 1 | -1) {
    for (const movida of movidas) {
      this.vendido = centavos(this.vendido + signo * this.importe([movida]))
      this.costo = centavos(this.costo + signo * this.costoAlVender(movida, signo))
      this.anotarAjenas([movida], signo)
    }
  }

  /** What a producer left is his until he is paid. */
  anotarAjenas(movidas: readonly Movida[], signo: 1 | -1) {
    for (const movida of movidas) {
      const suyo = this.lotes.find(({ id }) => id === movida.lote)
      if (suyo) suyo.vendido = centavos(suyo.vendido + signo * this.importe([movida]))
    }
  }

  /** What was somebody else's is owed to him, as if it had been sold. */
  perder(movida: Movida, esMerma = true) {
    if (esMerma) this.merma = centavos(this.merma + movida.cantidad * this.costoDe(movida))
    this.anotarAjenas([movida], 1)
  }

  /** What is left of one kind in a branch, in the order in which it goes: the shop's own first. */
  partes(clase: Clase, talla: string, sucursal: string): { lote?: string; cantidad: number }[] {
    const suyos = this.lotes.filter(
      lote => lote.clase === clase && lote.talla === talla && (lote.en.get(sucursal) ?? 0) > 0,
    )
    const enLotes = suyos.reduce((suma, { en }) => suma + en.get(sucursal)!, 0)
    const sueltas = this.existencia(clase, talla, sucursal) - enLotes
    // Where two tills sold the last one that lay loose, one of them was of the oldest batch.
    let deMas = Math.max(0, -sueltas)
    const quedan = (lotes: readonly Lote[]) =>
      lotes.flatMap(({ id, en }) => {
        const salieron = Math.min(deMas, en.get(sucursal)!)
        deMas -= salieron
        return { lote: id, cantidad: en.get(sucursal)! - salieron }
      })
    return [
      ...quedan(suyos.filter(({ consignacion }) => !consignacion)),
      { cantidad: Math.max(0, sueltas) },
      ...quedan(suyos.filter(({ consignacion }) => consignacion)),
    ].filter(({ cantidad }) => cantidad > 0)
  }

  /** So many pieces off a shelf, as they go. */
  repartir(clase: Clase, talla: string, sucursal: string, cantidad: number): Movida[] {
    const series = this.seriesEn(sucursal)
    let faltan = cantidad
    return this.partes(clase, talla, sucursal).flatMap(({ lote, cantidad: quedan }) => {
      const salen = Math.min(quedan, faltan)
      faltan -= salen
      if (!salen) return []
      return {
        clase,
        talla,
        sucursal,
        cantidad: salen,
        lote,
        series: clase === 'TALADRO' ? series.splice(0, salen) : [],
      }
    })
  }

  /** All these pieces lie where they came to, and this till knows it. */
  siguenAhi({ clase, talla, sucursal, cantidad, lote, series }: Movida, caja: number): boolean {
    const suyas = this.partes(clase, talla, sucursal).find(parte => parte.lote === lote)
    return (
      this.sirve(clase + sucursal, caja) &&
      (suyas?.cantidad ?? 0) >= cantidad &&
      series.every(serie => this.series.get(serie) === sucursal)
    )
  }

  seriesEn = (sucursal: string): string[] =>
    [...this.series].flatMap(([serie, suya]) => (suya === sucursal ? serie : []))

  /** Shelves of a branch with something on them, as far as this till knows of it. */
  llenos(sucursal: string, de: readonly Clase[], caja: number) {
    return de
      .filter(clase => this.sirve(clase + sucursal, caja))
      .flatMap(clase => CLASES[clase].tallas.map(talla => ({ clase, talla })))
      .filter(({ clase, talla }) => this.existencia(clase, talla, sucursal) > 0)
  }
}
