/*
 * Shows what the shop earned in the chosen period: the account with its warnings and a bar chart
 * in one column, expenses and products in the other. A query reads the statement for the days of
 * the shared report period, which BarraPeriodo lets the user change. The screen then goes through
 * its states: a skeleton while the first statement is on its way, an error with a retry, a card
 * when nothing happened in these days, and otherwise both columns. The export is made from the
 * statement that is on the screen.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { accionesReporte } from '#features/documents/puertas'
import { utilidadDe } from '#features/sales/LineasVendidas'
import { useControlador } from '#nav/routes/pagina'
import { type Barra, GraficaBarras } from '#ui/charts/GraficaBarras'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { Consulta } from '#ui/lists/Consulta'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { BarraPeriodo } from '../BarraPeriodo'
import { barrasDeDias } from '../barrasDeDias'
import { obtenerPeriodoReportes } from '../PeriodoReportes'
import { documentoResultados } from './documentoResultados'
import { type EstadoResultados, leerEstadoResultados } from './estadoResultados'
import { renglonesResultados } from './renglonesResultados'

/**
 * Two columns, with the amounts as narrow as they can be. Digits of equal width keep the cents
 * under each other.
 */
const Cuenta = styled('dl')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: '1fr auto',
  rowGap: 8,
  margin: 0,
  '& dt, & dd': { margin: 0, fontSize: 15 },
  // Not a gap, which would part the line over a sum.
  '& dd': { paddingLeft: 16, textAlign: 'right', fontVariantNumeric: 'tabular-nums' },
  '& .suma': { paddingTop: 8, borderTop: `1px solid ${palette.divider}`, fontWeight: 600 },
  '& .queda': { fontSize: 20, fontWeight: 800 },
  '& .pierde': { color: palette.error.main },
}))

/**
 * Lines with a class are the sums, and they alone turn red below zero. The warnings tell of money
 * that the result doesn't take into account as one might expect: sales without a known cost, debts
 * paid and goods missing in counts. An amount without cost must pass 0.009, so that a remnant of
 * rounding doesn't bring up a warning of $0.00. The statement carries its own first and last day,
 * so it can be handed to barrasDeDias as it is.
 */
const Resultados = ({ estado }: { estado: EstadoResultados }) => (
  <>
    <Seccion titulo="Lo que ganaste" icono="account_balance_outlined">
      <Cuenta>
        {renglonesResultados(estado).map(([texto, monto, clase = '']) => [
          <dt key={texto} className={clase}>
            {texto}
          </dt>,
          <dd key={`${texto} $`} className={`${clase}${clase && monto < 0 ? ' pierde' : ''}`}>
            {formatearDinero(monto)}
          </dd>,
        ])}
      </Cuenta>
      {estado.sinCosto > 0.009 && (
        <CajaAviso tono="aviso">
          {`${formatearDinero(estado.sinCosto)} sin IVA se vendieron sin saber su costo: cuentan como ganancia completa. Ponle costo a esos artículos.`}
        </CajaAviso>
      )}
      {estado.deudasPagadas > 0 && (
        <CajaAviso tono="aviso">
          {`Pagaste ${formatearDinero(estado.deudasPagadas)} de deudas a otros: no están restados. Si fue renta, luz u otro gasto, regístralo como gasto.`}
        </CajaAviso>
      )}
      {estado.faltoEnConteos > 0 && (
        <CajaAviso tono="aviso">
          {`En los conteos faltó mercancía que había costado ${formatearDinero(estado.faltoEnConteos)}: no está restada.`}
        </CajaAviso>
      )}
    </Seccion>
    <GananciaPorDia barras={barrasDeDias(estado, estado.ganancias)} />
  </>
)

/** One bar alone would only repeat what stands above. */
const GananciaPorDia = ({ barras }: { barras: readonly Barra[] }) =>
  barras.length > 1 && (
    <Seccion
      titulo="Ganancia en estos días"
      icono="bar_chart_rounded"
      subtitulo="Antes de descuentos a lo fiado, merma y gastos"
    >
      <GraficaBarras
        etiqueta="Ganancia en estos días, antes de descuentos a lo fiado, merma y gastos"
        barras={barras}
      />
    </Seccion>
  )

