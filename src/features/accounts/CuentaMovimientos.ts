import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { leerEstadoCuenta, type MovimientoLibro } from '#data/ledger/leerLibro'
import { alCambiarTabla } from '#data/sync/Cambios'
import { avisoError } from '#ui/dialogs/avisos'

/** All that made a balance what it is, the newest first; it follows the books while its page is open. */
export class CuentaMovimientos {
  movimientos: readonly MovimientoLibro[] | undefined
  private readonly soltar: () => void

  /** `cuenta`: as the ledger calls it; `de`: whose it is (UUID). */
  constructor(
    private readonly cuenta: string,
    private readonly de: string,
  ) {
    makeAutoObservable<this, 'soltar' | 'cuenta' | 'de'>(
      this,
      { movimientos: observableRef, soltar: false, cuenta: false, de: false },
      { autoBind: true },
    )
    this.soltar = alCambiarTabla('libro_sumas', () => void this.leer())
    void this.leer()
  }

  async leer(): Promise<void> {
    try {
      const movimientos = await leerEstadoCuenta(this.cuenta, this.de)
      runInAction(() => {
        this.movimientos = movimientos.toReversed()
      })
    } catch (error) {
      void avisoError('No se pudieron leer los movimientos.', { error })
    }
  }

  alCerrar() {
    this.soltar()
  }
}
