import { DE_ARTICULOS, leerCambios, unirCambios } from '#business/document/CambioDocumento'
import type { FormaCobro } from '#business/document/cobros'
import { estaCancelada, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { anotarCambio } from '#business/drawer/anotarEnCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { edicionDeFila, esCancelada, ventaDeRenglon } from '#data/database/indices'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import {
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerRealFlexible,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import { mismo } from '#data/sync/disputas'
import { guardarEspejo } from '#data/sync/espejo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { decirOtraVez } from '#data/sync/finales'
import { registrarOperacion } from '#data/sync/operaciones'
import type { Receptor } from '#data/sync/Receptor'
import { TRASPASO } from '#features/accounts/traspaso'
import { buscar, buscarOpcional } from '#registry'
import { anularGuardado, cambiarGuardado } from './changes/anularAbono'
import { atenderAbonoDevuelto, atenderDevolucion } from './changes/cajaQueDevuelve'
import { fallaAlCambiarPago } from './changes/cambiarFormaPago'
import { reabrirCotizacionDe } from './changes/cotizacionAbierta'
import { quitarAjustes, revisarAjustes } from './changes/quitarAjustes'
import { vueltaDeParte } from './filasVenta'
import { cabeceraDeFilaNube } from './ventaGuardada'

const enPartes = (forma: FormaCobro) =>
  `(SELECT COALESCE(SUM(value ->> 'monto'), 0) FROM json_each(payloadJson, '$.partes') WHERE value ->> 'tipoCobro' LIKE '${forma}%')`

const PROPIA = "localId = ? AND tipoDocumento = 'VENTA' AND json_valid(payloadJson)"

/**
 * The money lies in this drawer: another station may say in which form, but the sale stays one of this device. The answer is that sale
 * as it is known to be paid now.
 */
function corregirPago(tx: Cambios, { id, campos }: CambioFila): ResumenVenta | undefined {
  const conocida = buscarOpcional('ListaVentas')?.porUuid(id)
  if (!textoONulo(campos.forma_pago)) return conocida
  const cabecera = cabeceraDeFilaNube({ ...campos, id })
  const { formaPago, formaPagoSat, terminacionTarjeta, folioPago, idPagoTerminal, fechaDocumento } = cabecera
  const { partes = null } = cabecera
  const pago = {
    formaPago,
    formaPagoSat,
    terminacionTarjeta,
    folioPago,
    partes,
    tipoCobro: '',
    recibido: null,
    cambio: null,
    ...(idPagoTerminal && { idPagoTerminal }),
  }
  const monto = (columna: string) => leerRealFlexible(campos[columna]) ?? 0
  const seSabe = formaPago !== 'MIXTO' || partes !== null
  // Charged at two tills it is the other one's sale: how that was paid changes nothing in this drawer.
  const esOtra = Math.abs(Number(fechaDocumento) - Number(conocida?.fechaDocumento)) > 1000
  const ahora = conocida?.guardadaAqui &&
    seSabe &&
    !esOtra && {
      ...conocida,
      formaPago,
      partes: partes ?? undefined,
      idPagoTerminal: idPagoTerminal ?? conocida.idPagoTerminal,
    }
  if (ahora) anotarCambio(tx, nuevoUuid(), conocida, ahora)
  tx.actualizarCon(
    'venta_local',
    `UPDATE venta_local SET payloadJson = json_patch(payloadJson, ?), updatedAt = ?
     WHERE ${PROPIA}
       AND (payloadJson ->> '$.formaPago' <> ? OR ?
         AND (ABS(${enPartes('EFECTIVO')} - ?) > 0.005 OR ABS(${enPartes('TARJETA')} - ?) > 0.005))`,
    [
      // Its parts may be told after its form.
      ...[JSON.stringify(pago), isoLocal(), id, formaPago, Number(seSabe)],
      ...[monto('pago_efectivo'), monto('pago_tarjeta')],
    ],
  )
  // Debit or credit card, or the number of a transfer: paid in the same form, it changes nothing in the drawer.
  const otraSat = conocida && formaPagoSat !== conocida.formaPagoSat && !fallaAlCambiarPago(cabecera)
  const corregido = JSON.stringify({
    ...(formaPagoSat && otraSat && { formaPagoSat, tipoCobro: '' }),
    ...(terminacionTarjeta && { terminacionTarjeta }),
    ...(folioPago && { folioPago }),
  })
  if (corregido !== '{}')
    tx.actualizarCon(
      'venta_local',
      `UPDATE venta_local SET payloadJson = json_patch(payloadJson, ?), updatedAt = ?
       WHERE ${PROPIA} AND payloadJson ->> '$.formaPago' = ? AND json(payloadJson) <> json_patch(payloadJson, ?)`,
      [corregido, isoLocal(), id, formaPago, corregido],
    )
  return ahora || conocida
}

/**
 * Sales as the cloud has them. Where another station gave one that was made here other lines, this device's own copy is
 * out of date, and goes; so does the open quote that one was until now.
 */
export const recibirVentas: Receptor = {
  tabla: 'sync_hecho',
  recibir(tx, filas) {
    guardarEspejo(tx, filas)
    void reponer(filas)
    tx.borrarCon(
      'venta_local',
      "DELETE FROM venta_local WHERE tipoDocumento = 'COTIZACION' AND localId IN (SELECT value FROM json_each(?))",
      [JSON.stringify(filas.map(({ id }) => id))],
    )
    for (const fila of filas) {
      revisarAjustes(tx, fila)
      // Cancelled since, it gives back what it was really paid.
      atenderDevolucion(tx, fila, corregirPago(tx, fila))
      if (leerTexto(fila.campos.estado).toLowerCase() === 'cancelada')
        reabrirCotizacionDe(fila.id).catch(
          anotarFalla('No se pudo reabrir la cotización de una venta cancelada'),
        )
      const total = leerRealFlexible(fila.campos.total) ?? null
      tx.borrarCon(
        'venta_local',
        // A row that tells no total says nothing about ours.
        `DELETE FROM venta_local WHERE ${PROPIA} AND ? IS NOT NULL
           AND (ABS(payloadJson ->> '$.total' - ?) > 0.005 OR payloadJson ->> '$.edicion' IS NOT ?)`,
        [fila.id, total, total, textoONulo(fila.campos.edicion) ?? null],
      )
    }
  },
  terminar: dejarUnaEdicion,
}

/** The cloud may write a time in another way, a word in other letters, and nothing as 0. */
function sigueIgual(columna: string, una: unknown, otra: unknown): boolean {
  const escrito = (valor: unknown) => (typeof valor === 'string' ? valor.trim().toLowerCase() : valor) || 0
  if (columna !== 'fecha_venta') return mismo(escrito(una), escrito(otra))
  const ms = (valor: unknown) => leerFechaFlexible(valor)?.getTime() ?? 0
  return Math.abs(ms(una) - ms(otra)) < 1000
}

/** They may have been written anew with its invoice. */
const DE_SU_FACTURA = ['nombre_cliente', 'forma_pago_sat']

/** What is known here of who changed it, and isn't told any more: another till that didn't know of it wrote over it. */
function cambiosOlvidados({ id, campos }: CambioFila): CambioFila['campos'] | undefined {
  const { cambios: conocidos, edicion } = buscarOpcional('ListaVentas')?.porUuid(id) ?? {}
  if (!conocidos || !('cambios' in campos)) return undefined
  const dichos = leerCambios(campos.cambios)
  // Other lines that two tills gave it: those of one version don't hold.
  const vale = edicion === (textoONulo(campos.edicion) ?? undefined)
  const suyos = conocidos.filter(({ que }) => vale || !que.startsWith(DE_ARTICULOS))
  const cambios = unirCambios(dichos, suyos)
  return cambios.length > dichos.length ? { cambios } : undefined
}

/** What an old message undid in the cloud, because it got there late. */
function deshecho({ id, campos }: CambioFila): CambioFila['campos'] | undefined {
  // Nobody opens a cancelled sale again; a quote that was cancelled here may have been sold elsewhere.
  const conocida =
    leerTexto(campos.estado).toLowerCase() !== 'cancelada' && buscarOpcional('ListaVentas')?.porUuid(id)
  if (conocida && esVenta(conocida) && estaCancelada(conocida)) return { estado: 'cancelada' }
  const facturada = campos.uuid_fiscal ?? campos.uuid_cfdi
  const deEdicion = Object.entries(leerObjeto(campos.importes_edicion)).filter(
    // Sold to nobody in particular, it is whose invoice it has.
    ([columna, suyo]) => suyo || columna !== 'id_cliente' || !facturada,
  )
  const intacta = deEdicion.every(
    ([columna, suyo]) => DE_SU_FACTURA.includes(columna) || sigueIgual(columna, campos[columna], suyo),
  )
  return intacta ? undefined : Object.fromEntries(deEdicion)
}

const anotarFalla = (mensaje: string) => (traza: unknown) =>
  buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Ventas', mensaje, traza })

/** It is told once more. */
async function reponer(filas: readonly CambioFila[]) {
  for (const { tabla, id, campos: suyos } of filas) {
    const fila = { tabla, id, campos: suyos }
    const campos = { ...cambiosOlvidados(fila), ...deshecho(fila) }
    if (!Object.keys(campos).length) continue
    const tipo = 'estado' in campos ? 'venta.cancelar' : 'venta.crear'
    await decirOtraVez({ tabla, id, campos }, { tipo, descripcion: leerTexto(suyos.folio) })
  }
}

interface Descolocada {
  venta: string
  folio: string
  edicion: string | null
  tabla: string
  id: string
  json: string
  /** It belongs to the version that holds. */
  vale: 0 | 1
}

/**
 * Lines that are there though the sale's own row names another version than theirs, or are gone though it names this one;
 * and what was in kits, also of sales that were cancelled before it was known: what went out and hasn't come back.
 */
const DESCOLOCADAS = `WITH tocadas AS MATERIALIZED (
    SELECT id venta, json ->> '$.folio' folio, json ->> '$.estado' estado, ${edicionDeFila} edicion FROM sync_hecho
    WHERE +tabla = 'ventas' AND ${edicionDeFila} IS NOT NULL AND +updatedAt >= ?
    UNION SELECT id, json ->> '$.folio', 'cancelada', ${edicionDeFila} FROM sync_hecho
    WHERE +tabla = 'ventas' AND ${esCancelada} AND +updatedAt >= ?)
  SELECT venta, folio, edicion, tabla, id, json, ${edicionDeFila} IS edicion vale FROM tocadas CROSS JOIN sync_hecho
  WHERE edicion IS NOT NULL AND tabla = 'venta_detalle' AND ${ventaDeRenglon} = +venta AND (borradoEn IS NULL) <> vale
  UNION ALL SELECT venta, folio, edicion, tabla, coalesce(parte, id) id, max(iif(parte IS NULL, json, NULL)) json, vale
  FROM (SELECT venta, folio, edicion, tabla, id, json, json ->> '$.parte' parte,
      ${edicionDeFila} IS edicion AND estado <> 'cancelada' vale
    FROM tocadas CROSS JOIN sync_hecho
    WHERE tabla = 'movimientos_inventario' AND ${ventaDeRenglon} IS NOT NULL AND ${ventaDeRenglon} = +venta)
  GROUP BY venta, coalesce(parte, id)
  HAVING SUM(parte IS NULL) > 0 AND (ROUND(SUM(json ->> '$.cantidad'), 6) <> 0) <> vale`

const descolocadas = (desde: string) => exigirBase().consultar<Descolocada>(DESCOLOCADAS, [desde, desde])

const UN_DIA = 86_400_000
/** A clock may be put back, and lines may come some time after their sale. */
const MARGEN = 3 * UN_DIA
const CLAVE_REVISADAS = 'ventas.revisadas'

/** Of sales that haven't changed here since, all lines are where they belong. */
async function revisadasHasta(): Promise<{ desde: string; anotar: () => Promise<unknown> }> {
  const repositorio = buscar('RepositorioLocal')
  const [ahora, hasta] = [Date.now(), Number((await repositorio.leerEstadoSync(CLAVE_REVISADAS)) ?? 0)]
  return {
    desde: hasta ? isoLocal(new Date(Math.min(hasta, ahora) - MARGEN)) : '',
    anotar: async () => {
      if (Math.abs(ahora - hasta) > UN_DIA)
        await repositorio.guardarEstadoSync(CLAVE_REVISADAS, String(ahora))
    },
  }
}

function colocar({ tabla, id, json, vale }: Descolocada): CambioFila {
  const campos = leerObjeto(leerJson(json))
  const { cantidad, de_kit, id_producto, id_variante, id_lote, id_venta } = campos
  if (tabla !== 'venta_detalle') {
    // Once, such a part was taken back by making it nothing.
    if (vale && !cantidad) return { tabla, id, campos: { id_producto, cantidad: de_kit } }
    return vueltaDeParte(id, campos, vale ? 0 : -Number(cantidad))
  }
  return {
    tabla,
    id,
    campos: vale
      ? { id_venta, id_producto, id_variante, id_lote, cantidad, borrado_en: null }
      : { borrado_en: isoUtc() },
  }
}

/**
 * Two tills may have given a credit sale other lines while neither knew of the other. Its own row can only name one of the
 * versions: that one holds, and the lines of the other go, here and for everybody.
 */
async function dejarUnaEdicion(releer: () => Promise<unknown>): Promise<void> {
  const { desde, anotar } = await revisadasHasta()
  if (!(await descolocadas(desde)).length) return void (await anotar())
  // Lines may have come right after their sale was read.
  await releer()
  const todas = await descolocadas(desde)
  for (const venta of new Set(todas.map(fila => fila.venta))) {
    const filas = todas.filter(fila => fila.venta === venta)
    const { folio, edicion } = filas[0]!
    await registrarOperacion({
      tipo: 'venta.crear',
      descripcion: folio,
      registro: venta,
      enEquipo: tx =>
        tx.borrarCon(
          'venta_local',
          "DELETE FROM venta_local WHERE localId = ? AND json_valid(payloadJson) AND payloadJson ->> '$.edicion' IS NOT ?",
          [venta, edicion],
        ),
      filas: filas.map(colocar),
    })
  }
}

/**
 * Payments as the cloud has them. One that was taken back elsewhere is taken back here, too; a note that two tills moved to the tape
 * is settled by what the cloud says, also where one of them had seen another total.
 */
export const recibirAbonos: Receptor = {
  tabla: 'sync_hecho',
  recibir(tx, filas) {
    guardarEspejo(tx, filas)
    for (const fila of filas) {
      const { id, campos } = fila
      revisarAjustes(tx, fila)
      if (textoONulo(campos.borrado_en)) {
        anularGuardado(tx, id, textoONulo(campos.anulacion))
        atenderAbonoDevuelto(tx, fila)
      } else if (campos.nota === TRASPASO)
        cambiarGuardado(tx, id, { montoDescuento: leerRealFlexible(campos.monto) ?? 0 })
    }
  },
  // What fails is tried again next time, and keeps nobody from the rest.
  terminar: () => quitarAjustes().catch(anotarFalla('No se pudo revisar lo que dos cajas quitaron')),
}
