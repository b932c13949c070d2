/*
 * Draws one line of the open sale as a row and turns what is pressed, dragged or swiped on it into
 * calls on the shared LineasVenta. The row keeps no copy of the line: a call changes the sale, and
 * the observers that read the changed value draw themselves again. Amount, price, place and drag
 * state come from the list, and the row hands the same props on to its text and quantity parts.
 * One set of menu entries serves both the button at the end of the row and the menu that opens at
 * the pointer.
 */
import { compareStructural, computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type DragEvent, type MouseEvent, useEffect, useRef, useState } from 'react'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { detalleVariante } from '#business/article/VarianteProducto'
import { seVenNotas } from '#business/article/visibilidad'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { codigoDeLinea } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { MarcaFit } from '#features/autoparts/puertas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { abrirDetalleArticulo, articuloVendido } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { marca } from '#nav/keyboard/marcas'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { MenuFlotante, MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { cantidadPesada, formatearDinero } from '#ui/text/formato'
import { perdidaDeLinea } from '../guardias'
import { fotosDeLinea } from '../lines/fotosDeLinea'
import type { LineasVenta } from '../lines/LineasVenta'
import type { LineaAbierta } from '../lines/lineas'
import { DepositoPendiente } from '../parts/FilaPieza'
import type { PiezasVenta } from '../parts/PiezasVenta'
import { editarCantidad, editarPrecio, editarTexto, elegirImagen } from '../preguntas'

/**
 * An article that can't be found gives a notice, so that the press is never without an answer.
 */
function abrirDetalle(linea: LineaAbierta) {
  const articulo = articuloVendido(linea)
  if (articulo) void abrirDetalleArticulo(articulo)
  else mostrarAviso('Artículo', 'No se pudo abrir el detalle de este artículo')
}

/**
 * Shared by the picture and the menu entry. The chooser opens only when there is at least one
 * photo to choose from; with none a notice says so.
 */
function cambiarImagen(lineas: LineasVenta, linea: LineaAbierta) {
  if (fotosDeLinea(linea).length > 0) void elegirImagen(lineas, linea)
  else mostrarAviso('Imagen', 'Este artículo no tiene fotos en el catálogo')
}

/** Whether there are other sizes or colours of it. */
function tieneVariantes(linea: LineaAbierta): boolean {
  // With the module off the article isn't even looked up, and the answer is no, as it is for a
  // line without an article.
  const articulo = moduloEnUso('variantes') ? articuloDeLinea(linea) : undefined
  return articulo !== undefined && obtenerListaVariantes().deArticulo(articulo.idUuid).length > 0
}

export interface PropsLista {
  lineas: LineasVenta
  piezas: PiezasVenta
  /** Also what a price typed below the list loses. */
  conPerdida?: boolean
}

export interface PropsFila extends PropsLista {
  linea: LineaAbierta
  /** In whole cents, so that the lines together are the subtotal. */
  importe: number
  /** What one piece shows beside the amount of its line. */
  precio: number
  /** Both have the VAT in them. */
  conIva: boolean
  /**
   * Zero-based index in lineas.todas, and so the number that mover takes as its origin.
   */
  lugar: number
  /**
   * One object for all rows: desde is the row being dragged, hacia the gap where it would land.
   * Gap n lies above row n, so the gap below the last of three rows is 3. Empty while nothing is
   * dragged.
   */
  arrastre: { desde?: number; hacia?: number }
  /**
   * Replaces the whole object, so whoever sets only hacia must spread the old one in or desde is
   * lost.
   */
  alArrastrar: (arrastre: { desde?: number; hacia?: number }) => void
}

/**
 * Runs while FilaLinea draws itself, so what is read here is tracked for that row. An entry that
 * doesn't apply is left in the list as false. The two conditions inside computed make the row draw
 * again only when their yes or no flips, not whenever the variants or the number of lines change.
 */
