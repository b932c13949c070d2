/*
 * Shows the local cart and lets its quantities, prices and texts be changed, then passes it on to
 * a sale, labels, a supplier's text or an order. The shared `CarritoLocal` holds the state: the
 * dialogs write to it, and the observing components draw it again. A scan is accepted while the
 * sheet is open and also inside the quantity and price dialogs, which save their own answer before
 * they handle the scanned code.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { precioPagado } from '#business/document/totales'
import { hayMostrador } from '#business/drawer/puedeCobrar'
import { redondear3 } from '#data/database/valores'
import { abrirEtiquetas, etiquetaDeArticulo, seOfrecenEtiquetas } from '#features/printing/labels/puertas'
import { agregarVariosAPedido, seHacenPedidos } from '#features/suppliers/orders/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ingresarCantidad, ingresarTexto } from '#ui/dialogs/dialogos'
import { entreEscaneos } from '#ui/dialogs/entreEscaneos'
import { intentar } from '#ui/dialogs/intentar'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import { contar } from '#ui/lists/NombreRegistros'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { usePantallaAngosta } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import { enRenglones, enUnRenglon } from '#ui/text/recorte'
import {
  type CarritoLocal,
  comoLinea,
  type DestinoCarrito,
  type LineaCarrito,
  obtenerCarritoLocal,
} from '../CarritoLocal'
import { escanearArticulo } from '../picker/escanearArticulo'
import { guardarPedidoProveedor } from './guardarPedidoProveedor'
import { llevarAVenta } from './llevarAVenta'

/**
 * The row fills the fixed height that the virtual list gives it, so its texts are cut to a number
 * of lines. `.con-texto` has to stay below `.nombre`: both weigh the same in CSS, and the later
 * one wins, cutting the name to one line to make room for the document's text.
 */
const Linea = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 10,
    height: '100%',
    padding: '0 16px',
    backgroundColor: palette.background.paper,
    '& .ficha': { flex: '1 1 0', minWidth: 0 },
    '& .nombre': {
      fontSize: 14,
      fontWeight: 600,
      lineHeight: 1.25,
      ...enRenglones(2),
    },
    '& .con-texto': enRenglones(1),
    '& .datos': {
      ...enUnRenglon,
      fontSize: 13,
      color: palette.text.secondary,
    },
    // A phone has no room beside each other for both baskets and the price, each a tap away from being changed.
    '&.angosta .largo': { whiteSpace: 'normal', ...enRenglones(2) },
    '& .falta': { color: palette.error.main },
    '& button.cifra': {
      padding: '4px 2px',
      fontWeight: 700,
      color: palette.primary.main,
      textDecoration: 'underline dotted',
    },
  })),
)

const Total = styled('div')({
  display: 'flex',
  justifyContent: 'space-between',
  padding: '12px 20px 4px',
  fontSize: 17,
  fontWeight: 700,
})

/** Only one basket has units: that one. */
const destinoDe = ({ cantidadVenta, cantidadCotizacion }: LineaCarrito): DestinoCarrito =>
  cantidadVenta < 1 && cantidadCotizacion >= 1 ? 'cotizacion' : 'venta'

/** One more for the cart that is open. */
const escanear = (carrito: CarritoLocal, codigo: string) =>
  escanearArticulo('Carrito local', codigo, articulo => carrito.agregar(articulo), { conServicios: true })

/**
 * Changes one basket of the line, for sale or for quote, and leaves the other alone. A scan can
 * end the dialog, in which case `siguiente` holds the code.
 */
async function editarCantidad(carrito: CarritoLocal, linea: LineaCarrito, destino = destinoDe(linea)) {
  const { articulo } = linea
  const actual = destino === 'venta' ? linea.cantidadVenta : linea.cantidadCotizacion
  const { respuesta: nueva, siguiente } = await entreEscaneos(escaneo =>
    ingresarCantidad({
      subtitulo: articulo.nombre,
      inicial: actual > 0 ? actual : 1,
      decimales: articulo.permiteDecimales,
      // What is no longer wanted in a quote may still be sold.
      conCero: true,
      ...escaneo,
    }),
  )
  // Compared with undefined, which means no answer, because 0 is a valid one. It is stored before
  // the scan is handled: with 3 typed and the same product scanned for the same basket, the result
  // is 4, while the other order would overwrite the scanned unit with 3.
  if (nueva !== undefined) carrito.fijarCantidad(articulo.idArticulo, nueva, destino)
  if (siguiente) await escanear(carrito, siguiente)
}

