/*
 * Moves layaways out of a setting of this device into the shared list. `alDia` turns each old
 * entry into a record, reading its amounts out of free text, and `tomarApartadosDeAntes` saves
 * those that the list doesn't have yet.
 */
import { uuidDeNombre, uuidONulo } from '#data/database/ids'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { plataforma } from '#platform/Plataforma'
import { leerDinero } from '#ui/text/formato'
import { type Apartado, obtenerApartados } from './ListaApartados'

const CLAVE = 'vavo.apartados'

/** Amounts were typed into one text: "total: 1,000 anticipo: $200". */
const montoDe = (detalle: string, cual: string) =>
  leerDinero(new RegExp(`${cual}\\s*:?\\s*\\$?\\s*(\\d+(?:[.,]\\d+)*)`, 'i').exec(detalle)?.[1] ?? '') ?? 0

/**
 * Entries without a name are dropped, and an unknown state counts as open. Where no usable id
 * exists, one is derived from the entry's content, so the same entry gets the same id on a second
 * try.
 */
function alDia(antes: Record<string, unknown>): Apartado | undefined {
  const extra = leerObjeto(antes.extra)
  const nombre = leerTexto(antes.titulo ?? antes.nombre_cliente).trim()
  if (!nombre) return undefined
  const notas = leerTexto(antes.detalle)
  const total = montoDe(notas, 'total')
  const estado = leerTexto(extra.estado ?? antes.estado)
    .trim()
    .toLowerCase()
  return obtenerApartados().nuevo({
    idUuid: uuidONulo(antes.id ?? extra.id) ?? uuidDeNombre(`tiendorapv:apartado:${JSON.stringify(antes)}`),
    cliente: uuidONulo(extra.id_cliente ?? antes.id_cliente) ?? '',
    estado: estado === 'entregado' || estado === 'cancelado' ? estado : 'abierto',
    notas,
    total,
    sucursal: idSucursalActual() ?? '',
    anticipo: montoDe(notas, 'anticipo'),
    lineas: [{ nombre, total, articulo: '', variante: '', cantidad: 0, precio: 0 }],
  })
}

/** Early versions kept layaways in the settings of one device. They go to all tills. */
export async function tomarApartadosDeAntes(): Promise<void> {
  const { preferencias } = plataforma()
  const guardados = leerJson(leerTexto(preferencias.leer(CLAVE)))
  if (!Array.isArray(guardados)) return
  const lista = obtenerApartados()
  // Until the list is loaded, `porUuid` could miss records that are already there.
  await lista.carga
  const leidos = guardados.flatMap(uno => alDia(leerObjeto(uno)) ?? [])
  await lista.guardarVarios(leidos.filter(({ idUuid }) => !lista.porUuid(idUuid)))
  // Comes last, so that a failed save leaves the old entries for another try.
  await preferencias.quitar(CLAVE)
}
