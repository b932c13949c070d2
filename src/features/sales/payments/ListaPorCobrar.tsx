/*
 * Shows the sales with a balance to collect, narrowed to one customer when a UUID is given, and
 * opens the payment page of the one that is pressed. The rows come from ListaVentas, while the
 * effect asks it to fetch what is still owed. ListaFiltrada filters, searches and sorts them, and
 * PaginaLista draws the result. The observable flag `traidas` ties the two together: until that
 * fetch has ended, the list doesn't count as loaded.
 */
import { observable, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { porCobrar } from '../porCobrar'

/** The sales on which something is owed, by everybody or by one customer (UUID): the way to pay one of them. */
export const ListaPorCobrar = observer(({ cliente }: { cliente?: string }) => {
  // A box of MobX and no plain state: `fuente` reads it outside of the render, and has to notice
  // when it changes.
  const [traidas] = useState(() => observable.box(false))
  const [lista] = useState(
    () =>
      new ListaFiltrada<ResumenVenta>({
        // With a customer it waits for ListaClientes as well, because `entra` looks up his number
        // there.
        fuente: () => {
          const { todos, cargada, falla } = buscar('ListaVentas')
          const clientes = !cliente || buscar('ListaClientes').cargada
          return { todos, cargada: cargada && clientes && traidas.get(), falla }
        },
        clave: venta => venta.idUuid,
        // A sale carries the customer's number and the page gets his UUID, so the one is
        // translated into the other.
        entra: venta =>
          seDebe(venta) &&
          venta.tipoDocumento === 'VENTA' &&
          (!cliente || venta.idCliente === buscar('ListaClientes').porUuid(cliente)?.idCliente),
        // A sale without a due date sorts below as 8.64e15, the last moment a Date can hold, and
        // so comes after those that have one.
        texto: v => [v.nombreCliente, v.folio, v.descripcion, v.saldoPendiente],
        ordenes: {
          fecha: { etiqueta: 'Más antiguas', por: venta => venta.fechaDocumento },
          vence: { etiqueta: 'Vencen primero', por: venta => venta.vence ?? new Date(8.64e15) },
          saldo: { etiqueta: 'Mayor saldo', por: venta => venta.saldoPendiente, descendente: true },
          cliente: { etiqueta: 'Cliente', por: venta => venta.nombreCliente },
        },
        fecha: venta => venta.fechaDocumento,
      }),
  )
  useEffect(() => {
    // Runs after a failure too: otherwise the list would go on waiting for sales that don't come.
    const terminar = () => runInAction(() => traidas.set(true))
    void buscar('ListaVentas').traerPorCobrar().then(terminar, terminar)
  }, [traidas])
  // Due dates are compared with today's midnight: what is due today still reads "Vence", and what
  // was due yesterday "Venció".
  return (
    <PaginaLista
      lista={lista}
      titulo="Abonos de venta"
      icono="payments_outlined"
      registros={['venta por cobrar', 'ventas por cobrar']}
      pista="Buscar cliente, folio o saldo"
      nombre={venta => `${venta.folio} ${venta.nombreCliente}`}
      dibujar={venta => (
        <FilaLista
          icono="credit_score_outlined"
          titulo={venta.nombreCliente || 'Público general'}
          datos={[
            fechaCorta(venta.fechaDocumento),
            venta.folio,
            venta.vence &&
              `${venta.vence.getTime() < new Date().setHours(0, 0, 0, 0) ? 'Venció' : 'Vence'} ${fechaCorta(venta.vence)}`,
            venta.descripcion,
          ]}
          cifra={formatearDinero(venta.saldoPendiente)}
          estado={`de ${formatearDinero(venta.total)}`}
        />
      )}
      alAbrir={venta => void abrirRegistro('/abonos-venta', venta)}
      pie={ventas => `Por cobrar ${formatearDinero(porCobrar(ventas))}`}
      vacio={{
        icono: 'task_alt',
        titulo: 'Nadie debe nada',
        mensaje: 'Aquí estarán las ventas a crédito con saldo pendiente.',
      }}
    />
  )
})