function menuDeLinea({ lineas, linea, lugar }: PropsFila) {
  const { esDineroPersonal, imagenUrl } = linea
  return [
    computed(() => tieneVariantes(linea)).get() && {
      icono: 'checkroom',
      etiqueta: 'Cambiar talla o color',
      alPresionar: () => void lineas.cambiarVariante(linea),
    },
    {
      icono: 'edit_outlined',
      etiqueta: 'Editar nombre o descripción en este documento',
      alPresionar: () => editarTexto(lineas, linea),
    },
    {
      icono: 'sell_outlined',
      etiqueta: 'Editar costo unitario en este documento',
      alPresionar: () => editarPrecio(lineas, linea),
    },
    {
      icono: imagenUrl ? 'image' : 'image_outlined',
      etiqueta: 'Elegir imagen para cotización / documento',
      alPresionar: () => cambiarImagen(lineas, linea),
    },
    {
      icono: esDineroPersonal ? 'account_balance_wallet' : 'account_balance_wallet_outlined',
      etiqueta: esDineroPersonal ? 'Quitar dinero personal' : 'Marcar dinero personal',
      // Writes the opposite of the value this menu was drawn with, the same one that chose its
      // icon and label.
      alPresionar: () => lineas.cambiar(linea, { esDineroPersonal: !esDineroPersonal }),
    },
    lugar > 0 && {
      icono: 'arrow_upward',
      etiqueta: 'Subir',
      // Going up, the target is simply the gap above the previous row: row 2 goes to gap 1.
      alPresionar: () => lineas.mover(lugar, lugar - 1),
    },
    computed(() => lugar < lineas.todas.length - 1).get() && {
      icono: 'arrow_downward',
      etiqueta: 'Bajar',
      // Gaps are counted with the moved row still in its place. Row 1 has gap 1 above and gap 2
      // below it, and both would leave it where it is; to pass row 2 it must go to gap 3, hence
      // the two.
      alPresionar: () => lineas.mover(lugar, lugar + 2),
    },
    linea.idArticulo !== undefined && {
      icono: 'visibility_outlined',
      etiqueta: 'Ver detalle del artículo',
      alPresionar: () => abrirDetalle(linea),
    },
  ]
}

/** What it is, and all that there is to know of it here. */
const TextoLinea = observer(({ lineas, piezas, conPerdida, linea, conIva }: PropsFila) => {
  // Read here and not in FilaLinea, so that a change to the promotion or the notes redraws this
  // text without needing the whole row.
  const { precioUnitario, etiquetaPromo, esDineroPersonal, notasInternas } = linea
  const codigo = codigoDeLinea(linea)
  const nombre = textoVisibleLinea(linea)
  const variante = detalleVariante(linea.tallaVariante, linea.colorVariante)
  // Its stock changes with each sale: only a shop of parts needs to know more of it here than stands on the line.
  const articulo = piezas.activas || piezas.conDepositos ? articuloDeLinea(linea) : undefined
  // The unit price with VAT, whatever the list shows. It gets its own mention only where the
  // figures are without VAT and it differs by more than 0.009, so rounding noise adds nothing: 100
  // against 116 is shown, 100 against 100.004 is not.
  const pagado = lineas.conIva(precioUnitario, linea)
  // Zero stands for not asked as well as for no loss; both hide the warning below.
  const perdida = conPerdida ? perdidaDeLinea(linea, lineas.documento) : 0
  // Stays empty without an article, which drops it from the joined text and lets the SKU through.
  const clave = articulo ? claveDePieza(articulo) : ''
  // Whatever is false or empty falls out before joining, so no separator is left hanging. Code A1,
  // no key and personal money give "SKU A1 · Personal"; a code equal to the key appears once, as
  // the key.
  const datos = [
    codigo && codigo !== clave && `SKU ${codigo}`,
    clave,
    !conIva && pagado - precioUnitario > 0.009 && `${formatearDinero(pagado)} c/IVA`,
    esDineroPersonal && 'Personal',
  ]
    .filter(Boolean)
    .join(' · ')
  return (
    <div className="texto">
      <button
        type="button"
        className="plano nombre"
        onClick={() => void editarTexto(lineas, linea)}
        {...marca('boton', nombre)}
      >
        <span>{nombre}</span>
      </button>
      <div className="detalle">
        {variante && (
          <>
            <button
              type="button"
              className="plano variante"
              title="Cambiar talla o color"
              onClick={() => void lineas.cambiarVariante(linea)}
              {...marca('boton', `Talla o color de ${nombre}`)}
            >
              {variante}
            </button>
            {datos && ' · '}
          </>
        )}
        {datos}
        {etiquetaPromo && <span className="promo"> {etiquetaPromo}</span>}
        {perdida > 0 && <span className="perdida"> Pierdes {formatearDinero(perdida)}</span>}
        {articulo && piezas.activas && (
          <>
            {' '}
            <MarcaFit fit={piezas.busqueda.fit.de(articulo)} />
          </>
        )}
        {articulo && <DepositoPendiente articulo={articulo} piezas={piezas} />}
      </div>
      {notasInternas && seVenNotas() && <div className="detalle">{notasInternas}</div>}
    </div>
  )
})

