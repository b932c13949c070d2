/*
 * Builds a filtered list of the stored templates that can be searched by name, notes and the
 * articles in their lines, and sorted by name.
 */
import type { PrecargaVenta } from '#business/article/PrecargaVenta'
import type { Registro } from '#data/sync/Coleccion'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { obtenerListaPrecargas } from '../ListaPrecargas'

export type PrecargaGuardada = PrecargaVenta & Registro

export const nuevaListaPrecargas = () =>
  new ListaFiltrada<PrecargaGuardada>({
    fuente: obtenerListaPrecargas,
    // A line has a name of its own only where it is called otherwise on the ticket.
    texto: ({ nombrePrecarga, notas, items }) => [
      nombrePrecarga,
      notas,
      ...items.flatMap(({ idArticulo, nombreLinea }) => [
        nombreLinea,
        buscar('ListaArticulos').porNumero(idArticulo)?.nombre,
      ]),
    ],
    // The search texts borrow article names, so they depend on this list as well as on the
    // templates themselves.
    textoCon: () => [buscar('ListaArticulos').todos],
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombrePrecarga }) => nombrePrecarga } },
    oculto: ({ oculto }) => oculto,
  })
