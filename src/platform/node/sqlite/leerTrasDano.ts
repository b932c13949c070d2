import type { ValorSql } from '#platform/BaseSqlite'
import { esDano } from '../fallaDisco'

interface ConClave {
  clave?: ValorSql
}

/** Reads at most so many rows behind this key. */
type LeerDesde<F extends ConClave> = (clave: ValorSql, cuantas: number) => Iterable<F>

/**
 * Rows in the order of their `clave`, passing over those that lie in a damaged part of the file. `alSaltar` hears
 * between which keys rows are missing; without an end, all that would follow.
 */
export function* leerTrasDano<F extends ConClave>(
  leer: LeerDesde<F>,
  desde: ValorSql,
  cuantas: number,
  alSaltar: (tras: ValorSql, hasta?: ValorSql) => void,
): Generator<F> {
  let clave = desde
  for (let faltan = cuantas; faltan > 0; ) {
    try {
      for (const fila of leer(clave, faltan)) {
        clave = fila.clave!
        faltan--
        yield fila
      }
      return
    } catch (error) {
      if (!esDano(error)) throw error
      const siguiente = trasElDano(leer, clave)
      alSaltar(clave, siguiente)
      if (siguiente === undefined) return
      clave = siguiente
    }
  }
}

/** The first key behind which nothing is damaged, whether or not something follows it. */
function trasElDano(leer: LeerDesde<ConClave>, clave: ValorSql): ValorSql | undefined {
  const escala = typeof clave === 'number' ? numeros : uuids
  const inicio = escala.posicion(clave)
  if (inicio === undefined) return undefined
  const estaDanado = (posicion: bigint) => {
    try {
      for (const _ of leer(escala.clave(posicion), 1)) break
      return false
    } catch (error) {
      if (!esDano(error)) throw error
      return true
    }
  }
  let paso = 1n
  while (estaDanado(inicio + paso)) {
    paso *= 2n
    if (inicio + paso > escala.ultima) return undefined
  }
  // Back to where the damage really ends.
  let [malo, bueno] = [inicio + paso / 2n, inicio + paso]
  while (bueno - malo > 1n) {
    const medio = (malo + bueno) / 2n
    if (estaDanado(medio)) malo = medio
    else bueno = medio
  }
  return escala.clave(bueno)
}

/** Keys as positions on a line, to look for one between two others. */
interface Escala {
  ultima: bigint
  posicion(clave: ValorSql): bigint | undefined
  clave(posicion: bigint): ValorSql
}

const numeros: Escala = {
  ultima: BigInt(Number.MAX_SAFE_INTEGER),
  posicion: clave => BigInt(Math.trunc(Number(clave))),
  clave: Number,
}

const uuids: Escala = {
  ultima: (1n << 128n) - 1n,
  posicion(clave) {
    const digitos = String(clave).replaceAll('-', '')
    return /^[0-9a-f]{0,32}$/.test(digitos) ? BigInt(`0x${digitos.padEnd(32, '0')}`) : undefined
  },
  clave: posicion =>
    posicion
      .toString(16)
      .padStart(32, '0')
      .replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-'),
}
