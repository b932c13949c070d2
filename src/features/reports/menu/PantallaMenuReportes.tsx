/*
 * Draws the start page of the reports: cards with figures, a chart of sales by day, the best
 * sellers and tiles to further reports. Two queries feed it, one with the summary of the chosen
 * period and one with the stock, and their results are handed down and stay undefined until they
 * arrive. Tables describe the cards and the tiles; the components filter them by rights, so a new
 * one is mostly a new entry. Balances are not part of either query: the cards read them from their
 * own sources while rendering.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { tienePermiso } from '#nav/access/permisos'
import { buscarPagina, paginaLista, seLeOfrece, tituloDeRuta } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar, buscarOpcional } from '#registry'
import { GraficaBarras } from '#ui/charts/GraficaBarras'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { Consulta } from '#ui/lists/Consulta'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { contar, type NombreRegistros } from '#ui/lists/NombreRegistros'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { AreaMosaicos, RejillaMosaicos } from '#ui/pages/RejillaMosaicos'
import { Seccion } from '#ui/pages/Seccion'
import { TarjetaMosaico } from '#ui/pages/TarjetaMosaico'
import { conMiles, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { BarraPeriodo } from '../BarraPeriodo'
import { barrasDeDias } from '../barrasDeDias'
import { obtenerPeriodoReportes } from '../PeriodoReportes'
import { RejillaCifras, TarjetaCifra } from '../TarjetaCifra'
import { TARJETAS } from '../tarjetas'
import { FilaMasVendido } from '../top-sellers/FilaMasVendido'
import {
  ahorrado,
  consultarExistencia,
  type enExistencia,
  leerResumenNegocio,
  porCobrar,
  porPagar,
  porPagarAOtros,
  type ResumenNegocio,
} from './resumenNegocio'

/**
 * On a wide screen the children of `vistazo` stand side by side in equal columns, and a single
 * child takes the whole width. `minWidth: 0` lets a column get narrower than its content, which a
 * grid item otherwise refuses.
 */
const Area = styled('div')({
  display: 'grid',
  gap: 12,
  padding: '8px 10px 12px',
  '@media (min-width: 980px)': {
    padding: '0 0 12px',
    '& > .vistazo': { gridAutoFlow: 'column', gridAutoColumns: 'minmax(0, 1fr)' },
  },
  '& > .vistazo, & > .vistazo > .columna': {
    display: 'grid',
    gap: 12,
    minWidth: 0,
    alignContent: 'start',
    alignItems: 'start',
  },
})

/** Without a figure: why there is none. */
type Detallada = [cifra: number | undefined, detalle: string]
type Saldo = ReturnType<typeof porCobrar>
type Existencia = Awaited<ReturnType<typeof enExistencia>>

/**
 * A card as data. `clave` is the right it takes and isn't unique: the debts to suppliers and to
 * others share one, which is why the title serves as the React key.
 */
interface Cifra {
  clave: string
  icono: string
  titulo: string
  /** For whoever sees no more than his own sales. */
  tituloPropio?: string
  ruta: string
  /** What that page begins with: the amount is of these. */
  filtro?: string
  /** Which report of the warehouse tells more; who may not open those goes to `ruta`. */
  reporte?: string
  /** Also for whoever may not open that page: the right to the figure is one of its own. */
  sinPagina?: boolean
  /** Nothing as long as it isn't known: no money at all would be another answer. */
  de: (resumen: ResumenNegocio | undefined, inventario: Existencia | undefined) => Detallada | undefined
}

const VENTAS: NombreRegistros = ['operación cerrada', 'operaciones cerradas']
const detallar = ({ monto, cuantos }: Saldo, de: NombreRegistros): Detallada => [monto, contar(cuantos, de)]
/**
 * One article with ten pieces gives "1 artículo · 10 uds"; the cost follows only for whoever may
 * see costs.
 */
const detallarInventario = ({ cuantos, piezas, monto }: Existencia) =>
  [
    contar(cuantos, ['artículo', 'artículos']),
    `${conMiles(formatearCantidad(piezas))} uds`,
    // The amount doesn't break away from its word.
    ...(seVeCosto() ? [`costo\u00A0${formatearDinero(monto)} sin\u00A0IVA`] : []),
  ].join(' · ')
