import { makeAutoObservable } from 'mobx'
import { sumarDias } from '#data/database/tiempo'
import type { Periodo } from '#ui/dialogs/preguntas'
import { fechaCorta } from '#ui/text/formato'

export const GRUPOS = { articulo: 'Artículo', departamento: 'Departamento', dia: 'Día' } as const
export type Grupo = keyof typeof GRUPOS
export const TOPES = [20, 50, 100] as const

/** What may be asked of a report. */
export type FiltroReporte =
  'dias' | 'fecha' | 'departamento' | 'talla' | 'proveedor' | 'agrupar' | 'tope' | 'detalle' | 'ciego'

const ayer = () => {
  const hoy = new Date()
  return sumarDias(hoy, -1)
}

/** The choices above a report. Those that it doesn't ask for keep for the next one. */
export class ParametrosReporte {
  fecha = ayer()
  /** By name; "" for all. */
  departamento = ''
  /** Only the pieces of that size, and of that colour. */
  talla = ''
  color = ''
  /** UUID; "" for all. */
  proveedor = ''
  nombreProveedor = ''
  agrupar: Grupo = 'articulo'
  tope: (typeof TOPES)[number] = 50
  /** Each receipt with its articles. */
  detalle = false
  /** A count sheet that doesn't tell what there should be. */
  ciego = true

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  cambiar(cambios: Partial<Omit<ParametrosReporte, 'cambiar'>>) {
    Object.assign(this, cambios)
  }
}

export type Preguntado = Omit<ParametrosReporte, 'cambiar'> & { readonly dias: Periodo }

const DIAS_MAXIMOS = 366

/** Why a report can't tell of these days, or nothing. */
export function revisarDias({ desde, hasta }: Periodo): string | undefined {
  if (hasta < desde) return 'La fecha final es antes que la inicial.'
  const dias = Math.round((+hasta - +desde) / 86_400_000)
  return dias > DIAS_MAXIMOS ? 'El periodo máximo es de un año.' : undefined
}

/** What a paper was made for, under its title. */
export function encabezadosDe(filtros: readonly FiltroReporte[], de: Preguntado): string[] {
  const textos: Partial<Record<FiltroReporte, string>> = {
    dias: `Del ${fechaCorta(de.dias.desde)} al ${fechaCorta(de.dias.hasta)}`,
    fecha: `Al cierre del ${fechaCorta(de.fecha)}`,
    departamento: `Departamento: ${de.departamento || 'Todos'}`,
    proveedor: `Proveedor: ${de.nombreProveedor || 'Todos'}`,
  }
  if (de.talla || de.color)
    textos.talla = [de.talla && `Talla: ${de.talla}`, de.color && `Color: ${de.color}`]
      .filter(Boolean)
      .join(' · ')
  return filtros.flatMap(filtro => textos[filtro] ?? [])
}
