/*
 * Shows one supplier order for ticking off and editing, grouped by supplier, with its progress
 * above and its estimated cost below. The page first resolves the record and waits until orders
 * and suppliers are read; only then does it mount the editor, which gets the UUID and works
 * through one controller. Progress box, rows, menu and shortcut all act on that controller, and
 * the observers redraw from its `pedido`, `lineas` and `marcadas`. Sending and exporting take the
 * order together with all its lines, ticked or not.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { codigoDeArticulo } from '#features/autoparts/nombreConClave'
import { CapturaRenglones } from '#features/catalogue/puertas'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Casilla } from '#ui/fields/Casilla'
import { accionesDe } from '#ui/pages/accionesEncabezado'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { mientrasSeLeen, useRegistro } from '#ui/pages/useRegistro'
import { ANCHO_MAXIMO, useCabenEtiquetas } from '#ui/pantalla'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { formatearCosto } from '#ui/text/formatearCosto'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { AvisoSinSenal } from './AvisoSinSenal'
import { agregarFaltantes } from './agregarFaltantes'
import { CabezaGrupoProveedor } from './CabezaGrupoProveedor'
import { ControladorPedidoProveedor, type RenglonPedido } from './ControladorPedidoProveedor'
import { editarDatosPedido } from './editarDatosPedido'
import {
  compartirPedidoEnTxt,
  enviarPedidoPorCorreo,
  enviarPedidoPorWhatsApp,
  guardarPedidoEnTxt,
} from './enviarPedido'
import { estadosPedido } from './estadosPedido'
import { costoEstimado } from './grupos'
import { nombrePedido, porLlegar } from './PedidoProveedor'

/**
 * `minHeight: 0` lets this part of the column become shorter than its content; without it a long
 * list would press on the header and footer.
 */
const Cuerpo = styled('main')({
  flex: '1 1 0',
  display: 'flex',
  flexDirection: 'column',
  gap: 8,
  minHeight: 0,
  width: '100%',
  maxWidth: ANCHO_MAXIMO,
  margin: '0 auto',
  padding: '8px 10px',
  '@media (min-width: 980px)': { padding: '8px 16px' },
  '& .avance': { display: 'flex', alignItems: 'center', gap: 8, fontVariantNumeric: 'tabular-nums' },
  '& .avance > .barra': { flex: 1, height: 6, borderRadius: 3 },
})
/**
 * The button keeps its width, so on a narrow screen it is the cost text that gives way.
 */
const Pie = styled('footer')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 12,
  padding: '6px 16px',
  borderTop: `1px solid ${palette.divider}`,
  background: palette.background.paper,
  '& > button': { flexShrink: 0 },
}))

/**
 * Builds the facts under a row's name. `hay` is the stock of the row as the caller worked it out,
 * which is why `articulo.stock` isn't read here. Entries that don't apply stay in the array as
 * false or undefined, so whoever draws it has to skip them.
 */
function datosDeLinea({ linea }: RenglonPedido, hay: number, articulo?: Articulo) {
  // `sku` is the one kept on the line, used when the product gives neither a supplier's code nor
  // one of its own.
  const { sku, costoUnitario = 0, recibida, idVariante } = linea
  // The least there should be is that of all sizes together.
  const conMinimo = articulo && !idVariante && articulo.stockMinimo >= 1
  // A minimum of 5 with 7 in stock reads `Stock 7/5`; a line for one size shows just `Stock 7`.
  const minimo = conMinimo ? `/${formatearCantidad(articulo.stockMinimo)}` : ''
  // Rounded and never below 0: 0.8 ordered and 0.1 received leaves 0.7, and receiving more than
  // was ordered leaves 0, which hides `Faltan`.
  const faltan = porLlegar(linea)
  return [
    // As the supplier reads it.
    articulo?.skuProveedor ||
      (articulo && codigoDeArticulo(articulo)) ||
      sku ||
      articulo?.codigoBarras ||
      'Sin SKU',
    articulo && `Stock ${formatearCantidad(hay)}${minimo}`,
    seVeCosto() && costoUnitario > 0 && formatearCosto(costoUnitario),
    recibida > 0 && `Recibido ${formatearCantidad(recibida)}`,
    recibida > 0 && faltan > 0 && `Faltan ${formatearCantidad(faltan)}`,
  ]
}

