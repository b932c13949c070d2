import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { buscar } from '#registry'
import { leerCodigoDeNota, SIN_NOMBRE } from './codigoNota'
import { folioDeNota, type NotaDespacho, obtenerNotas } from './ListaNotas'
import { secretoDespacho } from './secretoDespacho'

/** The note that a code is: the one that is here already, or a new one. Nothing where the code isn't a dispatcher's own. */
export async function recibirNota(codigo: string): Promise<NotaDespacho | undefined> {
  const leida = leerCodigoDeNota(codigo, await secretoDespacho())
  if (!leida) return undefined
  const lista = obtenerNotas()
  await Promise.all([lista.carga, buscar('ListaArticulos').carga])
  const nombreDe = (articulo: string) => buscar('ListaArticulos').porUuid(articulo)?.nombre ?? SIN_NOMBRE
  return (
    lista.porUuid(leida.idUuid) ??
    lista.guardar(
      lista.nuevo({
        ...leida,
        folio: leida.folio || folioDeNota(leida.idUuid),
        // The code has no room for names that the catalogue knows.
        renglones: leida.renglones.map(renglon => ({
          ...renglon,
          nombre: renglon.nombre || nombreDe(renglon.articulo),
        })),
        sucursal: idSucursalActual() ?? '',
      }),
    )
  )
}
