import type { Emisor } from './Emisor'

export type ValorPreferencia = string | number | boolean | string[]

/** Preferences, drafts, filters: loaded once, read at once, written through. Room for tens of megabytes. */
export interface AlmacenClaveValor {
  /** `undefined` is missing; whoever wants a type checks the value, since a wrong one counts as missing. */
  leer(clave: string): ValorPreferencia | undefined
  claves(prefijo?: string): string[]
  /** Why nothing reaches the disk now, in words for the user. What waits is written as soon as it can be. */
  readonly falla: Pick<Emisor<string | undefined>, 'valor' | 'alCambiar'>
  /** The value can be read at once; the promise ends when it is on disk. */
  guardar(clave: string, valor: ValorPreferencia): Promise<void>
  quitar(clave: string): Promise<void>
}
