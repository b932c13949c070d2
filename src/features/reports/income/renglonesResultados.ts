import type { EstadoResultados } from './estadoResultados'

type Renglon = [texto: string, monto: number, clase?: 'suma' | 'suma queda']

/** The statement from what was sold down to what is left, in the same words on screen, paper and spreadsheet. */
export const renglonesResultados = (estado: EstadoResultados): Renglon[] => [
  ['Vendiste', estado.vendido],
  ['IVA', -estado.iva],
  ['Te costó la mercancía', -estado.costo],
  ...(estado.cambios ? [['Cambios', estado.cambios] as Renglon] : []),
  ['Ganancia bruta', estado.bruta, 'suma'],
  ...(estado.comisiones ? [['De ella, por consignación', estado.comisiones] as Renglon] : []),
  ...(estado.cintas ? [['Ganancia en cintas', estado.cintas] as Renglon] : []),
  ...(estado.retenido ? [['Anticipos no devueltos', estado.retenido] as Renglon] : []),
  ...(estado.perdonado ? [['Descuentos a lo fiado (sin IVA)', -estado.perdonado] as Renglon] : []),
  ['Merma', -estado.merma],
  ['Gastos', -estado.gastos],
  ['Te queda', estado.neta, 'suma queda'],
]
