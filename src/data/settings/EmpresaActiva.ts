import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { siSellado } from '#data/secure/colaSegura'
import { crearTurno } from '#platform/crearTurno'
import type { Soltar } from '#platform/Sistema'
import { buscar, buscarOpcional } from '#registry'
import { ajustesDeEmpresa, type Empresa, empresaDeAjustes } from './Empresa'

declare module '#registry' {
  interface Servicios {
    EmpresaActiva: EmpresaActiva
  }
}

const CLAVE = 'app.empresa.id_activa'

/** The company in force. What this device keeps for each company is loaded again through `alCambiar`. */
export class EmpresaActiva {
  /** 0 while none is known. */
  id = 0
  empresas: readonly Empresa[] = []
  private recargas = new Set<(idEmpresa: number) => void | Promise<void>>()
  private enTurno = crearTurno()
  private ultima: Empresa | undefined

  constructor() {
    makeAutoObservable<this, 'recargas' | 'enTurno' | 'ultima'>(
      this,
      { empresas: observableRef, recargas: false, enTurno: false, ultima: false },
      { autoBind: true },
    )
  }

  /** The company whose data documents carry. */
  get empresa(): Empresa {
    return this.leerEmpresaDelEquipo()
  }

  leerEmpresaDelEquipo(): Empresa {
    return empresaDeAjustes(buscar('PreferenciasApp'))
  }

  /** At the start: the company that was in force when the program closed. */
  async cargar() {
    const id = Number(await leerCifrado(CLAVE, CLAVE, String).catch(siSellado(0)))
    runInAction(() => {
      this.id = Number.isInteger(id) && id > 0 ? id : 0
      this.empresas = [this.leerEmpresaDelEquipo()]
    })
  }

  /** Another business came in: its number, if it has one, is its own. */
  async olvidar() {
    this.id = 0
    this.empresas = [this.leerEmpresaDelEquipo()]
    await guardarCifrado(CLAVE, '0', CLAVE)
  }

  /** One after the other; of several quick choices the last wins. */
  activarEmpresa(empresa: Empresa): Promise<void> {
    this.ultima = empresa
    return this.enTurno(async () => {
      if (this.ultima === empresa) await this.activar(empresa)
    })
  }

  /** Runs whenever another company comes into force, in the order of these calls. */
  alCambiar(recargar: (idEmpresa: number) => void | Promise<void>): Soltar {
    this.recargas.add(recargar)
    return () => void this.recargas.delete(recargar)
  }

  private async activar(empresa: Empresa) {
    const id = empresa.idEmpresa ?? 0
    await guardarCifrado(CLAVE, String(id), CLAVE)
    await buscar('PreferenciasApp').cambiar(ajustesDeEmpresa(empresa), { subir: false })
    runInAction(() => {
      this.id = id
    })
    if (id < 1) return
    const adoptar = () => buscarOpcional('RepositorioLocal')?.adoptarFilasSinEmpresa(id)
    for (const recargar of [adoptar, ...this.recargas]) {
      try {
        await recargar(id)
      } catch (traza) {
        const mensaje = 'No se pudieron recargar los datos de la empresa'
        buscarOpcional('ConsolaSistema')?.logError({ fuente: 'EmpresaActiva', mensaje, traza })
      }
    }
  }
}

/** The number of the company in force, or nothing. */
export const idEmpresaActiva = (): number | undefined => buscarOpcional('EmpresaActiva')?.id || undefined