/** What somebody promises at the shelf is what the customer will pay. */
async function editarPrecio(carrito: CarritoLocal, linea: LineaCarrito) {
  const { articulo } = linea
  // What the customer pays per unit as the line stands, with a price of its own if it has one.
  const inicial = precioPagado(comoLinea(linea))
  // The same calculation with the line's own price left out, so both figures include tax and can
  // be compared.
  const deCatalogo = precioPagado(comoLinea({ ...linea, precioUnitario: undefined }))
  const { respuesta: texto, siguiente } = await entreEscaneos(escaneo =>
    ingresarTexto({
      titulo: 'Precio en el documento',
      etiqueta: 'Precio unitario c/IVA: lo que paga el cliente',
      inicial: inicial.toFixed(2),
      valorCatalogo: deCatalogo.toFixed(2),
      tipo: 'dinero',
      // Text that can't be read as money counts as 0 and is refused along with it.
      validar: valor => ((leerDinero(valor) ?? 0) > 0 ? undefined : 'Ingresa un precio mayor a 0'),
      ...escaneo,
    }),
  )
  const pagado = texto === undefined ? undefined : leerDinero(texto)
  // Going back to the catalogue's price clears the line's own one, so the line follows the
  // catalogue again. With a catalogue price of 10 and an own price of 8, answering 8 changes
  // nothing, 9 is stored, and 10 is passed on as undefined.
  if (pagado !== undefined && (pagado !== inicial || pagado === deCatalogo))
    carrito.fijarPrecio(articulo, pagado === deCatalogo ? undefined : pagado)
  // Handled also when the price was left as it was, or the scanned code would be lost.
  if (siguiente) await escanear(carrito, siguiente)
}

/**
 * Gives the message to show, or undefined when the text will do. Blanks alone are refused, but
 * they do count towards the length: 600 characters pass, 601 don't.
 */
function validarTexto(texto: string) {
  if (!texto.trim()) return 'El texto no puede quedar vacío'
  return texto.length > 600 ? 'Máximo 600 caracteres' : undefined
}

/**
 * Starts from the line's own text, or from the product's name if it has none, and offers the name
 * as the value to return to.
 */
async function editarTexto(carrito: CarritoLocal, { articulo, texto: actual }: LineaCarrito) {
  const texto = await ingresarTexto({
    titulo: 'Texto para retomar',
    etiqueta: 'Texto en documento',
    pista: 'Nombre o descripción para el documento',
    inicial: actual ?? articulo.nombre,
    valorCatalogo: articulo.nombre,
    lineas: 2,
    validar: validarTexto,
  })
  // Undefined means that the dialog was dismissed. A text equal to the name is stored like any
  // other; the row just doesn't show it a second time.
  if (texto !== undefined) carrito.ajustar(articulo.idArticulo, { texto })
}

/**
 * One line of the cart. When the product has left the catalogue, a notice takes the place of the
 * figures and the text button goes too, so removing it is all that can still be done from the row.
 */
