/*
 * Shows the payments customers made, on notes and on tapes alike, in one list by day that can be
 * searched, reprinted, undone and exported. Payments that still stand come from `ListaVentas`;
 * those removed from tapes are read separately into an observable array, and the list joins the
 * two. Throughout, an empty `uuidVenta` marks a tape payment, and that decides which way a row is
 * opened, deleted or named. After a deletion the removed ones are read again, so that the row
 * comes back as annulled instead of vanishing.
 */
import { styled } from '@mui/material/styles'
import { observable, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible, todosSusNombres } from '#business/customer/textosCliente'
import {
  type AbonoCobrado,
  dineroDe,
  efectoEnSaldo,
  estaAnulado,
  textoMetodoPago,
} from '#business/document/AbonoVenta'
import { importeMovimiento, nombreMovimiento } from '#business/document/textosDocumento'
import type { OpcionesReporteLista } from '#business/paper/reporteDeLista'
import { comprobanteDeCinta } from '#features/accounts/pagarCinta'
import { elegirFacturaCinta, quitarPagoDeCinta } from '#features/accounts/puertas'
import { esTraspaso } from '#features/accounts/traspaso'
import { exportarLista } from '#features/documents/puertas'
import { seFactura } from '#features/invoicing/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { intentar } from '#ui/dialogs/intentar'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PanelLista } from '#ui/lists/PanelLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { fechaConAnio, formatearDinero, formatearHora } from '#ui/text/formato'
import { conAnteriores } from '../conAnteriores'
import { comprobanteDeTodo, elegirRecibo } from './elegirJuntos'
import { eliminarAbono } from './eliminarAbono'
import { entregarComprobante } from './MovimientoAbono'
import { leerQuitadosDeCinta } from './quitadosDeCinta'

/**
 * The name in the customer list wins over the one kept with the payment, so a renamed customer
 * shows his present name. A payment without a number is looked up as 0, and without any name it
 * belongs to "Público general".
 */
const nombreDe = ({ idCliente, nombreCliente }: AbonoCobrado) => {
  const cliente = buscar('ListaClientes').porNumero(idCliente ?? 0)
  return cliente ? nombreVisible(cliente) : nombreCliente || 'Público general'
}

const lugarDe = ({ uuidVenta, folioVenta }: AbonoCobrado) => (uuidVenta ? `Folio ${folioVenta}` : 'Cinta')

/** A charge on a tape is no payment; neither is a note whose debt has moved there. */
const esPago = ({ uuidVenta, abono }: AbonoCobrado) =>
  uuidVenta ? !esTraspaso(abono) : abono.tipoMovimiento.toUpperCase() !== 'AJUSTE'

/** `quitados` from tapes stand among the others. */
const hacerLista = (cliente: Cliente | undefined, quitados: readonly AbonoCobrado[]) =>
  new ListaFiltrada<AbonoCobrado>({
    // Runs over observable data, so new payments and a replaced `quitados` reach the list without
    // building it again. Charges and moved debts are filtered out here, before search, totals and
    // export.
    fuente: () => {
      const { abonos, cargada, falla } = buscar('ListaVentas')
      return { todos: [...abonos, ...quitados].filter(esPago), cargada, falla }
    },
    // By the amount that its row shows: a discount brought no money, one that was taken back doesn't count any more.
    texto: uno => [
      nombreDe(uno),
      todosSusNombres(buscar('ListaClientes').porNumero(uno.idCliente ?? 0)?.idUuid ?? ''),
      lugarDe(uno),
      uno.abono.nota,
      uno.abono.montoAbono || uno.abono.montoDescuento,
    ],
    fecha: ({ abono }) => abono.fechaAbono,
    ordenes: {
      fecha: { etiqueta: 'Más recientes', por: ({ abono }) => abono.fechaAbono, descendente: true },
    },
    filtros: cliente && [
      { clave: 'todos', grupo: 'quien', etiqueta: 'Todos los clientes' },
      {
        clave: 'suyos',
        grupo: 'quien',
        etiqueta: nombreVisible(cliente),
        // Compares numbers and not names, so two customers who are called the same stay apart.
        pasa: ({ idCliente }) => idCliente === cliente.idCliente,
      },
    ],
  })

