import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscarOpcional } from '#registry'

const MODULOS = ['compatibilidad', 'cascos_cambio', 'niveles_precio_cliente', 'cambios']

/** Whether the business keeps any of what these filters ask for. */
export const conMarcasRefaccionaria = (): boolean => MODULOS.some(moduloEnUso)

const CONSULTAS = {
  clientesCasco: `SELECT DISTINCT idCliente clave FROM movimientos_cascos_local
    WHERE tipo = 'pendiente_devolver' AND borradoEn IS NULL AND idCliente > 0`,
  foliosCasco: `SELECT DISTINCT upper(trim(folioVenta)) clave FROM movimientos_cascos_local
    WHERE tipo = 'pendiente_devolver' AND borradoEn IS NULL AND trim(folioVenta) <> ''`,
  foliosCambio: `SELECT DISTINCT upper(trim(folioVentaOrigen)) clave FROM cambios_devoluciones_local
    WHERE trim(folioVentaOrigen) <> ''`,
}
type Marca = keyof typeof CONSULTAS
type Claves = ReadonlySet<string | number>

/** What a parts shop has noted beside its sales: workshops, cores still owed, exchanges. */
export class MarcasRefaccionaria {
  private marcas: Partial<Record<Marca, Claves>> = {}

  constructor() {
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

  get hayCascos(): boolean {
    return Boolean(this.marcas.clientesCasco?.size || this.marcas.foliosCasco?.size)
  }

  get hayCambios(): boolean {
    return Boolean(this.marcas.foliosCambio?.size)
  }

  esDeTaller({ idCliente = 0 }: ResumenVenta): boolean {
    return obtenerPerfilesTaller().talleres.has(idCliente)
  }

  debeCasco({ idCliente = 0, folio }: ResumenVenta): boolean {
    const { clientesCasco, foliosCasco } = this.marcas
    const clave = folio.trim().toUpperCase()
    return (clientesCasco?.has(idCliente) || foliosCasco?.has(clave)) ?? false
  }

  tieneCambio({ folio }: ResumenVenta): boolean {
    return this.marcas.foliosCambio?.has(folio.trim().toUpperCase()) ?? false
  }
}
