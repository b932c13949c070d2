import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { documentoAJson, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { asignarNumero, buscarLocalId, nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { esObjeto, leerJson, leerObjeto, leerTexto, textoONulo } from '#data/database/valores'
import { entradasDe } from '#data/records/entradas'
import type { ParteOperacion } from '#data/records/Registros'
import { alCambiarTabla, alReleerTablas, type Cambios } from '#data/sync/Cambios'
import { abrirEnEspejo } from '#data/sync/espejo'
import type { CambioFila } from '#data/sync/filasPendientes'
import type { Receptor } from '#data/sync/Receptor'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { listasLeidas } from './listasLeidas'
import { documentoAFilaLocal } from './ventaGuardada'

/**
 * An open quote is an entry of the business's configuration as well: whatever device made it, all of them can go on with it.
 * The entry ends when the quote is sold, cancelled or joined; then it leaves the others.
 */
const { claveDe, es, tabla } = entradasDe('venta.cotizacion')

export const esCotizacionComun = es

/** On the next device another product may have the same number. */
const NUMERADOS = { idCliente: 'cliente', idArticulo: 'articulo', cascoDe: 'articulo', idKit: 'kit' }

function cambiarNumeros(valor: unknown, cambiar: (tipo: string, valor: unknown) => unknown): unknown {
  if (Array.isArray(valor)) return valor.map(uno => cambiarNumeros(uno, cambiar))
  if (!esObjeto(valor)) return valor
  return Object.fromEntries(
    Object.entries(valor).map(([clave, suyo]) => {
      const tipo = Object.entries(NUMERADOS).find(([nombre]) => nombre === clave)?.[1]
      return [clave, tipo && suyo ? cambiar(tipo, suyo) : cambiarNumeros(suyo, cambiar)]
    }),
  )
}

function escribir(cotizacion: DetalleVenta): string {
  // Who is who is the affair of one device. What the till showed goes along: there stands what somebody has agreed to.
  const { idVenta, idUsuarioCreador, ...documento } = documentoAJson(cotizacion)
  return JSON.stringify(cambiarNumeros(documento, (tipo, numero) => buscarLocalId(tipo, Number(numero))))
}

function leer(id: string, campos: CambioFila['campos']): DetalleVenta | undefined {
  const documento = leerObjeto(leerJson(leerTexto(campos.documento)))
  if (!Array.isArray(documento.items)) return undefined
  const json = leerObjeto(cambiarNumeros(documento, (tipo, uuid) => asignarNumero(tipo, leerTexto(uuid))))
  const leida = leerDocumentoVenta({ ...json, idUuid: id, idVenta: asignarNumero('venta', id) })
  return { ...leida, tipoDocumento: 'COTIZACION', edicion: textoONulo(campos.edicion) }
}

interface Entrada {
  readonly edicion: string
  /** The versions before it. */
  readonly anteriores: string
}

const leerEntradas = async (uuids: readonly (string | undefined)[]) =>
  new Map(
    (
      await exigirBase().consultar<{ id: string; json: string }>(
        `SELECT id, json FROM sync_hecho WHERE tabla = '${tabla}' AND id IN (SELECT value FROM json_each(?))`,
        [JSON.stringify(uuids.filter(Boolean))],
      )
    ).map(({ id, json }): [string, Entrada] => {
      const { edicion, anteriores } = leerObjeto(leerJson(json))
      return [id, { edicion: leerTexto(edicion), anteriores: leerTexto(anteriores) }]
    }),
  )

/** Enough to tell whether somebody knew a version that another one takes the place of. */
const VERSIONES = 30

/** The quote as a version of its own, and what tells the other devices of it. */
export async function compartir(
  cotizacion: DetalleVenta,
  /** It was cancelled, or sold with other things, and goes on. */
  { vuelve = false } = {},
): Promise<{ cotizacion: DetalleVenta; parte: ParteOperacion }> {
  // Until then its customer and its products are nobody and nothing: the other devices would have it without them.
  await listasLeidas()
  const { idUuid: id } = cotizacion
  const previa = (await leerEntradas([id])).get(id)
  const nueva = { ...cotizacion, edicion: nuevoUuid() }
  const anteriores = previa ? `${previa.anteriores} ${previa.edicion}`.trim().split(' ') : []
  const campos = {
    clave: claveDe(id),
    edicion: nueva.edicion,
    anteriores: anteriores.slice(-VERSIONES).join(' '),
    documento: escribir(nueva),
    ...(vuelve && { borrado_en: null }),
  }
  const fila: CambioFila = previa
    ? { tabla, id, campos, antes: { edicion: previa.edicion } }
    : { tabla, id, campos, nueva: true }
  return { cotizacion: nueva, parte: { enEquipo: tx => abrirEnEspejo(tx, [fila]), filas: [fila] } }
}

/** Of a new ticket, whether there were such quotes while the customer still paid. */
let sinEntradas: { base: BaseAbierta; de: string; esperar: Promise<boolean> } | undefined
const olvidar = () => {
  sinEntradas = undefined
}
alCambiarTabla('sync_hecho', olvidar)
alReleerTablas(tablas => tablas.has('sync_hecho') && olvidar())

/** Asks ahead what `terminar` needs to know: where there is nothing to end, a sale is saved without another question. */
export function alistarTerminar(uuids: readonly (string | undefined)[]): void {
  const esperar = leerEntradas(uuids).then(
    ({ size }) => size === 0,
    () => false,
  )
  sinEntradas = { base: exigirBase(), de: String(uuids), esperar }
}

/** These quotes are open no longer: what tells the other devices, where they have them. `unidas` is the one that goes on with them. */
export async function terminar(
  uuids: readonly (string | undefined)[],
  unidas: string | null = null,
): Promise<CambioFila[]> {
  const sabido = sinEntradas
  if (sabido?.base === exigirBase() && sabido.de === String(uuids) && (await sabido.esperar)) {
    // Unless one came while it was being asked.
    if (sabido === sinEntradas) return []
  }
  return [...(await leerEntradas(uuids))].map(([id, { edicion: terminada }]) => ({
    tabla,
    id,
    // Whoever was changing it meanwhile had another version.
    campos: { clave: claveDe(id), borrado_en: isoUtc(), documento: null, terminada, unidas },
  }))
}

/** The quote (UUID) in which another device has joined this one with others. */
export async function cotizacionUnidaEn(uuid: string): Promise<string | undefined> {
  const [fila] = await exigirBase().consultar<{ unidas: string | null }>(
    `SELECT json ->> '$.unidas' unidas FROM sync_hecho
     WHERE tabla = '${tabla}' AND id = ? AND json_valid(json) AND json ->> '$.borrado_en' IS NOT NULL`,
    [uuid],
  )
  return textoONulo(fila?.unidas)
}

const ABIERTA = `tipoDocumento = 'COTIZACION' AND iif(json_valid(payloadJson), payloadJson ->> '$.estadoDocumento' = 'ABIERTA'
  AND payloadJson ->> '$.folioVentaGenerada' IS NULL, true)`

/** Where a sale has the same identity, the quote became that. */
function poner(tx: Cambios, cotizacion: DetalleVenta) {
  const fila = Object.entries(documentoAFilaLocal(cotizacion)).filter(([, valor]) => valor !== undefined)
  const columnas = fila.map(([columna]) => columna)
  tx.actualizarCon(
    'venta_local',
    `INSERT INTO venta_local (${columnas.join(', ')}) SELECT ${columnas.map(() => '?').join(', ')}
     WHERE NOT EXISTS (SELECT 1 FROM sync_hecho WHERE tabla = 'ventas' AND id = ?)
     ON CONFLICT (localId) DO UPDATE SET ${columnas.map(columna => `${columna} = excluded.${columna}`).join(', ')}
     WHERE ${ABIERTA} AND payloadJson ->> '$.edicion' IS NOT excluded.payloadJson ->> '$.edicion'`,
    [...fila.map(([, valor]) => (typeof valor === 'boolean' ? Number(valor) : valor!)), cotizacion.idUuid],
  )
}

/** Quotes that other devices of the shop have made, changed or ended. */
export const recibirCotizaciones: Receptor = {
  tabla: 'sync_hecho',
  preparar: () => Promise.all([buscar('ListaArticulos').carga, buscar('ListaClientes').carga]),
  recibir(tx, filas) {
    for (const { id, campos } of filas) {
      if (!es(campos)) continue
      if (textoONulo(campos.borrado_en)) {
        tx.borrarCon('venta_local', `DELETE FROM venta_local WHERE localId = ? AND ${ABIERTA}`, [id])
        continue
      }
      const cotizacion = leer(id, campos)
      if (cotizacion) poner(tx, cotizacion)
    }
  },
}
