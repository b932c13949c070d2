import type { Cliente } from '#business/customer/Cliente'
import { RetratoCliente } from '#business/customer/RetratoCliente'
import { nombreVisible, otroNombre } from '#business/customer/textosCliente'
import { type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { formatearDinero } from '#ui/text/formato'
import { sigueEnCinta } from '../traspaso'
import { Cartera } from './Cartera'

/** What a row says of the note that was searched for. */
export function textoNota(nota: ResumenVenta | undefined): string {
  if (!nota) return ''
  const estado = seDebe(nota) ? '' : sigueEnCinta(nota) ? ', en cinta' : ', pagada'
  return `Folio ${nota.folio}${estado}`
}

/**
 * Who pays? Those who owe, with how much, or whoever has the note with that folio: that one comes along. By name one also
 * finds who owes nothing any more, and wants a receipt.
 */
export async function elegirDeudor(
  busqueda = '',
): Promise<{ cliente: Cliente; nota?: ResumenVenta } | undefined> {
  const cartera = new Cartera(true)
  try {
    const cliente = await elegirRegistro({
      titulo: 'Cliente que abona',
      icono: 'person_search_outlined',
      pista: 'Cliente o folio',
      lista: cartera.lista,
      busqueda,
      nombre: nombreVisible,
      dibujar: uno => (
        <FilaLista
          inicio={<RetratoCliente nombre={nombreVisible(uno)} />}
          titulo={nombreVisible(uno)}
          datos={[otroNombre(uno), textoNota(cartera.notaBuscada(uno))]}
          cifra={formatearDinero(uno.deudaCliente)}
        />
      ),
    })
    return cliente && { cliente, nota: cartera.notaBuscada(cliente) }
  } finally {
    cartera.alCerrar()
  }
}
