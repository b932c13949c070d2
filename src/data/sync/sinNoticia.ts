import { baseLocalAbierta } from '#data/database/BaseLocal'
import { cargaSql } from '#data/database/empacado'
import type { Sentencia } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { apurarCola } from './cuidarCola'
import { CON_TABLA_PROPIA, ENTRADA_ARTICULO } from './espejo'

/**
 * Entries of the queue (`o`) whose new rows the cloud is said to have, though it has never told of them: whatever it takes
 * comes back with the next download, and bears its time from then on.
 */
export const SIN_NOTICIA = `o.estado = 'hecho' AND o.error IS NULL AND EXISTS (
  SELECT 1 FROM json_each(${cargaSql('o.payloadJson')}, '$.filas') f
  WHERE f.value -> 'nueva' IS NOT NULL AND f.value ->> 'tabla' NOT IN ('${CON_TABLA_PROPIA.join("', '")}')
    AND coalesce(f.value ->> '$.campos.clave', '') NOT LIKE '${ENTRADA_ARTICULO}%'
    AND NOT EXISTS (SELECT 1 FROM sync_hecho s WHERE s.tabla = f.value ->> 'tabla' AND s.id = f.value ->> 'id'
      AND s.json ->> '$.actualizado_en' IS NOT NULL))`

/** They wait again. */
export const reabrirSinNoticia: Sentencia = {
  sql: `UPDATE outbox AS o SET estado = 'pendiente', intentos = 0, siguienteIntentoEn = NULL WHERE ${SIN_NOTICIA}`,
}

/** Sends what waits, asks the cloud whether it has the last documents of this device, and sends once more what it lacks. */
export async function subirYConfirmar(): Promise<void> {
  const sincronizacion = buscarOpcional('ServicioSincronizacion')
  if (baseLocalAbierta()) await apurarCola()
  await sincronizacion?.sincronizar({ forzar: true })
  const base = baseLocalAbierta()
  if (!base || !sincronizacion?.alDia) return
  const [reabiertas] = await base.transaccion([reabrirSinNoticia])
  if (reabiertas?.cambios) await sincronizacion.sincronizar({ forzar: true })
}
