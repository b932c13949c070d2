/*
 * Shows the controller's rows in two groups, growth paid by profit and refills up to the minimum,
 * and turns marked rows into an order. The controller does the reckoning; the screen formats it
 * and adds up each group's cost in the footer. Amounts appear only where seVeCosto allows it, in
 * the rows as in the footer.
 */
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { seVeCosto } from '#business/article/visibilidad'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { abrirDetalleArticulo } from '#features/catalogue/puertas'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { useControlador } from '#nav/routes/pagina'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { textoYaPedido } from '../orders/puertas'
import { QueSeCuenta } from '../QueSeCuenta'
import { aPedido } from './aPedido'
import { ControladorReinversion, sumarCosto } from './ControladorReinversion'

/** What the money set aside for reinvestment should buy. Once it has come in, it is on the list no longer. */
export default observer(function PantallaListaReinversion() {
  // Taking actualizar off the controller works because its methods are auto-bound. Reading espera
  // during render makes the observer draw again when loading ends or fails.
  const { lista, espera, actualizar } = useControlador(
    'ControladorReinversion',
    () => new ControladorReinversion(),
  )
  // While espera has text, the footer shows it in place of the growth sum, so that unread sales
  // don't pass for a profit of zero. The refill sum needs no sales and is shown regardless: 2
  // pieces at 5 add 10.
  return (
    <PaginaLista
      lista={lista}
      titulo="Lista de reinversión"
      icono="shopping_cart_outlined"
      registros={['artículo', 'artículos']}
      pista="Buscar por nombre o SKU"
      acciones={[accionActualizar('Lista de reinversión', actualizar)]}
      bajoBuscador={<QueSeCuenta>Lo que falta para llegar a su mínimo.</QueSeCuenta>}
      accionesMarcados={[
        aPedido(({ articulo, cantidad }: { articulo: Articulo; cantidad: number }) => ({
          articulo,
          cantidad: Math.max(1, cantidad),
        })),
      ]}
      nombre={({ articulo }) => articulo.nombre}
      alAbrir={({ articulo }) => abrirDetalleArticulo(articulo)}
      completas
      grupos={{
        // A product that earns and also runs short has a row in both groups; the list's key tells
        // them apart by a "+".
        de: ({ crece }) => crece,
        // The 30 is plain text here and has to change together with DIAS in the controller.
        dibujar: ({ crece }) =>
          crece ? 'Crecer: lo que compra su propia ganancia de 30 días' : 'Reponer: bajo su stock mínimo',
      }}
      dibujar={({ articulo, articulo: { nombre, sku, stock, stockMinimo }, cantidad, costo }) => (
        <FilaLista
          inicio={<RetratoArticulo comoSigno articulo={articulo} lado={32} />}
          titulo={nombre || 'Artículo'}
          datos={[
            claveDePieza(articulo),
            textoYaPedido(articulo),
            `Stock ${formatearCantidad(stock)} / Mín ${formatearCantidad(stockMinimo)}`,
            sku && `SKU ${sku}`,
          ]}
          cifra={contar(cantidad, ['pza', 'pzas'])}
          estado={seVeCosto() && formatearDinero(costo)}
        />
      )}
      pie={renglones =>
        seVeCosto() &&
        `Crecer: ${espera || formatearDinero(sumarCosto(renglones, true))} · Reponer: ${formatearDinero(sumarCosto(renglones, false))} sin IVA`
      }
      vacio={{
        icono: 'inventory_2_outlined',
        titulo: 'Nada por comprar',
        mensaje:
          'Ningún artículo está bajo su stock mínimo. Para que la ganancia de uno compre más de él, enciende «Separar ganancia a reinversión» al editarlo.',
      }}
    />
  )
})
