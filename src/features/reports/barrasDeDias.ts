import { lunesDe, sumarDias } from '#data/database/tiempo'
import { leerFechaFlexible, redondear2 } from '#data/database/valores'
import type { DiasVendidos } from '#features/sales/LineasVendidas'
import type { Barra } from '#ui/charts/GraficaBarras'
import { fechaConDia, fechaDiaMes, fechaIso } from '#ui/text/formato'

const UN_ANIO = 366
const MES = new Intl.DateTimeFormat('es-MX', { month: 'long', year: 'numeric' })

/** The first day of what a bar stands for: a day, in longer times its week, and in very long ones its month. */
function inicioDe(dia: Date, cuantos: number): Date {
  if (cuantos <= 31) return dia
  if (cuantos > 180) return new Date(dia.getFullYear(), dia.getMonth(), 1)
  return lunesDe(dia)
}

/** Under the bar: "lun 5", "5", "5 mar", "mar 26". */
function cortoDe(inicio: Date, cuantos: number): string {
  const dia = String(inicio.getDate())
  if (cuantos <= 7) return `${fechaConDia(inicio).slice(0, 3)} ${dia}`
  if (cuantos <= 31) return dia
  if (cuantos <= 180) return fechaDiaMes(inicio)
  return `${fechaDiaMes(inicio).slice(2)} ${String(inicio.getFullYear()).slice(2)}`
}

const nombreDe = (inicio: Date, cuantos: number) =>
  cuantos <= 31
    ? fechaConDia(inicio)
    : cuantos > 180
      ? MES.format(inicio)
      : `Semana del ${fechaConDia(inicio)}`

const contarDias = ({ desde, hasta }: DiasVendidos) =>
  Math.round((hasta.getTime() - desde.getTime()) / 86_400_000) + 1

/** Of many years those since something was first earned: the others would press them together until nothing is seen. */
function conVentas({ desde, hasta }: DiasVendidos, montos: ReadonlyMap<string, number>): Date {
  const primera = [...montos.keys()].sort()[0]
  return (contarDias({ desde, hasta }) > UN_ANIO && leerFechaFlexible(primera)) || desde
}

/** What each day brought in, also of those without a sale. */
export function barrasDeDias(dias: DiasVendidos, montos: ReadonlyMap<string, number>): Barra[] {
  const desde = conVentas(dias, montos)
  const cuantos = contarDias({ ...dias, desde })
  const barras = new Map<string, Barra>()
  for (let n = 0; n < cuantos; n++) {
    const dia = sumarDias(desde, n)
    const inicio = inicioDe(dia, cuantos)
    const {
      valor = 0,
      nombre = nombreDe(inicio, cuantos),
      corto = cortoDe(inicio, cuantos),
    } = barras.get(fechaIso(inicio)) ?? {}
    barras.set(fechaIso(inicio), {
      nombre,
      corto,
      valor: redondear2(valor + (montos.get(fechaIso(dia)) ?? 0)),
    })
  }
  return [...barras.values()]
}
