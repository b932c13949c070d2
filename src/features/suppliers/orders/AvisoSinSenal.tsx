import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { cargaSql } from '#data/database/empacado'
import { colaOutbox } from '#data/sync/ColaOutbox'
import { buscarOpcional } from '#registry'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import type { LineaPedido } from './PedidoProveedor'

/** How many ticks of these lines the cloud hasn't heard of. */
async function contarPalomitas(lineas: readonly LineaPedido[]): Promise<number> {
  const marcadas = lineas.flatMap(({ marcado, idUuid }) => (marcado ? [idUuid] : []))
  const filas = await baseLocalAbierta()?.consultar<{ n: number }>(
    `SELECT COUNT(*) n FROM outbox o, json_each(${cargaSql('o.payloadJson')}, '$.filas') f
     WHERE o.localId IN (SELECT value FROM json_each(?)) AND o.estado IN ('pendiente', 'error')
       AND f.value ->> '$.campos.marcado' = 1`,
    [JSON.stringify(marcadas)],
  )
  return filas?.[0]?.n ?? 0
}

interface PropsAviso {
  lineas: readonly LineaPedido[]
}

/** Whoever ticks off without a line knows that nothing is lost. */
export const AvisoSinSenal = observer(({ lineas }: PropsAviso) => {
  const [cuantas, setCuantas] = useState(0)
  const pendientes = colaOutbox()?.pendientes
  const conCuenta = Boolean(buscarOpcional('EstadoSesion')?.token)
  // biome-ignore lint/correctness/useExhaustiveDependencies: counted again whenever something enters or leaves the queue
  useEffect(() => {
    let vigente = true
    void contarPalomitas(lineas).then(n => vigente && setCuantas(n))
    return () => {
      vigente = false
    }
  }, [lineas, pendientes])
  if (!conCuenta || !cuantas) return null
  return (
    <CajaAviso tono="aviso">{cuantas} palomita(s) sin sincronizar; se enviarán al volver la señal.</CajaAviso>
  )
})
