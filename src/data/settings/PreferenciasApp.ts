import { extendObservable, runInAction } from 'mobx'
import type { AlmacenClaveValor } from '#platform/AlmacenClaveValor'
import { plataforma } from '#platform/Plataforma'
import {
  type Ajuste,
  type Ajustes,
  ajustes,
  codificar,
  decodificar,
  type NombreAjuste,
  nombresAjustes,
} from './ajustes'

declare module '#registry' {
  interface Servicios {
    PreferenciasApp: PreferenciasApp
  }
}

const CLAVE_PALETA = 'app.historial.colores_migracion_v'
const VERSION_PALETA = 9
const colores = nombresAjustes.filter(nombre => nombre.startsWith('color'))
// Every row of the table is an observable field of the class, with the type that its row gives.
const ConAjustes = class {} as new () => Ajustes

/**
 * The preferences of this device. Read them as fields, `preferencias.modoTema`; change one, or several that belong
 * together, with `preferencias.cambiar({ modoTema: 'dark' })`. No other code reads their keys from the store.
 */
export class PreferenciasApp extends ConAjustes {
  /** Tells other devices what was changed here; set by whoever can. */
  subir: ((cambiados: readonly NombreAjuste[]) => Promise<void> | void) | undefined
  constructor(private almacen: AlmacenClaveValor = plataforma().preferencias) {
    super()
    const paletaVieja = Number(almacen.leer(CLAVE_PALETA) ?? 0) < VERSION_PALETA
    extendObservable(this, this.leerTodo(paletaVieja), {}, { deep: false })
    for (const nombre of colores)
      if (almacen.leer(ajustes[nombre].clave) !== this[nombre]) void this.escribir(nombre)
    if (paletaVieja) void almacen.guardar(CLAVE_PALETA, VERSION_PALETA)
  }

  /** Reads everything again, after something else wrote the store (a restored backup). */
  recargar() {
    runInAction(() => Object.assign(this, this.leerTodo()))
  }

  /**
   * On screen at once; ends when it is on disk. Values pass their row's rule, so only sound ones are kept.
   * Values that come from the cloud are not sent back there: `{ subir: false }`.
   */
  async cambiar(cambios: Partial<Ajustes>, { subir = true } = {}): Promise<void> {
    const antes: Record<string, unknown> = Object.fromEntries(nombresAjustes.map(n => [n, this[n]]))
    const nuevos = { ...antes }
    for (const nombre of nombresAjustes)
      if (nombre in cambios) nuevos[nombre] = ajustes[nombre].leer(cambios[nombre], nuevos)
    cuadrarSemana(nuevos)
    const porEscribir = nombresAjustes.filter(n => n in cambios || nuevos[n] !== this[n])
    runInAction(() => Object.assign(this, nuevos))
    await Promise.all(porEscribir.map(nombre => this.escribir(nombre)))
    // Not a moment later: what the cloud must learn has to outlive a program that is closed now.
    try {
      if (subir) await this.subir?.(porEscribir)
    } catch (error) {
      // What holds for all tills holds at none alone: it would be gone with the next start, without a word.
      const deTodos = porEscribir.filter(
        n => (ajustes[n] as Ajuste<unknown>).deTodos && this[n] === nuevos[n],
      )
      runInAction(() => Object.assign(this, Object.fromEntries(deTodos.map(n => [n, antes[n]]))))
      await Promise.all(deTodos.map(nombre => this.escribir(nombre)))
      throw error
    }
  }

  /** `paletaVieja`: the stored card colours are defaults of another time, save the one of invoiced sales. */
  private leerTodo(paletaVieja = false): Ajustes {
    const leidos: Record<string, unknown> = {}
    for (const nombre of nombresAjustes) {
      const ajuste: Ajuste<unknown> = ajustes[nombre]
      const caduco = paletaVieja && colores.includes(nombre) && nombre !== 'colorVentaFacturada'
      leidos[nombre] = ajuste.leer(
        caduco ? undefined : decodificar(ajuste, this.almacen.leer(ajuste.clave)),
        leidos,
      )
    }
    cuadrarSemana(leidos)
    return leidos as unknown as Ajustes
  }

  private escribir(nombre: NombreAjuste): Promise<void> {
    const { clave } = ajustes[nombre]
    const valor = this[nombre]
    return valor === undefined
      ? this.almacen.quitar(clave)
      : this.almacen.guardar(clave, codificar(ajustes[nombre], valor))
  }
}

/** A week that would end before it begins is the whole week. */
function cuadrarSemana(valores: Record<string, unknown>) {
  if (Number(valores.corteSemanaHasta) < Number(valores.corteSemanaDesde))
    Object.assign(valores, { corteSemanaDesde: 1, corteSemanaHasta: 7 })
}
