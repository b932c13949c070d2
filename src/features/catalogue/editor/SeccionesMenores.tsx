/*
 * Holds the editor's folding sections: tax data for invoices, the web link with internal notes,
 * and quick label printing. Each is built on Plegada, which decides from the form's fault and the
 * page's query whether it should be open. The sections tell it which fields they contain and
 * whether they already hold something worth showing. Notes and labels render nothing at all where
 * the user or the shop has no use for them.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { seguirClaveUnidad } from '#business/article/claveDeMedida'
import { seVenNotas, seVeUrlWeb } from '#business/article/visibilidad'
import { objetosImpuesto } from '#business/sat/CatalogosSat'
import { BotonSugerirClaves, CampoClaveSat, ponerClaves } from '#features/invoicing/puertas'
import { PanelImpresionRapidaEtiquetas, seOfrecenEtiquetas } from '#features/printing/labels/puertas'
import { useRuta } from '#nav/routes/pagina'
import { Desplegable } from '#ui/fields/Desplegable'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { useExpandida } from '#ui/pages/useExpandida'
import { Pareja } from './CamposPrincipales'
import { CampoTasaIva } from './CampoTasaIva'
import type { DatosArticulo } from './DatosArticulo'
import type { EditorArticulo } from './EditorArticulo'

/**
 * What is not used by Plegada itself, such as the title and the summary, is passed on unchanged to
 * SeccionPlegable.
 */
interface PropsPlegada {
  editor: EditorArticulo
  titulo: string
  subtitulo?: string
  icono: string
  resumen?: string
  /** Fields in it: a fault in one of them opens it. */
  campos: readonly (keyof DatosArticulo)[]
  /** How it begins. */
  abierta: boolean
  children: ReactNode
}

/** One that opens by itself where a fault or a search leads into it. */
export const Plegada = observer(({ editor, campos, abierta, children, ...cabeza }: PropsPlegada) => {
  // A search may have led to one of them.
  const { ajuste } = useRuta().consulta
  // The form gives one fault at a time, so it opens only the section whose campos include its
  // field.
  const { falla } = editor.formulario
  // The first argument is how the section begins: open if it has content or if the query names one
  // of its fields. With ajuste 'tasaIva' the tax section begins open even when its product key is
  // blank. The second tells whether a fault lies in here now. A section with empty campos, like
  // the labels, is opened by neither, so a field added to a section must be added to its campos
  // too.
  const [expandida, alAlternar] = useExpandida(
    abierta || campos.some(campo => campo === ajuste),
    falla !== undefined && campos.includes(falla.campo),
  )
  return (
    <SeccionPlegable {...cabeza} expandida={expandida} alAlternar={alAlternar}>
      {children}
    </SeccionPlegable>
  )
})

/** What an invoice says of it. */
export const SeccionSat = observer(({ editor }: { editor: EditorArticulo }) => {
  // The product key alone decides whether this begins open and what its summary says. A unit or a
  // tax object without it leaves the section folded, with 'Opcional' as its summary.
  const { formulario: f } = editor
  // An objetoImp that the catalogue doesn't have is added as an option of its own, so that the
  // dropdown can still show it: 'X1' would read "X1 · X1". The tax rate is left out when
  // conBascula is true, and SeccionBascula has that field as well.
  const { nombre, claveProdServ, claveUnidad, objetoImp, esServicio } = f.datos
  return (
    <Plegada
      editor={editor}
      titulo="Datos SAT (facturación)"
      subtitulo="ClaveProdServ, unidad y objeto de impuesto"
      icono="receipt_long_outlined"
      resumen={claveProdServ.trim() || 'Opcional'}
      campos={['claveProdServ', 'claveUnidad', 'objetoImp', 'tasaIva']}
      abierta={claveProdServ.trim() !== ''}
    >
      <BotonSugerirClaves
        nombre={nombre}
        esServicio={esServicio}
        claveUnidad={seguirClaveUnidad(claveUnidad, f.datos)}
        alUsar={ponerClaves(f)}
      />
      <Pareja>
        <MarcoDeCampo de={f} campo="claveProdServ">
          {campo => <CampoClaveSat {...campo} catalogo="prodServ" titulo={nombre} />}
        </MarcoDeCampo>
        <MarcoDeCampo de={f} campo="claveUnidad">
          {campo => <CampoClaveSat {...campo} catalogo="unidad" />}
        </MarcoDeCampo>
        <MarcoDeCampo de={f} campo="objetoImp">
          {campo => (
            <Desplegable
              {...campo}
              etiqueta="Objeto de impuesto"
              opciones={[
                ...objetosImpuesto,
                ...(objetosImpuesto.some(({ clave }) => clave === objetoImp)
                  ? []
                  : [{ clave: objetoImp, descripcion: objetoImp }]),
              ].map(({ clave, descripcion }) => ({ valor: clave, etiqueta: `${clave} · ${descripcion}` }))}
            />
          )}
        </MarcoDeCampo>
        {!editor.conBascula && <CampoTasaIva editor={editor} />}
      </Pareja>
    </Plegada>
  )
})

