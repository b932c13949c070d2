/*
 * Draws the page on which a sale template is made or edited. PaginaRegistro hands over the stored
 * template or the one to copy, and Editor builds a single EditorPrecarga from them. Its form feeds
 * the two fields and the saving, its lines feed the list, the total and the menu of each line.
 * Catalogue prices get their VAT before they are shown or compared, since the typed ones include
 * it.
 */
import { observer } from 'mobx-react-lite'
import { seVeProveedor } from '#business/article/visibilidad'
import { precioConIva } from '#business/price/precioConIva'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Campo } from '#ui/forms/Campo'
import { PaginaRegistro } from '#ui/pages/PaginaRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { abrirDetalleArticulo } from '../detail/abrirDetalleArticulo'
import { obtenerListaPrecargas } from '../ListaPrecargas'
import { DescripcionRenglon } from '../lines/DescripcionRenglon'
import { opcionesRenglon } from '../lines/opcionesRenglon'
import { PaginaRenglones } from '../lines/PaginaRenglones'
import { useNombrePrimero } from '../lines/useNombrePrimero'
import { EditorPrecarga, type RenglonPrecarga } from './EditorPrecarga'

/**
 * Taken from what the list accepts for saving, so a change to that record type reaches this screen
 * by itself.
 */
type Guardada = Parameters<ReturnType<typeof obtenerListaPrecargas>['guardar']>[0]

/**
 * nombrarEnTicket is taken out of the editor and called on its own, which works because
 * EditorPrecarga binds its methods. The option for the article's details is left out when the
 * line's article cannot be found.
 */
function opcionesDe(linea: RenglonPrecarga, { renglones, nombrarEnTicket }: EditorPrecarga) {
  const articulo = renglones.articuloDe(linea)
  return [
    { icono: 'edit_note', etiqueta: 'Nombre en documento', alPresionar: () => nombrarEnTicket(linea) },
    // Whoever puts things together reads in their descriptions whether they belong together.
    articulo && {
      icono: 'visibility_outlined',
      etiqueta: 'Ver detalle del artículo',
      alPresionar: () => abrirDetalleArticulo(articulo),
    },
    ...opcionesRenglon(renglones, linea),
  ]
}

const Editor = observer(({ precarga, copia }: { precarga?: Guardada; copia?: Guardada }) => {
  const editor = useControlador('EditorPrecarga', () => new EditorPrecarga(precarga, copia))
  const { f, renglones } = editor
  // This flag, the title and the notice after saving look at precarga alone, so a template begun
  // from a copy is treated as a new one.
  const nombre = useNombrePrimero(!precarga)
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo={precarga ? 'Editar precarga' : 'Nueva precarga'}
      icono="playlist_add_check_outlined"
      etiqueta="Guardar precarga"
      alGuardar={() =>
        avisarHecho(`Precarga ${precarga ? 'actualizada' : 'guardada'} correctamente`, 'Precarga')
      }
      rutaAlterna="/precargas-ventas"
      acciones={[{ icono: 'playlist_add', etiqueta: 'Usar otra precarga…', alPresionar: editor.elegirOtra }]}
      precio="Precio con IVA"
      datos={({ precio, enTicket }, articulo) => {
        // The same conversion gives the editor its fallback price, so this amount can be compared
        // directly with what was typed. Without an article it is 0.
        const hoy = precioConIva(articulo?.precioVenta ?? 0)
        const escrito = leerDinero(precio)
        // Parts that do not apply become false, empty or undefined. The catalogue price is shown
        // just where it tells something new: for an article at 116, a typed 90 adds "En catálogo"
        // with the 116, no price adds "Precio del día" with it, and a typed 116 adds nothing. The
        // tax key needs its module in use, and the supplier's code needs seVeProveedor to agree.
        return [
          enTicket && `En el documento: ${enTicket}`,
          articulo?.sku && `SKU ${articulo.sku}`,
          escrito !== hoy && `${escrito ? 'En catálogo' : 'Precio del día'} ${formatearDinero(hoy)}`,
          articulo?.claveProdServ.trim() &&
            moduloEnUso('cfdi') &&
            `Clave SAT ${articulo.claveProdServ.trim()}`,
          articulo?.skuProveedor.trim() && seVeProveedor() && `Prov. ${articulo.skuProveedor.trim()}`,
        ]
      }}
      detalle={linea => <DescripcionRenglon articulo={renglones.articuloDe(linea)} />}
      final={linea => (
        <MenuMasOpciones
          opciones={opcionesDe(linea, editor)}
          etiqueta={`Más de ${renglones.nombreDe(linea)}`}
        />
      )}
      conImporte
      total={formatearDinero(renglones.importe)}
    >
      <Seccion
        titulo="La precarga"
        icono="playlist_add_check_outlined"
        subtitulo="Crea plantillas rápidas de artículos para agregar en ventas."
      >
        <Campo
          de={f}
          campo="nombre"
          etiqueta="Nombre"
          pista="Ej. Kit 5 MPX residencial"
          refCampo={nombre}
          requerido
        />
        <Campo
          de={f}
          campo="notas"
          etiqueta="Notas (opcional)"
          pista="Uso, cliente tipo, observaciones…"
          lineas={2}
        />
      </Seccion>
    </PaginaRenglones>
  )
})

/** Puts a sale template together out of products. */
export default function PantallaPrecarga() {
  // The record arrives through a function, in which React allows no hooks. That is why they sit in
  // Editor, a component of its own, and this page just passes on what it gets.
  return (
    <PaginaRegistro
      lista={obtenerListaPrecargas()}
      titulo="Precarga"
      icono="playlist_add_check_outlined"
      rutaNuevo="/precarga-formulario"
      rutaAlterna="/precargas-ventas"
    >
      {(precarga, copia) => <Editor precarga={precarga} copia={copia} />}
    </PaginaRegistro>
  )
}
