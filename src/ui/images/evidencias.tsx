import { mostrarModalPantallaCompleta } from '../dialogs/dialogos'
import { vistaPerezosa } from '../vistaPerezosa'

const Editor = vistaPerezosa(async () => (await import('./annotate/EditorAnotacionFoto')).EditorAnotacionFoto)
const Firma = vistaPerezosa(async () => (await import('../fields/signature/CapturaFirma')).CapturaFirma)

/** Lets the user mark and crop a photo; ends with the new one as JPEG, or with nothing when he leaves. */
export const anotarImagen = (bytes: Uint8Array, titulo = 'Anotar foto'): Promise<Uint8Array | undefined> =>
  mostrarModalPantallaCompleta<Uint8Array>(titulo, cerrar => <Editor bytes={bytes} cerrar={cerrar} />, {
    icono: 'edit',
  })

/** A handwritten signature as PNG, black on white and cut to its strokes; nothing when the user leaves. */
export const pedirFirma = (titulo = 'Firma del cliente'): Promise<Uint8Array | undefined> =>
  mostrarModalPantallaCompleta<Uint8Array>(titulo, cerrar => <Firma cerrar={cerrar} />, { icono: 'draw' })
