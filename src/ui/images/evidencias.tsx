/*
 * Opens the photo editor or the signature pad in a full-screen modal and resolves to the picture's
 * bytes, or to `undefined`. Both views are loaded on demand. What the user has done is held
 * outside the view, so that `alCerrar` can ask about it and still produce the picture.
 */
import { mostrarModalPantallaCompleta } from '../dialogs/dialogos'
import { preguntarSalida } from '../dialogs/preguntarSalida'
import { QUEDARSE } from '../dialogs/quedarse'
import type { Trazo } from '../fields/signature/trazos'
import { vistaPerezosa } from '../vistaPerezosa'

const Editor = vistaPerezosa(async () => (await import('./annotate/EditorAnotacionFoto')).EditorAnotacionFoto)
const Firma = vistaPerezosa(async () => (await import('../fields/signature/CapturaFirma')).CapturaFirma)

/** Lets the user mark and crop a photo; ends with the new one as JPEG, or with nothing when he leaves. */
export async function anotarImagen(
  bytes: Uint8Array,
  titulo = 'Anotar foto',
): Promise<Uint8Array | undefined> {
  const { EditorAnotacion } = await import('./annotate/EditorAnotacion')
  const editor = new EditorAnotacion()
  return mostrarModalPantallaCompleta<Uint8Array>(
    titulo,
    cerrar => <Editor editor={editor} bytes={bytes} cerrar={cerrar} />,
    {
      icono: 'edit',
      // Untouched photos close without a question. An `undefined` answer, or an export that yields
      // nothing, falls through `??` to `QUEDARSE`.
      alCerrar: async () => {
        const respuesta = editor.tocado ? await preguntarSalida('lo que hiciste en la foto') : 'salir'
        if (respuesta === 'salir') return undefined
        return (respuesta && (await editor.exportar())) ?? QUEDARSE
      },
    },
  )
}

/** A handwritten signature as PNG, black on white and cut to its strokes; nothing when the user leaves. */
export function pedirFirma(titulo = 'Firma del cliente'): Promise<Uint8Array | undefined> {
  // A plain variable will do: nothing renders from it, and `alCerrar` reads the latest strokes
  // when it runs.
  let trazos: readonly Trazo[] = []
  const alCerrar = async () => {
    const respuesta = trazos.length ? await preguntarSalida('la firma') : 'salir'
    if (respuesta === 'salir') return undefined
    const { firmaComoPng } = await import('../fields/signature/trazos')
    return (respuesta && (await firmaComoPng(trazos))) ?? QUEDARSE
  }
  return mostrarModalPantallaCompleta<Uint8Array>(
    titulo,
    cerrar => (
      <Firma
        alCambiar={nuevos => {
          trazos = nuevos
        }}
        cancelar={async () => {
          // Cancelling asks the same question as closing; `undefined` closes without a signature.
          const resultado = await alCerrar()
          if (resultado !== QUEDARSE) cerrar(resultado)
        }}
        cerrar={cerrar}
      />
    ),
    { icono: 'draw', alCerrar },
  )
}
