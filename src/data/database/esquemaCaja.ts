import type { Sentencia } from '#platform/BaseSqlite'

const ultimoCorte = '(SELECT max(createdAt) FROM corte_local)'

/** Where nobody ever cut, the longest period is a month. */
const abierto = `createdAt > COALESCE(${ultimoCorte}, strftime('%Y-%m-%dT%H:%M:%S', 'now', 'localtime', '-32 days'))`

const enPartes = (...formas: string[]) =>
  `(SELECT ROUND(COALESCE(SUM(value ->> '$.monto'), 0), 2) FROM json_each(v.payloadJson, '$.partes')
    WHERE ${formas.map(forma => `value ->> '$.tipoCobro' LIKE '${forma}%'`).join(' OR ')})`

const cobrado = (forma: string, ...partes: string[]) =>
  `CASE WHEN partes IS NOT NULL THEN ${enPartes(...partes)} WHEN forma = '${forma}' THEN total - credito ELSE 0 END`

/**
 * All that moves money at this till is a row of `caja_mov_local` or `entrega_local`, and a cut takes along what no other has
 * counted. Older files counted sales and payments themselves: those of the open period get their rows.
 */
export const cajaDeAntes: Sentencia[] = [
  `UPDATE caja_mov_local SET corte = '' WHERE createdAt <= ${ultimoCorte}`,
  `UPDATE entrega_local SET corte = '' WHERE createdAt <= ${ultimoCorte}`,
  `INSERT OR IGNORE INTO caja_mov_local (uuid, tipo, idEmpresa, descripcion, payloadJson, estado, createdAt, updatedAt)
   SELECT localId, 'venta', idEmpresa, folio,
     json_object('documentos', 1, 'credito', credito, 'tarjeta', tarjeta, 'transferencia', transferencia,
       'efectivo', ROUND(total - credito - tarjeta - transferencia, 2), 'idUsuario', idUsuario, 'usuario', usuario,
       'nombre', nombre),
     'pendiente', createdAt, updatedAt
   FROM (SELECT v.*, ${cobrado('TARJETA', 'TARJETA')} tarjeta,
       ${cobrado('TRANSFERENCIA', 'TRANSFERENCIA', 'DEPOSITO')} transferencia
     FROM (SELECT *, payloadJson ->> '$.total' total, payloadJson ->> '$.formaPago' forma, payloadJson -> '$.partes' partes,
         COALESCE(payloadJson ->> '$.montoCredito',
           iif(payloadJson ->> '$.formaPago' = 'CREDITO', payloadJson ->> '$.total', 0)) credito,
         payloadJson ->> '$.idUsuarioCreador' idUsuario, payloadJson ->> '$.usuarioCreador' usuario,
         payloadJson ->> '$.nombreUsuarioCreador' nombre
       FROM venta_local WHERE tipoDocumento = 'VENTA' AND json_valid(payloadJson) AND ${abierto}
         AND payloadJson ->> '$.estadoDocumento' <> 'CANCELADA') v)`,
  `INSERT OR IGNORE INTO caja_mov_local (uuid, tipo, idEmpresa, descripcion, payloadJson, estado, createdAt, updatedAt)
   SELECT uuid, 'abono', idEmpresa, descripcion,
     json_object(CASE WHEN metodo LIKE 'TARJETA%' THEN 'tarjeta' WHEN metodo IN ('TRANSFERENCIA', 'DEPOSITO')
       THEN 'transferencia' ELSE 'efectivo' END, monto, 'idUsuario', idUsuario),
     'pendiente', createdAt, updatedAt
   FROM (SELECT *, payloadJson ->> '$.body.montoAbono' monto, payloadJson ->> '$.body.metodoPago' metodo,
       payloadJson ->> '$.idUsuario' idUsuario
     FROM abono_local WHERE tipo IN ('venta.abono', 'venta.liquidar') AND json_valid(payloadJson) AND ${abierto}
       AND COALESCE(payloadJson ->> '$.body.eliminado', 'N') <> 'S')
   WHERE monto > 0 AND metodo <> 'SALDO_FAVOR'`,
].map(sql => ({ sql }))

/** Cash beyond what had been noted, as a delivery brought it to light. */
const SOBRANTE = `tipo = 'entrada' AND payloadJson ->> '$.concepto' = 'Efectivo que no estaba anotado'`
const sinCorte = 'corte IS NULL AND json_valid(payloadJson)'
const deEntrega = (monto: string) =>
  `COALESCE(payloadJson ->> '$.body.${monto}', payloadJson ->> '$.${monto}', 0)`

/**
 * A drawer that nobody had cut once forgot each day's money at midnight, and whoever handed it over later was told that it had not been
 * noted. Now that it is remembered it would count twice: only what the books really lacked at a delivery stays.
 */
export const sobrantesDeAntes: Sentencia[] = [
  `UPDATE caja_mov_local SET payloadJson = json_set(payloadJson, '$.monto', ROUND(MIN(payloadJson ->> '$.monto', falto.monto), 2))
   FROM (WITH
     movidos AS (
       SELECT createdAt cuando, 0 entrega, 0 reserva, COALESCE(payloadJson ->> '$.efectivo', 0)
         + iif(tipo = 'salida', -1, 1) * COALESCE(payloadJson ->> '$.monto', 0) efectivo
       FROM caja_mov_local WHERE ${sinCorte} AND NOT (${SOBRANTE})
       UNION ALL
       SELECT createdAt, 1, ${deEntrega('montoReserva')}, -${deEntrega('montoEntregado')} FROM entrega_local WHERE ${sinCorte}),
     libro AS (SELECT cuando, entrega, reserva, SUM(efectivo) OVER (ORDER BY cuando) hay FROM movidos),
     faltas AS (
       SELECT cuando, MAX(0, MAX(reserva - hay) OVER (ORDER BY cuando)) falta FROM libro WHERE entrega),
     sobrantes AS (
       SELECT uuid, createdAt, COALESCE(
         (SELECT falta FROM faltas WHERE cuando >= s.createdAt ORDER BY cuando LIMIT 1), 0) falta
       FROM caja_mov_local s WHERE ${sinCorte} AND ${SOBRANTE})
     SELECT uuid, falta - LAG(falta, 1, 0) OVER (ORDER BY createdAt) monto FROM sobrantes) falto
   WHERE falto.uuid = caja_mov_local.uuid AND NOT EXISTS (SELECT 1 FROM corte_local)`,
  `DELETE FROM caja_mov_local WHERE ${sinCorte} AND ${SOBRANTE} AND payloadJson ->> '$.monto' < 0.01`,
].map(sql => ({ sql }))
