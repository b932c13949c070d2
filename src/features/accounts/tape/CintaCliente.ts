import { compareShallow, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { type AbonoVenta, efectoEnSaldo, estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import { comoSeLee } from '#business/document/comoSeLee'
import {
  type DetalleVenta,
  estaCancelada,
  esVenta,
  type ResumenVenta,
  seDebe,
} from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { nombreLineaConDetalle, nombreMovimiento } from '#business/document/textosDocumento'
import { importesConIva } from '#business/document/totales'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { redondear2 } from '#data/database/valores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { conAnteriores } from '#features/sales/conAnteriores'
import { buscar } from '#registry'
import { avisoError, avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { ivaElegido } from '../charges/ListaCargosAuto'
import { mismoNombre, obtenerSubgrupos } from '../ListaSubgrupos'
import { conceptoVisible, describirPiezas, sinSuDia } from './leerCargo'
import {
  gruposDe,
  leerRenglones,
  OTROS,
  type RenglonCinta,
  SALDO_ANTERIOR,
  seSumaIva,
  sumarRenglones,
} from './RenglonCinta'
import { renglonesSaldados } from './renglonesSaldados'
import { guardarPagados, type Subgrupo } from './subgrupos'

export const RESUMEN = 'Resumen'
/** It would look like something else on the tape. */
const RESERVADO = /^(resumen|notas|saldo anterior|venta #.*)$/i

/** Why a subgroup can't be called so; nothing where it can. */
export function fallaDeNombre(nombre: string): string | undefined {
  if (!nombre.trim()) return 'Escribe un nombre'
  return RESERVADO.test(nombre.trim()) ? 'Ese nombre está reservado' : undefined
}

export const etiquetaNota = ({ folio }: Pick<ResumenVenta, 'folio'>): string => `venta #${folio}`

/** In the summary his last notes are told in full, as far as a chat takes so long a text. */
const NOTAS_CONTADAS = 12
const RENGLONES_CONTADOS = 60

interface ParteDeCuenta {
  readonly nombre: string
  readonly total: number
  /** Of a note: when it was sold. */
  readonly fecha?: ResumenVenta['fechaDocumento']
}

interface PartePago {
  readonly grupo: string
  readonly monto: number
}

export interface NotaLeida {
  readonly nota: ResumenVenta
  /** Missing until it has been read. */
  readonly detalle?: DetalleVenta
}

/** All that one customer owes: lines as typed, in subgroups, and his unpaid notes beside them. */
export class CintaCliente {
  /** "Resumen", a note ("venta #12"), or the name of a subgroup. */
  elegido: string
  private leida = false
  /** The line that is being put right. */
  editado: RenglonCinta | undefined
  /** Lines that are paid and were put away are in sight, too. */
  conGuardados = false
  private renglones: readonly RenglonCinta[] = []
  /** All that is in a note, by its UUID. */
  private detalles: ReadonlyMap<string, DetalleVenta> = new Map()
  /** Which have been read, as they were then. */
  readonly #leidas = new WeakSet<ResumenVenta>()
  #guardando = false
  /** The line that was typed just now (UUID), as long as nobody has seen it. */
  #recien = ''
  readonly #soltar: (() => void)[]

  constructor(
    private readonly uuid: string,
    /**
     * `seEnvia`: the customer may be sent what is on it, his notes too. `aparte`: another page only tells what he owes on
     * it, and tidies up nothing that nobody sees there.
     */
    { grupo = '', seEnvia = false, aparte = false } = {},
  ) {
    this.elegido = grupo || RESUMEN
    makeAutoObservable<this, 'uuid' | 'renglones' | 'detalles'>(
      this,
      {
        uuid: false,
        renglones: observableRef,
        detalles: observableRef,
        editado: observableRef,
        mostrarNuevo: false,
      },
      { autoBind: true },
    )
    this.#soltar = [
      alCambiarTabla('sync_hecho', () => void this.leer()),
      // A note changes when something is paid on it, here or at another till.
      reaction(
        () => {
          const { nota, subgrupo, notas } = this
          if (nota) return [nota]
          return seEnvia && !subgrupo ? notas.slice(-NOTAS_CONTADAS) : []
        },
        notas => void this.leerNotas(notas),
        { equals: compareShallow, fireImmediately: true },
      ),
    ]
    void this.abrir(!aparte)
    // A note of long ago is still his.
    const { cliente } = this
    if (cliente) void conAnteriores(ventas => ventas.traerDeCliente(cliente.idCliente))
  }

  get cliente(): Cliente | undefined {
    return buscar('ListaClientes').porUuid(this.uuid)
  }

  private async abrir(ordena: boolean): Promise<void> {
    await this.leer()
    if (ordena) await this.guardarSaldados()
  }

  async leer(): Promise<void> {
    try {
      const renglones = await leerRenglones({ idUuid: this.uuid })
      runInAction(() => {
        this.renglones = renglones
        this.leida = true
        this.seguirEditado()
      })
      await obtenerSubgrupos().seguirRenglones(this.uuid, renglones)
    } catch (error) {
      void avisoError('No se pudo cargar la cinta', { titulo: 'Cinta', error })
    }
  }

  /** What was taken away can't be put right any more; with VAT or goods that it got meanwhile it still can. */
  private seguirEditado() {
    const { editado } = this
    const ahora = this.renglones.find(({ id }) => id === editado?.id)
    if (!ahora || ahora.captura === editado?.captura) this.editado = ahora
  }

  /** Before his notes are known, all that he owes for them looks like an old balance. */
  get cargada(): boolean {
    return this.leida && buscar('ListaVentas').cargada
  }

  /** Without those that were put away. What paid an old balance goes out of sight with it: no line stands against it. */
  private get vivos(): readonly RenglonCinta[] {
    const pagado = Math.abs(this.quedaDeAntes) < 0.01
    return this.renglones.filter(({ guardado, grupo }) => !guardado && !(pagado && grupo === SALDO_ANTERIOR))
  }

  private get visibles(): readonly RenglonCinta[] {
    return this.conGuardados ? this.renglones : this.vivos
  }

  get hayGuardados(): boolean {
    return this.vivos.length < this.renglones.length
  }

  get subgrupos(): readonly Subgrupo[] {
    const propios = obtenerSubgrupos().por('cuenta', this.uuid)
    const nombres = new Set([
      ...this.visibles.map(({ grupo }) => grupo),
      ...gruposDe(this.renglones),
      ...propios.map(({ nombre }) => nombre),
    ])
    return [...nombres].map(nombre => {
      const todos = this.renglones.filter(({ grupo }) => grupo === nombre)
      const renglones = this.visibles.filter(({ grupo }) => grupo === nombre)
      const vivos = renglones.filter(({ guardado }) => !guardado)
      const deAntes = nombre === SALDO_ANTERIOR && this.cargada ? this.anterior : 0
      return {
        nombre,
        renglones,
        todos,
        total: redondear2(deAntes + sumarRenglones(renglones)),
        deAntes,
        iva: redondear2(vivos.reduce((suma, { iva }) => suma + iva, 0)),
        conIva: seSumaIva(todos, ivaElegido(this.uuid, nombre)),
      }
    })
  }

  /** Into which a line can be typed: what he owed before the books began is only paid. */
  get abiertos(): readonly Subgrupo[] {
    return this.subgrupos.filter(({ nombre }) => nombre !== SALDO_ANTERIOR)
  }

  /** The one that is open; nothing in the summary. */
  get subgrupo(): Subgrupo | undefined {
    return this.subgrupos.find(({ nombre }) => nombre === this.elegido)
  }

  /** The note that is open. */
  get nota(): ResumenVenta | undefined {
    return this.notas.find(nota => etiquetaNota(nota) === this.elegido)
  }

  /** With all that is in it. */
  get detalle(): DetalleVenta | undefined {
    return this.nota && this.detalleDe(this.nota)
  }

  /** Where a new line goes. */
  get destino(): string {
    return this.abiertos.find(({ nombre }) => nombre === this.elegido)?.nombre ?? OTROS
  }

  /** In the summary nobody says what is paid: where too little is owed, it is what comes to just that, or to more. */
  private destinoDePago(monto: number): string {
    const { destino, abiertos, subgrupo } = this
    if (subgrupo) return subgrupo.nombre
    const anterior = { nombre: SALDO_ANTERIOR, total: this.cargada ? this.anteriorPorCobrar : 0 }
    const alcanza = [...abiertos, anterior].filter(({ total }) => total > monto - 0.01)
    if (alcanza.some(({ nombre }) => nombre === destino)) return destino
    return (alcanza.find(({ total }) => total < monto + 0.01) ?? alcanza[0])?.nombre ?? destino
  }

  /**
   * Where money goes that is typed into `grupo`. What is more than his lines come to pays what he owed before the books began: that has
   * none, and both would stand there for ever.
   */
  repartirPago(monto: number, grupo: string): readonly [PartePago, PartePago?] {
    const debeEn = (cual: string) => this.subgrupos.find(({ nombre }) => nombre === cual)?.total ?? 0
    const anterior = this.cargada ? this.anteriorPorCobrar : 0
    const deAntes = { grupo: SALDO_ANTERIOR, monto }
    // Where nothing is owed it would pay the next charge, and the old balance would stay.
    if (debeEn(grupo) <= 0.009 && monto <= anterior + 0.005) return [deAntes]
    const elegido = grupo === this.destino ? this.destinoDePago(monto) : grupo
    const esDeAntes = elegido === SALDO_ANTERIOR
    if (esDeAntes && monto <= Math.max(debeEn(elegido), anterior) + 0.005) return [deAntes]
    const enLineas = Math.max(0, redondear2(this.sinNota - anterior))
    const resto = this.cargada ? redondear2(monto - enLineas) : 0
    const pagado = {
      grupo: esDeAntes ? this.destino : elegido,
      monto: redondear2(monto - Math.max(0, resto)),
    }
    return resto > 0 ? [pagado, { ...deAntes, monto: resto }] : [pagado]
  }

  get destinoConIva(): boolean {
    return this.subgrupos.find(({ nombre }) => nombre === this.destino)?.conIva ?? false
  }

  /** Unpaid ones, the oldest first. */
  get notas(): readonly ResumenVenta[] {
    return buscar('ListaVentas')
      .deCliente(this.cliente?.idCliente ?? 0)
      .filter(venta => esVenta(venta) && !estaCancelada(venta) && seDebe(venta))
      .sort((una, otra) => Number(una.fechaDocumento ?? 0) - Number(otra.fechaDocumento ?? 0))
  }

  /** Below 0 he has paid more than he owed. */
  get total(): number {
    return this.cliente ? buscar('ListaClientes').cuentaDe(this.cliente) : 0
  }

  /** With all that is on them: the one that is open or, in the summary, the newest. */
  get notasALaVista(): readonly NotaLeida[] {
    const { nota, detalle, subgrupo } = this
    if (nota) return [{ nota, detalle }]
    if (subgrupo) return []
    const leidas: NotaLeida[] = []
    let renglones = 0
    for (const una of this.notas.toReversed()) {
      const suyo = this.detalleDe(una)
      if (!suyo) continue
      renglones += notaEnCinta(una, suyo).length + 1
      if (renglones > RENGLONES_CONTADOS) break
      leidas.unshift({ nota: una, detalle: suyo })
    }
    return leidas
  }

  /** What he owes beside his notes: it is paid here, and a note on its own page, or it would stay open for ever. */
  get sinNota(): number {
    return redondear2(this.total - this.notas.reduce((suma, { saldoPendiente }) => suma + saldoPendiente, 0))
  }

  /** What there is to collect of a subgroup: he may have paid too much elsewhere on his tape, or on a note. */
  porPagar({ total }: Pick<Subgrupo, 'total'>): number {
    return Math.max(0, Math.min(total, this.total, this.sinNota))
  }

  /** What the ledger has beside lines and notes: what he owed before the books began, or paid beyond a note. */
  get anterior(): number {
    return redondear2(this.sinNota - sumarRenglones(this.renglones))
  }

  private get quedaDeAntes(): number {
    return redondear2(
      this.anterior + sumarRenglones(this.renglones.filter(({ grupo }) => grupo === SALDO_ANTERIOR)),
    )
  }

  /** What is left to be paid of it: it has no line, and what was paid since stands elsewhere. */
  get anteriorPorCobrar(): number {
    const conRenglon = this.abiertos.reduce((suma, { total }) => suma + Math.max(0, total), 0)
    return Math.max(0, redondear2(Math.min(this.anterior, this.sinNota - conRenglon)))
  }

  /** All that the total is made of: subgroups, notes and what there was before. */
  get partes(): readonly ParteDeCuenta[] {
    const anterior = this.quedaDeAntes
    return [
      ...this.abiertos,
      ...this.notas.map(nota => ({
        nombre: etiquetaNota(nota),
        total: nota.saldoPendiente,
        fecha: nota.fechaDocumento,
      })),
      { nombre: anterior < 0 ? 'Pagado de más' : SALDO_ANTERIOR, total: anterior },
    ].filter(({ total }) => Math.abs(total) > 0.009)
  }

  /** Lines that have been paid and are still in sight. */
  get saldados(): ReadonlySet<string> {
    const vivos = this.vivos.filter(({ grupo }) => grupo !== SALDO_ANTERIOR)
    const grupos = new Set(vivos.map(({ grupo }) => grupo))
    return renglonesSaldados([...grupos].map(grupo => vivos.filter(uno => uno.grupo === grupo)))
  }

  /** Puts what is paid away, and says so; whoever only reads changes nothing. The answer is how many lines that were. */
  async guardarSaldados(): Promise<number> {
    const { cliente, saldados } = this
    if (!cliente || !saldados.size || this.#guardando || !llevaCuentas()) return 0
    this.#guardando = true
    try {
      const cuantos = await guardarPagados(cliente, saldados)
      if (cuantos) this.decirGuardados(cuantos)
      return cuantos
    } finally {
      this.#guardando = false
    }
  }

  /** Where they went is one press away, as long as this tape is open. */
  private decirGuardados(cuantos: number) {
    const mensaje =
      cuantos === 1 ? 'Se archivó 1 renglón ya pagado' : `Se archivaron ${cuantos} renglones ya pagados`
    const accion = { etiqueta: 'Ver archivados', alPresionar: () => this.verGuardados(true) }
    mostrarBannerAviso({ titulo: 'Cinta', mensaje, tono: 'exito', accion, segundos: 5 })
    this.#soltar.push(() => avisos.retirar(mensaje))
  }

  /** As on an adding machine, what was typed last is in view, also on a long tape. */
  alAnotar(id: string) {
    this.#recien = id
  }

  mostrarNuevo({ id }: Pick<RenglonCinta, 'id'>, fila: Element) {
    if (id !== this.#recien) return
    this.#recien = ''
    fila.scrollIntoView({ block: 'nearest' })
  }

  verGuardados(ver: boolean) {
    this.conGuardados = ver
  }

  elegir(nombre: string) {
    this.elegido = nombre
    this.editado = undefined
  }

  editar(renglon: RenglonCinta | undefined) {
    this.editado = renglon
  }

  detalleDe({ idUuid }: ResumenVenta): DetalleVenta | undefined {
    return this.detalles.get(idUuid)
  }

  private async leerNotas(notas: readonly ResumenVenta[]): Promise<void> {
    for (const nota of notas) {
      if (this.#leidas.has(nota)) continue
      this.#leidas.add(nota)
      try {
        const detalle = await buscar('ServicioVentas').cargarVentaLocal(nota.idUuid)
        if (!detalle) continue
        runInAction(() => {
          this.detalles = new Map(this.detalles).set(nota.idUuid, detalle)
        })
      } catch (error) {
        this.#leidas.delete(nota)
        // In the summary there is still what it comes to.
        if (this.nota?.idUuid === nota.idUuid)
          void avisoError('No se pudo cargar el detalle de la venta', { titulo: 'Cinta', error })
      }
    }
  }

  async abrirSubgrupo(nombre: string): Promise<void> {
    const limpio = nombre.trim()
    const ya = this.subgrupos.find(uno => mismoNombre(uno.nombre, limpio))
    if (!ya) await obtenerSubgrupos().apartar(this.uuid, limpio)
    this.elegir(ya?.nombre ?? limpio)
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }
}

export const conSigno = (monto: number) => `${monto < 0 ? '-' : '+'} ${formatearDinero(Math.abs(monto))}`

export const textoRenglon = ({
  concepto,
  captura,
  monto,
}: Pick<RenglonCinta, 'concepto' | 'captura' | 'monto'>): string =>
  concepto || conceptoVisible(concepto, captura) || (monto < 0 ? 'Abono' : 'Cargo')

/** Where its date stands beside it, it needn't say the day, too. */
export const tituloRenglon = (
  renglon: Pick<RenglonCinta, 'concepto' | 'captura' | 'monto' | 'fecha'>,
): string => sinSuDia(textoRenglon(renglon), renglon.fecha)

/** Its VAT stands below, with that of the others; what was put away has none there, and comes to nothing with what paid it. */
export const importeVisible = ({ monto, iva, guardado }: RenglonCinta): number =>
  guardado ? monto : redondear2(monto - iva)

/** A line of the tape, as text and as picture: an amount and what it is. */
export interface LineaCinta {
  readonly monto?: number
  readonly texto: string
  readonly fuerte?: true
  /** A heading that isn't part of the sum. */
  readonly tenue?: true
  /** What it all comes to, or what was paid beyond: a picture has a colour for each. */
  readonly tono?: 'total' | 'favor'
  /** Parts what stands above it from another subgroup or note. */
  readonly corte?: true
}

const CORTE: LineaCinta = { texto: '-------', corte: true }

/** With what the lines of an old balance begin: there are only payments. */
export const textoDeAntes = ({ deAntes }: Pick<Subgrupo, 'deAntes'>): string =>
  deAntes < 0 ? 'Pagado de más' : 'Lo que debía'

/** "IVA 16%"; "IVA 16% sobre $400.00" where payments, or what has none on top, make the subtotal another one. */
export function etiquetaIva({
  renglones,
  total,
  iva,
}: Pick<Subgrupo, 'renglones' | 'total' | 'iva'>): string {
  const base = sumarRenglones(renglones.filter(uno => uno.iva > 0 && !uno.guardado)) - iva
  return iva && Math.abs(base + iva - total) > 0.009 ? `IVA 16% sobre ${formatearDinero(base)}` : 'IVA 16%'
}

const lineasDe = (subgrupo: Subgrupo): LineaCinta[] => {
  const { nombre, renglones, total, deAntes, iva, conIva: suma } = subgrupo
  return [
    { texto: nombre, fuerte: true },
    ...(deAntes ? [{ monto: deAntes, texto: textoDeAntes(subgrupo) }] : []),
    ...renglones.map(uno => ({ monto: importeVisible(uno), texto: textoRenglon(uno) })),
    ...(suma
      ? [
          { monto: redondear2(total - iva), texto: 'Subtotal' },
          { monto: iva, texto: etiquetaIva(subgrupo) },
          { monto: total, texto: `Total ${nombre}`, fuerte: true as const, tono: 'total' as const },
        ]
      : [{ monto: total, texto: `Subtotal ${nombre}`, fuerte: true as const }]),
  ]
}

/** With the price of each, where so many of them come to just that. */
function textoArticulo(linea: LineaDocumento, importe: number): string {
  const { cantidad } = linea
  const concepto = nombreLineaConDetalle(linea)
  const precio = redondear2(importe / cantidad)
  return (
    (redondear2(precio * cantidad) === importe && describirPiezas({ cantidad, precio, concepto })) ||
    `${cantidad === 1 ? '' : `${formatearCantidad(cantidad)} × `}${concepto}`
  )
}

const textoAbono = (abono: AbonoVenta): string =>
  [
    nombreMovimiento(abono),
    fechaCorta(abono.fechaAbono),
    textoMetodoPago(abono),
    // Whoever owes more than he bought is told what for, as his receipt does.
    abono.nota.trim() || abono.motivoAjuste.trim(),
  ]
    .filter(Boolean)
    .join(' ')

/** What is on a note, what each thing costs the customer, what it comes to, and what he paid of it. */
export function lineasNota(guardada: DetalleVenta): LineaCinta[] {
  const nota = comoSeLee(guardada)
  const importes = importesConIva(nota.items, nota)
  const articulos = [
    ...nota.items.map((linea, i) => ({ monto: importes[i]!, texto: textoArticulo(linea, importes[i]!) })),
    ...(nota.descuentoMonto > 0.009 ? [{ monto: -nota.descuentoMonto, texto: 'Descuento' }] : []),
  ]
  const abonos = nota.abonos
    .filter(abono => !estaAnulado(abono))
    .map(abono => ({ monto: efectoEnSaldo(abono), texto: textoAbono(abono) }))
  const total = sumarRenglones(articulos)
  const alComprar = redondear2(nota.saldoPendiente - total - sumarRenglones(abonos))
  const pagos =
    Math.abs(alComprar) > 0.009 ? [...abonos, { monto: alComprar, texto: 'Pagado al comprar' }] : abonos
  return pagos.length ? [...articulos, { monto: total, texto: 'Total', fuerte: true }, ...pagos] : articulos
}

/** What is owed by part, what was paid beyond, and what it comes to. */
function lineasCuenta({ partes, total }: CintaCliente): LineaCinta[] {
  const debe = partes.filter(parte => parte.total > 0)
  const aFavor = partes.filter(parte => parte.total < 0)
  const subtotal = redondear2(debe.reduce((suma, parte) => suma + parte.total, 0))
  const linea = (parte: ParteDeCuenta) => ({ monto: parte.total, texto: parte.nombre })
  return [
    { texto: 'Cómo va la cuenta', tenue: true },
    ...debe.map(linea),
    ...(aFavor.length
      ? [
          { monto: subtotal, texto: 'Subtotal' },
          ...aFavor.map(parte => ({ ...linea(parte), tono: 'favor' as const })),
        ]
      : []),
    { monto: total, texto: 'Total', fuerte: true, tono: total < 0 ? 'favor' : 'total' },
  ]
}

const notaEnCinta = (nota: ResumenVenta, detalle: DetalleVenta | undefined): LineaCinta[] => [
  { texto: [etiquetaNota(nota), fechaCorta(nota.fechaDocumento)].filter(Boolean).join(' · '), fuerte: true },
  ...(detalle ? lineasNota(detalle) : []),
  { monto: nota.saldoPendiente, texto: 'Saldo', fuerte: true },
]

/** What is in sight, line by line, below what he owes in all. An empty text parts what follows. */
export function lineasCinta(cinta: CintaCliente): LineaCinta[] {
  const { cliente, subgrupos, subgrupo, nota, notasALaVista, total } = cinta
  const cabeza: LineaCinta[] = [
    { texto: cliente ? nombreVisible(cliente) : 'Cliente', fuerte: true },
    { monto: total, texto: 'Total cliente', fuerte: true, tono: total < 0 ? 'favor' : 'total' },
    { texto: '' },
  ]
  const deNotas = notasALaVista.map(una => notaEnCinta(una.nota, una.detalle))
  if (nota) return [...cabeza, ...deNotas.flat()]
  if (subgrupo) return [...cabeza, ...lineasDe(subgrupo)]
  const conRenglones = subgrupos.filter(({ renglones }) => renglones.length)
  const partes = [...conRenglones.map(lineasDe), ...deNotas]
  return [
    ...cabeza,
    ...partes.flatMap((lineas, i) => (i ? [CORTE, ...lineas] : lineas)),
    ...(partes.length ? [{ texto: '' }] : []),
    ...lineasCuenta(cinta),
  ]
}