/**
 * So many reasons of a category are named, the rest are counted: of 8 the row shows 6 and "y 2
 * más". A reason that makes up the whole category goes without its amount, which already stands as
 * the figure of the row.
 */
const CONCEPTOS = 6

/** "Otros" says nothing to whoever didn't pay it himself. */
const enQue = ({ monto: total, conceptos }: EstadoResultados['porCategoria'][number]) => [
  ...conceptos
    .slice(0, CONCEPTOS)
    .map(({ concepto, monto }) => (monto === total ? concepto : `${concepto} ${formatearDinero(monto)}`)),
  conceptos.length > CONCEPTOS && `y ${conceptos.length - CONCEPTOS} más`,
]

/**
 * The key of a product row is its "clave", since the name can be empty and is then shown as
 * "Ventas sin detalle". A product sold below its cost is marked as an error.
 */
const Detalle = ({ estado }: { estado: EstadoResultados }) => (
  <>
    <Seccion titulo="Gastos por categoría" icono="payments_outlined">
      {estado.porCategoria.length === 0 && <span>Sin gastos en estos días</span>}
      <div>
        {estado.porCategoria.map(gasto => (
          <FilaLista
            key={gasto.categoria}
            completa
            titulo={gasto.categoria}
            datos={enQue(gasto)}
            cifra={formatearDinero(gasto.monto)}
          />
        ))}
      </div>
    </Seccion>
    <Seccion titulo="Por producto" icono="inventory_2_outlined" subtitulo="Los que más vendieron">
      <div>
        {estado.productos.map(suma => (
          <FilaLista
            key={suma.clave}
            completa
            titulo={suma.nombre || 'Ventas sin detalle'}
            datos={[
              `Vendiste ${formatearDinero(suma.pagado)}`,
              `Cantidad ${formatearCantidad(suma.cantidad)}`,
            ]}
            cifra={formatearDinero(utilidadDe(suma))}
            estado="Ganancia"
            tono={utilidadDe(suma) < 0 ? 'error' : 'normal'}
          />
        ))}
      </div>
    </Seccion>
  </>
)

/** Did we earn, and with what? */
export default observer(function PantallaEstadoResultados() {
  // The days come from a function, so they are looked up when the statement is read and aren't
  // fixed by the first drawing.
  const consulta = useControlador(
    'ConsultaEstadoResultados',
    () => new Consulta(leerEstadoResultados, () => obtenerPeriodoReportes().dias),
  )
  // "estado" is undefined until a first statement has arrived, and the checks below rely on that.
  const { vigente: estado, cargando, falla, recargar } = consulta
  // Days without sales aren't empty if something else happened in them. With nothing but waste of
  // 60 the statement still has a loss to show, so these figures are asked for one by one. A
  // negative figure counts as well, as it is just as truthy.
  const sinNada =
    estado &&
    !estado.porDia.length &&
    !estado.porCategoria.length &&
    !estado.merma &&
    !estado.faltoEnConteos &&
    !estado.cintas &&
    !estado.cambios &&
    !estado.retenido &&
    !estado.perdonado
  // False while there is no statement yet and also when it is empty, so neither column is filled
  // in those cases.
  const listo = estado && !sinNada
  // The export asks merely for a statement, not for a filled one: days without movement can be
  // printed too.
  return (
    <PaginaColumnas
      titulo="Estado de resultados"
      icono="account_balance_outlined"
      acciones={accionesReporte(() => estado && documentoResultados(estado), estado !== undefined)}
      introduccion={
        <>
          <BarraPeriodo />
          {falla && (
            <CajaAviso tono="error">
              {falla} <Boton variante="texto" etiqueta="Reintentar" alPresionar={recargar} />
            </CajaAviso>
          )}
          {!estado && cargando && <ListaEsqueleto />}
          {sinNada && (
            <TarjetaEstadoVacio
              icono="account_balance_outlined"
              titulo="Aún no hay ventas en este periodo."
              mensaje="Elige otros días, o vuelve cuando hayas vendido."
            />
          )}
        </>
      }
      columna1={listo && <Resultados estado={estado} />}
      // Also while there is nothing in it: the days must not move from under the pointer.
      columna2={listo ? <Detalle estado={estado} /> : <span />}
    />
  )
})
