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
  // One's own comes first, and before everybody's where that is what one comes back to.
  const deTodos = todos ? [{ valor: '', etiqueta: todos, detalle: undefined }] : []
  return (
    <Desplegable
      etiqueta="Asignado a"
      pista="Elige a alguien"
      icono="person_outline"
      {...campo}
      valor={elegida}
      opciones={personas.toSpliced(mio ? 1 : 0, 0, ...deTodos)}
    />
  )
})
