import type Quill from 'quill'
import { deBase64 } from '#data/secure/base64'
import { reducirImagen } from '../images/reducirImagen'
import { type Documento, largoDe } from './Documento'
import { LADO_IMAGEN } from './elegirImagenDescripcion'

type Guardar = (bytes: Uint8Array) => Promise<string | undefined>

const enCurso = new WeakMap<Quill, Set<string>>()

const lugarDe = (quill: Quill, src: string): number | undefined => {
  const documento = quill.getContents().ops as unknown as Documento
  const pieza = documento.findIndex(({ insert }) => typeof insert !== 'string' && insert.image === src)
  return pieza < 0 ? undefined : largoDe(documento.slice(0, pieza))
}

/** Pasted pictures come as part of the text: they are kept like those that one picks. Answers whether there were any. */
export async function sacarPegadas(quill: Quill, guardar: Guardar): Promise<boolean> {
  const tratadas = enCurso.get(quill) ?? new Set()
  enCurso.set(quill, tratadas)
  let sacadas = false
  for (const { insert, attributes } of quill.getContents().ops as unknown as Documento) {
    const src = typeof insert === 'string' ? undefined : insert.image
    const datos = src && /^data:image\/[\w.+-]+;base64,(.+)$/is.exec(src)?.[1]
    if (!src || !datos || tratadas.has(src)) continue
    tratadas.add(src)
    const bytes = deBase64(datos)
    const url = bytes && (await guardar((await reducirImagen(bytes, LADO_IMAGEN)) ?? bytes))
    const lugar = url ? lugarDe(quill, src) : undefined
    if (lugar === undefined) continue
    // One for one, and no step of its own: "Deshacer" goes on where it was.
    quill.updateContents(
      [...(lugar ? [{ retain: lugar }] : []), { insert: { image: url }, attributes }, { delete: 1 }] as never,
      'silent',
    )
    tratadas.delete(src)
    sacadas = true
  }
  return sacadas
}
