/*
 * Lists sales below cost and negative stock, with search and a filter by type. leerLibros fetches
 * the figures once per load, and the computed anomalias joins them with the catalogue, so the list
 * follows without a new read when the catalogue changes what it observes. Each alert is drawn as
 * one of two kinds of row, and opens the product or, if that is gone, its plain details.
 */
import { computed, makeObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { negativosEnOtras } from '#data/ledger/existencias'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { abrirDetalleArticulo } from '#features/catalogue/puertas'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { AreaLista } from '#ui/lists/AreaLista'
import { Consulta, estadoDe } from '#ui/lists/Consulta'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { leerFila } from '#ui/lists/leerFila'
import { contar } from '#ui/lists/NombreRegistros'
import { PanelLista } from '#ui/lists/PanelLista'
import { BotonesEncabezado } from '#ui/pages/BotonesEncabezado'
import { fechaDiaMes, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { ultimosDias } from '#ui/ultimosDias'
import { type AlertaAnomalia, detectarAnomalias } from './anomalias'
import { DIAS_VENDIDOS } from './proyectarReorden'

async function leerLibros() {
  // The catalogue has to be there first: alerts look their article up by UUID, and with an empty
  // catalogue they would find none.
  await buscar('ListaArticulos').carga
  return {
    bajoCosto: await obtenerLineasVendidas().bajoCosto(ultimosDias(DIAS_VENDIDOS)),
    enOtras: await negativosEnOtras(),
  }
}

/** What can't be right, or costs money without anybody seeing it. */
class ControladorAnomalias {
  readonly libros = new Consulta(leerLibros)
  readonly lista = new ListaFiltrada<AlertaAnomalia>({
    // A function, so the alerts and the loading state are read anew whenever the list asks. The
    // state comes along with the rows because an empty array alone can't tell "still loading" from
    // "nothing wrong".
    fuente: () => ({ todos: this.anomalias, ...estadoDe(this.libros) }),
    clave: ({ clave }) => clave,
    texto: ({ nombre, sku }) => [nombre, sku],
    filtros: [
      { clave: 'todas', grupo: 'tipo', etiqueta: 'Todas' },
      {
        clave: 'costo',
        grupo: 'tipo',
        etiqueta: 'Venta bajo costo',
        // The types here must match those of AlertaAnomalia. "todas" has no such test and lets
        // everything through.
        pasa: ({ tipo }) => tipo === 'bajo_costo',
      },
      {
        clave: 'stock',
        grupo: 'tipo',
        etiqueta: 'Stock negativo',
        pasa: ({ tipo }) => tipo === 'stock_negativo',
      },
    ],
  })

  constructor() {
    // anomalias is private, so its name has to be given as a type argument; without it TypeScript
    // rejects the key. Being computed, the detection runs again only when something it read has
    // changed.
    makeObservable<this, 'anomalias'>(this, { anomalias: computed })
  }

  alCerrar() {
    // The query belongs to this controller, so it is closed along with it.
    this.libros.alCerrar()
  }

  private get anomalias(): readonly AlertaAnomalia[] {
    const articulos = buscar('ListaArticulos')
    const { valor } = this.libros
    // Until the books are read there are no alerts at all, not even those on the stock in the
    // catalogue, so the list never shows half a result.
    return valor
      ? detectarAnomalias(articulos.todos, valor.bajoCosto, uuid => articulos.porUuid(uuid), valor.enOtras)
      : []
  }
}

/** What is wrong comes first: on a phone the end is cut off, and the product's page tells only its codes. */
const datosDe = ({ sku, articulo, sucursal, vendido }: AlertaAnomalia) => [
  vendido && contar(vendido.ventas, ['venta', 'ventas']),
  vendido && `la última el ${fechaDiaMes(vendido.ultimo)}`,
  sucursal && buscar('ListaSucursales').nombreDe(sucursal),
  articulo && claveDePieza(articulo),
  sku && `SKU ${sku}`,
]

/** What has left the catalogue has no page. */
const abrir = (anomalia: AlertaAnomalia) =>
  anomalia.articulo ? abrirDetalleArticulo(anomalia.articulo) : leerFila(anomalia.nombre, datosDe(anomalia))

const Fila = ({ anomalia }: { anomalia: AlertaAnomalia }) => {
  const { tipo, nombre, stock, vendido } = anomalia
  // The check of vendido also narrows its type, since the loss is read from it. Every other alert
  // takes the second form, where a missing stock counts as 0. The lost amount would give away the
  // cost, so it appears only for those who may see costs; the row itself stays.
  return tipo === 'bajo_costo' && vendido ? (
    <FilaLista
      icono="trending_down"
      titulo={nombre}
      datos={datosDe(anomalia)}
      cifra={seVeCosto() ? `−${formatearDinero(vendido.perdido)}` : undefined}
      estado="Venta bajo costo"
      tono="error"
    />
  ) : (
    <FilaLista
      icono="inventory_2_outlined"
      titulo={nombre}
      datos={datosDe(anomalia)}
      cifra={formatearCantidad(stock ?? 0)}
      estado="Stock negativo"
      tono="aviso"
    />
  )
}

export const PanelAnomalias = observer(() => {
  const { lista, libros } = useControlador('ControladorAnomalias', () => new ControladorAnomalias())
  return (
    <AreaLista>
      <PanelLista
        lista={lista}
        registros={['anomalía', 'anomalías']}
        pista="Buscar por nombre o SKU"
        nombre={({ nombre }) => nombre}
        alAbrir={abrir}
        juntoABuscador={
          <BotonesEncabezado
            acciones={[{ icono: 'refresh', etiqueta: 'Revisar', alPresionar: libros.recargar }]}
          />
        }
        dibujar={anomalia => <Fila anomalia={anomalia} />}
        vacio={{
          icono: 'verified_outlined',
          titulo: 'Todo en orden',
          mensaje: 'Sin anomalías detectadas.',
        }}
      />
    </AreaLista>
  )
})
