/*
 * Shows for each product how much was sold in the last days and what every branch sold and still
 * has, and leads from there to a transfer or an order. The controller holds the number of days;
 * the query reads the demand with it, and the filtered list takes its rows from the query. A press
 * on a branch opens a transfer out of it, and the row's button orders the product. Suggestions
 * start from the rows now visible, let the user pick one, and end in the same transfer and order
 * functions.
 */
import { styled } from '@mui/material/styles'
import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { hayCuentaIa, mensajeIa } from '#data/cloud/mensajeIa'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { abrirDetalleArticulo } from '#features/catalogue/puertas'
import { agregarArticuloAPedido, seHacenPedidos } from '#features/suppliers/orders/puertas'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { marca } from '#nav/keyboard/marcas'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { Consulta, filasDe } from '#ui/lists/Consulta'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { conDedo, usePantallaAngosta } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { formatearCantidad } from '#ui/text/formato'
import { enUnRenglon } from '#ui/text/recorte'
import { type DemandaArticulo, leerDemanda, pedirSugerencias } from './demandaSucursales'

/**
 * Days to look back, one chip each. The controller starts at 30, so that number must stay in here
 * for a chip to be lit at first.
 */
const PERIODOS = [7, 30, 90]
/** So many branches have room beside a product. */
const EN_FILA = 3

class ControladorDemanda {
  dias = 30
  readonly consulta: Consulta<number, readonly DemandaArticulo[]>
  readonly lista: ListaFiltrada<DemandaArticulo>

  /**
   * Both helpers get functions instead of values, so they read the days and the rows as they are
   * when asked. MobX leaves the two alone, and autoBind keeps `this` when the screen takes
   * `fijarDias` out of the controller.
   */
  constructor() {
    makeAutoObservable(this, { consulta: false, lista: false }, { autoBind: true })
    this.consulta = new Consulta(leerDemanda, () => this.dias)
    this.lista = new ListaFiltrada<DemandaArticulo>({
      fuente: () => filasDe(this.consulta),
      clave: ({ articulo }) => articulo.idUuid,
      texto: ({ articulo: { nombre, sku, codigoBarras } }) => [nombre, sku, codigoBarras],
      filtros: [
        {
          clave: 'falta',
          etiqueta: 'Se acabó donde se vende',
          // One sold-out branch is enough, even if the others have plenty: that is where a
          // transfer helps.
          pasa: ({ sucursales }) => sucursales.some(seAcabo),
        },
      ],
    })
  }

  /**
   * Only sets the number; the query gets it through the function handed over in the constructor.
   */
  fijarDias(dias: number) {
    this.dias = dias
  }

  alCerrar() {
    this.consulta.alCerrar()
  }
}

/**
 * Taken from the demand itself, so it follows when that type changes.
 */
type EnSucursal = DemandaArticulo['sucursales'][number]

/**
 * Counts only where something was sold in the period: 3 sold with 0 left is sold out, 0 sold with
 * 0 left is not. Stock below zero counts as gone too.
 */
const seAcabo = ({ vendidas, existencia }: EnSucursal) => vendidas > 0 && existencia <= 0

/**
 * Moving goods takes two active branches, and the transfer page must be one this user is offered.
 */
const sePuedeTraspasar = () =>
  seLeOfrece('/almacen/traspasos') && buscar('ListaSucursales').activas.length > 1

/**
 * Opens the transfer form with one piece filled in. The target goes along only if it is known: a
 * suggestion names it, a press on a branch leaves it to the user.
 */
const traspasar = (producto: string, origen: string, destino = '') =>
  abrirRuta('/almacen/traspasos', {
    consulta: { producto, origen, cantidad: '1', ...(destino && { destino }) },
  })

/**
 * Where no orders are made, it opens the goods entry page instead, and the product isn't carried
 * over.
 */
const pedir = ({ articulo }: DemandaArticulo) =>
  seHacenPedidos() ? agregarArticuloAPedido(articulo) : abrirRuta('/ingreso-mercancia')

/**
 * The first child, the product's line, takes the height that the branches leave. Many branches
 * scroll sideways instead of wrapping, because the list gives stacked rows a fixed height.
 */
const Renglon = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    flexDirection: 'column',
    flex: 1,
    minWidth: 0,
    height: '100%',
    borderBottom: `1px solid ${palette.divider}`,
    background: palette.background.paper,
    '& > :first-child': { flex: '1 1 0', borderBottom: 0 },
    '& > .puntos': {
      display: 'flex',
      gap: 6,
      padding: '0 12px 6px 8px',
      overflowX: 'auto',
      scrollbarWidth: 'none',
    },
    '& .punto': {
      flexShrink: 0,
      height: 28,
      padding: '0 10px',
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: 14,
      color: palette.text.primary,
      fontSize: 13,
      fontVariantNumeric: 'tabular-nums',
      '@media (pointer: coarse)': { height: 36, borderRadius: 18 },
      '&:enabled': { cursor: 'pointer' },
      '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
      '@media (hover: hover)': { '&:enabled:hover': { borderColor: palette.marca.acento } },
    },
    // Few branches stand in the row itself, each in line with those above it.
    '&.en-fila': { flexDirection: 'row', alignItems: 'center' },
    '&.en-fila > .puntos': { flexShrink: 0, padding: '0 12px 0 0' },
    '&.en-fila .punto': { width: 230, ...enUnRenglon },
    '& .punto.falta': { borderColor: palette.error.main, color: palette.error.main },
  })),
)

