/*
 * Makes a saved quote out of requested lines without a ticket on screen. It waits for the lists,
 * has the variants settled, fills a `PestanaVenta` of its own and stores what `datosDocumento`
 * takes from it. Nothing is written before that last step, so leaving earlier has no trace.
 */
import { runInAction } from 'mobx'
import { puedeSinAutorizacion } from '#business/consent/facultades'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscar } from '#registry'
import { datosDocumento } from './datosDocumento'
import { instantaneaNueva } from './InstantaneaVenta'
import { comprador, conVariantes, type LineaEncargada, lineasDe } from './lineasEncargadas'
import { PestanaVenta } from './PestanaVenta'

interface PorCotizar {
  /** UUID; who isn't in the list of customers has only a name. */
  readonly cliente?: string
  readonly nombreCliente?: string
  readonly nota?: string
  readonly lineas: readonly LineaEncargada[]
}

/** Nothing where he went back from a question. */
export async function cotizar({
  cliente,
  nombreCliente,
  nota = '',
  lineas,
}: PorCotizar): Promise<DetalleVenta | undefined> {
  const listas = [buscar('ListaArticulos'), buscar('ListaClientes'), obtenerListaVariantes()]
  // `porUuid` below answers at once, so the customers have to be loaded before it is asked.
  await Promise.all(listas.map(({ carga }) => carga))
  const dichas = await conVariantes(lineas)
  if (!dichas) return undefined
  // A UUID that isn't found leaves this undefined, and the quote goes on with `nombreCliente`
  // alone.
  const conocido = cliente ? buscar('ListaClientes').porUuid(cliente) : undefined
  // The order of the spreads matters: data of a known customer come last and win over the name
  // passed in. An empty name or a missing customer adds nothing.
  const pestana = new PestanaVenta({
    ...instantaneaNueva(),
    ...(nombreCliente && { nombreCliente }),
    ...(conocido && comprador(conocido)),
    descripcionDocumento: nota,
    lineas: dichas.flatMap(lineasDe),
  })
  // One action, so observers never see the quote half made. Prices are agreed here only for
  // whoever needs no authorization.
  runInAction(() => {
    pestana.hacerCotizacion()
    if (puedeSinAutorizacion()) pestana.acordar()
  })
  return buscar('ServicioVentas').guardarCotizacion(datosDocumento(pestana))
}
