/*
 * Draws the fields that tell what the work is, who does it, for which customer and at which place.
 * The same component serves a sheet being created and one already saved, and `nueva` decides what
 * is open and how it is worded. Fields read and write the form `f`; saving the sheet is left to
 * its owner. Choosing a customer goes through `ponerCliente`, which empties the place if the
 * customer is another one, and `Lugar` then offers the places of the new one.
 */
import { observer } from 'mobx-react-lite'
import { CampoPersona } from '#business/person/CampoPersona'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { abrirSucursalCliente, CampoCliente } from '#features/customers/puertas'
import { direccionAparte } from '#features/customers/textoSucursal'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { EnFila } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { abrirComoLlegar, hayComoLlegar } from '#ui/maps/comoLlegar'
import { Seccion } from '#ui/pages/Seccion'
import { esParaMi, veEquipo } from '../exigirSuyo'
import { nombreEnHoja, puedeCorregirHoja, SOLO_ADMINISTRADOR } from '../ListaHojas'
import { OPCIONES_TRABAJO } from '../tiposTrabajo'
import { type EdicionHoja, ponerCliente } from './EdicionHoja'

/**
 * Shown under the person while a new sheet is being given to somebody else.
 */
const PARA_COLEGA = 'Quedará en la lista de ese usuario; tú también la ves con permiso de equipo'

interface Props {
  f: EdicionHoja['f']
  /**
   * Opens the kind and the title to whoever creates the sheet, and adds the explanations that
   * matter before the first saving.
   */
  nueva?: boolean
  /** Whose it is was settled before. */
  conCliente?: boolean
}

/**
 * With the customer settled beforehand, the field is locked and can't be emptied, so the text
 * doesn't invite a search.
 */
const deQuienSera = (conCliente: boolean) =>
  conCliente
    ? 'Esta hoja queda ligada al cliente del expediente.'
    : 'Busca al cliente o deja Público general. Se puede cambiar después.'

/** What the work is, for whom and where. */
export const DatosHoja = observer(({ f, nueva = false, conCliente = false }: Props) => {
  // Governs the kind and the title alone: on a saved sheet, somebody without that right finds both
  // locked, with the reason under the title, yet can still write the description if the form is
  // editable.
  const corrige = nueva || puedeCorregirHoja()
  // On a saved sheet this is false whoever has it, so the note about a colleague's list doesn't
  // appear there.
  const deColega = nueva && !esParaMi(f.datos.persona)
  return (
    <>
      <Seccion titulo="Datos del trabajo" icono="assignment_outlined">
        <MarcoDeCampo de={f} campo="tipo">
          {campo => (
            <Desplegable
              {...campo}
              etiqueta="Tipo de trabajo"
              opciones={OPCIONES_TRABAJO}
              deshabilitado={campo.deshabilitado || !corrige}
            />
          )}
        </MarcoDeCampo>
        <Campo
          de={f}
          campo="titulo"
          etiqueta="Título"
          pista="Ej. Instalación de 4 cámaras"
          requerido={f.campos.titulo?.obligatorio !== undefined}
          deshabilitado={!corrige}
          ayuda={corrige ? undefined : SOLO_ADMINISTRADOR}
        />
        <Campo
          de={f}
          campo="descripcion"
          etiqueta="Descripción"
          pista="Qué se va a hacer o qué reportó el cliente"
          lineas={3}
        />
        {veEquipo('pag.crm.hojas.equipo') && (
          <MarcoDeCampo de={f} campo="persona">
            {campo => (
              <CampoPersona
                {...campo}
                etiqueta={nueva ? 'Asignar a' : 'Asignado a'}
                ayuda={deColega ? PARA_COLEGA : undefined}
                todos="Todos"
              />
            )}
          </MarcoDeCampo>
        )}
      </Seccion>
      <Seccion
        titulo="Cliente"
        icono="person_outlined"
        subtitulo={nueva ? deQuienSera(conCliente) : undefined}
      >
        <MarcoDeCampo de={f} campo="cliente">
          {campo => (
            <CampoCliente
              {...campo}
              pista="Público general"
              sinRegistro={nombreEnHoja(f.datos)}
              opcional={!conCliente}
              deshabilitado={campo.deshabilitado || conCliente}
              alCambiar={elegido => ponerCliente(f, elegido)}
            />
          )}
        </MarcoDeCampo>
        <Lugar f={f} />
        {!nueva && !f.datos.cliente && f.puedeEditar && (
          <small>Asigna un cliente primero para guardar la sucursal en ese negocio</small>
        )}
      </Seccion>
    </>
  )
})

