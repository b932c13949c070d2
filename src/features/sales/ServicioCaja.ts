/*
 * Works out the cash summary for a moment in time, for everybody or for one seller. Sales and
 * payments come from `ListaVentas`; handovers are kept here and read again whenever the open
 * database or their table changes. `resumen` only selects what belongs to the period and leaves
 * the sums to `resumirCaja`. `alCerrar` ends both subscriptions.
 */
import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { inicioCaja, periodoDeAjustes } from '#data/settings/estadoCorte'
import { alCambiarTabla } from '#data/sync/Cambios'
import { buscar } from '#registry'
import { type EntregaCaja, entregaDesdeFila } from './EntregaCaja'
import { type ResumenCaja, resumirCaja } from './ResumenCaja'

declare module '#registry' {
  interface Servicios {
    ServicioCaja: ServicioCaja
  }
}

/** Whose money: a seller's own, or everybody's. */
export interface DeQuien {
  /**
   * Compared with payments and handovers; sales are compared by `usuario` instead, so both must
   * belong to the same person.
   */
  readonly idUsuario: number
  readonly usuario: string
}

const UN_DIA = 86_400_000

/** The cash of this business. */
export class ServicioCaja {
  entregas: readonly EntregaCaja[] = []
  private readonly soltar: (() => void)[]

  constructor() {
    // `autoBind` lets `leerEntregas` be handed over below as a bare function. The handovers are
    // tracked by reference: replace the array, never change it in place.
    makeAutoObservable<this, 'soltar'>(this, { entregas: observableRef, soltar: false }, { autoBind: true })
    this.soltar = [
      reaction(() => baseLocalAbierta(), this.leerEntregas, { fireImmediately: true }),
      alCambiarTabla('entrega_local', this.leerEntregas),
    ]
  }

  /** Money since the last cut. Only the days since then are looked at. */
  resumen(ahora: Date, quien?: DeQuien): ResumenCaja {
    const desde = inicioCaja(periodoDeAjustes(buscar('PreferenciasApp')), ahora)
    // What has no date belongs to no period and is left out.
    const cuenta = (fecha: Date | undefined) => fecha !== undefined && fecha >= desde
    const suyo = (idUsuario: number | undefined) => !quien || idUsuario === quien.idUsuario
    const lista = buscar('ListaVentas')
    // `delDia` gives whole days, so the first one still has to be trimmed: after a cut at 10:00, a
    // sale of 9:00 that day must go.
    return resumirCaja(desde, {
      ventas: dias(desde, ahora)
        .flatMap(dia => lista.delDia(dia))
        .filter(v => cuenta(v.fechaDocumento) && (!quien || v.usuarioCreador === quien.usuario)),
      abonos: lista.abonos.filter(a => cuenta(a.abono.fechaAbono) && suyo(a.idUsuario)),
      entregas: this.entregas.filter(e => cuenta(e.fecha) && suyo(e.idUsuario)),
    })
  }

  alCerrar() {
    for (const soltar of this.soltar) soltar()
  }

  private async leerEntregas() {
    // Remembered so that rows of one database never end up shown for another that was opened
    // during the query.
    const base = baseLocalAbierta()
    const abierta = () => baseLocalAbierta() === base
    const filas = await base?.consultar('SELECT payloadJson, createdAt FROM entrega_local').catch(error => {
      // A database that closes while another business comes in is no failure.
      if (abierta()) throw error
    })
    if (!abierta()) return
    // After an `await` the code is outside the action, so the change needs one of its own. Without
    // a database the list becomes empty.
    runInAction(() => {
      this.entregas = (filas ?? []).map(entregaDesdeFila)
    })
  }
}

/** From noon to noon, which no change of the clocks can skip. */
function dias(desde: Date, hasta: Date): Date[] {
  const mediodia = (fecha: Date) => new Date(fecha.getFullYear(), fecha.getMonth(), fecha.getDate(), 12)
  const [primero, ultimo] = [mediodia(desde), mediodia(hasta)]
  // Rounded because a day on which the clocks change has 23 or 25 hours: 23 / 24 = 0.96 still
  // counts as 1.
  const cuantos = Math.round((ultimo.getTime() - primero.getTime()) / UN_DIA)
  // Both ends are included: from the 4th at 20:00 to the 5th at 15:00 gives two days. A start on a
  // later day than the end gives none.
  return Array.from(
    { length: Math.max(0, cuantos + 1) },
    (_, n) => new Date(primero.getFullYear(), primero.getMonth(), primero.getDate() + n, 12),
  )
}
