/*
 * Shows the customer card with a full, a short and a very long name, and the empty view of the
 * picker with and without customers, all from fixed data and with handlers that do nothing.
 */
import { TarjetaClienteSelector } from '#features/customers/picker/TarjetaClienteSelector'
import { VacioSelectorClientes } from '#features/customers/picker/VacioSelectorClientes'
import { Muestra } from './Muestra'

/**
 * The two optional names default to empty strings, so the object has all four keys whatever is
 * left out. The call for 13 passes just a name and gets aliasCliente '' and nombreFacturacion ''.
 */
const cliente = (idCliente: number, nombreCliente: string, aliasCliente = '', nombreFacturacion = '') => ({
  idCliente,
  nombreCliente,
  aliasCliente,
  nombreFacturacion,
})

export function Clientes() {
  return (
    <>
      <Muestra titulo="TarjetaClienteSelector" columnas>
        <TarjetaClienteSelector
          cliente={cliente(12, 'Alberto Ruiz', 'Don Beto', 'Ruiz y Asociados SA de CV')}
        />
        <TarjetaClienteSelector cliente={cliente(13, 'Lucía Méndez')} seleccionada />
        <TarjetaClienteSelector
          cliente={cliente(14, 'Constructora e Inmobiliaria del Valle de Toluca y Anexas, Sucursal Metepec')}
        />
      </Muestra>
      <Muestra titulo="VacioSelectorClientes" columnas>
        <VacioSelectorClientes sinClientes alAgregar={() => {}} />
        <VacioSelectorClientes sinClientes={false} alAgregar={() => {}} />
      </Muestra>
    </>
  )
}
