import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { precioConIva } from '#business/price/precioConIva'
import { redondear2 } from '#data/database/valores'
import { ControladorReinversion, sumarCosto } from '#features/suppliers/restock/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { Consulta } from '../Consulta'
import { mermaDelMes } from '../income/estadoResultados'
import { enExistencia, porCobrar, porPagar } from '../menu/resumenNegocio'
import { RejillaCifras, TarjetaCifra } from '../TarjetaCifra'

const Saldos = styled(RejillaCifras)({
  padding: '8px 10px 12px',
  '@media (min-width: 980px)': { padding: 0 },
})

/** What there is on the shelves, and what it would bring in. */
const enAnaquel = () => {
  const mercancia = buscar('ListaArticulos').todos.filter(({ stock, esServicio }) => stock > 0 && !esServicio)
  return {
    piezas: mercancia.reduce((suma, { stock }) => suma + stock, 0),
    venta: mercancia.reduce((suma, { stock, precioVenta }) => suma + stock * precioConIva(precioVenta), 0),
  }
}

/** What the business has, what it is owed and what it owes. */
export default observer(function PantallaSaldosNegocio() {
  const { lista, espera } = useControlador('ControladorReinversion', () => new ControladorReinversion())
  const merma = useControlador('ConsultaMerma', () => new Consulta(() => undefined, mermaDelMes))
  const { piezas, venta } = enAnaquel()
  const [inventario, cobrar, pagar] = [enExistencia(), porCobrar(), porPagar()].map(({ monto }) => monto)
  const perdido = merma.falla || (merma.valor === undefined ? '…' : formatearDinero(merma.valor))
  const saldos = [
    {
      icono: 'inventory_2_outlined',
      titulo: 'Inventario (costo)',
      monto: inventario!,
      detalle: `${formatearCantidad(piezas)} uds · venta ${formatearDinero(venta)}`,
      ruta: '/listar-articulos',
    },
    {
      icono: 'payments_outlined',
      titulo: 'Cuentas por cobrar',
      monto: cobrar!,
      detalle: 'Lo que te deben tus clientes',
      ruta: '/cobranza',
    },
    {
      icono: 'savings_outlined',
      titulo: 'Reinversión acumulada',
      monto: sumarCosto(lista.todos, true),
      detalle: espera || 'Fondos por artículo listos para recomprar',
      ruta: '/lista-reinversion-compra',
    },
    {
      icono: 'local_shipping_outlined',
      titulo: 'Deuda proveedores',
      monto: pagar!,
      detalle: `Merma de este mes ${perdido}`,
      ruta: '/listar-proveedores',
    },
    {
      icono: 'health_and_safety_outlined',
      titulo: 'Salud indicativa',
      monto: redondear2(inventario! + cobrar! - pagar!),
      detalle: 'Inventario + por cobrar − deuda a proveedores',
      ruta: '/estado-resultados',
    },
  ]
  return (
    <>
      <EncabezadoPagina titulo="Saldos del negocio" icono="account_balance_wallet_outlined" />
      <CuerpoPagina>
        <Saldos>
          {saldos.map(({ ruta, monto, ...saldo }) => (
            <TarjetaCifra
              key={saldo.titulo}
              {...saldo}
              cifra={formatearDinero(monto)}
              alPresionar={seLeOfrece(ruta) ? () => abrirRuta(ruta) : undefined}
            />
          ))}
        </Saldos>
      </CuerpoPagina>
    </>
  )
})
