import { obtenerUniones } from '#business/article/ListaUniones'
import { avisarCobrado, cobrarEncargo, obtenerControladorVenta } from '#features/pos/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { type NotaDespacho, nombreDeRenglon, type RenglonNota } from '../ListaNotas'
import { recibirNota } from '../recibirNota'
import { emparejar } from './emparejar'

const TITULO = 'Por cobrar'

/** A product that the counter has just added, and of which this till hasn't heard; one that was deleted since it knows. */
async function loQueFalta({ renglones }: NotaDespacho): Promise<RenglonNota | undefined> {
  const [articulos, uniones] = [buscar('ListaArticulos'), obtenerUniones()]
  await Promise.all([articulos.carga, uniones.carga])
  const seConoce = (uuid: string) => articulos.porUuid(uuid) ?? articulos.eliminado(uuid)
  return renglones.find(({ articulo }) => articulo && !seConoce(uniones.quedaDe(articulo)))
}

/** Its ticket comes on the till. */
export async function abrirNota(nota: NotaDespacho): Promise<void> {
  const { idUuid: id, folio, cliente, renglones } = nota
  // Sold as a mere text it would never leave the stock.
  const falta = await loQueFalta(nota)
  if (falta)
    return avisoError(
      `${nombreDeRenglon(falta)} no está en el catálogo de esta caja. Cobra la nota cuando llegue por la red.`,
      { titulo: `Nota ${folio}` },
    )
  await cobrarEncargo({
    encargo: { tipo: 'nota_despacho', id, titulo: `Nota ${folio}` },
    nombreCliente: cliente,
    lineas: renglones,
  })
}

/** Out of the list, one customer after the other: he pays at once. Whoever goes back has it as a ticket. */
export async function cobrarNota(nota: NotaDespacho): Promise<void> {
  await abrirNota(nota)
  const caja = obtenerControladorVenta()
  if (caja.actual.encargo?.id !== nota.idUuid || !(await caja.cobrarVenta())) return
  const pago = caja.cobro.ultimo?.pago
  void abrirRuta('/por-cobrar')
  avisarCobrado(`Nota ${nota.folio} cobrada`, pago)
}

/** A till that was never told the dispatcher's secret refuses all of his codes. */
const pedirSecreto = async () =>
  (await confirmarSiNo(
    'QR alterado o de otro secreto',
    'Si es de tu despachador, copia el secreto en su pantalla y pégalo en esta caja, una sola vez.',
    { si: 'Emparejar', no: 'Cerrar', inesperada: true },
  )) && emparejar()

/** The note that a code is, where it still waits for its money; else the user reads why not. */
async function leerPendiente(codigo: string): Promise<NotaDespacho | undefined> {
  const nota = await recibirNota(codigo)
  if (nota?.estado === 'pendiente') return nota
  if (nota) mostrarAviso(TITULO, `La nota ${nota.folio} ya está ${nota.estado}.`)
  else if (await pedirSecreto()) return leerPendiente(codigo)
  return undefined
}

/** At the list of notes. */
export async function leerNota(codigo: string): Promise<void> {
  const nota = await leerPendiente(codigo)
  if (!nota) return
  mostrarAviso(TITULO, `Nota ${nota.folio} lista en caja`, {
    accion: { etiqueta: 'Cobrar', alPresionar: () => void cobrarNota(nota) },
  })
}

/** At the till, where whoever holds up his code may have taken something else, too. */
export async function cobrarCodigoDeNota(codigo: string): Promise<void> {
  const nota = await leerPendiente(codigo)
  if (nota) await abrirNota(nota)
}
