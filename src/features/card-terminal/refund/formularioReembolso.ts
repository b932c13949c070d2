import type { Permiso } from '#business/consent/pedirPermiso'
import { ClaveIntento } from '#data/cloud/ClaveIntento'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear2 } from '#data/database/valores'
import { buscar } from '#registry'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import type { CobroTerminal } from '../CobroTerminal'

/** What is left of a charge. */
export const porReembolsar = ({ monto, montoReembolsado }: CobroTerminal): number =>
  redondear2(monto - montoReembolsado)

/** Gives back all or part of a charge, `propuesto` at first; the answer is the charge after it. */
export function formularioReembolso(cobro: CobroTerminal, permiso: Permiso, propuesto?: number) {
  const maximo = porReembolsar(cobro)
  const formulario = new Formulario<{ monto: string }, CobroTerminal>(
    { monto: Math.min(propuesto ?? maximo, maximo).toFixed(2) },
    {
      revisar({ monto }) {
        const pedido = leerDinero(monto)
        if (!pedido || pedido < 0.01) return { campo: 'monto', mensaje: 'Monto inválido' }
        if (pedido > maximo + 0.009)
          return { campo: 'monto', mensaje: `Máximo reembolsable: ${formatearDinero(maximo)}` }
        return undefined
      },
      async guardar({ monto }) {
        const pedido = leerDinero(monto)!
        try {
          // One more of the same amount isn't the same refund.
          const { idPagoTerminal, montoReembolsado } = cobro
          const intento = new ClaveIntento('mp-reembolso', idPagoTerminal, montoReembolsado, pedido)
          const hecho = await intento.usar(clave =>
            buscar('ServicioMercadoPago').reembolsarCobro(cobro, pedido, clave, permiso),
          )
          // What this till keeps of it is the smaller worry.
          await buscar('CobrosAbiertos')
            .anotar(hecho)
            .catch(() => {})
          return hecho
        } catch (error) {
          formulario.marcar({ campo: 'monto', mensaje: mensajeDeError(error) })
          return undefined
        }
      },
    },
  )
  return formulario
}
