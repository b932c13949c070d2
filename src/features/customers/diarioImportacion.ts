import { exigirBase } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import { leerObjeto, leerTexto } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import type { Cliente } from './Cliente'
import type { CambioCliente, CambiosCliente } from './ServicioClientes'

/** How it was before the last import: each one replaces the one before. */
interface DiarioImportacion {
  readonly creados: readonly string[]
  readonly cambiados: readonly { id: string; antes: CambiosCliente; despues: CambiosCliente }[]
}

const DONDE = { tipo: 'importacion_clientes', id: 'ultima' }

export function diarioDe(cambios: readonly CambioCliente[], escritos: readonly Cliente[]): DiarioImportacion {
  const parte = (cliente: Cliente, campos: readonly string[]) =>
    Object.fromEntries(campos.map(campo => [campo, cliente[campo as keyof Cliente]])) as CambiosCliente
  return {
    creados: escritos.filter((_, i) => !cambios[i]!.visto).map(({ idUuid }) => idUuid),
    cambiados: cambios.flatMap(({ visto, datos }, i) => {
      if (!visto) return []
      const despues = escritos[i]!
      const campos = Object.keys(datos).filter(c => visto[c as keyof Cliente] !== despues[c as keyof Cliente])
      return campos.length
        ? { id: visto.idUuid, antes: parte(visto, campos), despues: parte(despues, campos) }
        : []
    }),
  }
}

/** An import that changed nothing leaves nothing to take back. */
export function guardarDiario(tx: Cambios, diario: DiarioImportacion): void {
  if (!diario.creados.length && !diario.cambiados.length) {
    olvidarDiario(tx)
    return
  }
  const ahora = isoLocal()
  tx.guardar('registros_locales', {
    ...DONDE,
    json: JSON.stringify(diario),
    creadoEn: ahora,
    updatedAt: ahora,
  })
}

export const olvidarDiario = (tx: Cambios): void => tx.borrar('registros_locales', DONDE)

export async function leerDiario(): Promise<DiarioImportacion> {
  const [fila] = await exigirBase().consultar(
    'SELECT json FROM registros_locales WHERE tipo = ? AND id = ?',
    [DONDE.tipo, DONDE.id],
  )
  const diario = leerObjeto(fila && JSON.parse(leerTexto(fila.json)))
  return {
    creados: (diario.creados as string[]) ?? [],
    cambiados: (diario.cambiados as DiarioImportacion['cambiados']) ?? [],
  }
}