/**
 * `traspasa` and `enFila` are worked out once by the screen, so all rows agree.
 */
interface PropsFila {
  demanda: DemandaArticulo
  traspasa: boolean
  enFila: boolean
}

/** The branches of a product; from one that has some it can be moved. */
const Fila = ({ demanda, traspasa, enFila }: PropsFila) => {
  const { articulo, vendidas, sucursales } = demanda
  return (
    <Renglon className={enFila ? 'en-fila' : undefined}>
      <FilaLista
        titulo={articulo.nombre}
        datos={[claveDePieza(articulo), articulo.sku && `SKU ${articulo.sku}`]}
        cifra={formatearCantidad(vendidas)}
        estado="vendidas"
        botonesFijos
        botones={[
          { icono: 'add_shopping_cart', etiqueta: 'Pedir / ingresar', alPresionar: () => pedir(demanda) },
        ]}
      />
      <div className="puntos">
        {sucursales.map(una => {
          const texto = `${una.nombre} · vendió ${formatearCantidad(una.vendidas)} · stock ${formatearCantidad(una.existencia)}`
          // The branch pressed is where goods come from, so it is disabled without stock. It is
          // still drawn then, in red if it also sold some, since that is what one looks for.
          return (
            <button
              key={una.idSucursal}
              type="button"
              className={seAcabo(una) ? 'punto falta' : 'punto'}
              {...marca('boton', `Traspasar desde ${una.nombre}`)}
              disabled={!traspasa || una.existencia <= 0}
              onClick={() => void traspasar(articulo.idUuid, una.idSucursal)}
            >
              {texto}
            </button>
          )
        })}
      </div>
    </Renglon>
  )
}

/** What the AI would move or order, and the way to do it. */
async function verSugerencias(demanda: readonly DemandaArticulo[]) {
  try {
    const { resumen, sugerencias } = await pedirSugerencias(demanda)
    // The summary is still shown when nothing concrete came back.
    if (!sugerencias.length)
      return mostrarAviso('Sugerencias IA', `${resumen} No hubo sugerencias concretas`.trim(), {
        segundos: 6,
      })
    // The value is the place in the list, not the product, since two suggestions may name the same
    // product.
    const elegida = await elegirOpcion(
      'Sugerencias IA',
      sugerencias.map((una, lugar) => ({
        valor: lugar,
        etiqueta: `${una.traspasar ? 'Traspasar' : 'Pedir'} · ${una.nombre}`,
        detalle: una.motivo,
        icono: una.traspasar ? 'swap_horiz' : 'add_shopping_cart',
      })),
      undefined,
      { mensaje: resumen },
    )
    // The first suggestion has place 0, so a closed dialog is told apart by `undefined` and not by
    // a falsy value.
    const sugerida = elegida === undefined ? undefined : sugerencias[elegida]
    if (!sugerida) return
    if (sugerida.traspasar) return void traspasar(sugerida.producto, sugerida.origen, sugerida.destino)
    // A suggestion may name a product that isn't among the rows sent. Then there is no article to
    // order, and the entry page opens.
    const suya = demanda.find(({ articulo }) => articulo.idUuid === sugerida.producto)
    return void (suya ? pedir(suya) : abrirRuta('/ingreso-mercancia'))
  } catch (error) {
    mostrarAviso('Sugerencias IA', mensajeIa(error), { error, segundos: 6 })
  }
}

/** What each branch sells and has, so that goods go where they are wanted. */
export default observer(function PantallaDemandaSucursal() {
  const { lista, consulta, dias, fijarDias } = useControlador(
    'ControladorDemanda',
    () => new ControladorDemanda(),
  )
  const { visibles } = lista
  const traspasa = sePuedeTraspasar()
  // Counts the active branches, not those of one product, so that all rows have the same layout:
  // three fit beside the product on a wide screen, a fourth moves them below. The row height
  // further down depends on this, with more room for the taller touch buttons.
  const enFila = !usePantallaAngosta() && buscar('ListaSucursales').activas.length <= EN_FILA
  return (
    <PaginaLista
      lista={lista}
      titulo="Demanda por sucursal"
      icono="trending_up_outlined"
      registros={['producto', 'productos']}
      pista="Buscar por nombre o SKU"
      acciones={[
        hayCuentaIa() && {
          icono: 'auto_awesome',
          etiqueta: 'Sugerencias IA',
          habilitado: visibles.length > 0,
          // Search and filter narrow what is asked about: only the rows left on screen are sent.
          alPresionar: () => verSugerencias(visibles),
        },
        accionActualizar('Demanda', consulta.recargar),
      ]}
      controles={PERIODOS.map(cuantos => (
        <FichaFiltro
          key={cuantos}
          etiqueta={`${cuantos} días`}
          activo={dias === cuantos}
          alCambiar={() => fijarDias(cuantos)}
        />
      ))}
      nombre={({ articulo }) => articulo.nombre}
      alto={enFila ? undefined : conDedo() ? 102 : 82}
      alAbrir={({ articulo }) => abrirDetalleArticulo(articulo)}
      dibujar={demanda => <Fila demanda={demanda} traspasa={traspasa} enFila={enFila} />}
      pie={() => traspasa && <small>Toca una sucursal para traspasar desde ahí</small>}
      vacio={{
        icono: 'trending_up_outlined',
        titulo: 'Sin movimiento en el periodo',
        mensaje: 'Lo que vendan tus sucursales en estos días aparece aquí.',
      }}
    />
  )
})
