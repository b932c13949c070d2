/*
 * Draws one customer as a row of a list. Debt decides the look: whoever owes gets the error tone,
 * the word "Debe" and the count of his notes. Entries of `datos` may be false, empty or undefined
 * where there is nothing to tell.
 */
import { observer } from 'mobx-react-lite'
import { bloqueadoPorListaSat, type Cliente, estaOculto } from '#business/customer/Cliente'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { RetratoCliente } from '#business/customer/RetratoCliente'
import { facturacionVisible, nombreVisible } from '#business/customer/textosCliente'
import { FilaLista, type PropsFilaLista } from '#ui/lists/FilaLista'
import { formatearDinero } from '#ui/text/formato'
import { notasActivas } from '../notasActivas'

/**
 * Gives false for none, so nothing is shown; otherwise "1 nota" or "3 notas".
 */
const notas = (cuantas: number) => cuantas > 0 && (cuantas === 1 ? '1 nota' : `${cuantas} notas`)

interface PropsFila extends Pick<PropsFilaLista, 'botones' | 'botonesFijos' | 'menu'> {
  cliente: Cliente
  /** What he has of the shop's containers. */
  envases?: string
}

/** One customer of a list: who he is, how to reach him, what he owes or has in his favour. */
export const FilaCliente = observer(({ cliente, envases, ...acciones }: PropsFila) => {
  const { idCliente, telefonoCliente, deudaCliente, saldoFavor } = cliente
  const bloqueado = bloqueadoPorListaSat(cliente)
  // Half a cent or less is taken for a rounding remainder, not for a balance.
  const conFavor = saldoFavor > 0.005 && `A favor ${formatearDinero(saldoFavor)}`
  // Debt takes the place of the main figure. Owing 50 with 20 in favour, the row shows 50 there
  // and "A favor" 20 among the data; without debt, the 20 becomes the figure.
  const cifra = deudaCliente > 0 ? formatearDinero(deudaCliente) : conFavor
  return (
    <FilaLista
      inicio={<RetratoCliente nombre={nombreVisible(cliente)} bloqueado={bloqueado} />}
      titulo={nombreVisible(cliente)}
      alerta={bloqueado}
      datos={[
        bloqueado && 'EFOS/EDOS',
        estaOculto(cliente) && 'Oculto',
        deudaCliente > 0 && conFavor,
        facturacionVisible(cliente),
        telefonoCliente.trim() || 'Sin teléfono',
        envases && `Envases: ${envases}`,
        deudaCliente > 0 && notas(notasActivas(cliente)),
        `#${idCliente || '—'}`,
        obtenerPerfilesTaller().unidades.get(cliente.idUuid)?.join(', '),
      ]}
      cifra={cifra}
      estado={deudaCliente > 0 ? 'Debe' : undefined}
      tono={deudaCliente > 0 ? 'error' : 'exito'}
      {...acciones}
    />
  )
})