const FilaCarrito = observer(({ carrito, linea }: { carrito: CarritoLocal; linea: LineaCarrito }) => {
  const { articulo, texto, cantidadVenta, cantidadCotizacion, yaNoEsta } = linea
  const angosta = usePantallaAngosta()
  /** What the document will call it. */
  const textoPropio = texto === articulo.nombre ? undefined : texto
  // Without an open sale controller this is 0, and the hint about the ticket is left out. It warns
  // that the product would be added to units already there.
  const enTicket = buscarOpcional('ControladorVenta')?.actual.cantidadDe(articulo.idArticulo) ?? 0
  // Draws a figure as a real button, so that it can be reached by keyboard. Its handler runs
  // through `intentar`, since the dialogs behind it are asynchronous.
  const cifra = (que: string, texto: string, alTocar: () => unknown) => (
    <button
      type="button"
      className="cifra"
      title={`Tocar para cambiar ${que}`}
      onClick={() => void intentar(alTocar)}
    >
      {texto}
    </button>
  )
  // The destination decides both the hint and the basket that the dialog will change. The row
  // shows the sale figure even at 0, so it can be raised from there, but the quote only when it
  // has units.
  const cantidad = (rotulo: string, unidades: number, destino: DestinoCarrito) =>
    cifra(
      destino === 'venta' ? 'cantidad' : 'cantidad en cotización',
      `${rotulo}: ${formatearCantidad(unidades)}`,
      () => editarCantidad(carrito, linea, destino),
    )
  return (
    <Linea className={angosta ? 'angosta' : undefined}>
      <RetratoArticulo articulo={articulo} lado={48} />
      <div className="ficha">
        <div className={textoPropio ? 'nombre con-texto' : 'nombre'}>{articulo.nombre}</div>
        {textoPropio && <div className="datos">{textoPropio}</div>}
        {yaNoEsta ? (
          <div className="datos falta largo">Ya no está en el catálogo: no se venderá</div>
        ) : (
          <div className="datos largo">
            {cantidad('Venta', cantidadVenta, 'venta')}
            {cantidadCotizacion > 0 && <> · {cantidad('Cotiz.', cantidadCotizacion, 'cotizacion')}</>} ·{' '}
            {cifra('precio', formatearDinero(precioPagado(comoLinea(linea))), () =>
              editarPrecio(carrito, linea),
            )}{' '}
            c/IVA
            {enTicket > 0 && ` · Ya en el ticket: ${formatearCantidad(enTicket)}`}
          </div>
        )}
      </div>
      {!yaNoEsta && (
        <BotonIcono
          icono="edit_note"
          etiqueta="Editar texto"
          tamano={20}
          alPresionar={() => editarTexto(carrito, linea)}
        />
      )}
      <BotonIcono
        icono="delete_outline"
        etiqueta="Quitar del carrito"
        tamano={20}
        alPresionar={() => carrito.quitar(articulo.idArticulo)}
      />
    </Linea>
  )
})

/** A service is nothing that one orders, or puts a label on. */
const mercancia = ({ vendibles }: CarritoLocal) =>
  vendibles
    .filter(({ articulo }) => !articulo.esServicio)
    .map(({ articulo, cantidadVenta, cantidadCotizacion }) => ({
      articulo,
      cantidad: cantidadVenta || cantidadCotizacion || 1,
    }))

/** One for each piece that is to be sold; what is only quoted gets one. */
const paraEtiquetas = ({ vendibles }: CarritoLocal) =>
  vendibles
    .filter(({ articulo }) => !articulo.esServicio)
    .map(({ articulo, cantidadVenta }) => etiquetaDeArticulo(articulo, Math.max(cantidadVenta, 1)))

/** "5 piezas para venta · 2 para cotización" */
function resumen({ vendibles }: CarritoLocal): string | undefined {
  // Rounding to three decimals removes the noise of adding fractions: 0.1 and 0.2 give 0.3 instead
  // of 0.30000000000000004.
  const sumar = (de: 'cantidadVenta' | 'cantidadCotizacion') =>
    redondear3(vendibles.reduce((suma, linea) => suma + linea[de], 0))
  const [venta, cotizacion] = [sumar('cantidadVenta'), sumar('cantidadCotizacion')]
  const piezas = [
    venta > 0 && `${contar(venta, ['pieza', 'piezas'])} para venta`,
    cotizacion > 0 && `${contar(cotizacion, ['pieza', 'piezas'])} para cotización`,
  ]
  // A basket with nothing in it leaves `false`, which is dropped here. With both empty the text
  // would be blank, so undefined leaves the dialog without a subtitle.
  return piezas.filter(Boolean).join(' · ') || undefined
}

