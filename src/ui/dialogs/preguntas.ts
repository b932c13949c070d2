/** What the questions of `dialogos.tsx` are told, and what they answer. */
import type { TipoTexto } from '../fields/textoCampo'
import type { SiguienteEscaneo } from './entreEscaneos'

export type Cerrar<R> = (resultado?: R) => void

export interface OpcionesConfirmar {
  /** The word of the button that says yes. */
  confirmar?: string
  cancelar?: string
  icono?: string
  /** Takes something away for good: red, with a bin. */
  destructiva?: boolean
  tituloDetalle?: string
  detalles?: readonly string[]
}

export interface OpcionLista<V> {
  valor: V
  etiqueta: string
  icono?: string
  /** Where it is known by that elsewhere, too. */
  color?: readonly [dia: string, noche: string]
  /** In place of the icon. */
  iniciales?: string
  detalle?: string
  destructiva?: boolean
  deshabilitada?: boolean
}

export interface OpcionesCantidad extends SiguienteEscaneo {
  titulo?: string
  /** Usually the article's name. */
  subtitulo?: string
  inicial?: number
  /** Whole numbers only where missing. */
  decimales?: boolean
  /** None of it is an answer, too. */
  conCero?: boolean
  /** No more than there are. */
  maximo?: number
  /** The word of the main button. */
  etiqueta?: string
}

export interface OpcionesTexto extends SiguienteEscaneo {
  titulo: string
  etiqueta?: string
  pista?: string
  inicial?: string
  /** What "Restaurar catálogo" puts back; without it there is no such button. */
  valorCatalogo?: string
  /** Answers what is wrong with the text, or nothing. */
  validar?: (texto: string) => string | undefined
  tipo?: TipoTexto
  lineas?: number
  lineasMaximas?: number
  /** Letters. */
  maximo?: number
  /** The camera may read it, line by line; this stands over the picture. */
  escanear?: string
  /** What stands under the field, for what is in it. */
  ayuda?: (texto: string) => string
  /** The word of the main button. */
  guardar?: string
}

export interface OpcionesFecha {
  titulo?: string
  inicial?: Date
  desde?: Date
  hasta?: Date
}

export interface OpcionesHora {
  titulo?: string
  inicial?: Date
}

/** Days without a time; `hasta` belongs to it. */
export interface Periodo {
  desde: Date
  hasta: Date
}

export interface OpcionesPeriodo {
  inicial?: Periodo
  /** The word of the main button, "Ver" where missing. */
  aceptar?: string
  /** First and last day that can be chosen. */
  limites?: Pick<OpcionesFecha, 'desde' | 'hasta'>
}

export interface SucursalPeriodo {
  id?: number
  nombre: string
  direccion?: string
  /** "S" where the branch is gone. */
  eliminado?: string
}

export interface PeriodoSucursales extends Periodo {
  todas: boolean
  /** `undefined` among them stands for sales without a branch. */
  sucursales: ReadonlySet<number | undefined>
  resumen: string
}
