/*
 * Asks in one dialog for the kind and a description of each file, and gives the files back with
 * both filled in. `nuevoFormulario` lays all answers flat in a single form, with two fields per
 * file that carry its position, and the dialog finds them by the same names. Where a file comes
 * with its bytes and type, images show a small preview, and images and PDFs can be opened in full.
 * Object URLs made for that are revoked by whoever made them.
 */
import { useEffect, useRef } from 'react'
import { useControlador } from '#nav/routes/pagina'
import type { ArchivoElegido } from '#platform/Sistema'
import { DialogoFormulario } from '../dialogs/DialogoFormulario'
import { abrirDialogo } from '../dialogs/dialogos'
import { Boton } from '../fields/Boton'
import { Desplegable } from '../fields/Desplegable'
import { opcionesDe } from '../fields/opcionesDe'
import { Campos } from '../forms/Campos'
import { Formulario } from '../forms/Formulario'
import { MarcoDeCampo } from '../forms/MarcoDeCampo'
import { abrirVisorImagen } from '../images/visores'
import { abrirPapel } from './abrirPapel'

type Clases = Readonly<Record<string, string>>
/**
 * Only the name is needed. Without bytes and type there is neither preview nor button, and a
 * `clase` or `leyenda` that is there already fills its field in advance.
 */
type PorIdentificar = Pick<ArchivoElegido, 'nombre'> &
  Partial<Pick<ArchivoElegido, 'tipo' | 'bytes'>> & { leyenda?: string; clase?: string }
type Identificado<A> = A & { leyenda: string; clase: string }

function nuevoFormulario<A extends PorIdentificar>(archivos: readonly A[], clases: Clases) {
  // The first kind is preselected where the file brings none, or an empty one; so the order of
  // `clases` matters.
  const [usual = ''] = Object.keys(clases)
  // Numbered by position because two files may have the same name: the second has "clase1" and
  // "leyenda1". `Identificar` builds these names itself, so both places must change together.
  const campos = archivos.map((archivo, i) => ({ archivo, clase: `clase${i}`, leyenda: `leyenda${i}` }))
  return new Formulario<Record<string, string>, Identificado<A>[]>(
    Object.fromEntries(
      campos.flatMap(({ archivo, clase, leyenda }) => [
        [clase, archivo.clase || usual],
        [leyenda, archivo.leyenda ?? ''],
      ]),
    ),
    {
      campos: Object.fromEntries(
        campos.map(({ leyenda }, i) => [
          leyenda,
          {
            etiqueta: 'Descripción',
            pista: 'Factura del taller',
            obligatorio: 'Escribe qué es, para reconocerlo después',
            autoFocus: i === 0,
          },
        ]),
      ),
      // Same order and number as the files that came in. The spread goes first, so that the
      // answers win over what the file had before.
      guardar: async datos =>
        campos.map(({ archivo, clase, leyenda }) => ({
          ...archivo,
          clase: datos[clase]!,
          leyenda: datos[leyenda]!,
        })),
    },
  )
}

/** What a scanner calls its papers says nothing either: whoever is to name one can look at it. */
async function verArchivo({ nombre, tipo, bytes }: ArchivoElegido) {
  // Anything but an image goes to `abrirPapel`; by `seAbre`, the button offers only PDFs besides
  // images.
  if (!tipo.startsWith('image/')) return abrirPapel({ nombre, tipo, bytes })
  const url = URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: tipo }))
  await abrirVisorImagen({ url, nombre, leyenda: nombre })
  // Only after the viewer's promise has settled: revoked before, the address might be gone when
  // the image is loaded.
  URL.revokeObjectURL(url)
}

/**
 * A type added here also needs a way to open in `verArchivo`, and a label, since the button calls
 * whatever isn't an image a PDF.
 */
const seAbre = (tipo: string) => tipo.startsWith('image/') || tipo === 'application/pdf'

/** A camera calls its photos all alike: each is told by what it shows. */
function Muestra({ bytes }: { bytes: Uint8Array }) {
  const imagen = useRef<HTMLImageElement>(null)
  // The address is made in the effect and not while rendering, so that each one has its cleanup:
  // it is revoked when other bytes come or the preview goes away. The ref hands it to the image
  // without another render.
  useEffect(() => {
    const url = URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>]))
    if (imagen.current) imagen.current.src = url
    return () => URL.revokeObjectURL(url)
  }, [bytes])
  return (
    <img
      ref={imagen}
      alt=""
      style={{ maxWidth: '100%', height: 120, objectFit: 'contain', borderRadius: 8 }}
    />
  )
}

interface PropsDialogo<A> {
  archivos: readonly A[]
  clases: Clases
  /**
   * Called without a value where the user goes back.
   */
  cerrar: (identificados?: Identificado<A>[]) => void
}

function Identificar<A extends PorIdentificar>({ archivos, clases, cerrar }: PropsDialogo<A>) {
  const f = useControlador('IdentificarArchivos', () => nuevoFormulario(archivos, clases))
  return (
    <DialogoFormulario
      de={f}
      titulo={archivos.length > 1 ? 'Identificar documentos' : 'Identificar documento'}
      icono="description_outlined"
      cerrar={cerrar}
    >
      {archivos.map(({ nombre, tipo, bytes }, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they stay as they are while the dialog is open
        <fieldset key={i} style={{ display: 'grid', gap: 12, margin: 0, padding: 0, border: 0, minWidth: 0 }}>
          <legend style={{ padding: '0 0 8px', fontWeight: 500, overflowWrap: 'anywhere' }}>{nombre}</legend>
          {bytes && tipo?.startsWith('image/') && <Muestra bytes={bytes} />}
          {bytes && tipo && seAbre(tipo) && (
            <Boton
              icono="visibility"
              etiqueta={tipo.startsWith('image/') ? 'Ver foto' : 'Ver PDF'}
              alPresionar={() => verArchivo({ nombre, tipo, bytes })}
            />
          )}
          <MarcoDeCampo de={f} campo={`clase${i}`}>
            {campo => <Desplegable {...campo} etiqueta="Tipo de documento" opciones={opcionesDe(clases)} />}
          </MarcoDeCampo>
          <Campos de={f} nombres={[`leyenda${i}`]} />
        </fieldset>
      ))}
    </DialogoFormulario>
  )
}

/** Asks of each file what kind of paper it is and what it is about; nothing where somebody went back. */
export const identificarArchivos = <A extends PorIdentificar>(archivos: readonly A[], clases: Clases) =>
  abrirDialogo<Identificado<A>[]>(cerrar => (
    <Identificar archivos={archivos} clases={clases} cerrar={cerrar} />
  ))