/**
 * Two buttons for a step and the figure between them for typing. How large a step is, and what
 * happens at the lowest quantity, is left to LineasVenta: only the line is passed.
 */
const CantidadLinea = observer(({ lineas, linea }: PropsFila) => {
  const nombre = textoVisibleLinea(linea)
  // ListaLineas measures its column with this same formatter; a different one here could make the
  // figure wider than its place.
  const cantidad = cantidadPesada(linea.cantidad)
  return (
    <div className="cantidad">
      <BotonIcono
        icono="remove"
        etiqueta={`Menos ${nombre}`}
        tamano={20}
        alPresionar={() => lineas.decrementar(linea)}
      />
      <button
        type="button"
        className="plano cifra"
        title="Tocar para escribir la cantidad"
        aria-label={`Cantidad: ${cantidad}`}
        onClick={() => void editarCantidad(lineas, linea)}
        {...marca('boton', `Cantidad de ${nombre}`)}
      >
        {cantidad}
      </button>
      <BotonIcono
        icono="add"
        etiqueta={`Más ${nombre}`}
        tamano={20}
        alPresionar={() => lineas.incrementar(linea)}
      />
    </div>
  )
})

/**
 * The pieces of a row and everything done with the pointer: choosing, the menu, moving and swiping
 * away. Pressing anywhere on it chooses the line first, before the click of any button inside it
 * arrives.
 */
