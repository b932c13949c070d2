/*
 * Records expenses, handovers and the closing of the till through ServicioCaja. Expenses and
 * handovers lower the cash of the puesto by the same amount, and expenses also add to
 * libreta.gastos.
 */
import { buscar } from '#registry'
import { type Puesto, permiso } from './Puesto'

/** What leaves a drawer without anything sold or bought. */
export const cajones = (p: Puesto) => {
  const { libreta, azar } = p
  const servicio = () => buscar('ServicioCaja')
  return {
    async gastar() {
      const monto = azar.entero(1, 300)
      await servicio().registrarGasto({ monto, categoria: 'Hielo', concepto: '' })
      p.efectivo(-monto)
      libreta.gastos += monto
    },
    async entregar() {
      const { pendiente } = servicio().resumen(new Date())
      // Half of what is pending, rounded down: 7 gives 3, and 1 gives 0, which ends the act.
      const montoEntregado = Math.floor(pendiente / 2)
      if (montoEntregado < 1) return
      const nada = { montoReserva: 0, detalleReserva: '', observaciones: '' }
      await servicio().registrarEntrega({ montoEntregado, ...nada })
      p.efectivo(-montoEntregado)
    },
    cortar: () => servicio().registrarCorte(permiso),
  }
}
