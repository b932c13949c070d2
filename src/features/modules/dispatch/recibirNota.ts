import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { buscar } from '#registry'
import { leerCodigoDeNota } from './codigoNota'
import { folioDeNota, type NotaDespacho, obtenerNotas } from './ListaNotas'
import { secretosConocidos } from './secretoDespacho'

/** The note that a code is: the one that is here already, or a new one. Nothing where the code isn't a dispatcher's own. */
export async function recibirNota(codigo: string): Promise<NotaDespacho | undefined> {
  const [leida] = (await secretosConocidos()).flatMap(secreto => leerCodigoDeNota(codigo, secreto) ?? [])
  if (!leida) return undefined
  const lista = obtenerNotas()
  await Promise.all([lista.carga, buscar('ListaArticulos').carga])
  return (
    lista.porUuid(leida.idUuid) ??
    lista.guardar(
      lista.nuevo({
        ...leida,
        folio: leida.folio || folioDeNota(leida.idUuid),
        renglones: leida.renglones.map(renglon => ({
          ...renglon,
          nombre: renglon.nombre || (buscar('ListaArticulos').porUuid(renglon.articulo)?.nombre ?? ''),
        })),
        sucursal: idSucursalActual() ?? '',
      }),
    )
  )
}