export const FilaLinea = observer((props: PropsFila) => {
  const { lineas, linea, importe, precio, lugar, arrastre, alArrastrar } = props
  const nombre = textoVisibleLinea(linea)
  // retratoDe returns a new object each time, which by identity would always count as a change.
  // Compared by content, the row is redrawn only when the address or the department really
  // differs.
  const { url, grupo } = computed(() => retratoDe(linea), { equals: compareStructural }).get()
  // Only the two rows that it concerns draw themselves anew when another line is chosen.
  const elegida = computed(() => lineas.elegida === linea).get()
  const marco = useRef<HTMLLIElement>(null)
  // Also brings a line into view that is chosen from elsewhere or is already chosen when it first
  // appears. With "nearest" nothing scrolls if the row can be seen whole.
  useEffect(() => {
    if (elegida) marco.current?.scrollIntoView({ block: 'nearest' })
  }, [elegida])
  /** Where the right button, or a long press, has asked for its menu. */
  const [menuEn, setMenuEn] = useState<{ left: number; top: number }>()
  // React passes events up by component, even out of a portal, while contains asks the DOM; that
  // difference tells the row itself from its floating menu.
  const pedirMenu = (evento: MouseEvent) => {
    // What is pressed in its own menu arrives here, too.
    if (!evento.currentTarget.contains(evento.target as Node)) return
    // Keeps the browser's own menu from opening over this one.
    evento.preventDefault()
    lineas.elegir(linea.clave)
    // Measured from the window, not from the row.
    setMenuEn({ left: evento.clientX, top: evento.clientY })
  }

  // Dropping row 0 on the lower half of row 1 arrives as desde 0 and hacia 2, and so lands between
  // rows 1 and 2. If no gap was noted yet, the one above this row counts.
  const soltar = (evento: DragEvent) => {
    evento.preventDefault()
    // Without an origin, what was dropped didn't start on a picture of this list, and nothing
    // moves.
    if (arrastre.desde !== undefined) lineas.mover(arrastre.desde, arrastre.hacia ?? lugar)
    alArrastrar({})
  }
  // The styles in ListaLineas hang on these names. Without con-foto a phone hides the picture's
  // box, and destino draws the line at the top edge of the row below the gap.
  const clases = [
    'fila',
    elegida && 'elegida',
    url && 'con-foto',
    arrastre.hacia === lugar && arrastre.desde !== undefined && 'destino',
  ]
  // Built once for each drawing, so both menus offer exactly the same.
  const opciones = menuDeLinea(props)
  return (
    <li
      ref={marco}
      onPointerDown={() => lineas.elegir(linea.clave)}
      onContextMenu={pedirMenu}
      onDragOver={evento => {
        // A browser accepts a drop only where dragover was cancelled. Returning before that
        // refuses files and text dragged in from outside.
        if (arrastre.desde === undefined) return
        evento.preventDefault()
        // The middle of the row decides: with top 100 and height 40, a pointer at 125 is past 120
        // and means the gap below, one at 115 the gap above.
        const { top, height } = evento.currentTarget.getBoundingClientRect()
        alArrastrar({ ...arrastre, hacia: evento.clientY > top + height / 2 ? lugar + 1 : lugar })
      }}
      onDrop={soltar}
    >
      {/* As on any phone; it can be undone. */}
      <FilaDeslizable
        izquierda={{ icono: 'delete_outline', color: '#c62828', alDeslizar: () => lineas.eliminar(linea) }}
      >
        <div className={clases.filter(Boolean).join(' ')}>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: for mouse and finger; the menu does both as well */}
          {/* biome-ignore lint/a11y/useKeyWithClickEvents: the same */}
          <span
            className="foto"
            draggable
            title="Cambiar imagen. Arrastra para cambiar de lugar"
            onClick={() => cambiarImagen(lineas, linea)}
            onDragStart={() => alArrastrar({ desde: lugar })}
            onDragEnd={() => alArrastrar({})}
          >
            <MiniaturaArticulo url={url} nombre={nombre} grupo={grupo} lado={40} />
          </span>
          <TextoLinea {...props} />
          <CantidadLinea {...props} />
          <button
            type="button"
            className="plano cifra precio"
            title="Precio en este documento"
            aria-label={`Precio: ${formatearDinero(precio)}`}
            onClick={() => void editarPrecio(lineas, linea)}
            {...marca('boton', `Precio de ${nombre}`)}
          >
            {formatearDinero(precio)}
          </button>
          <div className="importe">{formatearDinero(importe)}</div>
          <div className="acciones">
            <BotonIcono
              icono="delete_outline"
              etiqueta={`Eliminar ${nombre}`}
              tamano={20}
              alPresionar={() => lineas.eliminar(linea)}
            />
            <MenuMasOpciones etiqueta={`Más opciones de ${nombre}`} opciones={opciones} />
          </div>
        </div>
      </FilaDeslizable>
      {menuEn && <MenuFlotante lugar={menuEn} opciones={opciones} cerrar={() => setMenuEn(undefined)} />}
    </li>
  )
})

/**
 * The image chosen for this document goes before the first one of the article; an empty one counts
 * as none. Without an article or photos url is undefined, and the thumbnail has to manage with
 * name and department.
 */
function retratoDe(linea: LineaAbierta) {
  const articulo = articuloDeLinea(linea)
  return {
    url: linea.imagenUrl || (articulo && imagenesArticulo(articulo)[0]),
    grupo: articulo?.nombreDepartamento,
  }
}
