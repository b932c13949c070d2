/*
 * Lists what should be bought and turns it into an order or a message. The controller reads the
 * sold quantities, and its computed renglones projects them on the catalogue into lines with
 * quantity, cost and urgency. From there the visible lines can go to crear, which makes an order,
 * or to redactar, which writes a text to copy or send, while marked lines can be added to an order
 * directly. Costs are shown only to those allowed to see them.
 */
import { computed, makeObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { seVeCosto } from '#business/article/visibilidad'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { abrirDetalleArticulo } from '#features/catalogue/puertas'
import { abrirWhatsApp } from '#features/notifications/puertas'
import {
  agregarSugeridosAPedido,
  pedirArticulos,
  seHacenPedidos,
  sinRepetirPedido,
  textoYaPedido,
} from '#features/suppliers/orders/puertas'
import { QueSeCuenta } from '#features/suppliers/puertas'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { copiarTexto } from '#ui/dialogs/avisos'
import { abrirDialogo, confirmar } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { AreaLista } from '#ui/lists/AreaLista'
import { Consulta, estadoDe } from '#ui/lists/Consulta'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PanelLista } from '#ui/lists/PanelLista'
import { BotonesEncabezado } from '#ui/pages/BotonesEncabezado'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { leerVendidas } from './leerVendidas'
import { type LineaReorden, proyectarReorden, textoPedidoReorden } from './proyectarReorden'

/** What to buy, from what was sold and what is left. */
class ControladorReorden {
  readonly vendidas = new Consulta(leerVendidas)
  readonly lista = new ListaFiltrada<LineaReorden>({
    // Rows and loading state travel together, so an empty result is not mistaken for one still
    // being read.
    fuente: () => ({ todos: this.renglones, ...estadoDe(this.vendidas) }),
    clave: ({ articulo }) => articulo.idUuid,
    // The search also covers the barcode, though the hint in the field speaks only of name and
    // SKU.
    texto: ({ articulo: { nombre, sku, codigoBarras } }) => [nombre, sku, codigoBarras],
    filtros: [
      { clave: 'todos', grupo: 'prioridad', etiqueta: 'Todos' },
      { clave: 'urgentes', grupo: 'prioridad', etiqueta: 'Urgentes', pasa: ({ urgente }) => urgente },
    ],
  })

  constructor() {
    // The type argument is needed because renglones is private. As a computed value it is
    // projected once and reused by search, filters and footer until its sources change.
    makeObservable<this, 'renglones'>(this, { renglones: computed })
  }

  alCerrar() {
    // Ends the query that this controller opened.
    this.vendidas.alCerrar()
  }

  private get renglones(): readonly LineaReorden[] {
    const { valor } = this.vendidas
    // The whole catalogue goes in, not only what was sold: a product below its minimum may have
    // had no sales at all. Before the sales are read there are no lines, as a projection without
    // them would be incomplete.
    return valor ? proyectarReorden(buscar('ListaArticulos').todos, valor) : []
  }
}

/** More than that nobody means to order by one press. */
const DE_UNA_VEZ = 40

/**
 * The way it closes is its answer: with the text it is to be sent by WhatsApp, without it nothing
 * more is to be done.
 */
const DialogoPedido = ({ inicial, cerrar }: { inicial: string; cerrar: (texto?: string) => void }) => {
  const copiar = async () => {
    // Stays open if copying fails, so the text can still be selected by hand.
    if (await copiarTexto(inicial, 'Pedido copiado')) cerrar()
  }
  return (
    <MarcoDialogo
      titulo="Pedido para enviar"
      icono="edit_note"
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Copiar', icono: 'copy_all', alPresionar: copiar }}
      otras={[{ etiqueta: 'WhatsApp', icono: 'chat', alPresionar: () => cerrar(inicial) }]}
      ancho={640}
    >
      <CampoTexto valor={inicial} nombre="Pedido" soloLectura lineas={6} lineasMaximas={16} />
    </MarcoDialogo>
  )
}

async function redactar(renglones: readonly LineaReorden[]) {
  const texto = textoPedidoReorden(renglones)
  const enviar = await abrirDialogo<string>(
    cerrar => <DialogoPedido inicial={texto} cerrar={cerrar} />,
    'pedido-reorden',
  )
  // Nothing comes back after copying or closing, and then WhatsApp is not opened.
  if (enviar) await abrirWhatsApp('', enviar)
}

/**
 * Reduces the lines to article and quantity, the form that both ways of ordering take.
 */
const entradas = (renglones: readonly LineaReorden[]) =>
  renglones.map(({ articulo, cantidad }) => ({ articulo, cantidad }))

/**
 * costo already belongs to the whole line, so it is not multiplied again: lines of 120 and 80 give
 * 200.
 */
