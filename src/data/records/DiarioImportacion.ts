import { makeObservable, observable, runInAction } from 'mobx'
import { exigirBase } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import { leerObjeto, leerTexto } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'

/** What an import did: UUIDs of the records it made, and of the others what it changed. */
interface Importado<C> {
  readonly creados: readonly string[]
  readonly cambiados: readonly { readonly id: string; readonly antes: C; readonly despues: C }[]
}

/** How things were before the last import of a kind, so that it can be taken back. Each one replaces the one before. */
export class DiarioImportacion<C> {
  /** Whether there is one to take back, as `revisar` last found. */
  hayUltima = false
  private donde: { tipo: string; id: string }

  /** "clientes" */
  constructor(de: string) {
    this.donde = { tipo: `importacion_${de}`, id: 'ultima' }
    makeObservable(this, { hayUltima: observable })
  }

  async revisar(): Promise<void> {
    const { creados, cambiados } = await this.leer()
    runInAction(() => {
      this.hayUltima = creados.length + cambiados.length > 0
    })
  }

  /** An import that changed nothing leaves nothing to take back. */
  guardar(tx: Cambios, importado: Importado<C>): void {
    if (!importado.creados.length && !importado.cambiados.length) {
      this.olvidar(tx)
      return
    }
    const ahora = isoLocal()
    tx.guardar('registros_locales', {
      ...this.donde,
      json: JSON.stringify(importado),
      creadoEn: ahora,
      updatedAt: ahora,
    })
  }

  olvidar(tx: Cambios): void {
    tx.borrar('registros_locales', this.donde)
  }

  async leer(): Promise<Importado<C>> {
    const [fila] = await exigirBase().consultar(
      'SELECT json FROM registros_locales WHERE tipo = ? AND id = ?',
      [this.donde.tipo, this.donde.id],
    )
    const { creados = [], cambiados = [] } = leerObjeto(fila && JSON.parse(leerTexto(fila.json)))
    return { creados, cambiados } as Importado<C>
  }
}

/** What changed of each record, among the fields that the import speaks of. */
export function compararImportado<T extends { readonly idUuid: string }, C extends object>(
  cambios: readonly { readonly visto?: T; readonly datos: C }[],
  escritos: readonly T[],
): Importado<C> {
  const parte = (registro: T, campos: readonly string[]) =>
    // JSON has no `undefined`: what wasn't there is emptied again.
    Object.fromEntries(campos.map(campo => [campo, registro[campo as keyof T] ?? null])) as C
  return {
    creados: escritos.filter((_, i) => !cambios[i]!.visto).map(({ idUuid }) => idUuid),
    cambiados: cambios.flatMap(({ visto, datos }, i) => {
      if (!visto) return []
      const despues = escritos[i]!
      const campos = Object.keys(datos).filter(c => visto[c as keyof T] !== despues[c as keyof T])
      return campos.length
        ? [{ id: visto.idUuid, antes: parte(visto, campos), despues: parte(despues, campos) }]
        : []
    }),
  }
}
