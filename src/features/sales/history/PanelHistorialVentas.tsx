/*
 * Shows the history as a searchable list of sales and quotes, or the customers' tapes in its
 * place. The filters, the search and the list live in the shared controller from
 * obtenerHistorialVentas; the components here read it and call its methods, and being observers
 * they redraw when it changes. PanelHistorialVentas chooses between the two views, and Ventas sets
 * up the list with its day groups, its filters, the joining of marked documents and the footer.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { nombreVisible } from '#business/customer/textosCliente'
import { nombreComprador, type ResumenVenta } from '#business/document/DocumentoVenta'
import { hayMostrador } from '#business/drawer/puedeCobrar'
import { PanelCinta } from '#features/accounts/puertas'
import { vendeParaAutos } from '#features/autoparts/vendeParaAutos'
import { elegirCliente } from '#features/customers/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { veTotalesDeTodos } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarHecho } from '#ui/lists/mostrarNuevo'
import { PanelLista } from '#ui/lists/PanelLista'
import { usePantallaAngosta } from '#ui/pantalla'
import { encabezadoDia, formatearDinero } from '#ui/text/formato'
import { unirMarcados } from '../changes/unirMarcados'
import { porCobrar } from '../porCobrar'
import { sumarDia, textoTotal } from '../sumarVentas'
import { obtenerHistorialVentas } from './ControladorHistorialVentas'
import { FilaVenta } from './FilaVenta'
import { mostrarDetalleDocumento } from './mostrarDetalleDocumento'

/** A day, and what was sold on it, as far as it is in the list, for those who may know. */
const CabezaDia = observer(({ dia }: { dia: Date | undefined }) => {
  // Documents without a date share one group, which gets a plain heading and no sum.
  if (!dia) return <strong>Sin fecha</strong>
  const historial = obtenerHistorialVentas()
  const { documentos, total } = sumarDia(dia, historial.delDia(dia), historial.ampliadas)
  // The sum is left out where there is neither a sale nor an amount, but shown if either is there.
  // One document reads "1 venta", two read "2 ventas".
  return (
    <>
      <strong>{encabezadoDia(dia)}</strong>
      {veTotalesDeTodos() && (documentos > 0 || total !== 0) && (
        <span>{`${documentos} ${documentos === 1 ? 'venta' : 'ventas'} · ${formatearDinero(total)}`}</span>
      )}
    </>
  )
})

/**
 * The text of the date without its time is the group key, so sales at 9:00 and at 18:00 of one day
 * fall under the same heading.
 */
const porDia = {
  de: ({ fechaDocumento }: ResumenVenta) => fechaDocumento?.toDateString(),
  dibujar: ({ fechaDocumento }: ResumenVenta) => <CabezaDia dia={fechaDocumento} />,
}

const nombreVenta = (venta: ResumenVenta) =>
  `${venta.folio} ${nombreComprador(venta)} ${formatearDinero(venta.total)}`

/** Only what one customer bought. */
const FiltroCliente = observer(() => {
  const historial = obtenerHistorialVentas()
  const elegir = async () => {
    const cliente = await elegirCliente({ titulo: 'Filtrar por cliente', puedeCrear: false })
    // Closing the picker without a choice leaves the present filter as it was.
    if (cliente) historial.fijarCliente(cliente)
  }
  const filtra = historial.cliente !== undefined
  return (
    <BotonIcono
      tamano={20}
      icono="person_search_outlined"
      etiqueta={filtra ? 'Cambiar filtro de cliente' : 'Filtrar por cliente'}
      estilo={filtra ? 'tonal' : 'normal'}
      alPresionar={elegir}
    />
  )
})

/**
 * Either of these modules is reason enough to offer the filter, even if vendeParaAutos() says no.
 */
const DE_REFACCIONARIA = ['cascos_cambio', 'niveles_precio_cliente']

/** Only what was sold for one vehicle, or has one part in it. */
const FiltroTecnico = observer(() => {
  const historial = obtenerHistorialVentas()
  const pedir = async () => {
    const texto = await ingresarTexto({
      titulo: 'Filtrar por vehículo o parte',
      pista: 'Vehículo, placa, VIN o #parte/OEM',
      guardar: 'Filtrar',
    })
    // Leaving the dialog empty or cancelling it filters nothing and keeps the list as it is.
    if (texto) await historial.filtrarTecnico(texto)
  }
  const conPiezas = vendeParaAutos() || DE_REFACCIONARIA.some(moduloEnUso)
  // While such a filter is set the button is hidden.
  return !conPiezas || historial.textoTecnico ? null : (
    <BotonIcono
      tamano={20}
      icono="directions_car_outlined"
      etiqueta="Filtrar por vehículo, placa, VIN o #parte/OEM…"
      alPresionar={pedir}
    />
  )
})

