import { observer } from 'mobx-react-lite'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { llamar } from '#features/notifications/puertas'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { abrirComoLlegar, hayComoLlegar } from '#ui/maps/comoLlegar'
import { Seccion } from '#ui/pages/Seccion'
import { clienteDeHoja } from '../ListaHojas'
import { textoSitio } from '../textoSitio'
import type { EdicionHoja } from './EdicionHoja'

/** What somebody wants to know who has just parked the van: whose job it is, where, and what is to be done. */
export const ParaQuien = observer(({ f }: { f: EdicionHoja['f'] }) => {
  const { cliente: id, lugar, descripcion } = f.datos
  const cliente = id ? buscar('ListaClientes').guardado(id) : undefined
  const sitio = obtenerListaSucursalesCliente().porUuid(lugar)
  const telefono = cliente?.telefonoCliente.trim() ?? ''
  const direccion = sitio ? textoSitio(lugar) : cliente?.direccionCliente.trim()
  const { latitud, longitud } = sitio ?? {}
  const conRuta = latitud !== undefined && longitud !== undefined && hayComoLlegar()
  return (
    <Seccion titulo={clienteDeHoja(f.datos)} subtitulo={direccion} icono="person_outlined">
      {descripcion && (
        <p style={{ margin: 0, whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>{descripcion}</p>
      )}
      {(telefono || conRuta) && (
        <EnFila>
          {telefono && (
            <Boton
              icono="call_outlined"
              etiqueta={`Llamar al ${telefono}`}
              alPresionar={() => llamar(telefono)}
            />
          )}
          {conRuta && (
            <Boton
              icono="directions_outlined"
              etiqueta="Cómo llegar"
              alPresionar={() => abrirComoLlegar({ latitud, longitud })}
            />
          )}
        </EnFila>
      )}
    </Seccion>
  )
})
