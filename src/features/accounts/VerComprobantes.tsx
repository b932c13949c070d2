/*
 * Shows an attachment button for a movement that has papers, and opens them. Those found under its
 * id take precedence; the ones from another till are opened just where there are none, a single
 * one directly and several after a choice.
 */
import { observer } from 'mobx-react-lite'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { abrirDeNube } from '#ui/files/abrirDeNube'
import { verAdjuntos } from '#ui/files/verAdjuntos'
import { type ComprobanteNube, comprobantesDe } from './comprobantes'

async function abrirUno(todos: readonly ComprobanteNube[]): Promise<void> {
  const [primero, otro] = todos
  const uno = otro
    ? await elegirOpcion(
        'Comprobantes',
        todos.map(valor => ({ valor, etiqueta: valor.nombre, icono: 'attach_file' })),
      )
    : primero
  // Covers an empty list as well as a dialog that was left without choosing; neither calls for a
  // notice.
  if (!uno) return
  const { token, nombre, tipo } = uno
  if (!(await abrirDeNube({ token, nombre, esImagen: tipo.startsWith('image/') })))
    mostrarAviso('Comprobante', 'No se pudo abrir el comprobante')
}

interface PropsComprobantes {
  /** The movement's (UUID). */
  id: string
  /** What another till has added. */
  deNube?: readonly ComprobanteNube[]
}

/** Leads to the papers of a movement; nothing where it has none. */
export const VerComprobantes = observer(({ id, deNube = [] }: PropsComprobantes) => {
  // Looked up before deciding whether to show anything, because `deNube` alone doesn't tell.
  const papeles = comprobantesDe(id)
  const aqui = papeles.todos.length > 0
  if (!aqui && !deNube.length) return null
  const abrir = () => (aqui ? verAdjuntos('Comprobante', papeles, false) : abrirUno(deNube))
  return <BotonIcono icono="attach_file" etiqueta="Ver comprobante" alPresionar={abrir} />
})
