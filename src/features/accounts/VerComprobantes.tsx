import { observer } from 'mobx-react-lite'
import { urlMedio } from '#data/cloud/urls'
import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion, mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { TiraAdjuntos } from '#ui/files/TiraAdjuntos'
import { abrirVisorImagen } from '#ui/images/visores'
import { type ComprobanteNube, comprobantesDe } from './comprobantes'

async function abrirDeNube(todos: readonly ComprobanteNube[]): Promise<void> {
  const [primero, otro] = todos
  const uno = otro
    ? await elegirOpcion(
        'Comprobantes',
        todos.map(valor => ({ valor, etiqueta: valor.nombre, icono: 'attach_file' })),
      )
    : primero
  if (!uno) return
  const { token, nombre, tipo } = uno
  if (tipo.startsWith('image/')) return abrirVisorImagen({ url: token, nombre })
  if (!(await plataforma().sistema.abrirEnlace(urlMedio(token))))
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
  const papeles = comprobantesDe(id)
  const aqui = papeles.todos.length > 0
  if (!aqui && !deNube.length) return null
  const abrir = () =>
    aqui
      ? mostrarModalPantallaCompleta('Comprobante', () => <TiraAdjuntos de={papeles} puedeEditar={false} />)
      : abrirDeNube(deNube)
  return <BotonIcono icono="attach_file" etiqueta="Ver comprobante" alPresionar={abrir} />
})