const capital = (renglones: readonly LineaReorden[]) =>
  formatearDinero(renglones.reduce((suma, { costo }) => suma + costo, 0))

/**
 * First settles what is already on order, then asks if there are many, and only then creates the
 * order. The count and cost in the question come from what is left after the first step, not from
 * the lines on the screen.
 */
async function crear(renglones: readonly LineaReorden[]) {
  const pedidos = await sinRepetirPedido(entradas(renglones))
  // No result means stop here, without an order or a message.
  if (!pedidos) return
  const cuantos = contar(pedidos.length, ['artículo', 'artículos'])
  // Worked out again from the purchase price, since the entries carry no cost. A negative price
  // counts as 0 and can't lower the sum: 3 at 10 and 2 at −5 make 30.
  const costo = pedidos.reduce(
    (suma, { articulo, cantidad }) => suma + cantidad * Math.max(0, articulo.precioCompra),
    0,
  )
  // Up to 40 products go through unasked, and the 41st brings up the question. The amount is left
  // out of it for those who may not see costs.
  const seguro =
    pedidos.length <= DE_UNA_VEZ ||
    (await confirmar(
      `¿Pedir ${cuantos}?`,
      `${seVeCosto() ? `Cuestan unos ${formatearDinero(costo)}. ` : ''}Para pedir solo algunos, búscalos o márcalos.`,
      { confirmar: 'Crear pedido' },
    ))
  if (seguro) await pedirArticulos('Reorden proyección', pedidos)
}

export const PanelReorden = observer(() => {
  const { lista, vendidas } = useControlador('ControladorReorden', () => new ControladorReorden())
  // What search and filter leave over. Both buttons above the list work on exactly these, so
  // narrowing the list also narrows the order.
  const { visibles } = lista
  const nada = visibles.length === 0
  return (
    <AreaLista>
      <PanelLista
        lista={lista}
        registros={['artículo', 'artículos']}
        pista="Buscar por nombre o SKU"
        bajoBuscador={
          <QueSeCuenta>Lo que falta para su mínimo; sin mínimo, lo que se vende en 14 días.</QueSeCuenta>
        }
        nombre={({ articulo }) => articulo.nombre}
        alAbrir={({ articulo }) => abrirDetalleArticulo(articulo)}
        juntoABuscador={
          <BotonesEncabezado
            enLinea={1}
            acciones={[
              seHacenPedidos() && {
                icono: 'add_shopping_cart',
                etiqueta: 'Crear pedido',
                estilo: 'principal' as const,
                habilitado: !nada,
                // With the filter on "Urgentes" only urgent lines are ordered. The button is
                // missing altogether where no orders are made, and disabled while nothing is
                // visible.
                alPresionar: () => crear(visibles),
              },
              {
                icono: 'edit_note',
                etiqueta: 'Redactar pedido',
                habilitado: !nada,
                // Offered even where no orders are made, since it produces only a text.
                alPresionar: () => redactar(visibles),
              },
              { icono: 'refresh', etiqueta: 'Calcular', alPresionar: vendidas.recargar },
            ]}
          />
        }
        accionesMarcados={
          seHacenPedidos()
            ? [
                {
                  icono: 'add_shopping_cart',
                  etiqueta: 'Agregar a pedido',
                  // Marked lines skip crear and its question about large orders: they were picked
                  // one way or another by hand, and go straight to the function that adds them.
                  alPresionar: (marcados: readonly LineaReorden[]) =>
                    agregarSugeridosAPedido(entradas(marcados)),
                },
              ]
            : undefined
        }
        dibujar={({ articulo, articulo: { nombre, sku, stock, stockMinimo }, cantidad, urgente, costo }) => (
          <FilaLista
            inicio={<RetratoArticulo comoSigno articulo={articulo} lado={32} />}
            titulo={nombre}
            datos={[
              claveDePieza(articulo),
              textoYaPedido(articulo),
              `Stock ${formatearCantidad(stock)}`,
              stockMinimo > 0 ? `Mín ${formatearCantidad(stockMinimo)}` : 'Para 14 días',
              urgente && 'Urgente',
              sku && `SKU ${sku}`,
            ]}
            cifra={`Pedir ${formatearCantidad(cantidad)}`}
            estado={seVeCosto() ? formatearDinero(costo) : undefined}
            tono={urgente ? 'error' : 'normal'}
          />
        )}
        pie={renglones => seVeCosto() && `Capital estimado: ${capital(renglones)}`}
        vacio={{
          icono: 'inventory_2_outlined',
          titulo: 'Nada por pedir',
          mensaje: 'Lo que tienes alcanza para su mínimo, o para dos semanas de lo que se vende.',
        }}
      />
    </AreaLista>
  )
})