async function reimprimir(uno: AbonoCobrado): Promise<void> {
  const pagos = await elegirRecibo(uno)
  // Nothing chosen means nothing is printed.
  if (!pagos) return
  // Several payments share one receipt. With a single one the code goes on with `uno`, the row
  // that was pressed.
  if (pagos.length > 1) return comprobanteDeTodo(nombreDe(uno), pagos)
  // A tape payment has no sale to find and falls through to the tape's receipt below, which makes
  // do with the stored number and name if the customer is no longer listed.
  const venta = await buscar('ListaVentas').traerUna(uno.uuidVenta)
  if (venta) return entregarComprobante(venta, uno.abono, 'abrir')
  const { idCliente = 0, nombreCliente } = uno
  const cliente = buscar('ListaClientes').porNumero(idCliente)
  await comprobanteDeCinta(cliente ?? { idCliente, nombreCliente }, uno.abono)
}

/** To the note, or to the tape: there the rest of it stands. */
async function abrir(uno: AbonoCobrado): Promise<void> {
  const venta = await buscar('ListaVentas').traerUna(uno.uuidVenta)
  // The note comes first; the tape is tried only when no sale was found. With neither, the press
  // does nothing.
  if (venta) return void abrirRegistro('/abonos-venta', venta)
  const cliente = deCinta(uno)
  if (cliente) void abrirRegistro('/cobranza/cinta', cliente)
}

async function eliminar(uno: AbonoCobrado): Promise<void> {
  // Has to be asked before looking for a sale: a tape payment has none, and would end in the
  // notice that its sale isn't on this computer.
  if (!uno.uuidVenta) return quitarPagoDeCinta(uno)
  const venta = await buscar('ListaVentas').traerUna(uno.uuidVenta)
  if (!venta) return mostrarAviso('Abonos', `La venta ${uno.folioVenta} no está en este equipo.`)
  await eliminarAbono(venta, uno.abono)
}

/** Who paid on his tape; nothing for a payment on a note, or once he was deleted. */
const deCinta = ({ uuidVenta, idCliente = 0 }: AbonoCobrado) =>
  uuidVenta ? undefined : buscar('ListaClientes').porNumero(idCliente)

const acciones = (uno: AbonoCobrado, alEliminar: () => unknown): Acciones => [
  { icono: 'receipt_long_outlined', etiqueta: 'Reimprimir comprobante', alPresionar: () => reimprimir(uno) },
  seFactura() &&
    deCinta(uno) && {
      icono: 'verified_user_outlined',
      etiqueta: 'Factura de la cinta',
      alPresionar: () => elegirFacturaCinta(deCinta(uno)!),
    },
  !estaAnulado(uno.abono) && {
    icono: 'delete_outline',
    destructiva: true,
    etiqueta: 'Eliminar',
    alPresionar: async () => {
      // The order matters: read before the deletion is through, the removed payments would lack
      // this one. If deleting throws, nothing is read again.
      await eliminar(uno)
      await alEliminar()
    },
  },
]

const porDia = {
  // Grouped by the calendar day of this computer's time zone. Payments without a date give
  // undefined and stand under "Sin fecha".
  de: ({ abono }: AbonoCobrado) => abono.fechaAbono?.toDateString(),
  dibujar: ({ abono }: AbonoCobrado) => (
    <strong>{abono.fechaAbono ? fechaConAnio(abono.fechaAbono) : 'Sin fecha'}</strong>
  ),
}

const Contenido = styled('div')({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  minHeight: 0,
  padding: '8px 12px 0',
})

interface PropsHistorial {
  lista: ListaFiltrada<AbonoCobrado>
  /**
   * Called after each deletion from a row's menu, to read again what was removed from tapes.
   */
  alEliminar: () => unknown
  cerrar: () => void
}