/** Beside it stand buttons that are pressed all day, and gathering it took a while. */
function vaciar(carrito: CarritoLocal) {
  // Emptying gives back the function that restores the cart, and the notice keeps it for its undo
  // button.
  const reponer = carrito.vaciar()
  mostrarAviso('Carrito', 'Se vació el carrito', { accion: { etiqueta: 'Deshacer', alPresionar: reponer } })
}

/** What was gathered while browsing, on its way into a sale. */
export const HojaCarrito = observer(({ cerrar }: { cerrar: () => void }) => {
  const carrito = obtenerCarritoLocal()
  // `lineas` is what the sheet lists and can empty. The summary, the labels, the order and the
  // sale button go by `vendibles` instead, so a cart may have rows and still offer no sale.
  const { lineas } = carrito
  // A scan while the sheet itself is in front adds one unit without closing it.
  useAtajos(20, [], { alEscanear: codigo => escanear(carrito, codigo) })
  // Rows are 96 high on a narrow screen and 72 otherwise, because there the figures may wrap onto
  // a second line. Changing the styles of `Linea` means checking both heights.
  const angosta = usePantallaAngosta()
  // The sheet stays open if the cart wasn't taken over. Only after that has succeeded does it
  // close and the sale's page open, so a failed attempt leaves the user where he was.
  const llevar = async () => {
    if (!(await llevarAVenta(carrito))) return
    cerrar()
    void abrirRuta('/crear-venta')
  }
  return (
    <MarcoDialogo
      titulo="Carrito local"
      subtitulo={resumen(carrito)}
      icono="shopping_cart_outlined"
      ancho={560}
      sinMargen
      cerrar={cerrar}
      cancelar="Cerrar"
      principal={
        carrito.vendibles.length > 0 && hayMostrador()
          ? { etiqueta: 'Ir a generar venta', icono: 'point_of_sale', alPresionar: llevar }
          : undefined
      }
      otras={
        lineas.length > 0
          ? [
              { etiqueta: 'Vaciar', destructiva: true, alPresionar: () => vaciar(carrito) },
              ...(seOfrecenEtiquetas() && paraEtiquetas(carrito).length > 0
                ? [
                    {
                      etiqueta: 'Imprimir etiquetas',
                      // Closes before the labels open, and gathers them at the press, so they
                      // match the cart as it is then and not as it was last drawn.
                      alPresionar: () => {
                        cerrar()
                        void abrirEtiquetas(paraEtiquetas(carrito))
                      },
                    },
                  ]
                : []),
              { etiqueta: 'TXT proveedor', alPresionar: () => guardarPedidoProveedor(carrito) },
              ...(seHacenPedidos()
                ? [
                    {
                      etiqueta: 'Agregar a pedido',
                      // The goods are collected at the press. A line's quantity is that of the
                      // sale, else that of the quote, else 1: with 0 for sale and 4 quoted, 4 are
                      // ordered.
                      alPresionar: () =>
                        agregarVariosAPedido(mercancia(carrito), 'Ej. Surtido desde carrito'),
                    },
                  ]
                : []),
            ]
          : []
      }
    >
      <ListaVirtual
        etiqueta="Carrito local"
        elementos={lineas}
        clave={linea => linea.articulo.idArticulo}
        nombre={linea => linea.articulo.nombre}
        dibujar={linea => (
          <FilaDeslizable
            izquierda={{
              icono: 'delete_outline',
              color: '#C62828',
              // Swiping does the same as the row's bin button, and works for products that have
              // left the catalogue too.
              alDeslizar: () => carrito.quitar(linea.articulo.idArticulo),
            }}
          >
            <FilaCarrito carrito={carrito} linea={linea} />
          </FilaDeslizable>
        )}
        alto={angosta ? 96 : 72}
        altoMaximo="52dvh"
        vacio={
          <TarjetaEstadoVacio
            icono="remove_shopping_cart"
            titulo="Carrito vacío"
            mensaje="No hay artículos en carrito"
          />
        }
      />
      {lineas.length > 0 && (
        <Total>
          <span>Total del carrito c/IVA</span>
          <span>{formatearDinero(carrito.total)}</span>
        </Total>
      )}
    </MarcoDialogo>
  )
})
