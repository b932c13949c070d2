import { type AbonoCobrado, estaAnulado } from '#business/document/AbonoVenta'
import { normalizarFormaPago, type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { leerFechaFlexible } from '#data/database/valores'
import { buscar } from '#registry'
import type { ListaVentas } from './ListaVentas'

interface Periodo {
  /** From the beginning of this day … */
  readonly desde?: Date | string
  /** … to the end of this one. */
  readonly hasta?: Date | string
}

interface FiltroVentas extends Periodo {
  readonly tipoDocumento?: string
  readonly estadoDocumento?: string
  readonly formaPago?: string
  readonly estadoCobro?: string
  readonly idCliente?: number
  readonly soloConSaldo?: boolean
  /** In folio and customer. */
  readonly busqueda?: string
  /** The search also looks into lines and notes. */
  readonly enContenido?: boolean
}

interface FiltroAbonos extends Periodo {
  readonly idCliente?: number
  readonly sinEliminados?: boolean
}

/** Whether a date lies in the period. Without a date it only does when there are no bounds. */
function enPeriodo({ desde, hasta }: Periodo): (fecha: Date | undefined) => boolean {
  const inicio = leerFechaFlexible(desde)
  const fin = leerFechaFlexible(hasta)
  if (!inicio && !fin) return () => true
  const primero = inicio ? new Date(inicio).setHours(0, 0, 0, 0) : Number.NEGATIVE_INFINITY
  const ultimo = fin ? new Date(fin).setHours(23, 59, 59, 999) : Number.POSITIVE_INFINITY
  return fecha => fecha !== undefined && fecha.getTime() >= primero && fecha.getTime() <= ultimo
}

/** `conContenido`: the documents in whose lines or notes the text was found. */
export function filtrarResumenesLocales(
  ventas: readonly ResumenVenta[],
  filtro: FiltroVentas,
  conContenido?: ReadonlySet<string>,
): ResumenVenta[] {
  const { tipoDocumento, estadoDocumento, formaPago, estadoCobro, idCliente, soloConSaldo } = filtro
  const cabe = enPeriodo(filtro)
  const buscado = (filtro.busqueda ?? '').trim().toLowerCase()
  const forma = formaPago && normalizarFormaPago(formaPago)
  return ventas.filter(
    v =>
      (!tipoDocumento || v.tipoDocumento === tipoDocumento) &&
      (!estadoDocumento || v.estadoDocumento === estadoDocumento) &&
      (!estadoCobro || v.estadoCobro === estadoCobro) &&
      (!forma || normalizarFormaPago(v.formaPago) === forma) &&
      (!idCliente || v.idCliente === idCliente) &&
      (!soloConSaldo || seDebe(v)) &&
      cabe(v.fechaDocumento) &&
      (!buscado ||
        `${v.folio} ${v.nombreCliente}`.toLowerCase().includes(buscado) ||
        conContenido?.has(v.idUuid)),
  )
}

async function listaLeida(): Promise<ListaVentas> {
  const lista = buscar('ListaVentas')
  await lista.carga
  if (!lista.cargada) throw new Error(lista.falla ?? 'Las ventas de este equipo aún no se han leído.')
  return lista
}

/** What the question may be about, however old. */
async function traerAntiguas(lista: ListaVentas, filtro: FiltroVentas) {
  if (filtro.soloConSaldo) return lista.traerPorCobrar()
  const hasta = leerFechaFlexible(filtro.hasta)
  await lista.traerPeriodo(
    leerFechaFlexible(filtro.desde) ?? new Date(0),
    hasta ? new Date(new Date(hasta).setHours(24, 0, 0, 0)) : new Date(),
  )
}

/** All sales and quotes that pass, newest first: those made here and those of other stations. */
export async function listarDocumentosVenta(filtro: FiltroVentas = {}): Promise<ResumenVenta[]> {
  const lista = await listaLeida()
  await traerAntiguas(lista, filtro)
  const { busqueda = '', enContenido } = filtro
  const conContenido = enContenido && busqueda.trim() ? await buscarEnContenido(busqueda.trim()) : undefined
  return filtrarResumenesLocales(lista.recientes, filtro, conContenido)
}

/** All payments on sales that pass, those made here first. */
export async function abonosDelEquipo(filtro: FiltroAbonos = {}): Promise<AbonoCobrado[]> {
  const cabe = enPeriodo(filtro)
  return (await listaLeida()).abonos.filter(
    ({ abono, idCliente }) =>
      cabe(abono.fechaAbono) &&
      (!filtro.idCliente || idCliente === filtro.idCliente) &&
      !(filtro.sinEliminados && estaAnulado(abono)),
  )
}

const textosLinea = ['nombreArticulo', 'nombreArticuloCatalogo', 'nombreLinea', 'sku', 'skuProveedor']
  .concat('descripcion', 'notas', 'notasInternas')
  .map(clave => `coalesce(value ->> '$.${clave}', '')`)
  .join(" || ' ' || ")

const enDocumento = `SELECT localId uuid FROM venta_local, (SELECT ? guardado, ? texto)
  WHERE payloadJson LIKE guardado ESCAPE '!' AND json_valid(payloadJson)
    AND (payloadJson ->> '$.notas' LIKE texto ESCAPE '!'
      OR EXISTS (SELECT 1 FROM json_each(payloadJson, '$.items') WHERE ${textosLinea} LIKE texto ESCAPE '!'))`

const enDetalle = `SELECT DISTINCT json ->> '$.id_venta' uuid FROM sync_hecho, (SELECT ? guardado, ? texto)
  WHERE tabla = 'venta_detalle' AND borradoEn IS NULL AND json LIKE guardado ESCAPE '!' AND json_valid(json)
    AND coalesce(json ->> '$.nombre', '') || ' ' || coalesce(json ->> '$.sku_linea', '') LIKE texto ESCAPE '!'`

/** SQLite only knows that "a" is "A": a letter like "ñ" is looked for in both its forms. */
async function buscarEnContenido(texto: string): Promise<Set<string>> {
  const patron = (t: string) => `%${t.replace(/[!%_]/g, '!$&')}%`
  const hallados = new Set<string>()
  for (const forma of new Set([texto.toLowerCase(), texto.toUpperCase()]))
    for (const sql of [enDocumento, enDetalle]) {
      // In the stored text a quotation mark has a backslash before it.
      const args = [patron(JSON.stringify(forma).slice(1, -1)), patron(forma)]
      for (const { uuid } of await exigirBase().consultar<{ uuid: string }>(sql, args)) hallados.add(uuid)
    }
  return hallados
}
