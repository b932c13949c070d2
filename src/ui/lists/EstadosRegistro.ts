import { mensajeDeError } from '#data/cloud/errores'
import { avisoError } from '../dialogs/avisos'
import { elegirOpcion } from '../dialogs/dialogos'
import type { AccionEncabezado } from '../pages/accionesEncabezado'
import type { PropsFilaLista } from './FilaLista'
import type { FiltroLista } from './ListaFiltrada'

/** A function where it isn't the same for all. */
type Texto<T> = string | ((registro: T) => string)
const leer = <T>(texto: Texto<T>, registro: T) => (typeof texto === 'string' ? texto : texto(registro))

/** One way in which a record can stand. */
interface EstadoRegistro<T, E> extends Pick<PropsFilaLista, 'icono' | 'tono' | 'anulada'> {
  /** What its row says. */
  etiqueta: Texto<T>
  /** "Abiertos": the chip that finds those that stand so. */
  filtro?: string
  /** It finds those that stand so, too: what is overdue is still open. */
  tambien?: readonly E[]
  /** What is read where it finds none: "No hay notas pendientes". */
  sinNada?: string
}

/** What can be done with a record. */
interface AccionRegistro<T, E, D> {
  etiqueta: Texto<T>
  icono: string
  /** The states in which it is offered; in all, where missing … */
  en?: readonly E[]
  /** … and what else it depends on, as a right. */
  visible?: (registro: T) => boolean
  hacer: (registro: D) => unknown
  /** It takes something away for good. */
  destructiva?: boolean
  /** Begins another group of the menu. */
  separadorAntes?: boolean
}

interface OpcionesEstados<T, E extends string, D> {
  /** How a record stands. */
  de: (registro: T) => E
  estados: Readonly<Record<E, EstadoRegistro<T, E>>>
  /** In the order of the menu. */
  acciones?: readonly AccionRegistro<T, E, D>[]
  /** Reads anew what an action works with; without it that is the record as the list has it. */
  cargar?: (registro: T) => Promise<D>
  /** Stands over what went wrong: "Ventas". */
  titulo?: string
  /** For chips that say nothing else where they find none. */
  sinNada?: string
}

/**
 * How records of one kind can stand, in one table: the chips of their list, what their rows say, and the buttons that
 * follow the state.
 */
export class EstadosRegistro<T extends object, E extends string, D = T> {
  constructor(private readonly tabla: OpcionesEstados<T, E, D>) {}

  /** For `ListaFiltrada`. */
  get filtros(): (FiltroLista<T> & { clave: E })[] {
    const { de, estados, sinNada: deTodos } = this.tabla
    return (Object.keys(estados) as E[]).flatMap(clave => {
      const { filtro: etiqueta, tambien = [], sinNada = deTodos } = estados[clave]
      const suyos = [clave, ...tambien]
      return etiqueta
        ? { clave, grupo: 'estado', etiqueta, sinNada, pasa: (registro: T) => suyos.includes(de(registro)) }
        : []
    })
  }

  /** For `FilaLista`. */
  fila(registro: T): Pick<PropsFilaLista, 'icono' | 'tono' | 'anulada'> & { estado: string } {
    const { etiqueta, icono, tono, anulada } = this.tabla.estados[this.tabla.de(registro)]
    return { estado: leer(etiqueta, registro), tono, anulada, ...(icono && { icono }) }
  }

  /** What this user can do with it now: for a menu, or as buttons. */
  acciones(registro: T): AccionEncabezado[] {
    const { de, acciones = [], cargar, titulo } = this.tabla
    const estado = de(registro)
    return acciones
      .filter(({ en, visible }) => (!en || en.includes(estado)) && (visible?.(registro) ?? true))
      .map(({ etiqueta, icono, destructiva, separadorAntes, hacer }) => ({
        etiqueta: leer(etiqueta, registro),
        icono,
        destructiva,
        separadorAntes,
        alPresionar: async () => {
          try {
            await hacer(cargar ? await cargar(registro) : (registro as unknown as D))
          } catch (error) {
            await avisoError(mensajeDeError(error), { titulo, error })
          }
        },
      }))
  }

  /**
   * For a tap on its row, where an action changes it at once: whoever only wanted to look has done nothing yet. `datos` of the row
   * are read whole there: a long note is cut off in its line.
   */
  async elegirAccion(titulo: string, registro: T, datos?: PropsFilaLista['datos']): Promise<void> {
    const acciones = this.acciones(registro)
    const elegida =
      datos || acciones.length > 1
        ? await elegirOpcion(
            titulo,
            acciones.map(valor => {
              const { etiqueta, icono, destructiva } = valor
              return { valor, etiqueta, icono, destructiva }
            }),
            undefined,
            { mensaje: datos?.filter(Boolean).join('\n') },
          )
        : acciones[0]
    await elegida?.alPresionar?.()
  }
}
