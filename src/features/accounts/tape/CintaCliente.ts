import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { estaCancelada, esVenta, type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { redondear2 } from '#data/database/valores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import { conceptoVisible } from './leerCargo'
import { leerRenglones, OTROS, type RenglonCinta } from './renglones'

export const RESUMEN = 'Resumen'
/** Names that would look like something else on the tape. */
const RESERVADOS = [RESUMEN, 'Notas']

const sumar = (renglones: readonly RenglonCinta[]) =>
  redondear2(renglones.reduce((suma, { monto }) => suma + monto, 0))

export interface Subgrupo {
  readonly nombre: string
  readonly renglones: readonly RenglonCinta[]
  readonly total: number
}

/** All that one customer owes: lines as typed, in subgroups, and his unpaid notes beside them. */
export class CintaCliente {
  /** "Resumen", or the name of a subgroup. */
  elegido: string
  cargada = false
  private renglones: readonly RenglonCinta[] = []
  /** Subgroups without a line yet. */
  private vacios: readonly string[] = []
  private readonly soltar: () => void

  constructor(
    private readonly uuid: string,
    grupo = '',
  ) {
    this.elegido = grupo || RESUMEN
    makeAutoObservable<this, 'uuid' | 'renglones' | 'vacios' | 'soltar'>(
      this,
      { uuid: false, renglones: observableRef, vacios: observableRef, soltar: false },
      { autoBind: true },
    )
    this.soltar = alCambiarTabla('sync_hecho', () => void this.leer())
    void this.leer()
    // A note of long ago is still his.
    if (this.cliente) void buscar('ListaVentas').traerDeCliente(this.cliente.idCliente)
  }

  get cliente(): Cliente | undefined {
    return buscar('ListaClientes').porUuid(this.uuid)
  }

  async leer(): Promise<void> {
    try {
      const renglones = await leerRenglones({ idUuid: this.uuid })
      runInAction(() => {
        this.renglones = renglones
        this.cargada = true
      })
    } catch (error) {
      void avisoError('No se pudo leer la cinta.', { titulo: 'Cinta', error })
    }
  }

  get subgrupos(): readonly Subgrupo[] {
    const nombres = new Set([...this.renglones.map(({ grupo }) => grupo), ...this.vacios])
    return [...nombres].map(nombre => {
      const renglones = this.renglones.filter(({ grupo }) => grupo === nombre)
      return { nombre, renglones, total: sumar(renglones) }
    })
  }

  /** The one that is open; nothing in the summary. */
  get subgrupo(): Subgrupo | undefined {
    return this.subgrupos.find(({ nombre }) => nombre === this.elegido)
  }

  /** Where a new line goes. */
  get destino(): string {
    return this.subgrupo?.nombre ?? OTROS
  }

  get notas(): readonly ResumenVenta[] {
    return buscar('ListaVentas')
      .deCliente(this.cliente?.idCliente ?? 0)
      .filter(venta => esVenta(venta) && !estaCancelada(venta) && seDebe(venta))
  }

  /** Below 0 he has paid more than he owed. */
  get total(): number {
    return this.cliente ? buscar('ListaClientes').cuentaDe(this.cliente) : 0
  }

  /** What he owes beside his notes: it is paid here, and a note on its own page, or it would stay open for ever. */
  get sinNota(): number {
    return redondear2(this.total - this.notas.reduce((suma, { saldoPendiente }) => suma + saldoPendiente, 0))
  }

  /** What the ledger has beside lines and notes, as what he owed before the books began: with it all adds up. */
  get anterior(): number {
    return redondear2(this.sinNota - sumar(this.renglones))
  }

  elegir(nombre: string) {
    this.elegido = nombre
  }

  /** Why a subgroup can't be called so; nothing where it can. */
  fallaDeNombre(nombre: string): string | undefined {
    const limpio = nombre.trim().toLowerCase()
    if (!limpio) return 'Escribe un nombre'
    if (RESERVADOS.some(uno => uno.toLowerCase() === limpio))
      return `«${nombre.trim()}» es un nombre reservado`
    return undefined
  }

  abrirSubgrupo(nombre: string) {
    const limpio = nombre.trim()
    const ya = this.subgrupos.find(uno => uno.nombre.toLowerCase() === limpio.toLowerCase())
    if (!ya) this.vacios = [...this.vacios, limpio]
    this.elegido = ya?.nombre ?? limpio
  }

  alCerrar() {
    this.soltar()
  }
}

/** Marks of chat programs, in a name or a line, would make the rest bold. */
const sinMarcas = (texto: string) => texto.replaceAll('*', '∗').replaceAll('_', '＿')
const conSigno = (monto: number) => `${monto < 0 ? '-' : '+'} ${formatearDinero(Math.abs(monto))}`

export const textoRenglon = ({ concepto, captura, monto }: RenglonCinta): string =>
  concepto || conceptoVisible(concepto, captura) || (monto < 0 ? 'Abono' : 'Cargo')

/** The tape as a message: what he owes, line by line, and in all. */
export function textoCinta({ cliente, subgrupos, subgrupo, notas, anterior, total }: CintaCliente): string {
  const grupos = subgrupo ? [subgrupo] : subgrupos.filter(({ renglones }) => renglones.length)
  const lineas = grupos.flatMap(({ nombre, renglones, total: suma }) => [
    `*${sinMarcas(nombre)}*`,
    ...renglones.map(uno => `${conSigno(uno.monto)}  ${sinMarcas(textoRenglon(uno))}`),
    `*${conSigno(suma)}  Subtotal ${sinMarcas(nombre)}*`,
    '',
  ])
  const otros = subgrupo
    ? []
    : [
        ...notas.map(nota => `${conSigno(nota.saldoPendiente)}  venta #${nota.folio}`),
        ...(Math.abs(anterior) > 0.009 ? [`${conSigno(anterior)}  Saldo anterior`] : []),
        '',
      ]
  const nombre = cliente ? nombreVisible(cliente) : 'Cliente'
  return [`*${sinMarcas(nombre)}*`, '', ...lineas, ...otros, `*${conSigno(total)}  Total*`]
    .join('\n')
    .replaceAll(/\n{3,}/g, '\n\n')
}