/**
 * The menu of the order, built anew on each call from the controller's present counts. With 0 of 5
 * ticked only `Marcar` is offered, with 5 of 5 only `Desmarcar`, with 2 of 5 both, and for an
 * empty order neither; an entry left out is false in the array.
 */
const opcionesDe = (c: ControladorPedidoProveedor) => {
  const { pedido, lineas, marcadas } = c
  // Carries all lines, so what is shared here is the complete order and not one supplier's part.
  const envio = { pedido, lineas }
  return [
    {
      icono: 'edit_outlined',
      etiqueta: 'Editar título y notas',
      alPresionar: () => editarDatosPedido(c),
    },
    // Half of it ticked off, the box over the list only ticks the rest.
    marcadas < lineas.length && {
      icono: 'done_all',
      etiqueta: 'Marcar toda la lista',
      // Passes lines that are ticked already as well; the controller gets the wanted state, not a
      // toggle.
      alPresionar: () => c.marcar(lineas, true),
    },
    marcadas > 0 && {
      icono: 'remove_done',
      etiqueta: 'Desmarcar toda la lista',
      alPresionar: () => c.marcar(lineas, false),
    },
    {
      icono: 'chat',
      etiqueta: 'Compartir completo por WhatsApp',
      separadorAntes: true,
      alPresionar: () => enviarPedidoPorWhatsApp(envio),
    },
    {
      icono: 'upload_file',
      etiqueta: 'Compartir TXT completo',
      alPresionar: () => compartirPedidoEnTxt(envio),
    },
    {
      icono: 'mail_outline',
      etiqueta: 'Enviar completo por correo',
      alPresionar: () => enviarPedidoPorCorreo(envio),
    },
    ...estadosPedido.acciones(pedido).map((accion, n) => ({ ...accion, separadorAntes: n === 0 })),
  ]
}

/** How much of it is done; ticks all of it off. */
const Avance = observer(({ de: c }: { de: ControladorPedidoProveedor }) => {
  // `marcadas` is a count, compared with the number of lines for the box, the bar and the figure
  // alike.
  const { pedido, lineas, marcadas } = c
  // Without the length check an empty order would count as done, since 0 equals 0. With 2 of 5
  // ticked this is false, so the box shows as partial and pressing it ticks all five; pressing it
  // again unticks them.
  const todas = lineas.length > 0 && marcadas === lineas.length
  return (
    <div className="avance">
      <Casilla
        solo
        etiqueta="Toda la lista"
        valor={todas}
        parcial={marcadas > 0 && !todas}
        deshabilitado={!lineas.length}
        alCambiar={() => c.marcar(lineas, !todas)}
      />
      Toda la lista
      <BarraAvance
        className="barra"
        etiqueta="Palomeados"
        fraccion={lineas.length ? marcadas / lineas.length : 0}
      />
      {marcadas}/{lineas.length}
      <EtiquetaEstado texto={estadosPedido.fila(pedido).estado} activa={pedido.estado !== 'ABIERTO'} />
    </div>
  )
})

/**
 * Edits an order that is known to exist. Rows without a product, those with a `codigo`, get
 * neither box nor supplier button. A ticked row is drawn as done unless it is half arrived: with 5
 * ordered and 2 received it stays open in spite of its tick.
 */
