import { exigirBase } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import type { RenglonCinta } from './RenglonCinta'

type Renglones = readonly Pick<RenglonCinta, 'id' | 'grupo' | 'factura' | 'uuidNota' | 'paga' | 'monto'>[]

const idDeParte = (id: string, parte: number) => (parte ? uuidDeNombre(`${id}:${parte}`) : id)

/** The document on which a line is invoiced: what was owed on a note is on that one's own invoice. */
const facturaDe = ({ factura, uuidNota }: Renglones[number]) => factura || uuidNota

/** What is still to be paid of the invoices (PPD) of a subgroup, the oldest first. */
async function facturasPorPagar(renglones: Renglones, grupo: string) {
  const facturas = new Set(renglones.flatMap(uno => (uno.grupo === grupo && facturaDe(uno)) || []))
  if (!facturas.size) return []
  const filas = await exigirBase().consultar<{ id: string; credito: number }>(
    `SELECT id, json ->> '$.pago_credito' credito FROM sync_hecho
     WHERE tabla = 'ventas' AND id IN (SELECT value FROM json_each(?)) AND borradoEn IS NULL
       AND json ->> '$.metodo_pago_sat' = 'PPD' AND lower(json ->> '$.estado_factura') = 'timbrada'
     ORDER BY json ->> '$.fecha_venta'`,
    [JSON.stringify([...facturas])],
  )
  const sumar = (suyo: (renglon: Renglones[number]) => boolean) =>
    renglones.reduce((suma, renglon) => (suyo(renglon) ? suma + renglon.monto : suma), 0)
  return filas.map(({ id, credito }) => {
    // Of a note only what was moved here is paid here.
    const porPagar = sumar(({ uuidNota }) => uuidNota === id) || Number(credito)
    return { id, falta: porPagar + sumar(({ paga }) => paga === id) }
  })
}

/** As the tape was before these payments: the same press again makes the same ones. */
export function sinAbonos<R extends Renglones[number]>(
  renglones: readonly R[],
  ids: readonly string[],
): readonly R[] {
  const partes = [...new Set(['', ...renglones.map(facturaDe)])].map((_, parte) => parte)
  const suyos = new Set(ids.flatMap(id => partes.map(parte => idDeParte(id, parte))))
  return renglones.filter(({ id }) => !suyos.has(id))
}

interface Abono {
  readonly id: string
  readonly grupo: string
  /** Below 0. */
  readonly monto: number
  readonly concepto: string
  readonly texto: string
  /** Empty for a discount: no invoice hears of that. */
  readonly metodoPago: string
}

/**
 * A payment on a tape, with the invoices that it pays. Each that is paid later gets a complement for each payment, and none for
 * more than it says: so one that covers several of them, or other lines besides, becomes as many lines.
 */
export async function enFacturas<A extends Abono>(
  renglones: Renglones,
  abono: A,
): Promise<(A & { paga?: string })[]> {
  const { id, grupo, monto, concepto, metodoPago } = abono
  let queda = -monto
  const partes: { paga?: string; pago: number }[] = []
  for (const { id: paga, falta } of metodoPago
    ? await facturasPorPagar(sinAbonos(renglones, [id]), grupo)
    : []) {
    const pago = redondear2(Math.min(queda, falta))
    if (pago <= 0.009) continue
    partes.push({ paga, pago })
    queda = redondear2(queda - pago)
  }
  if (queda > 0.009) partes.push({ pago: queda })
  return partes.map(({ paga, pago }, i) => ({
    ...abono,
    paga,
    ...(partes.length > 1 && { id: idDeParte(id, i), monto: -pago, texto: `-${pago} ${concepto}` }),
  }))
}
