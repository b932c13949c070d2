import { RetratoCliente } from '#business/customer/RetratoCliente'
import { type ClienteVisible, facturacionVisible, nombreVisible } from '#business/customer/textosCliente'
import { FilaLista } from '#ui/lists/FilaLista'

interface PropsTarjeta {
  /** Of two who are called alike the telephone tells which one is meant. */
  cliente: ClienteVisible & { readonly telefonoCliente?: string }
  /** The one that the picker's arrow keys are on. */
  seleccionada?: boolean
}

/** A customer in the list of a picker, which takes the click. */
export const TarjetaClienteSelector = ({ cliente, seleccionada }: PropsTarjeta) => (
  <FilaLista
    inicio={<RetratoCliente nombre={nombreVisible(cliente)} />}
    titulo={nombreVisible(cliente)}
    datos={[facturacionVisible(cliente), cliente.telefonoCliente, `ID ${cliente.idCliente}`]}
    elegida={seleccionada}
  />
)
