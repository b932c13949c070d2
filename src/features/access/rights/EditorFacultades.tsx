/*
 * Draws two switches for each kind of authorization: whether it may be done at all, and whether
 * its code goes out by message. The component keeps no state: it shows the policy it is given and
 * hands a changed one to alCambiar, so the caller must pass that back for a switch to move.
 */
import { SIN_MENSAJE } from '#business/consent/destinoCodigos'
import {
  type FacultadAutorizacion,
  type PoliticaAutorizaciones,
  type TipoAutorizacionOperacion,
  tiposAutorizacion,
} from '#data/session/PoliticaAutorizaciones'
import { Interruptor } from '#ui/fields/Interruptor'
import { FACULTADES } from './facultades'

interface PropsFacultades {
  politica: PoliticaAutorizaciones
  alCambiar: (politica: PoliticaAutorizaciones) => void
}

/** What somebody may do with the owner's consent, and how that is given. */
export function EditorFacultades({ politica, alCambiar }: PropsFacultades) {
  // Copies the policy and replaces one kind, so the object passed in stays untouched.
  const cambiar = (tipo: TipoAutorizacionOperacion, facultad: FacultadAutorizacion) =>
    alCambiar({ ...politica, [tipo]: facultad })
  return tiposAutorizacion.map(tipo => {
    const { titulo, descripcion } = FACULTADES[tipo]
    // porMensaje never outlives puede: switching off { puede: true, porMensaje: true } gives false
    // for both, and switching on again starts without messages.
    const { puede, porMensaje } = politica[tipo]
    return (
      <fieldset key={tipo} style={{ border: 0, margin: 0, padding: 0 }}>
        <legend style={{ fontWeight: 700, padding: 0 }}>{titulo}</legend>
        <div style={{ fontSize: 13.5 }}>{descripcion}</div>
        <Interruptor
          etiqueta="Puede hacerlo"
          detalle={puede ? 'Con tu autorización.' : 'Bloqueado: no puede realizar esta acción.'}
          valor={puede}
          alCambiar={si => cambiar(tipo, { puede: si, porMensaje: si && porMensaje })}
        />
        {puede && (
          <Interruptor
            etiqueta="Autorizar por WhatsApp / correo"
            detalle={
              porMensaje
                ? 'Se envía un código de 4 dígitos al destino del negocio.'
                : `Sin mensaje: ${SIN_MENSAJE}`
            }
            valor={porMensaje}
            alCambiar={si => cambiar(tipo, { puede: true, porMensaje: si })}
          />
        )}
      </fieldset>
    )
  })
}
