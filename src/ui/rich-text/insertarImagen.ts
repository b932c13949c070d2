import type Quill from 'quill'
import { aBase64 } from '#data/secure/base64'
import { prepararImagen } from './elegirImagenDescripcion'

/** Keeps a picture, and answers what the text is to name it by. */
export type GuardarImagen = (bytes: Uint8Array) => Promise<string | undefined>

/** Where the cursor is, and the cursor behind it. */
export function incrustar(quill: Quill, tipo: 'image' | 'video', valor: string | undefined): void {
  if (!valor) return
  const { index } = quill.getSelection(true)
  quill.insertEmbed(index, tipo, valor, 'user')
  quill.setSelection(index + 1)
}

/** Without anybody who keeps it the picture is part of the text. */
export async function insertarImagen(
  quill: Quill,
  bytes: Uint8Array,
  guardar?: GuardarImagen,
): Promise<void> {
  incrustar(quill, 'image', guardar ? await guardar(bytes) : `data:image/jpeg;base64,${aBase64(bytes)}`)
}

/** Screenshots and photos that are pasted or dropped into the text. */
export async function insertarArchivos(
  quill: Quill,
  archivos: readonly Blob[],
  guardar?: GuardarImagen,
): Promise<void> {
  for (const archivo of archivos) {
    const bytes = await prepararImagen(new Uint8Array(await archivo.arrayBuffer()))
    if (bytes) await insertarImagen(quill, bytes, guardar)
  }
}