/** Changes between the sales and what stands on the customers' tapes. */
const FichaCinta = observer(() => {
  const historial = obtenerHistorialVentas()
  return historial.conCinta ? (
    <FichaFiltro
      etiqueta="Cinta"
      icono="receipt_long_outlined"
      activo={historial.enCinta}
      alCambiar={historial.fijarEnCinta}
    />
  ) : null
})

/** All sales and quotes, newest first; or the customers' tapes. */
export const PanelHistorialVentas = observer(() => {
  // fijarEnCinta is taken off the controller and called alone, so it must work without its object.
  // It is also a dependency of the effect below: were it a new function on each render, the
  // cleanup would run each time and leave the tape.
  const { enCinta, cliente, lista, fijarEnCinta } = obtenerHistorialVentas()
  // Whoever comes back hours later looks for a sale, and wouldn't find it on a tape.
  useEffect(() => () => fijarEnCinta(false), [fijarEnCinta])
  // This return stands after the hooks, which React needs to run in the same order every time. The
  // hooks of the list are in a component of their own for the same reason.
  if (!enCinta) return <Ventas />
  // The chosen customer and the typed search are carried over to the tapes as one text: "Ana" and
  // "filtro" become "Ana filtro", and with neither the text is empty.
  const buscado = `${cliente ? nombreVisible(cliente) : ''} ${lista.busqueda}`.trim()
  return <PanelCinta controles={<FichaCinta />} buscado={buscado} />
})

const Ventas = observer(() => {
  const historial = obtenerHistorialVentas()
  const { lista, enContenido } = historial
  const angosta = usePantallaAngosta()
  // Headings by day make sense only while the list is sorted by date. In another order there are
  // none, and the rows then carry the full date, since conFecha is the opposite of this.
  const dias = lista.orden === 'fecha' ? porDia : undefined
  // Filled by PanelLista through refLista; mostrarHecho uses it to bring a new document into view.
  const manejo = useRef<ManejoLista>(null)
  const unir = async (documentos: readonly ResumenVenta[]) => {
    const unido = await unirMarcados(documentos)
    // Nothing was joined, so the list is not moved and no detail is opened.
    if (!unido) return false
    // It is from today, and they stood far below.
    mostrarHecho<ResumenVenta, typeof lista.orden>(unido, lista, manejo)
    // Not awaited: the action is finished once the documents are joined, however long the detail
    // stays open.
    void mostrarDetalleDocumento(unido)
    return true
  }
  // The switch for searching inside the documents exists in two shapes: an icon beside the search
  // box on wide screens, a chip among the controls on narrow ones. Both set the same value in the
  // controller, so turning the device keeps the choice.
  return (
    <PanelLista
      lista={lista}
      refLista={manejo}
      registros={['documento', 'documentos']}
      pista={
        enContenido
          ? 'Buscar serie, artículo o texto dentro del ticket…'
          : 'Buscar cliente, folio, monto, descripción o artículo…'
      }
      nombre={nombreVenta}
      dibujar={venta => <FilaVenta venta={venta} conFecha={!dias} />}
      // Who sold it, and what was written on it, has no room there beside the folio.
      completas={angosta}
      grupos={dias}
      alAbrir={mostrarDetalleDocumento}
      alFinal={historial.traerMas}
      accionesMarcados={[{ icono: 'merge', etiqueta: 'Unir', alPresionar: unir }]}
      juntoABuscador={
        <>
          {!angosta && (
            <BotonIcono
              tamano={20}
              icono="manage_search"
              etiqueta="Buscar dentro de artículos, números de serie y anotaciones del ticket"
              estilo={enContenido ? 'tonal' : 'normal'}
              encendido={enContenido}
              alPresionar={() => historial.fijarEnContenido(!enContenido)}
            />
          )}
          <FiltroCliente />
          <FiltroTecnico />
        </>
      }
      masControles
      controles={
        <>
          <FichaCinta />
          {angosta && (
            <FichaFiltro
              etiqueta="Contenido"
              icono="manage_search"
              activo={enContenido}
              alCambiar={historial.fijarEnContenido}
            />
          )}
        </>
      }
      pie={documentos => {
        // Of one that is marked its row tells the rest.
        if (documentos === lista.marcadas && documentos.length === 1) return 'Marca otra del mismo cliente'
        // With the credit filter on, the footer adds up what is still to be collected instead of
        // what was sold. Otherwise the total appears only for those allowed to see everybody's
        // figures.
        return lista.tieneFiltro('credito')
          ? `Por cobrar ${formatearDinero(porCobrar(documentos))}`
          : veTotalesDeTodos() && textoTotal(documentos)
      }}
      vacio={{
        icono: 'receipt_long_outlined',
        titulo: 'Aún no hay ventas',
        mensaje: 'Aquí verás cada venta y cotización de tu negocio.',
        ...(hayMostrador() && {
          textoBoton: 'Nueva venta',
          // Text and action of the button come together from one spread; without a counter it
          // spreads false, which adds neither.
          alPulsar: () => abrirRuta('/crear-venta'),
        }),
      }}
    />
  )
})
