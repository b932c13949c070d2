/*
 * Shows a customer's branches as chips and opens the dialog to add or change one. The places are
 * read from the branch list on each render, and `observer` draws them again when observable data
 * read here changes. One function opens the dialog for both cases: the button calls it without a
 * branch, a chip with its own.
 */
import Chip from '@mui/material/Chip'
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { marca } from '#nav/keyboard/marcas'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { Seccion } from '#ui/pages/Seccion'
import { obtenerListaSucursalesCliente } from '../ListaSucursalesCliente'
import { textoSucursal } from '../textoSucursal'
import { abrirSucursalCliente } from './DialogoSucursal'

/** Where a customer wants his things delivered, or his repairs done. */
export const SeccionSucursales = observer(({ cliente }: { cliente: Cliente }) => {
  // The section takes the `Cliente` itself and not the editor's form, so it needs a customer that
  // already exists.
  return (
    <Seccion
      titulo="Sucursales y lugares"
      icono="place_outlined"
      subtitulo="Dónde se le entrega o se le atiende. Se guardan al momento."
      accesorio={
        <Boton icono="add" etiqueta="Agregar sucursal" alPresionar={() => abrirSucursalCliente(cliente)} />
      }
    >
      <EnFila>
        {obtenerListaSucursalesCliente()
          .deCliente(cliente)
          .map(sucursal => (
            <Chip
              key={sucursal.idUuid}
              label={textoSucursal(sucursal)}
              onClick={() => void abrirSucursalCliente(cliente, sucursal)}
              {...marca('boton', sucursal.nombreSucursal)}
            />
          ))}
      </EnFila>
    </Seccion>
  )
})
