/*
 * Ties a batch that is already in the stock list to one consignment, by writing idConsignacion on
 * the batch. The picker reads the live list of batches and leaves out those whose present
 * consignment is open. A batch that came with a goods receipt has to be confirmed first. Leaving
 * the picker, or declining, ends without a save.
 */
import { obtenerLotes } from '#business/goods/ListaLotes'
import type { Lote } from '#business/goods/Lote'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaCorta, formatearCantidad } from '#ui/text/formato'
import { type Consignacion, obtenerConsignaciones } from './ListaConsignaciones'

const nombreDe = ({ articulo }: Lote) => buscar('ListaArticulos').porUuid(articulo)?.nombre ?? 'Artículo'

/** Goods that came already are his, though they may all be sold: noted as something else, or left from an earlier time. */
export async function ligarLote(consignacion: Consignacion): Promise<void> {
  const lotes = obtenerLotes()
  // Both lists must be in before the filter runs. Without the consignments, estadoDe would give
  // undefined and batches of open ones would be offered too.
  await Promise.all([lotes.carga, obtenerConsignaciones().carga])
  const estadoDe = (lote: Lote) => obtenerConsignaciones().porUuid(lote.idConsignacion)?.estado
  const elegido = await elegirRegistro({
    titulo: 'Ligar lote',
    icono: 'link',
    pista: 'Buscar artículo',
    lista: new ListaFiltrada<Lote>({
      fuente: () => lotes,
      // A batch whose consignment isn't found gives undefined, which passes here just like
      // 'liquidada'.
      entra: lote => estadoDe(lote) !== 'abierta',
      texto: lote => [nombreDe(lote)],
      ordenes: {
        fecha: { etiqueta: 'Más reciente', por: ({ fechaEntrada }) => fechaEntrada, descendente: true },
      },
    }),
    nombre: nombreDe,
    dibujar: lote => (
      <FilaLista
        icono="inventory_2_outlined"
        titulo={nombreDe(lote)}
        datos={[
          `Entró el ${fechaCorta(lote.fechaEntrada)}`,
          lote.existencia > 0 ? `quedan ${formatearCantidad(lote.existencia)}` : 'agotado',
        ]}
      />
    ),
  })
  if (!elegido) return
  // True only when the batch has an idIngreso and the question was declined; without one nobody is
  // asked.
  const yaPagado =
    elegido.idIngreso &&
    !(await confirmar(
      '¿Este lote ya se compró?',
      `${nombreDe(elegido)} entró con un ingreso de mercancía. Si ya se pagó o se debe, el productor cobraría dos veces.`,
      { confirmar: 'Es de consignación' },
    ))
  if (yaPagado) return
  await lotes.guardar({ ...elegido, idConsignacion: consignacion.idUuid }, elegido)
  avisarHecho('Lote ligado', nombreDe(elegido))
}
