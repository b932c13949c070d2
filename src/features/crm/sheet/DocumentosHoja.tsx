/*
 * Shows the sales and quotes of a sheet as rows, and offers to open, link, unlink or make them.
 * The functions before the component carry out one action each, with its questions and notices,
 * while the component decides which are offered, by permission, by whether the sheet can be edited
 * and by whether it is closed. Quoting goes through `alDia`, so it works with the sheet as saved a
 * moment before; the other actions take the sheet as it was drawn.
 */
import { observer } from 'mobx-react-lite'
import { nombreComprador } from '#business/document/DocumentoVenta'
import { avisoPrimeraDescarga } from '#data/sync/avisoCatalogo'
import { mostrarPdfDocumento } from '#features/documents/puertas'
import { elegirDocumentoVenta, mostrarDetalleDocumento } from '#features/sales/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { useEntrada } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { FilaLista } from '#ui/lists/FilaLista'
import { Seccion } from '#ui/pages/Seccion'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { cotizarMateriales, materialesSinDocumento } from '../cotizarMateriales'
import {
  type DocumentoHoja,
  desvincularDocumento,
  nombrarDocumento,
  obtenerDocumentosHoja,
  sigueEnPie,
} from '../ListaDocumentosHoja'
import { estaCerrada, type Hoja, materialesDe } from '../ListaHojas'
import { vincularDocumento } from '../vincularDocumento'
import { useDocumentos } from './useDocumentos'

async function vincular(hoja: Hoja) {
  const ventas = buscar('ListaVentas')
  // Before the list has loaded, `recientes` could be empty merely because nothing has been read
  // yet.
  await ventas.carga
  // Says that there is nothing to link just when the list is loaded, has no recent documents and
  // no notice of a first download is pending. In other cases the picker opens, even if it may have
  // little to show.
  if (ventas.cargada && !ventas.recientes.length && !avisoPrimeraDescarga())
    return mostrarAviso('Documento', 'No hay ventas ni cotizaciones para vincular')
  // Undefined if the sheet's customer isn't in the list, as with the general public; the picker
  // then gets no customer to go by.
  const idCliente = buscar('ListaClientes').porUuid(hoja.cliente)?.idCliente
  const documento = await elegirDocumentoVenta({ idCliente })
  if (!documento) return
  // A false answer is taken to mean one thing, that the document was already linked; a failure
  // would have to be thrown to be told apart.
  if (await vincularDocumento(hoja, documento)) avisarHecho('Documento vinculado')
  else await mostrarAviso('Venta', 'Ese documento ya está vinculado')
}

async function desvincular(hoja: Hoja, documento: DocumentoHoja) {
  const pregunta = `¿Quitar ${nombrarDocumento(documento)} de esta hoja?`
  // Anything but a yes leaves the link as it is.
  if (!(await confirmarSiNo('Desvincular', pregunta, { si: 'Desvincular' }))) return
  await desvincularDocumento(hoja.idUuid, documento)
  avisarHecho('Documento desvinculado')
}

/** What belongs to a closed sheet is only read. */
async function abrir(hoja: Hoja, { idUuid, folio }: DocumentoHoja) {
  // While the sheet is open, the document's detail is shown; once closed, its PDF, which needs the
  // sale on this station. If it isn't here, the notice names the folio, or 'El documento' when
  // there is none.
  if (!estaCerrada(hoja)) return mostrarDetalleDocumento({ idUuid, folio })
  const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
  if (venta) return mostrarPdfDocumento(venta)
  return mostrarAviso('Documento', `${folio || 'El documento'} no está en este equipo.`)
}

interface Props {
  hoja: Hoja
  /**
   * Governs linking, unlinking and quoting; opening a document doesn't depend on it.
   */
  puedeEditar: boolean
  /** Saves first what is typed on the sheet. */
  alDia: (hacer: (hoja: Hoja) => Promise<void>) => Promise<void>
}

async function cotizar(hoja: Hoja, anotar: () => void) {
  // Reads the saved materials, not those being typed, so it has to run within `alDia`.
  if (!materialesDe(hoja.idUuid).length) {
    // Moves to the materials first, so that whoever closes the notice is already where they are
    // written down.
    anotar()
    return mostrarAviso('Cotización', 'Anota primero los materiales de la hoja.')
  }
  // A sheet with five materials, three of them in a linked quote, goes on with the other two; with
  // all five in documents it stops here, so the same material isn't quoted twice.
  const faltan = await materialesSinDocumento(hoja)
  if (!faltan.length)
    return mostrarAviso('Cotización', 'Todos los materiales ya están en una venta o cotización de esta hoja.')
  const cotizacion = await cotizarMateriales(hoja)
  // No quote came of it, so there is nothing to announce or open.
  if (!cotizacion) return
  avisarHecho('Cotización vinculada a la hoja')
  await mostrarDetalleDocumento(cotizacion)
}

/** The sales and quotes that belong to a sheet. */
export const DocumentosHoja = observer(({ hoja, puedeEditar, alDia }: Props) => {
  const entrada = useEntrada()
  // The rest of the query and the arguments are passed on, so the page stays on the same sheet and
  // just its tab changes.
  const anotar = () =>
    entrada.fijarDestino({ ...entrada.consulta, pestana: 'materiales' }, entrada.argumentos)
  // Needed to quote, to link and to open a document of an open sheet. On a closed sheet anybody
  // who sees the row can open it, since `abrir` then gives no more than the PDF.
  const vende = tienePermiso('pag.ventas.crear')
  const documentos = useDocumentos(hoja)
  return (
    <Seccion titulo="Ventas y cotizaciones" icono="receipt_long_outlined">
      {documentos.length === 0 && <small>Sin documentos vinculados</small>}
      {documentos.map(documento => {
        // `venta` is missing when the document isn't at hand on this station. The row then
        // explains that instead of giving date and buyer, and has no amount.
        const { idUuid, venta, esVenta, propio } = documento
        const nombre = nombrarDocumento(documento)
        return (
          <FilaLista
            key={idUuid}
            icono={esVenta ? 'receipt_long_outlined' : 'request_quote_outlined'}
            titulo={nombre}
            datos={
              venta
                ? [fechaCorta(venta.fechaDocumento), nombreComprador(venta)]
                : [esVenta ? 'En otro equipo' : 'Cancelada, o aún no llega']
            }
            cifra={venta && formatearDinero(venta.total)}
            anulada={!sigueEnPie(documento)}
            alTocar={vende || estaCerrada(hoja) ? () => abrir(hoja, documento) : undefined}
            botonesFijos
            botones={[
              (vende || estaCerrada(hoja)) && {
                icono: 'open_in_new',
                etiqueta: `Ver ${nombre}`,
                alPresionar: () => abrir(hoja, documento),
              },
              puedeEditar &&
                !propio && {
                  icono: 'link_off',
                  etiqueta: `Desvincular ${nombre}`,
                  // Not offered for a document marked `propio`, even where the sheet can be
                  // edited.
                  alPresionar: () => desvincular(hoja, documento),
                },
            ]}
            completa
          />
        )
      })}
      {puedeEditar && vende && obtenerDocumentosHoja().cargada && (
        <EnFila>
          <Boton
            icono="request_quote_outlined"
            etiqueta="Cotizar materiales"
            alPresionar={() => alDia(actual => cotizar(actual, anotar))}
          />
          <Boton icono="link" etiqueta="Vincular venta o cotización" alPresionar={() => vincular(hoja)} />
        </EnFila>
      )}
    </Seccion>
  )
})