/** At which of his places the work is, and the way there. */
const Lugar = observer(({ f }: { f: EdicionHoja['f'] }) => {
  // Empty for the general public: then no places are looked up, and the buttons to add or edit one
  // stay hidden.
  const { cliente } = f.datos
  // Looked up among the places of all customers, so it is found even if it is missing from those
  // offered for this one. It is undefined while the sheet has no place or the list doesn't have
  // it.
  const sitio = obtenerListaSucursalesCliente().porUuid(f.datos.lugar)
  // With A and B on offer and the sheet at C, the choice becomes A, B, C; with the sheet at B it
  // stays A, B. `includes` compares the objects themselves, so both lookups have to give the same
  // object for the same place, or it would be listed twice.
  const ofrecidos = cliente ? obtenerListaSucursalesCliente().deCliente({ idUuid: cliente }) : []
  // One that was removed since is still where this work was.
  const lugares = !sitio || ofrecidos.includes(sitio) ? ofrecidos : [...ofrecidos, sitio]
  const agregarLugar = async () => {
    // The button that leads here is drawn just while there is a customer, so the new place has an
    // owner.
    const nuevo = await abrirSucursalCliente({ idUuid: cliente })
    // A new place is chosen at once. This changes the form, not yet the saved sheet; if the dialog
    // gives back none, the former choice stands.
    if (nuevo) f.cambiar('lugar', nuevo.idUuid)
  }
  // The three blocks below appear independently. The choice needs at least one place. The way
  // there needs both coordinates, compared with undefined because 0 is a valid latitude or
  // longitude, and a device that can show it; it doesn't need an editable form, so it also serves
  // on a locked sheet. The last one needs a customer and an editable form.
  return (
    <>
      {lugares.length > 0 && (
        <MarcoDeCampo de={f} campo="lugar">
          {campo => (
            <Desplegable
              {...campo}
              etiqueta="Sucursal / ubicación"
              opciones={[
                { valor: '', etiqueta: 'Sin sucursal' },
                ...lugares.map(uno => ({
                  valor: uno.idUuid,
                  etiqueta: uno.nombreSucursal,
                  detalle: direccionAparte(uno),
                })),
              ]}
            />
          )}
        </MarcoDeCampo>
      )}
      {sitio?.latitud !== undefined && sitio.longitud !== undefined && hayComoLlegar() && (
        <div>
          <Boton
            icono="directions_outlined"
            etiqueta="Cómo llegar"
            alPresionar={() => abrirComoLlegar({ latitud: sitio.latitud!, longitud: sitio.longitud! })}
          />
        </div>
      )}
      {cliente && f.puedeEditar && (
        <EnFila>
          <Boton
            icono="add_location_alt_outlined"
            etiqueta="Nueva sucursal / ubicación"
            variante="texto"
            alPresionar={agregarLugar}
          />
          {/* Who stands there marks it on the map for whoever comes next. */}
          {sitio && (
            <Boton
              icono="edit_location_alt_outlined"
              etiqueta={sitio.latitud === undefined ? 'Marcar en el mapa' : 'Editar sucursal'}
              variante="texto"
              alPresionar={() => abrirSucursalCliente({ idUuid: cliente }, sitio)}
            />
          )}
        </EnFila>
      )}
    </>
  )
})
