import { observer } from 'mobx-react-lite'
import { type Adjunto, type Adjuntos, esImagen } from '#data/media/Adjuntos'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho, avisoError } from '../dialogs/avisos'
import { DialogoFormulario } from '../dialogs/DialogoFormulario'
import { abrirDialogo } from '../dialogs/dialogos'
import { Boton } from '../fields/Boton'
import { Campos } from '../forms/Campos'
import { Formulario } from '../forms/Formulario'
import { anotarImagen } from '../images/evidencias'
import { Imagen } from '../images/Imagen'

/** The one that was drawn on takes its place. */
export async function dibujarEncima(de: Adjuntos, adjunto: Adjunto): Promise<void> {
  const bytes = await archivosNegocio().leer(adjunto.ruta)
  if (!bytes) return avisoError('Este archivo ya no está en el equipo.')
  const anotada = await anotarImagen(bytes)
  // Without a drawing, or with an empty one, the photo stays as it is and no notice appears.
  if (!anotada?.length) return
  await de.reemplazar(adjunto, anotada)
  avisarHecho('Anotación guardada')
}

function nuevoFormulario(de: Adjuntos, fotos: readonly Adjunto[]) {
  const ids = fotos.map(({ idUuid }) => idUuid)
  return new Formulario<Record<string, string>, true>(Object.fromEntries(ids.map(id => [id, ''])), {
    campos: Object.fromEntries(
      ids.map(id => [id, { etiqueta: 'Observación (opcional)', pista: de.ejemplo }]),
    ),
    guardar: async datos => {
      // Goes through what `de` holds by now rather than `fotos`, since drawing may have replaced
      // one meanwhile. Attachments that have no field here yield undefined and are passed over
      // like an empty remark, so saving with nothing written changes nothing.
      for (const foto of de.todos) {
        const leyenda = datos[foto.idUuid]
        if (leyenda) await de.describir(foto, leyenda)
      }
      // Reached only when all remarks are written; they go one after another, so those before a
      // failure have been handed over already.
      return true
    },
    alFallar: 'No se guardó la observación',
  })
}

interface PropsDialogo {
  de: Adjuntos
  fotos: readonly Adjunto[]
  cerrar: () => void
}

const Comentar = observer(({ de, fotos, cerrar }: PropsDialogo) => {
  const f = useControlador('ComentarFotos', () => nuevoFormulario(de, fotos))
  // As they are by now: one may have been drawn on.
  const actuales = de.todos.filter(({ idUuid }) => idUuid in f.datos)
  return (
    <DialogoFormulario
      de={f}
      titulo={fotos.length > 1 ? 'Observación de las fotos' : 'Observación de la foto'}
      icono="photo_camera_outlined"
      cancelar="Sin observación"
      cerrar={cerrar}
    >
      {actuales.map(foto => (
        <div key={foto.idUuid} style={{ display: 'grid', gap: 8, minWidth: 0 }}>
          <div style={{ height: 160 }}>
            <Imagen referencia={foto.ruta} ajuste="contain" etiqueta="ComentarFotos" sustituto={null} />
          </div>
          <Boton icono="draw" etiqueta="Dibujar encima" alPresionar={() => dibujarEncima(de, foto)} />
          <Campos de={f} nombres={[foto.idUuid]} />
        </div>
      ))}
    </DialogoFormulario>
  )
})

/** Whoever has just taken photos of something may say what they show, and mark it. They are kept whatever he does. */
export async function comentarFotos(de: Adjuntos, nuevos: readonly Adjunto[]): Promise<void> {
  const fotos = nuevos.filter(esImagen)
  if (fotos.length)
    await abrirDialogo<void>(cerrar => <Comentar de={de} fotos={fotos} cerrar={() => cerrar()} />)
}