const Historial = observer(({ lista, alEliminar, cerrar }: PropsHistorial) => {
  const { rango } = lista
  // Who looks far back has payments from before what the list holds by itself.
  useEffect(() => {
    // Runs again only when the range changes; without a range nothing older is fetched.
    if (rango) void conAnteriores(ventas => ventas.traerPeriodo(rango.desde, rango.hasta))
  }, [rango])
  return (
    <PanelLista
      lista={lista}
      registros={['abono', 'abonos']}
      pista="Buscar cliente, folio o importe"
      nombre={uno => `${nombreDe(uno)} ${lugarDe(uno)}`}
      dibujar={uno => (
        <FilaLista
          titulo={nombreDe(uno)}
          datos={[
            // Behind a long name a phone would have no room for it.
            lugarDe(uno),
            nombreMovimiento(uno.abono),
            textoMetodoPago(uno.abono),
            formatearHora(uno.abono.fechaAbono),
            uno.abono.nota || uno.abono.motivoAjuste,
            uno.abono.anulacion && `Anulado ${uno.abono.anulacion}`,
          ]}
          cifra={importeMovimiento(uno.abono)}
          estado={estaAnulado(uno.abono) && 'Anulado'}
          tono={estaAnulado(uno.abono) ? 'error' : 'normal'}
          anulada={estaAnulado(uno.abono)}
          menu={acciones(uno, alEliminar)}
        />
      )}
      grupos={porDia}
      alAbrir={uno => {
        // The window is closed first, so the note or tape doesn't open with this list still in
        // front.
        cerrar()
        void abrir(uno)
      }}
      pie={abonos =>
        `Cobrado ${formatearDinero(abonos.reduce((suma, { abono }) => suma + dineroDe(abono), 0))}`
      }
      vacio={{
        icono: 'history',
        titulo: 'Sin abonos en el rango de fechas',
        mensaje: 'Aquí verás lo que pagan tus clientes, día por día.',
      }}
    />
  )
})

/** On paper as on the screen: a discount brought no money, and what was taken back doesn't count. */
export const COLUMNAS: OpcionesReporteLista<AbonoCobrado>['columnas'] = [
  { clave: 'fecha', etiqueta: 'Fecha', formato: 'fecha', valor: ({ abono }) => abono.fechaAbono },
  { clave: 'cliente', etiqueta: 'Cliente', ancho: 2.4, valor: nombreDe },
  { clave: 'lugar', etiqueta: 'Folio', ancho: 1.2, valor: lugarDe },
  {
    clave: 'tipo',
    etiqueta: 'Movimiento',
    ancho: 1.4,
    valor: ({ abono }) => `${nombreMovimiento(abono)}${estaAnulado(abono) ? ' · Anulado' : ''}`,
  },
  { clave: 'metodo', etiqueta: 'Método', valor: ({ abono }) => textoMetodoPago(abono) },
  {
    clave: 'monto',
    etiqueta: 'Monto',
    formato: 'moneda',
    // A payment lowers the balance, so its effect is negated to print as a positive amount.
    // `eliminado` is set to "N" on a copy, so an annulled payment of 50 still shows 50 here.
    valor: ({ abono }) => -efectoEnSaldo({ ...abono, eliminado: 'N' }),
  },
  {
    clave: 'cobrado',
    etiqueta: 'Cobrado',
    formato: 'moneda',
    suma: true,
    // This is the column that is added up. Discounts and annulled payments give 0, which becomes
    // undefined and leaves the cell without a figure: 100 paid, 20 discounted and 50 annulled add
    // up to 100.
    valor: ({ abono }) => dineroDe(abono) || undefined,
  },
]

/** What was paid between two days, by this customer or by all. */
export async function abrirHistorialAbonos(cliente?: Cliente): Promise<void> {
  // Shared by the list, which reads it, and `leerQuitados`, which refills it. Not deep, so MobX
  // watches the array but leaves the payments in it as they are.
  const quitados = observable.array<AbonoCobrado>([], { deep: false })
  const leerQuitados = async () => {
    const leidos = await leerQuitadosDeCinta()
    // After an `await` the code no longer runs inside any action, so the change needs one of its
    // own. `replace` keeps the same array, the one the list already holds.
    runInAction(() => quitados.replace(leidos))
  }
  // Not awaited: the window opens at once, and the removed payments join the list when they have
  // been read.
  void intentar(leerQuitados)
  const lista = hacerLista(cliente, quitados)
  // The filter "suyos" exists only when a customer was given, so both hang on the same condition.
  if (cliente) lista.empezarCon('suyos')
  await mostrarModalPantallaCompleta<void>(
    'Historial de abonos',
    cerrar => (
      <Contenido>
        <Historial lista={lista} alEliminar={leerQuitados} cerrar={() => cerrar()} />
      </Contenido>
    ),
    {
      icono: 'history',
      acciones: () =>
        exportarLista(lista, {
          titulo: 'Historial de abonos',
          nombreArchivo: 'historial_abonos',
          columnas: COLUMNAS,
        }),
    },
  )
}
