/*
 * Shows the form in which a kit is created, edited or copied. The page waits for the lists it
 * needs, then PaginaRegistro hands the kit, or the one to copy, to Editor. Editor works with one
 * EditorKit: its form f holds the kit's own fields, its renglones the parts, and PaginaRenglones
 * receives both. Ganancia and AvisoSku read derived values from that same editor, while Ademas
 * needs nothing but the form. What seVeCosto and seVeProveedor forbid is left out while drawing.
 */
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto, seVeProveedor } from '#business/article/visibilidad'
import { objetosImpuesto } from '#business/sat/CatalogosSat'
import { BotonSugerirClaves, CampoClaveSat, ponerClaves } from '#features/invoicing/puertas'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaRegistro } from '#ui/pages/PaginaRegistro'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { useExpandida } from '#ui/pages/useExpandida'
import { formatearCosto } from '#ui/text/formatearCosto'
import { formatearDinero } from '#ui/text/formato'
import { obtenerListaFichasKit } from '../ListaFichasKit'
import { obtenerListaKits } from '../ListaKits'
import { obtenerListaVariantes } from '../ListaVariantes'
import { DescripcionRenglon } from '../lines/DescripcionRenglon'
import { opcionesRenglon } from '../lines/opcionesRenglon'
import { PaginaRenglones } from '../lines/PaginaRenglones'
import { useNombrePrimero } from '../lines/useNombrePrimero'
import { EditorKit } from './EditorKit'

/**
 * Taken from what the list's guardar accepts, so that a kit handed to the editor stays of the type
 * that can be saved again.
 */
type Guardado = Parameters<ReturnType<typeof obtenerListaKits>['guardar']>[0]

/** What its parts cost and what is left, while it is being typed; of what has no cost yet all of the price would seem to be left. */
const Ganancia = observer(({ editor }: { editor: EditorKit }) => {
  const { costo, ganancia, partesSinCosto } = editor
  // Without parts there is nothing to compare the price with, and whoever may not see costs must
  // not work them out from the profit either.
  if (!seVeCosto() || !editor.renglones.todos.length) return null
  // A ganancia of exactly 0 is no loss and reads "Ganas" with zero; undefined means that there is
  // nothing to tell yet.
  const pierde = ganancia !== undefined && ganancia < 0
  // The order matters: a loss is told even while costs are missing, but a gain isn't. With
  // ganancia -50 and 2 parts without cost it says "Pierdes" 50; with 200 and the same 2 parts it
  // says "Falta el costo de 2 artículos", since those 200 would shrink. With ganancia undefined
  // and no cost missing, texto is false.
  const texto = pierde
    ? `Pierdes ${formatearDinero(-ganancia)}`
    : partesSinCosto
      ? `Falta el costo de ${contar(partesSinCosto, ['artículo', 'artículos'])}`
      : ganancia !== undefined && `Ganas ${formatearDinero(ganancia)}`
  // A false texto is filtered out before joining, so that the cost then stands alone, without a
  // separator behind it.
  return (
    <CajaAviso tono={pierde ? 'error' : 'info'}>
      {[`Cuesta ${formatearDinero(costo)} sin IVA`, texto].filter(Boolean).join(' · ')}
    </CajaAviso>
  )
})

/** What a part costs by the catalogue, where its field doesn't show that: somebody typed another cost, or it is below a cent. */
function costoAparte({ precioCompra }: Articulo, escrito = ''): string | false {
  const costo = formatearCosto(precioCompra)
  // False where the line has nothing to add. A field of mere spaces counts as not typed in; then
  // the two formats decide, and the cost is told only if they write it differently. Any typed cost
  // brings the catalogue's beside it, even an equal one.
  return (escrito.trim() !== '' || costo !== formatearDinero(precioCompra)) && `Costo ${costo}`
}

/**
 * An observer of its own, because it is handed to the SKU field as an element: the notice is read
 * here, so a change of it redraws this and not the whole Editor.
 */
const AvisoSku = observer(({ editor }: { editor: EditorKit }) =>
  editor.avisoSku ? <strong>{editor.avisoSku}</strong> : null,
)