const Editor = observer(({ uuid }: { uuid: string }) => {
  const c = useControlador('ControladorPedidoProveedor', () => new ControladorPedidoProveedor(uuid))
  const { pedido, lineas, renglones } = c
  // Shared by the button and the F4 key, so both do the same.
  const faltantes = () => agregarFaltantes(c)
  const conEtiqueta = useCabenEtiquetas()
  // One description for both forms of the button: with its label where there is room, as an icon
  // where there isn't.
  const accion = { etiqueta: 'Faltantes', icono: 'playlist_add_check', alPresionar: faltantes }
  // Hooks must run on each render, so the shortcut is switched off through `activo` instead of
  // being skipped by a condition.
  useAtajos(10, [{ tecla: 'F4', accion: faltantes, etiqueta: 'Faltantes' }], { activo: c.editable })
  return (
    <>
      <EncabezadoPagina
        titulo={nombrePedido(pedido)}
        icono="shopping_cart_checkout"
        acciones={[
          accionActualizar('Pedido'),
          ...accionesDe(opcionesDe(c)).map(una => ({ ...una, enMenu: true })),
        ]}
      />
      <Cuerpo>
        {pedido.notas && <div style={{ whiteSpace: 'pre-line' }}>{pedido.notas}</div>}
        <Avance de={c} />
        <AvisoSinSenal lineas={lineas} />
        <CapturaRenglones
          de={renglones}
          titulo="Pedido"
          juntoAEntrada={
            conEtiqueta ? <Boton variante="tonal" {...accion} /> : <BotonIcono estilo="tonal" {...accion} />
          }
          grupos={{
            // Lines without a supplier have an empty UUID here and so share one key.
            de: ({ linea }) => linea.idProveedor,
            dibujar: ({ linea }) => <CabezaGrupoProveedor grupo={c.grupoDe(linea.idProveedor)} pedido={c} />,
          }}
          // A code that no product has yet can't be ticked off, nor asked of anybody.
          inicio={({ linea, codigo }) =>
            codigo === undefined && (
              <Casilla
                solo
                etiqueta={linea.nombre}
                valor={linea.marcado}
                alCambiar={marcado => c.marcar([linea], marcado)}
              />
            )
          }
          datos={(renglon, articulo) => datosDeLinea(renglon, renglones.stockDe(renglon), articulo)}
          hecho={({ linea }) => linea.marcado && !(linea.recibida > 0 && porLlegar(linea) > 0)}
          final={({ linea, codigo }) =>
            c.editable &&
            codigo === undefined && (
              <BotonIcono
                icono="local_shipping_outlined"
                etiqueta={`Cambiar proveedor de ${linea.nombre}`}
                tamano={20}
                alPresionar={() => c.moverAProveedor(linea)}
              />
            )
          }
          alAbrir={({ linea }) => c.marcar([linea], !linea.marcado)}
          soloLectura={!c.editable}
          vacio="Busca artículos o usa «Faltantes» para llenar el pedido."
        />
      </Cuerpo>
      <Pie>
        <b>
          {seVeCosto()
            ? `Costo estimado: ${formatearDinero(costoEstimado(lineas))} sin IVA`
            : `${lineas.length} artículo(s)`}
        </b>
        <Boton
          variante="tonal"
          icono="description_outlined"
          etiqueta="TXT completo"
          deshabilitado={!lineas.length}
          alPresionar={() => guardarPedidoEnTxt({ pedido, lineas })}
        />
      </Pie>
    </>
  )
})

/** One order: what to buy of whom, and what of it is done. */
export default observer(function PantallaPedidoProveedor() {
  const { pedidos, cargados } = buscar('ServicioPedidosProveedor')
  const pedido = useRegistro(pedidos)
  const proveedores = buscar('ListaProveedores')
  // The suppliers are needed too, as the rows are grouped under them; an order that is found early
  // still waits for them.
  const listo = cargados && proveedores.cargada
  // `useRegistro` gives the record or, when it isn't an object, a state that the placeholder page
  // shows. If the record is there but the rest isn't read yet, the state comes from the suppliers
  // instead.
  if (typeof pedido !== 'object' || !listo)
    return (
      <PaginaSinRegistro
        titulo="Pedido"
        icono="shopping_cart_checkout"
        estado={typeof pedido === 'object' ? mientrasSeLeen(proveedores) : pedido}
        rutaAlterna="/pedidos-proveedor"
      />
    )
  // Hands over the UUID rather than the record, so the editor reads the order through its
  // controller.
  return <Editor uuid={pedido.idUuid} />
})
