/*
 * Holds the chosen report and its parameters, and makes the document through a Consulta. The
 * question joins the report type, a copy of the parameters and the period shared by the reports;
 * the answer comes from the type's own hacer, once the lists are loaded.
 */
import { makeAutoObservable } from 'mobx'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { cargarClaves } from '#features/autoparts/nombreConClave'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { Consulta } from '#ui/lists/Consulta'
import { obtenerPeriodoReportes } from '../PeriodoReportes'
import { ParametrosReporte, type Preguntado, revisarDias } from './ParametrosReporte'
import { type TipoReporte, tiposOfrecidos } from './tiposReporte'

/** Which report of the warehouse is on screen, and what it was asked. */
export class ControladorReportes {
  private clave: string
  readonly parametros = new ParametrosReporte()
  readonly consulta: Consulta<{ tipo: TipoReporte; de: Preguntado }, DocumentoReporte>

  constructor(clave = '') {
    this.clave = clave.trim().toLowerCase()
    makeAutoObservable(this, { parametros: false, consulta: false }, { autoBind: true })
    this.consulta = new Consulta(
      async ({ tipo, de }) => {
        // Days are checked just for reports that ask for them, before anything is loaded.
        const falla = tipo.filtros.includes('dias') && revisarDias(de.dias)
        if (falla) throw new Error(falla)
        // hacer runs after these loads, so it finds the lists filled.
        await Promise.all([
          buscar('ListaArticulos').carga,
          buscar('ListaProveedores').carga,
          cargarClaves(),
          moduloEnUso('variantes') && obtenerListaVariantes().carga,
        ])
        return tipo.hacer(de)
      },
      () => ({ tipo: this.tipo, de: { ...this.parametros, dias: obtenerPeriodoReportes().dias } }),
    )
  }

  /**
   * An empty or unknown key, or one not offered, falls back to the first type offered.
   */
  get tipo(): TipoReporte {
    const [primero, ...otros] = tiposOfrecidos()
    return otros.find(({ clave }) => clave === this.clave) ?? primero!
  }

  /**
   * The key changes first, because tipo is derived from it.
   */
  elegir(clave: string) {
    this.clave = clave
    // What a day has earned is in the income statement.
    if (this.tipo.deUtilidad && this.parametros.agrupar === 'dia')
      this.parametros.cambiar({ agrupar: 'articulo' })
  }

  alCerrar() {
    this.consulta.alCerrar()
  }
}