/**
 * The first choice leaves the rate to the kit's articles. Of the others '16' becomes "16 %", while
 * 'exento' is no number and gets its own word.
 */
const TASAS = [
  { valor: '', etiqueta: 'La de sus artículos' },
  ...(['16', '8', '0', 'exento'] as const).map(valor => ({
    valor,
    etiqueta: valor === 'exento' ? 'Exento' : `${valor} %`,
  })),
]

/**
 * Just the key becomes the field's value; the label repeats it before the description, so that it
 * can be found by either.
 */
const OBJETOS = objetosImpuesto.map(({ clave, descripcion }) => ({
  valor: clave,
  etiqueta: `${clave} ${descripcion}`,
}))

const Ademas = observer(({ de }: { de: EditorKit['f'] }) => {
  // Begins folded. The second argument is true while the form's failure is at claveProdServ, which
  // stands inside this section and would be out of sight; a failure at another field doesn't
  // count. A field in here that gets a check of its own has to be added to this condition.
  const [expandida, alAlternar] = useExpandida(false, de.falla?.campo === 'claveProdServ')
  return (
    <SeccionPlegable
      titulo="Factura, proveedor y notas"
      icono="receipt_long_outlined"
      expandida={expandida}
      alAlternar={alAlternar}
    >
      <BotonSugerirClaves
        nombre={de.datos.nombre}
        claveUnidad={de.datos.claveUnidad}
        alUsar={ponerClaves(de)}
      />
      <MarcoDeCampo de={de} campo="claveProdServ">
        {campo => <CampoClaveSat {...campo} catalogo="prodServ" titulo={de.datos.nombre} />}
      </MarcoDeCampo>
      <MarcoDeCampo de={de} campo="claveUnidad">
        {campo => <CampoClaveSat {...campo} catalogo="unidad" />}
      </MarcoDeCampo>
      <MarcoDeCampo de={de} campo="objetoImp">
        {campo => <Desplegable {...campo} etiqueta="Objeto de impuesto" opciones={OBJETOS} />}
      </MarcoDeCampo>
      <MarcoDeCampo de={de} campo="tasaIva">
        {campo => <Desplegable {...campo} etiqueta="IVA" opciones={TASAS} />}
      </MarcoDeCampo>
      <Campo
        de={de}
        campo="lineaFactura"
        etiqueta="Línea factura"
        ayuda="Se suma al pie de la cotización que lleva el kit"
        mayusculas="todas"
        lineas={2}
      />
      <Boton
        variante="texto"
        icono="restore"
        etiqueta="Restaurar predeterminado"
        alPresionar={() => de.cambiar('lineaFactura', buscar('PreferenciasApp').pieFactura)}
      />
      <Campo
        de={de}
        campo="skuProveedor"
        etiqueta="SKU proveedor"
        pista="Referencia del proveedor"
        mayusculas="todas"
      />
      <Campo
        de={de}
        campo="notasPartes"
        etiqueta="Notas de componentes"
        ayuda="Detalle interno de qué incluye el kit"
        lineas={2}
      />
      <Campo
        de={de}
        campo="notas"
        etiqueta="Notas internas"
        ayuda="Observaciones para el equipo"
        lineas={2}
      />
    </SeccionPlegable>
  )
})

/**
 * Title and notice go by kit alone: with nothing but a copia the form says "Nuevo kit" and
 * "guardado", as for an empty one.
 */
