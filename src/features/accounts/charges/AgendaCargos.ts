import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { alCambiarCuentas } from '#data/ledger/alCambiarCuentas'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { hoy } from '#ui/hoy'
import { type AgendaCargo, type CargoAuto, importeDeCargo, leerAgenda, sigue } from './ListaCargosAuto'

const MS_DIA = 86_400_000
const DIAS_PRONTO = 5

export const diasHasta = (dia: Date): number => Math.round((+dia - hoy().setHours(0, 0, 0, 0)) / MS_DIA)

/** When these charges come next, as their lines on the tapes tell. */
export class AgendaCargos {
  private agendas: ReadonlyMap<string, AgendaCargo & { readonly importe: number }> = new Map()
  #vuelta = 0
  readonly #soltar: (() => void)[]

  constructor(private readonly cuales: () => readonly CargoAuto[]) {
    makeAutoObservable<this, 'agendas' | 'cuales'>(
      this,
      { agendas: observableRef, cuales: false },
      { autoBind: true },
    )
    this.#soltar = [
      // Nothing is charged to whom nobody knows yet.
      reaction(() => [cuales(), hoy().toDateString(), buscar('ListaClientes').cargada], this.leer, {
        fireImmediately: true,
      }),
      alCambiarCuentas('cliente', this.leer),
    ]
  }

  private async leer(): Promise<void> {
    const vuelta = ++this.#vuelta
    const agendas = new Map<string, AgendaCargo & { readonly importe: number }>()
    try {
      for (const cargo of this.cuales()) {
        agendas.set(cargo.idUuid, { ...(await leerAgenda(cargo)), importe: await importeDeCargo(cargo) })
        // Something has changed: what is read now would be old.
        if (vuelta !== this.#vuelta) return
      }
      runInAction(() => {
        this.agendas = agendas
      })
    } catch (error) {
      void avisoError('No se pudieron leer los próximos cargos.', { error })
    }
  }

  proximo = ({ idUuid }: CargoAuto): Date | undefined => this.agendas.get(idUuid)?.proximos[0]

  /** What it adds to the debt each time, VAT included. */
  importe = ({ idUuid, monto }: CargoAuto): number => this.agendas.get(idUuid)?.importe ?? monto

  pagadoHasta = ({ idUuid }: CargoAuto): Date | undefined => this.agendas.get(idUuid)?.adelantados.at(-1)

  /** In how many days it comes; nothing where it doesn't. */
  dias(cargo: CargoAuto): number | undefined {
    const proximo = this.proximo(cargo)
    return proximo && diasHasta(proximo)
  }

  /** Whether any date is left to be charged: the last ones may have been charged ahead, or left out. */
  sigue = (cargo: CargoAuto): boolean => {
    const agenda = this.agendas.get(cargo.idUuid)
    return sigue(cargo) && (!agenda || agenda.proximos.length > 0)
  }

  esPronto = (cargo: CargoAuto): boolean => this.sigue(cargo) && (this.dias(cargo) ?? 99) <= DIAS_PRONTO

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }
}

/** "Hoy", "Mañana", "En 5 días" */
export const textoDias = (dias: number | undefined): string =>
  dias === undefined ? '' : dias < 1 ? 'Hoy' : dias === 1 ? 'Mañana' : `En ${dias} días`