/**
 * One heading for each combination of rights, so that the title doesn't mention a field the user
 * can't see.
 */
const CABEZA = {
  ambos: { titulo: 'Link web y notas internas', subtitulo: 'Referencia del proveedor y notas privadas' },
  link: { titulo: 'Link del producto', subtitulo: 'Enlace de referencia o proveedor' },
  notas: { titulo: 'Notas internas', subtitulo: 'Solo uso interno' },
}

/** Only for who may see them: the supplier's page, and what the shop notes for itself. */
export const SeccionNotas = observer(({ editor }: { editor: EditorArticulo }) => {
  const { formulario: f } = editor
  // The two rights are independent: a user may have either, both or neither.
  const [conLink, conNotas] = [seVeUrlWeb(), seVenNotas()]
  // From here on at least one of them holds, so CABEZA.notas is reached only by someone who may
  // see the notes.
  if (!conLink && !conNotas) return null
  const { urlWeb, notasInternas } = f.datos
  // Only what the user may see counts. With both filled in but no right to the notes, the summary
  // says 'Con link' and gives no hint that notes exist. Spaces alone count as empty.
  const [link, notas] = [conLink && urlWeb.trim() !== '', conNotas && notasInternas.trim() !== '']
  // Used unless both are filled in, in which case the summary names the two together.
  const una = link ? 'Con link' : notas ? 'Con notas' : 'Opcional'
  return (
    <Plegada
      editor={editor}
      {...(conLink ? (conNotas ? CABEZA.ambos : CABEZA.link) : CABEZA.notas)}
      icono="sticky_note_2_outlined"
      resumen={link && notas ? 'Link · Notas' : una}
      campos={['urlWeb', 'notasInternas']}
      abierta={link || notas}
    >
      {conLink && (
        <Campo
          de={f}
          campo="urlWeb"
          etiqueta="Link del producto (proveedor / web)"
          pista="https://tienda.mx/producto"
          ayuda="Opcional. Si lo llenas, aparece el botón «Web» en la vista del producto."
          tipo="web"
          icono="public"
          maximo={700}
          deNuevo
        />
      )}
      {conNotas && (
        <Campo
          de={f}
          campo="notasInternas"
          etiqueta="Notas internas (solo sistema)"
          pista="Observaciones para usuarios autorizados"
          ayuda="Solo la ve quien tiene permiso. No aparece en PDF ni documentos impresos."
          lineas={2}
          lineasMaximas={4}
          maximo={1000}
        />
      )}
    </Plegada>
  )
})

/** Printed right here, while the product is in hand. */
export const SeccionEtiquetas = observer(({ editor }: { editor: EditorArticulo }) =>
  seOfrecenEtiquetas() ? (
    <Plegada
      editor={editor}
      titulo="Imprimir etiquetas"
      icono="qr_code_2"
      subtitulo="Al momento, sin cambiar stock"
      campos={[]}
      abierta={false}
    >
      <PanelImpresionRapidaEtiquetas etiquetas={editor.etiquetas} />
    </Plegada>
  ) : null,
)
