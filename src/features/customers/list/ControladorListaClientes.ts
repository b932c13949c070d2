import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { bloqueadoPorListaSat, type Cliente, estaOculto } from '#business/customer/Cliente'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { nombreVisible } from '#business/customer/textosCliente'
import { envasesPorCliente } from '#business/document/envases'
import { mensajeDeError } from '#data/cloud/errores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { conAnteriores } from '#features/sales/conAnteriores'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'

/** What a customer is found by: all that stands in his row. */
export const POR_SUS_DATOS = {
  texto: (c: Cliente) => [
    ...[c.aliasCliente, c.nombreCliente, c.nombreFacturacion, c.telefonoCliente],
    ...[c.rfcCliente, c.emailCliente, String(c.idCliente)],
    ...(obtenerPerfilesTaller().unidades.get(c.idUuid) ?? []),
  ],
  textoCon: () => [obtenerPerfilesTaller().unidades],
}

/** Customers as lists search, filter and order them. */
export class ControladorListaClientes {
  /** What they have of the shop's containers, by UUID. */
  envases: ReadonlyMap<string, string> = new Map()
  private sinEnvases: string | undefined
  readonly lista = new ListaFiltrada<Cliente>({
    fuente: () => {
      const clientes = buscar('ListaClientes')
      const { todos, cargada, falla } = clientes
      if (!this.sinEnvases || !cargada || falla) return clientes
      return { todos, cargada, falla: this.sinEnvases }
    },
    ...POR_SUS_DATOS,
    ordenes: {
      nombre: { etiqueta: 'Nombre', por: nombreVisible },
      deuda: { etiqueta: 'Mayor deuda', por: c => c.deudaCliente, descendente: true },
    },
    filtros: [
      { clave: 'todos', grupo: 'cuales', etiqueta: 'Todos' },
      { clave: 'deben', grupo: 'cuales', etiqueta: 'Con deuda', pasa: c => c.deudaCliente > 0 },
      { clave: 'favor', grupo: 'cuales', etiqueta: 'Saldo a favor', pasa: c => c.saldoFavor > 0.005 },
      {
        clave: 'efos',
        grupo: 'cuales',
        etiqueta: 'EFOS/EDOS',
        pasa: bloqueadoPorListaSat,
        // A zero would read as if all had been looked up.
        visible: () => buscar('ListaClientes').todos.some(bloqueadoPorListaSat),
      },
    ],
    oculto: estaOculto,
    recuerda: 'clientes',
  })

  readonly #soltar: () => void

  /** `filtro` is the one that the list begins with. */
  constructor(filtro = '') {
    makeAutoObservable(this, { lista: false, envases: observableRef })
    this.lista.empezarCon(filtro)
    // Somebody may bring them back while the list lies under another page.
    this.#soltar = alCambiarTabla('movimientos_envases', () => void this.leerEnvases())
    void this.leerEnvases()
    // Their open notes are counted, however old.
    void conAnteriores(ventas => ventas.traerPorCobrar())
  }

  private async leerEnvases() {
    try {
      const envases = await envasesPorCliente()
      runInAction(() => Object.assign(this, { envases, sinEnvases: undefined }))
    } catch (error) {
      runInAction(() => {
        this.sinEnvases = `No se pudo leer quién tiene envases: ${mensajeDeError(error, 'ábrela otra vez')}`
      })
    }
  }

  alCerrar() {
    this.#soltar()
  }
}