/** The profit looks larger than it is by what was sold of goods whose cost nobody knows. */
const detallarCosto = ({ total: { costo, sinCosto } }: ResumenNegocio) =>
  [
    `Costo estimado ${formatearDinero(costo)} sin IVA`,
    ...(sinCosto > 0.009 ? [`${formatearDinero(sinCosto)} se vendió sin saber su costo`] : []),
  ].join(' · ')
/**
 * Works in two steps: the outer call happens once, while the table below is built, and the inner
 * one at each rendering, so the balance is read anew. The inner function ignores the summary and
 * the stock that the other cards use.
 */
const saldos =
  (leer: () => Saldo | undefined, de: NombreRegistros, lista?: 'ListaClientes' | 'ListaProveedores') =>
  (): Detallada | undefined => {
    // Without a list nothing is looked up and `cargada` falls back to true; such a source tells by
    // returning undefined that it isn't ready.
    const { cargada = true, falla } = lista ? buscar(lista) : {}
    // Asked before the loading state, so a list that failed shows its message instead of
    // "Calculando" for good.
    if (falla) return [undefined, falla]
    const saldo = cargada ? leer() : undefined
    // A balance of zero is still an object and passes this test: it shows as no money and "0
    // ahorros", while undefined stays "not known yet".
    return saldo && detallar(saldo, de)
  }

/** Each with the right that it takes, and the page that it sums up. */
const CIFRAS: readonly Cifra[] = [
  {
    clave: 'acc.reportes.ventas',
    icono: 'point_of_sale_outlined',
    titulo: 'Ventas',
    tituloPropio: 'Mis ventas',
    ruta: '/mas-vendidos',
    sinPagina: true,
    reporte: 'ventas',
    de: resumen => resumen && [resumen.total.pagado, contar(resumen.total.ventas, VENTAS)],
  },
  {
    clave: 'acc.reportes.utilidad',
    icono: 'trending_up_rounded',
    titulo: 'Utilidad bruta estimada',
    tituloPropio: 'Mi utilidad bruta estimada',
    ruta: '/estado-resultados',
    // The profit already contains the exchanges, while the cost in the detail is of the sales
    // alone. With no sale and a return of -600 the card reads -600 beside a cost of 0.00, hence
    // the note on exchanges.
    de: resumen =>
      resumen && [
        resumen.utilidad,
        [
          seVeCosto() ? detallarCosto(resumen) : 'Antes de merma y gastos',
          // Without a sale beside it nobody would know where a profit comes from.
          ...(resumen.cambios ? [`Incluye ${formatearDinero(resumen.cambios)} de cambios`] : []),
        ].join(' · '),
      ],
  },
  {
    clave: 'acc.reportes.cxc',
    icono: 'payments_outlined',
    titulo: 'Cuentas por cobrar',
    ruta: '/cobranza',
    sinPagina: true,
    de: saldos(porCobrar, ['cliente con saldo', 'clientes con saldo'], 'ListaClientes'),
  },
  {
    clave: 'acc.reportes.deuda_proveedores',
    icono: 'local_shipping_outlined',
    titulo: 'Deuda a proveedores',
    ruta: '/listar-proveedores',
    filtro: 'conDeuda',
    sinPagina: true,
    de: saldos(porPagar, ['proveedor', 'proveedores'], 'ListaProveedores'),
  },
  {
    clave: 'acc.reportes.deuda_proveedores',
    icono: 'account_balance_wallet_outlined',
    titulo: 'Deudas a otros',
    ruta: '/deudas',
    de: saldos(porPagarAOtros, ['persona o negocio', 'personas o negocios']),
  },
  {
    clave: 'pag.ahorros.panel',
    icono: 'savings_outlined',
    titulo: 'Ahorros',
    ruta: '/ahorros',
    de: saldos(ahorrado, ['ahorro', 'ahorros']),
  },
  {
    clave: 'acc.reportes.inventario',
    icono: 'inventory_2_outlined',
    titulo: 'Inventario (valor venta)',
    ruta: '/listar-articulos',
    reporte: 'valorizado',
    sinPagina: true,
    // The figure is what the stock would sell for; its cost appears only in the detail, behind its
    // own right.
    de: (_, inventario) => inventario && [inventario.venta, detallarInventario(inventario)],
  },
]

