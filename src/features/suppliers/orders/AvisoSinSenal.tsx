import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { cargaSql } from '#data/database/empacado'
import { isoLocal } from '#data/database/tiempo'
import { colaOutbox } from '#data/sync/ColaOutbox'
import { apurarCola } from '#data/sync/cuidarCola'
import { sinConexion } from '#data/sync/MonitorConexion'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import type { LineaPedido } from './PedidoProveedor'

/** With a signal it is there in a moment: nobody needs to hear of it. */
const MS_DE_PACIENCIA = 5000

/** How many of these lines were ticked, or a tick taken back, without the cloud having heard of it. A new line merely has none. */
export async function contarPalomitas(
  lineas: readonly Pick<LineaPedido, 'idUuid'>[],
  paciencia = sinConexion() ? 0 : MS_DE_PACIENCIA,
): Promise<number> {
  const hasta = new Date(Date.now() - paciencia)
  const filas = await baseLocalAbierta()?.consultar<{ n: number }>(
    `SELECT COUNT(*) n FROM outbox o, json_each(${cargaSql('o.payloadJson')}, '$.filas') f
     WHERE o.localId IN (SELECT value FROM json_each(?)) AND o.estado IN ('pendiente', 'error')
       AND o.createdAt <= ? AND f.value ->> '$.campos.marcado' >= (f.value ->> '$.nueva' IS NOT NULL)`,
    [JSON.stringify(lineas.map(({ idUuid }) => idUuid)), isoLocal(hasta)],
  )
  return filas?.[0]?.n ?? 0
}

/** Whoever has come back from the stock room needn't wait for the next attempt. */
export async function reintentar(lineas: readonly LineaPedido[]): Promise<void> {
  const antes = await contarPalomitas(lineas, 0)
  await apurarCola()
  // Between two looks at the line it may have come back.
  await buscar('MonitorConexion').comprobar()
  await buscar('ServicioSincronizacion').sincronizar({ bajar: false })
  const enviadas = antes - (await contarPalomitas(lineas, 0))
  mostrarAviso(
    'Pedido',
    enviadas > 0
      ? `Palomitas sincronizadas (${enviadas})`
      : 'Aún no hay señal: se enviarán solas cuando vuelva.',
  )
}

interface PropsAviso {
  lineas: readonly LineaPedido[]
}

/** Whoever ticks off without a line knows that nothing is lost. */
export const AvisoSinSenal = observer(({ lineas }: PropsAviso) => {
  const [cuantas, setCuantas] = useState(0)
  const pendientes = colaOutbox()?.pendientes
  const conCuenta = Boolean(buscarOpcional('EstadoSesion')?.token)
  const sinSenal = sinConexion()
  const subiendo = buscarOpcional('ServicioSincronizacion')?.enCurso
  // biome-ignore lint/correctness/useExhaustiveDependencies: counted again whenever something enters or leaves the queue, or should have
  useEffect(() => {
    let vigente = true
    void contarPalomitas(lineas).then(n => vigente && setCuantas(n))
    return () => {
      vigente = false
    }
  }, [lineas, pendientes, sinSenal, subiendo])
  if (!conCuenta || !cuantas) return null
  return (
    <CajaAviso tono="aviso">
      {cuantas} palomita(s) sin sincronizar; se enviarán al volver la señal.
      <Boton variante="texto" etiqueta="Reintentar" alPresionar={() => reintentar(lineas)} />
    </CajaAviso>
  )
})
