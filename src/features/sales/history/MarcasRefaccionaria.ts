/*
 * Tells the history which sales belong to workshops, have cores pending or had an exchange.
 * Exchanges are read from the local database by leer() and kept in marcas, so hayCambios and
 * tieneCambio answer false until it has run. Workshops and cores are asked of their own lists each
 * time.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { obtenerCascos } from '#business/document/ListaCascos'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { buscarLocalId } from '#data/database/ids'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscarOpcional } from '#registry'

/**
 * One of these in use is enough.
 */
const MODULOS = ['compatibilidad', 'cascos_cambio', 'niveles_precio_cliente', 'cambios']

/** Whether the business keeps any of what these filters ask for. */
export const conMarcasRefaccionaria = (): boolean => MODULOS.some(moduloEnUso)

/**
 * Each query has to name its column clave, and its key becomes the name of the mark. The folio is
 * trimmed and put in capitals here and again in tieneCambio: " a-12 " and "A-12" only meet if both
 * sides do the same.
 */
const CONSULTAS = {
  foliosCambio: `SELECT DISTINCT upper(trim(folioVentaOrigen)) clave FROM cambios_devoluciones_local
    WHERE trim(folioVentaOrigen) <> ''`,
}
type Marca = keyof typeof CONSULTAS
type Claves = ReadonlySet<string | number>

/** What a parts shop has noted beside its sales: workshops, cores still owed, exchanges. */
export class MarcasRefaccionaria {
  private marcas: Partial<Record<Marca, Claves>> = {}

  constructor() {
    // The sets are replaced whole and not changed in place, so watching the reference is enough.
    makeAutoObservable<this, 'marcas'>(this, { marcas: observableRef }, { autoBind: true })
  }

  async leer(): Promise<void> {
    const base = baseLocalAbierta()
    if (!base || !conMarcasRefaccionaria()) return
    try {
      const leidas = await Promise.all(
        Object.entries(CONSULTAS).map(async ([marca, sql]): Promise<[string, Claves]> => {
          const filas = await base.consultar<{ clave: string | number }>(sql)
          return [marca, new Set(filas.map(({ clave }) => clave))]
        }),
      )
      // Runs after an await, outside the action, hence runInAction. If a query fails, this is not
      // reached and the earlier marks stay.
      runInAction(() => {
        this.marcas = Object.fromEntries(leidas)
      })
    } catch (traza) {
      const mensaje = 'No se pudieron leer cascos, cambios y talleres.'
      buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Historial', mensaje, traza })
    }
  }

  get hayTalleres(): boolean {
    return obtenerPerfilesTaller().talleres.size > 0
  }

  /** Who owes some, and on which sales. */
  private get cascos(): ReadonlySet<string> {
    const pendientes = conMarcasRefaccionaria() ? obtenerCascos().pendientes : []
    return new Set(pendientes.flatMap(casco => [casco.idCliente, casco.idVenta]).filter(Boolean))
  }

  get hayCascos(): boolean {
    return this.cascos.size > 0
  }

  get hayCambios(): boolean {
    return Boolean(this.marcas.foliosCambio?.size)
  }

  esDeTaller({ idCliente = 0 }: ResumenVenta): boolean {
    return obtenerPerfilesTaller().talleres.has(idCliente)
  }

  /**
   * Either id suffices, so a customer who owes a core marks their other sales too.
   */
  debeCasco({ idCliente = 0, idUuid }: ResumenVenta): boolean {
    return this.cascos.has(idUuid) || this.cascos.has(buscarLocalId('cliente', idCliente) ?? '')
  }

  tieneCambio({ folio }: ResumenVenta): boolean {
    return this.marcas.foliosCambio?.has(folio.trim().toUpperCase()) ?? false
  }
}
