/*
 * Shows what is owed to one supplier and lets it be paid down or set outright. The controller
 * holds the chosen supplier and the two typed amounts; the page reads them from it and hands what
 * is typed or pressed back to its methods, keeping no state of its own. Both components are
 * observers, so they redraw when observable state that they read changes. Two gates come before
 * the columns: the list must have been read, and there must be a supplier to show.
 */
import { observer } from 'mobx-react-lite'
import type { Proveedor } from '#business/supplier/Proveedor'
import { textoSaldo } from '#business/supplier/saldoProveedor'
import { pagarOCobrarDeuda } from '#features/accounts/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { mientrasSeLeen } from '#ui/pages/useRegistro'
import { formatearDinero } from '#ui/text/formato'
import { ControladorDeudaProveedor } from './ControladorDeudaProveedor'

interface PropsSaldo {
  de: ControladorDeudaProveedor
  proveedor: Proveedor
}

/**
 * `elegir` is taken out of the controller here and handed on by itself, so it has to work without
 * its object; the same goes for the methods that the page passes to its fields and buttons.
 */
const SaldoActual = observer(({ de: { proveedores, elegir }, proveedor }: PropsSaldo) => {
  // One who is hidden may still be owed.
  const elegibles = proveedores.includes(proveedor) ? proveedores : [proveedor, ...proveedores]
  // The sign of the debt tells who owes: at -250 this reads "Te debe" with 250, and the button for
  // money handed back appears. At 0 or above it reads "Deuda actual" and there is no button.
  return (
    <Seccion
      titulo="Proveedor y saldo actual"
      icono="local_shipping_outlined"
      subtitulo="Selecciona el proveedor para consultar o ajustar su deuda."
    >
      <Desplegable
        etiqueta="Proveedor"
        valor={proveedor.idUuid}
        opciones={elegibles.map(({ idUuid, nombre, deuda }) => ({
          valor: idUuid,
          etiqueta: nombre,
          detalle: deuda ? textoSaldo(deuda) : undefined,
        }))}
        alCambiar={elegir}
      />
      <p style={{ margin: 0, fontSize: 20 }}>
        {proveedor.deuda < 0 ? 'Te debe' : 'Deuda actual'}:{' '}
        <b>{formatearDinero(Math.abs(proveedor.deuda))}</b>
      </p>
      {proveedor.deuda < 0 && (
        <>
          <small>Se descuenta de tu próxima compra a crédito.</small>
          <Boton
            icono="payments_outlined"
            etiqueta="Ya me lo pagó"
            alPresionar={async () => {
              // The door takes accounts of more than one kind, so a copy of the record goes in
              // marked as a supplier's. Nothing is announced unless the answer is truthy.
              if (await pagarOCobrarDeuda({ ...proveedor, esProveedor: true }))
                avisarGuardado('Pago registrado', 'Pago pendiente')
            }}
          />
        </>
      )}
    </Seccion>
  )
})

export default observer(function PantallaDeudaProveedor() {
  const { id } = useRuta().consulta
  // The id comes from the address and may be missing, as when the page is opened from no
  // particular supplier; the payment field takes the focus just when there is one.
  const c = useControlador('ControladorDeudaProveedor', () => new ControladorDeudaProveedor(id))
  const { proveedor } = c
  const encabezado = { titulo: 'Deuda a Proveedores', icono: 'account_balance_wallet_outlined' }
  const lista = buscar('ListaProveedores')
  // This has to come before the check for a supplier: while the list is still being read, a shop
  // that has suppliers would otherwise be told that it has none.
  if (!lista.cargada) return <PaginaSinRegistro {...encabezado} estado={mientrasSeLeen(lista)} />
  if (!proveedor)
    return (
      <PaginaColumnas
        {...encabezado}
        columna1={
          <TarjetaEstadoVacio
            icono="local_shipping_outlined"
            titulo="No hay proveedores disponibles"
            mensaje="Registra tu primer proveedor para llevar lo que le debes."
            textoBoton="Nuevo proveedor"
            alPulsar={() => abrirRuta('/agregar-proveedor')}
          />
        }
      />
    )
  // Paying and adjusting keep separate amounts, `pago` and `deuda`, so typing in one field leaves
  // the other alone. Sending from a field and pressing its button run the same method.
  return (
    <PaginaColumnas
      {...encabezado}
      peso1={11}
      peso2={10}
      columna1={<SaldoActual de={c} proveedor={proveedor} />}
      columna2={
        <>
          <Seccion
            titulo="Registrar pago"
            icono="payments_outlined"
            subtitulo="Abona a la deuda actual del proveedor."
          >
            <CampoTexto
              tipo="dinero"
              etiqueta="Monto de pago"
              valor={c.pago}
              alCambiar={c.escribirPago}
              alEnviar={c.registrarPago}
              autoFocus={Boolean(id)}
            />
            <Boton variante="relleno" etiqueta="Registrar pago" alPresionar={c.registrarPago} />
          </Seccion>
          <Seccion
            titulo="Ajustar deuda total"
            icono="tune"
            subtitulo="Reemplaza el saldo total directamente."
          >
            <CampoTexto
              tipo="dinero"
              etiqueta="Nueva deuda"
              valor={c.deuda}
              alCambiar={c.escribirDeuda}
              alEnviar={c.ajustar}
            />
            <Boton variante="tonal" etiqueta="Ajustar deuda" alPresionar={c.ajustar} />
          </Seccion>
        </>
      }
    />
  )
})
