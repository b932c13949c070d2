/*
 * Offers the batches whose consignment isn't open in a searchable picker, newest entry first, and
 * hands back the chosen one. One status test decides both whether there is anything to pick and
 * which rows show; with nothing to pick, a notice appears and the result is undefined.
 */
import { seVeCosto } from '#business/article/visibilidad'
import { obtenerConsignaciones } from '#business/goods/ListaConsignaciones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import type { Lote } from '#business/goods/Lote'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { nombreDeLote } from './cuentaDe'

/** Lets the user pick one of all batches, sold out or not, that belong to no open consignment. */
export async function elegirLote(): Promise<Lote | undefined> {
  const lotes = obtenerLotes()
  // The status test and the names look things up without waiting, so an open consignment not
  // loaded yet would let its batches through.
  await Promise.all([lotes.carga, obtenerConsignaciones().carga, obtenerListaVariantes().carga])
  // Undefined without a matching consignment, which counts as not open; a batch of a 'liquidada'
  // one can be picked too.
  const estadoDe = (lote: Lote) => obtenerConsignaciones().porUuid(lote.idConsignacion)?.estado
  if (!lotes.todos.some(lote => estadoDe(lote) !== 'abierta'))
    return void mostrarAviso(
      'Ligar lote',
      'No hay lotes por ligar. Lo que trae el productor se anota en una consignación nueva.',
    )
  return elegirRegistro({
    titulo: 'Ligar lote',
    icono: 'link',
    pista: 'Buscar artículo',
    lista: new ListaFiltrada<Lote>({
      fuente: () => lotes,
      // Must stay the same test as above, or the picker could open empty.
      entra: lote => estadoDe(lote) !== 'abierta',
      texto: lote => [nombreDeLote(lote)],
      ordenes: {
        fecha: { etiqueta: 'Más reciente', por: ({ fechaEntrada }) => fechaEntrada, descendente: true },
      },
    }),
    nombre: nombreDeLote,
    // Stock of 0 or less reads 'agotado', but the batch can still be picked.
    dibujar: lote => (
      <FilaLista
        icono="inventory_2_outlined"
        titulo={nombreDeLote(lote)}
        datos={[
          `Entró el ${fechaCorta(lote.fechaEntrada)}`,
          lote.existencia > 0 ? `quedan ${formatearCantidad(lote.existencia)}` : 'agotado',
          seVeCosto() && lote.costoUnitario > 0 && `costó ${formatearDinero(lote.costoUnitario)}`,
        ]}
      />
    ),
  })
}
