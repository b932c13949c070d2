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
  /** UUID. */
  readonly cliente?: string
  readonly nota?: string
  readonly lineas: readonly LineaEncargada[]
}

/** Nothing where he went back from a question. */
export async function cotizar({ cliente, nota = '', lineas }: PorCotizar): Promise<DetalleVenta | undefined> {
  const listas = [buscar('ListaArticulos'), buscar('ListaClientes'), obtenerListaVariantes()]
  await Promise.all(listas.map(({ carga }) => carga))
  const dichas = await conVariantes(lineas)
  if (!dichas) return undefined
  const conocido = cliente ? buscar('ListaClientes').porUuid(cliente) : undefined
  const pestana = new PestanaVenta({
    ...instantaneaNueva(),
    ...(conocido && comprador(conocido)),
    descripcionDocumento: nota,
    lineas: dichas.flatMap(lineasDe),
  })
  runInAction(() => {
    pestana.hacerCotizacion()
    if (puedeSinAutorizacion()) pestana.acordar()
  })
  return buscar('ServicioVentas').guardarCotizacion(datosDocumento(pestana))
}
