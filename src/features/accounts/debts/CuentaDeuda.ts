/*
 * Keeps the movements of one holder's account for a view and reads them again after each signal on
 * `sync_hecho`. The first reading starts in the constructor without being awaited, so the list is
 * undefined at first. Whoever makes one has to call alCerrar, or it goes on listening.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { leerEstadoCuenta, type MovimientoLibro } from '#data/ledger/leerLibro'
import { alCambiarTabla } from '#data/sync/Cambios'
import { avisoError } from '#ui/dialogs/avisos'
import type { Titular } from './ListaAcreedores'

const TIPOS: Readonly<Record<string, string>> = {
  COMPRA: 'Compra a crédito',
  CANCELACION_COMPRA: 'Compra cancelada',
  PAGO: 'Pago',
  ABONO: 'Pago',
  CARGO: 'Deuda',
  AJUSTE: 'Ajuste',
  INICIAL: 'Saldo anterior',
}
/**
 * An unknown type shows under its own code instead of staying blank.
 */
export const nombreMovimiento = ({ tipo }: MovimientoLibro): string => TIPOS[tipo] ?? tipo

/** What was typed here can be taken back here; a purchase is cancelled where it was received. */
export const seAnula = ({ tipo, anulado }: MovimientoLibro): boolean =>
  !anulado && ['PAGO', 'ABONO', 'CARGO', 'AJUSTE'].includes(tipo)

/** All that made the debt to one holder what it is, the newest first. */
export class CuentaDeuda {
  movimientos: readonly MovimientoLibro[] | undefined
  private readonly soltar: () => void

  constructor(readonly titular: Pick<Titular, 'idUuid'>) {
    // The list is replaced whole and never changed in place, so observing the reference is enough.
    makeAutoObservable<this, 'soltar'>(
      this,
      { titular: false, movimientos: observableRef, soltar: false },
      { autoBind: true },
    )
    this.soltar = alCambiarTabla('sync_hecho', () => void this.leer())
    void this.leer()
  }

  async leer(): Promise<void> {
    try {
      const movimientos = await leerEstadoCuenta('proveedor', this.titular.idUuid)
      runInAction(() => {
        this.movimientos = movimientos.toReversed()
      })
    } catch (error) {
      // The previous list stays as it was.
      void avisoError('No se pudieron leer los movimientos.', { titulo: 'Deudas', error })
    }
  }

  alCerrar() {
    this.soltar()
  }
}
