import { makeObservable, observable, runInAction } from 'mobx'
import { exigirBase } from '#data/database/BaseLocal'
import { idNumericoFila, nuevoUuid } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { leerObjeto, leerTexto, redondear4 } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import { enMasa } from '#data/sync/enMasa'

/** What an import did: UUIDs of the records it made, and of the others what it changed. */
export interface Importado<C> {
  readonly creados: readonly string[]
  /** What each new one was like, as a figure: whether somebody has worked on it since. */
  readonly huellas?: Readonly<Record<string, number>>
  readonly cambiados: readonly { readonly id: string; readonly antes: C; readonly despues: C }[]
}

/** Saves, in the transaction that does it, what a portion of an import does. */
export type AnotarImportado<C> = (tx: Cambios, hecho: Importado<C>) => void

interface ParteHecha<C> extends Importado<C> {
  readonly cuando: Date
  /** To be done in the transaction that takes it back. */
  readonly olvidar: (tx: Cambios) => void
}

/** How things were before the last import of a kind, so that it can be taken back. Each one replaces the one before. */
export class DiarioImportacion<C> {
  /** Whether there is one to take back, as `revisar` last found. */
  hayUltima = false
  private tipo: string
  private ultima: { de: object; anotar: AnotarImportado<C> } | undefined
  private cambiados = new Set<string>()

  /** "clientes" */
  constructor(de: string) {
    this.tipo = `importacion_${de}`
    makeObservable(this, { hayUltima: observable })
  }

  async revisar(): Promise<void> {
    const cuantas = await this.contar()
    runInAction(() => {
      this.hayUltima = cuantas > 0
    })
  }

  /**
   * An import begins. Each of its portions is saved together with what it did, so that one that ended half-way can be
   * taken back, too. One that changes nothing leaves the one before as it is. Whoever has stopped it and brings in the
   * rest, `de` being the same rows, goes on with it.
   */
  empezar(de: object): AnotarImportado<C> {
    this.cambiados = new Set()
    if (this.ultima?.de === de) return this.ultima.anotar
    const corrida = nuevoUuid()
    let partes = 0
    const anotar: AnotarImportado<C> = (tx, hecho) => {
      if (!hecho.creados.length && !hecho.cambiados.length) return
      for (const { id } of hecho.cambiados) this.cambiados.add(id)
      if (!partes) tx.borrar('registros_locales', { tipo: this.tipo })
      const ahora = isoLocal()
      tx.guardar('registros_locales', {
        tipo: this.tipo,
        id: `${corrida}-${String(partes++).padStart(6, '0')}`,
        json: JSON.stringify(hecho),
        creadoEn: ahora,
        updatedAt: ahora,
      })
    }
    this.ultima = { de, anotar }
    return anotar
  }

  /** Whether the import that began last has changed this record: a row may tell what was known. */
  haCambiado(uuid: string): boolean {
    return this.cambiados.has(uuid)
  }

  /** What the last import did, in its portions. */
  async leerUltima(): Promise<(Importado<C> & { readonly cuando: Date })[]> {
    const filas = await exigirBase().consultar<{ json: string; creadoEn: string }>(
      'SELECT json, creadoEn FROM registros_locales WHERE tipo = ?',
      [this.tipo],
    )
    return filas.map(fila => this.leerParte(fila))
  }

  private leerParte({ json, creadoEn }: { json: string; creadoEn: string }) {
    const { creados = [], cambiados = [], huellas } = leerObjeto(JSON.parse(leerTexto(json)))
    return { ...({ creados, cambiados, huellas } as Importado<C>), cuando: new Date(creadoEn) }
  }

  /**
   * Gives the portions of the last import to `regresar`, the last one first, which answers how many records are as they were: some
   * have been sold or changed by hand since. So does this of all.
   */
  async deshacer(
    regresar: (parte: ParteHecha<C>) => Promise<number>,
    progreso: { avanzar(fraccion: number): void; readonly cancelado: boolean },
  ): Promise<number> {
    const total = await this.contar()
    let registros = 0
    await enMasa(async () => {
      for (let hechas = 0; hechas < total && !progreso.cancelado; hechas++) {
        const parte = await this.ultimaParte()
        if (!parte) break
        registros += await regresar(parte)
        progreso.avanzar((hechas + 1) / total)
      }
    })
    await this.revisar()
    return registros
  }

  private async contar(): Promise<number> {
    const sql = 'SELECT COUNT(*) cuantas FROM registros_locales WHERE tipo = ?'
    const [fila] = await exigirBase().consultar<{ cuantas: number }>(sql, [this.tipo])
    return fila?.cuantas ?? 0
  }

  private async ultimaParte(): Promise<ParteHecha<C> | undefined> {
    const { tipo } = this
    const [fila] = await exigirBase().consultar<{ id: string; json: string; creadoEn: string }>(
      'SELECT id, json, creadoEn FROM registros_locales WHERE tipo = ? ORDER BY id DESC LIMIT 1',
      [tipo],
    )
    if (!fila) return undefined
    return {
      ...this.leerParte(fila),
      olvidar: tx => tx.borrar('registros_locales', { tipo, id: fila.id }),
    }
  }
}

/** What somebody may have put right of a record since, as a figure; nothing, 0 and no are the same. */
export const huellaDeDatos = (datos: readonly unknown[]): number =>
  idNumericoFila(
    JSON.stringify(datos.map(dato => (typeof dato === 'number' ? redondear4(dato) : dato) || null)),
  )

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
