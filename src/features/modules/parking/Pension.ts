import { uuidDerivado } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaPensiones: ListaPensiones
  }
}

const COLUMNAS_PENSION = {
  nombreCliente: columna.texto('nombre_cliente'),
  telefono: columna.texto(),
  placa: columna.mayusculas(),
  vehiculo: columna.texto(),
  cajon: columna.texto(),
  cuotaMensual: columna.numero('cuota_mensual'),
  fechaInicio: columna.fecha('fecha_inicio'),
  fechaVencimiento: columna.fecha('fecha_vencimiento'),
}

/** Somebody who rents a space by the month. */
export type Pension = RegistroDe<typeof COLUMNAS_PENSION>

class ListaPensiones extends RegistrosNube<Pension> {
  constructor() {
    super({
      tabla: 'estac_pensiones',
      tipo: 'pension',
      titulo: 'Pensión de estacionamiento',
      nombre: ({ placa, nombreCliente }) => `${placa} · ${nombreCliente}`,
      sinNumero: true,
      ...describir(COLUMNAS_PENSION),
    })
  }
}

export const obtenerPensiones = (): ListaPensiones => obtener('ListaPensiones', () => new ListaPensiones())

const inicioDelDia = (dia: Date) => Date.UTC(dia.getFullYear(), dia.getMonth(), dia.getDate())

/** Below 0 it has expired. Whole days, also where one of them had an hour more. */
export const diasParaVencer = ({ fechaVencimiento }: Pension, hoy: Date): number =>
  fechaVencimiento ? Math.round((inicioDelDia(fechaVencimiento) - inicioDelDia(hoy)) / 86_400_000) : 0

/** In days. */
export const MES = 30

export const enUnMes = (desde: Date): Date => {
  const fecha = new Date(desde)
  fecha.setDate(fecha.getDate() + MES)
  return fecha
}

/** From its own end where it is still in force, else from today. */
export const finRenovado = (pension: Pension, hoy: Date): Date =>
  enUnMes(diasParaVencer(pension, hoy) < 0 ? hoy : (pension.fechaVencimiento ?? hoy))

/** Its fee up to that day, which is charged once. */
export const mesDePension = ({ idUuid, placa, fechaVencimiento }: Pension) => ({
  tipo: 'pension',
  id: uuidDerivado('pension', idUuid, fechaVencimiento?.toISOString() ?? ''),
  titulo: `Pensión ${placa}`,
})
