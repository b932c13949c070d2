/*
 * Shows the balances of the business as cards, each leading to the page behind its figure. Three
 * queries, the restock controller and the lists of customers and suppliers feed `leerSaldos`,
 * which turns them into plain rows; the page drops those this user may not see and draws the rest.
 * Whatever is still loading or has failed stays `undefined` down to the card, where it becomes
 * dots, so that it is not mistaken for zero. As an observer the page fills in each card when its
 * source answers.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { redondear2 } from '#data/database/valores'
import { ControladorReinversion, sumarCosto } from '#features/suppliers/restock/puertas'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { Consulta } from '#ui/lists/Consulta'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { conMiles, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { mermaDelMes } from '../income/estadoResultados'
import { aFavor, consultarExistencia, porCobrar, porPagar } from '../menu/resumenNegocio'
import { RejillaCifras, TarjetaCifra } from '../TarjetaCifra'
import { costoEnCalle } from './costoEnCalle'

const Saldos = styled(RejillaCifras)({
  padding: '8px 10px 12px',
  '@media (min-width: 980px)': { padding: 0 },
})

/**
 * The button in the heading and the card of the same name both ask `seLeOfrece` about this route,
 * so they are offered to the same users.
 */
const REINVERSION = '/lista-reinversion-compra'

/**
 * Only `undefined` gives dots; zero is a known amount and is written as money.
 */
const siSeSabe = (monto: number | undefined) => (monto === undefined ? '…' : formatearDinero(monto))

const consultarMerma = () => new Consulta(mermaDelMes)
/**
 * `costoEnCalle` takes no arguments: the second function is there to be watched, so that the cost
 * is asked for again when the sum owed by customers changes.
 */
const consultarCalle = () => new Consulta(costoEnCalle, () => porCobrar().monto)

/**
 * Its types are taken from the functions that make the queries, so a change in what one of them
 * returns reaches `leerSaldos` by itself.
 */
interface Conocido {
  existencia: ReturnType<typeof consultarExistencia>
  merma: ReturnType<typeof consultarMerma>
  calle: ReturnType<typeof consultarCalle>
  reinversion: ControladorReinversion
}

/** Each with where it comes from; what isn't known yet has no amount. */
function leerSaldos({ existencia, merma, calle, reinversion: { lista, espera } }: Conocido) {
  // This `falla` belongs to the stock query alone; the other cards read that of their own source.
  const { valor: mercancia, falla } = existencia
  const inventario = mercancia?.monto
  const [clientes, proveedores] = [buscar('ListaClientes'), buscar('ListaProveedores')]
  // A list that has not been read would add up to too little and look like a real balance, so
  // there is no sum before it is loaded.
  const cobrar = clientes.cargada ? porCobrar().monto : undefined
  const pagar = proveedores.cargada ? porPagar().monto : undefined
  // Zero leaves the remark out of the suppliers' card.
  const teDeben = aFavor().monto
  // All three must be known, as a missing one would shift the result unseen. With 1000 in stock,
  // 300 to collect, 50 in favour and 400 to pay, health is 950; without the 300 it has no amount.
  // It has to stay a `const`: that lets TypeScript take the three for numbers in the sum below.
  const seSabe = inventario !== undefined && cobrar !== undefined && pagar !== undefined
  // The cards appear in this order, and `titulo` is their React key, so no two may share one.
  // `deCosto` marks a card that gives away costs and goes as a whole; the one of customers is
  // without it, as only its detail speaks of cost and is swapped for a plain text.
  return [
    {
      icono: 'inventory_2_outlined',
      titulo: 'Inventario (costo)',
      deCosto: true,
      monto: inventario,
      detalle: mercancia
        ? [
            `${conMiles(formatearCantidad(mercancia.piezas))} uds`,
            `venta ${formatearDinero(mercancia.venta)} con IVA`,
            ...(mercancia.consignado
              ? [`aparte ${formatearDinero(mercancia.consignado)} en consignación`]
              : []),
          ].join(' · ')
        : falla || 'Calculando',
      ruta: '/listar-articulos',
    },
    {
      icono: 'payments_outlined',
      titulo: 'Cuentas por cobrar',
      monto: cobrar,
      detalle:
        clientes.falla ??
        (seVeCosto()
          ? calle.falla || `Calle (costo) ${siSeSabe(calle.valor)}`
          : 'Lo que te deben tus clientes'),
      ruta: '/cobranza',
    },
    {
      icono: 'savings_outlined',
      titulo: 'Reinversión acumulada',
      deCosto: true,
      monto: espera || lista.cargando ? undefined : sumarCosto(lista.todos, true),
      detalle: espera || 'Piezas enteras que la ganancia de cada artículo ya compra',
      ruta: REINVERSION,
    },
    {
      icono: 'local_shipping_outlined',
      titulo: 'Deuda proveedores',
      monto: pagar,
      detalle:
        proveedores.falla ?? `Lo que les debes${teDeben ? ` · te deben ${formatearDinero(teDeben)}` : ''}`,
      ruta: '/listar-proveedores',
      filtro: 'conDeuda',
    },
    {
      icono: 'delete_sweep_outlined',
      titulo: 'Merma de este mes',
      deCosto: true,
      monto: merma.valor,
      detalle: merma.falla || 'Perdido, robado o echado a perder, a su costo',
      ruta: '/estado-resultados',
    },
    {
      icono: 'health_and_safety_outlined',
      titulo: 'Salud indicativa',
      deCosto: true,
      monto: seSabe ? redondear2(inventario + cobrar + teDeben - pagar) : undefined,
      detalle: 'Inventario + lo que te deben − deuda a proveedores',
      ruta: '/estado-resultados',
    },
  ]
}

/** What the business has, what it is owed and what it owes. */
export default observer(function PantallaSaldosNegocio() {
  // All four are set up whatever the user may see, since hooks must run in the same order on every
  // render; the cards are filtered only afterwards.
  const reinversion = useControlador('ControladorReinversion', () => new ControladorReinversion())
  const merma = useControlador('ConsultaMerma', consultarMerma)
  const calle = useControlador('ConsultaCalle', consultarCalle)
  const existencia = useControlador('ConsultaExistencia', consultarExistencia)
  const suyos = leerSaldos({ existencia, merma, calle, reinversion }).filter(
    ({ deCosto }) => !deCosto || seVeCosto(),
  )
  return (
    <>
      <EncabezadoPagina
        titulo="Saldos del negocio"
        icono="account_balance_wallet_outlined"
        acciones={[
          ...(seLeOfrece(REINVERSION)
            ? [
                {
                  icono: 'shopping_cart_outlined',
                  etiqueta: 'Lista de reinversión',
                  alPresionar: () => abrirRuta(REINVERSION),
                },
              ]
            : []),
          accionActualizar('Saldos', () =>
            Promise.all([existencia, merma, calle].map(una => una.recargar())),
          ),
        ]}
      />
      <CuerpoPagina>
        <Saldos>
          {suyos.map(({ ruta, filtro, monto, deCosto: _, ...saldo }) => (
            <TarjetaCifra
              key={saldo.titulo}
              {...saldo}
              cifra={siSeSabe(monto)}
              alPresionar={
                seLeOfrece(ruta) ? () => abrirRuta(ruta, filtro ? { consulta: { filtro } } : {}) : undefined
              }
            />
          ))}
        </Saldos>
      </CuerpoPagina>
    </>
  )
})
