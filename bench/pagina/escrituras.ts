/*
 * Times 200 transactions of eight rows each; every round has its own ids, round 2 those from
 * 1,000,016 to 1,000,023.
 */
import { mediana } from '../Medida'
import { conectar } from './conectar'

export default async function escrituras(llave: string) {
  const base = await conectar(llave)
  return mediana(200, vuelta =>
    base.transaccion(
      Array.from({ length: 8 }, (_, i) => ({
        sql: "INSERT INTO catalogo_local (tipo, id, json) VALUES ('medida', ?, ?)",
        args: [vuelta * 8 + i + 1_000_000, '{}'],
      })),
    ),
  )
}
