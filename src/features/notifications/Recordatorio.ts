/** Something to tell whoever works here, once, when its time has come. */
export interface Recordatorio {
  /** Tells it from all others. Its time needn't be in it: what was put off reminds again. */
  readonly clave: string
  readonly momento: Date
  /** From then on nobody needs it any more. */
  readonly hasta: Date
  readonly titulo: string
  readonly cuerpo: string
  /** The page that it leads to; who may not open that isn't reminded either. */
  readonly ruta: string
}

/** What an area has to remind of now or later. Asked every half minute, and answered from what is stored: a restart loses nothing. */
export type FuenteRecordatorios = (ahora: Date) => readonly Recordatorio[] | Promise<readonly Recordatorio[]>

const A_LAS_OCHO = 8

/** Of a day, not of an hour: from 8 in the morning until it is over. */
export const duranteElDia = (dia: Date): Pick<Recordatorio, 'momento' | 'hasta'> => {
  const [anio, mes, numero] = [dia.getFullYear(), dia.getMonth(), dia.getDate()]
  return { momento: new Date(anio, mes, numero, A_LAS_OCHO), hasta: new Date(anio, mes, numero + 1) }
}
