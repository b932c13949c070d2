import { cobrarVencidos, obtenerCargosAuto } from '#features/accounts/charges/ListaCargosAuto'
import { fechaIso } from '#ui/text/formato'
import type { Puesto } from './Puesto'
import { CLIENTES, RENTA } from './surtido'

/** What a customer owes every week. Each till writes it down by itself, and it is owed once. */
export const cargos = (p: Puesto) => {
  const { libreta, azar, caja } = p
  return {
    async rentar() {
      const quien = azar.uno(CLIENTES)
      const lista = obtenerCargosAuto()
      const diaSemana = azar.entero(1, 7)
      const { idUuid } = await lista.guardar(
        lista.nuevo({
          cliente: p.cliente(quien).idUuid,
          grupo: 'Renta',
          monto: RENTA,
          concepto: 'Renta',
          captura: `${RENTA} renta`,
          frecuencia: 'SEMANAL',
          diaSemana,
          inicio: fechaIso(new Date()),
        }),
      )
      libreta.rentas.set(idUuid, {
        quien,
        diaSemana,
        desde: new Date(new Date().setHours(0, 0, 0, 0)),
        veces: 0,
      })
      libreta.tocar(idUuid, caja)
    },
    /** A day begins at this till. */
    cobrarRentas: () => cobrarVencidos(async () => true),
  }
}