const Editor = observer(({ kit, copia }: { kit?: Guardado; copia?: Guardado }) => {
  // Made through useControlador and not directly while drawing, since a new EditorKit at each
  // redraw would lose what has been typed.
  const editor = useControlador('EditorKit', () => new EditorKit(kit, copia))
  // Further down usarPrecarga, pedirPartes and sugerirDescripcion are passed on without a call, so
  // they must work detached from editor.
  const { f, renglones } = editor
  const nombre = useNombrePrimero(!kit)
  // Three things hang on seVeCosto and have to change together: the cost among a line's data, the
  // price column and the amounts. A part's articulo may be undefined, hence the optional reads;
  // entries of datos can then be false, empty or undefined. Likewise the second action is 0, not
  // an object, while there are no parts to write into a TXT.
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo={kit ? 'Editar kit' : 'Nuevo kit'}
      icono="now_widgets_outlined"
      etiqueta="Guardar kit"
      alGuardar={() => avisarHecho(`Kit ${kit ? 'actualizado' : 'guardado'} correctamente`)}
      rutaAlterna="/kits-ventas"
      datos={({ precio }, articulo) => [
        articulo?.sku && `SKU ${articulo.sku}`,
        // So the order for its supplier calls it.
        seVeProveedor() && articulo?.skuProveedor.trim() && `Prov. ${articulo.skuProveedor.trim()}`,
        // Which one the kit is to have is mostly that of its main part.
        articulo?.claveProdServ.trim() && `Clave SAT ${articulo.claveProdServ.trim()}`,
        seVeCosto() && articulo && costoAparte(articulo, precio),
      ]}
      detalle={parte => <DescripcionRenglon articulo={renglones.articuloDe(parte)} />}
      precio={seVeCosto() ? 'Costo sin IVA' : undefined}
      conImporte={seVeCosto()}
      final={parte => (
        <MenuMasOpciones
          opciones={opcionesRenglon(renglones, parte)}
          etiqueta={`Más de ${renglones.nombreDe(parte)}`}
        />
      )}
      acciones={[
        { icono: 'playlist_add', etiqueta: 'Usar precarga', alPresionar: editor.usarPrecarga },
        renglones.todos.length && {
          icono: 'description_outlined',
          etiqueta: 'TXT para proveedor',
          alPresionar: editor.pedirPartes,
        },
      ]}
    >
      <Seccion
        titulo="El kit"
        icono="now_widgets_outlined"
        subtitulo="Combina artículos en un paquete con precio y clave SAT"
      >
        <Campo
          de={f}
          campo="nombre"
          etiqueta="Nombre del kit"
          pista="Ej. Kit 4 cámaras Dahua"
          refCampo={nombre}
          requerido
        />
        <Campo
          de={f}
          campo="sku"
          etiqueta="SKU del kit"
          tipo="codigo"
          mayusculas="todas"
          pista="Código interno del kit"
          ayuda={<AvisoSku editor={editor} />}
          requerido
        />
        <Campo de={f} campo="precio" etiqueta="Precio con IVA" tipo="dinero" requerido />
        <Ganancia editor={editor} />
        <Campo
          de={f}
          campo="descripcion"
          etiqueta="Descripción comercial"
          ayuda="Texto que verá el cliente en la línea del kit"
          lineas={3}
          requerido
        />
        <Boton
          variante="texto"
          etiqueta="Sugerir"
          icono="auto_awesome_outlined"
          alPresionar={editor.sugerirDescripcion}
        />
      </Seccion>
      <Ademas de={f} />
    </PaginaRenglones>
  )
})

/**
 * Shared by the loading page and the real one, so that title, icon and way back stay the same when
 * one replaces the other.
 */
const PAGINA = { titulo: 'Kit', icono: 'now_widgets_outlined', rutaAlterna: '/kits-ventas' }

/** Puts a kit together out of products. */
export default observer(function PantallaKit() {
  // All three lists are asked for before any is tested, so none waits for another. A failed one
  // counts as done: with two loaded and one failed the form opens, with one still reading it
  // doesn't. Otherwise a single failure would leave the page loading for good.
  const lista = obtenerListaKits()
  // No other may have its SKU.
  if (![lista, obtenerListaFichasKit(), obtenerListaVariantes()].every(una => una.cargada || una.falla))
    return <PaginaSinRegistro {...PAGINA} estado="cargando" />
  return (
    <PaginaRegistro {...PAGINA} lista={lista} rutaNuevo="/kit-formulario">
      {(kit, copia) => <Editor kit={kit} copia={copia} />}
    </PaginaRegistro>
  )
})