/** The way to what is behind it, if there is one for whoever works here. */
function caminoDe({ ruta, filtro, reporte }: Cifra): (() => unknown) | undefined {
  // The warehouse report goes first. The page in `ruta` is the way out for whoever isn't offered
  // those reports, or for a card that names none.
  if (reporte && seLeOfrece('/almacen/reportes'))
    return () => abrirRuta('/almacen/reportes', { consulta: { reporte } })
  // `filtro` belongs to this page alone and isn't passed to the warehouse report. Undefined leaves
  // the card without an action, and so disabled.
  return seLeOfrece(ruta) ? () => abrirRuta(ruta, filtro ? { consulta: { filtro } } : {}) : undefined
}

interface PropsCifras {
  resumen: ResumenNegocio | undefined
  inventario: Existencia | undefined
}

const Cifras = observer(({ resumen, inventario }: PropsCifras) => {
  // The right to the figure is needed in any case. Without `sinPagina` the page must be offered to
  // this user too; with it `paginaLista` decides, so a card may stand here that leads nowhere.
  const suyas = CIFRAS.filter(
    ({ clave, ruta, sinPagina }) => tienePermiso(clave) && (sinPagina ? paginaLista(ruta) : seLeOfrece(ruta)),
  )
  // The notice is left out when the best sellers may be seen, because that section still follows
  // below.
  if (!suyas.length)
    return tienePermiso('acc.reportes.mas_vendidos') ? null : (
      <TarjetaEstadoVacio
        icono="lock_outlined"
        titulo="Sin módulos de reportes habilitados"
        mensaje="Los módulos visibles se configuran para cada usuario en Usuarios → Permisos."
      />
    )
  return (
    <RejillaCifras>
      {suyas.map(una => {
        const { icono, titulo } = una
        // Three outcomes: nothing yet gives "…" and "Calculando", a failed list gives "…" and its
        // message, and a known balance gives its amount, zero included.
        const [cifra, detalle] = una.de(resumen, inventario) ?? []
        return (
          <TarjetaCifra
            key={titulo}
            icono={icono}
            titulo={(resumen?.propio && una.tituloPropio) || titulo}
            cifra={cifra === undefined ? '…' : formatearDinero(cifra)}
            detalle={detalle ?? 'Calculando'}
            alPresionar={caminoDe(una)}
          />
        )
      })}
    </RejillaCifras>
  )
})

/**
 * Takes the days in `enGrafica`, not the chosen ones: for a single day they include the six before
 * it, so the bars may add up to more than the sales card says.
 */
const VendidoPorDia = ({ resumen }: { resumen: ResumenNegocio | undefined }) => (
  <Seccion titulo={resumen?.propio ? 'Mis ventas por día' : 'Vendido por día'} icono="bar_chart_rounded">
    {resumen ? (
      <GraficaBarras
        etiqueta="Vendido en estos días"
        barras={barrasDeDias(resumen.enGrafica, resumen.enGrafica.porDia)}
      />
    ) : (
      <ListaEsqueleto />
    )}
  </Seccion>
)

/**
 * Each bar is measured against the first product: with 10 sold of the first and 4 of another, the
 * other gets 0.4. This relies on the list coming with the largest quantity first. The callback
 * runs only when there is a product, so `primero` exists whenever it is read.
 */
const MasVendidos = ({ resumen }: { resumen: ResumenNegocio | undefined }) => (
  <Seccion
    titulo={resumen?.propio ? 'Mis más vendidos del periodo' : 'Más vendidos del periodo'}
    icono="leaderboard_outlined"
    accesorio={
      seLeOfrece('/mas-vendidos') && (
        <Boton
          variante="texto"
          etiqueta="Ver ranking completo"
          alPresionar={() => abrirRuta('/mas-vendidos')}
        />
      )
    }
  >
    {!resumen && <ListaEsqueleto />}
    {resumen?.masVendidos.length === 0 && <span>Sin ventas cerradas en el rango elegido.</span>}
    <div>
      {resumen?.masVendidos.map((producto, n, [primero]) => (
        <FilaMasVendido
          key={producto.clave}
          producto={producto}
          puesto={n + 1}
          parte={producto.cantidad / primero!.cantidad}
          completa
        />
      ))}
    </div>
  </Seccion>
)

