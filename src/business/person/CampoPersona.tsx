import { observer } from 'mobx-react-lite'
import { Desplegable, type PropsDesplegable } from '#ui/fields/Desplegable'
import { obtenerListaUsuarios } from './ListaUsuarios'

interface Props extends Omit<PropsDesplegable<string>, 'opciones' | 'alta'> {
  /** What an empty value means, where it may be left to nobody in particular: "Todos". */
  todos?: string
  /** What one's own is called, in place of one's name. */
  mio?: string
}

/** Chooses somebody who works here; its value is his UUID. */
export const CampoPersona = observer(({ valor, todos, mio, ...campo }: Props) => {
  const usuarios = obtenerListaUsuarios()
  const { yo, colegas } = usuarios
  const elegida = valor && usuarios.actual(valor)
  const personas = colegas.map(({ idUuid, nombre }) => ({
    valor: idUuid,
    etiqueta: idUuid === yo && mio ? mio : nombre,
    detalle: idUuid === yo && !mio ? 'Tú' : undefined,
  }))
  // Who has left keeps what was his until somebody gives it away.
  if (elegida && !personas.some(persona => persona.valor === elegida))
    personas.push({ valor: elegida, etiqueta: usuarios.nombreDe(elegida), detalle: undefined })
  return (
    <Desplegable
      etiqueta="Asignado a"
      pista="Elige a alguien"
      icono="person_outline"
      {...campo}
      valor={elegida}
      opciones={[...(todos ? [{ valor: '', etiqueta: todos }] : []), ...personas]}
    />
  )
})
