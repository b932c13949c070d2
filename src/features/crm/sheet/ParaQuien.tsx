/*
 * Heads the work tab with the customer, the address, the sheet's number and state, and what is to
 * be done, plus buttons to call and to get directions. Customer, site and task come from the form,
 * so they change while somebody types; the state comes from the stored sheet.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { folioDeUuid } from '#data/database/ids'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { llamar } from '#features/notifications/puertas'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { abrirComoLlegar, hayComoLlegar } from '#ui/maps/comoLlegar'
import { Seccion } from '#ui/pages/Seccion'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { esParaMi } from '../exigirSuyo'
import { clienteDeHoja, type Hoja } from '../ListaHojas'
import { estadoEnFila } from '../sheets/estadosHoja'
import { textoSitio } from '../textoSitio'
import { TIPOS_TRABAJO } from '../tiposTrabajo'
import type { EdicionHoja } from './EdicionHoja'

/** By which number the customer asks for it, of which kind it is, and who does it where that is somebody else. */
const comoEsta = ({ idUuid, tipo, persona }: Pick<Hoja, 'idUuid' | 'tipo' | 'persona'>) =>
  [
    `#${folioDeUuid(idUuid)}`,
    TIPOS_TRABAJO[tipo].corta,
    !esParaMi(persona) && `Asignado: ${obtenerListaUsuarios().nombreDe(persona)}`,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * `hoja` is the whole record here, needed for its uuid and its state.
 */
interface Props {
  f: EdicionHoja['f']
  hoja: Hoja
}

/** What somebody wants to know who has just parked the van: whose job it is, where, and what is to be done. */
export const ParaQuien = observer(({ f, hoja }: Props) => {
  const { cliente: id, lugar, descripcion, tipo, persona } = f.datos
  // Without a customer, phone and address stay empty and the call button is left out.
  const cliente = id ? buscar('ListaClientes').guardado(id) : undefined
  const sitio = obtenerListaSucursalesCliente().porUuid(lugar)
  const telefono = cliente?.telefonoCliente.trim() ?? ''
  // A chosen site wins over the customer's own address, even if its text turns out empty.
  const direccion = sitio ? textoSitio(lugar) : cliente?.direccionCliente.trim()
  const { latitud, longitud } = sitio ?? {}
  // Compared with `undefined` because 0 is a valid coordinate: a site on the equator keeps its
  // button. Coordinates come from the site alone, so a sheet without one offers no directions.
  const conRuta = latitud !== undefined && longitud !== undefined && hayComoLlegar()
  return (
    <Seccion
      titulo={clienteDeHoja(f.datos)}
      subtitulo={direccion}
      icono="person_outlined"
      accesorio={<EtiquetaEstado texto={estadoEnFila(hoja).estado} />}
    >
      <small>{comoEsta({ idUuid: hoja.idUuid, tipo, persona })}</small>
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