interface Otro {
  readonly ruta: string
  readonly color: string
  /** What is asked there. */
  readonly descripcion: string
  /**
   * A condition on top of the route's own guards, such as a module in use. It is a function
   * because the table is built once, while the answer may change later.
   */
  readonly visible?: () => boolean
}

// biome-ignore format: a table
const OTROS: readonly Otro[] = [
  { ruta: '/reportes-dinero', color: '#8e24aa', descripcion: 'Reportes en español, qué pedir y alertas de margen' },
  { ruta: '/panel-saldos-negocio', color: '#00acc1', descripcion: 'Fondos, lista de compra y salud del negocio' },
  { ruta: '/estado-resultados', color: '#43a047', descripcion: 'Ventas, merma, gastos y lo que te queda' },
  TARJETAS.almacen,
  TARJETAS.lotes,
  { ruta: '/promociones/reporte-descuentos', color: '#e91e63', descripcion: 'Buen Fin, Black Friday y ofertas' },
  // A counter of parts notes them, and whoever takes something back without another one to give for it.
  { ruta: '/ventas-perdidas', color: '#c0392b', descripcion: 'Faltantes solicitados por clientes', visible: () => ['compatibilidad', 'cambios'].some(moduloEnUso) },
  { ruta: '/historial-cortes', color: '#ff8f00', descripcion: 'Cortes de caja del equipo, con su PDF', visible: () => tienePermiso('acc.reportes.historial_cortes') },
  // Who charges no cards has nothing to reconcile.
  { ruta: '/conciliacion-mercadopago', color: '#0288d1', descripcion: 'Cobros de la terminal: comisión, neto y reembolsos', visible: () => Boolean(buscarOpcional('ServicioMercadoPago')?.config?.configurado) },
]

const OtrosReportes = observer(() => {
  // A tile without `visible` counts as visible; its route must be offered to this user as well.
  // With no tile left the whole navigation area goes, heading label included.
  const suyos = OTROS.filter(({ ruta, visible }) => (visible?.() ?? true) && seLeOfrece(ruta))
  return (
    suyos.length > 0 && (
      <AreaMosaicos role="navigation" aria-label="Más reportes">
        <RejillaMosaicos className="explicada">
          {suyos.map(({ ruta, color, descripcion }) => (
            <TarjetaMosaico
              key={ruta}
              icono={buscarPagina(ruta)?.icono ?? 'bar_chart_rounded'}
              titulo={tituloDeRuta(ruta)}
              descripcion={descripcion}
              color={color}
              alPresionar={() => abrirRuta(ruta)}
            />
          ))}
        </RejillaMosaicos>
      </AreaMosaicos>
    )
  )
})

/** How the business does, at one glance; each figure leads to what is behind it. */
export default observer(function PantallaMenuReportes() {
  // The days are given as a function, so the query can follow the period bar; a plain value would
  // tie it to the days chosen when it was made.
  const resumen = useControlador(
    'ConsultaResumenNegocio',
    () => new Consulta(leerResumenNegocio, () => obtenerPeriodoReportes().dias),
  )
  const inventario = useControlador('ConsultaExistencia', consultarExistencia)
  const { vigente: valor } = resumen
  // Both queries share one box. If both fail, only the message of the summary is shown.
  const falla = resumen.falla || inventario.falla
  // Loads both again, whichever of them failed; the button in the header and the retry in the
  // error box use the same function.
  const recargar = () => Promise.all([resumen.recargar(), inventario.recargar()])
  return (
    <>
      <EncabezadoPagina
        titulo="Reportes"
        icono="bar_chart_rounded"
        acciones={[accionActualizar('Reportes', recargar)]}
      />
      <CuerpoPagina>
        <Area>
          <BarraPeriodo />
          {falla && (
            <CajaAviso tono="error">
              {falla} <Boton variante="texto" etiqueta="Reintentar" alPresionar={recargar} />
            </CajaAviso>
          )}
          <Cifras resumen={valor} inventario={inventario.valor} />
          {/* Both stand where they will be before they know anything: what comes late would push the buttons away. */}
          <div className="vistazo">
            <div className="columna">
              {tienePermiso('acc.reportes.ventas') && <VendidoPorDia resumen={valor} />}
              <OtrosReportes />
            </div>
            {tienePermiso('acc.reportes.mas_vendidos') && <MasVendidos resumen={valor} />}
          </div>
        </Area>
      </CuerpoPagina>
    </>
  )
})
