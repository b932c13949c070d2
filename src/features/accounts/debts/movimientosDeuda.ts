import { exigirBase } from '#data/database/BaseLocal'
import { sumarDias } from '#data/database/tiempo'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import type { MovimientoLibro } from '#data/ledger/leerLibro'
import { fechaIso, formatearDinero } from '#ui/text/formato'
import {
  CuentaMovimientos,
  type DetalleMovimiento,
  type MovimientoCuenta,
  type SubgrupoCuenta,
  sinPagar,
} from '../CuentaMovimientos'
import { leerComprobantes } from '../comprobantes'
import { DE_AHORRO } from '../fuentes'
import { papelDeCompra } from '../HistorialMovimientos'
import type { PapelCuenta } from '../papelCuenta'
import { conceptoVisible } from '../tape/leerCargo'
import { type Titular, tipoTitular } from './ListaAcreedores'
import { GENERAL } from './VencimientosDeuda'

/** One such movement, and the subgroup of all that name none. */
const TIPOS: Readonly<Record<string, readonly [uno: string, grupo: string]>> = {
  COMPRA: ['Compra a crédito', 'Compras'],
  CANCELACION_COMPRA: ['Compra cancelada', 'Compras'],
  PAGO: ['Pago', 'Pagos'],
  ABONO: ['Devolución', 'Pagos'],
  CARGO: ['Deuda', GENERAL],
  AJUSTE: ['Ajuste', 'Ajustes'],
  INICIAL: ['Saldo anterior', 'Saldo anterior sin detalle'],
}

export const nombreMovimiento = ({ tipo, cantidad }: Pick<MovimientoLibro, 'tipo' | 'cantidad'>): string =>
  tipo === 'PAGO' && cantidad > 0 ? 'Te pagó' : (TIPOS[tipo]?.[0] ?? tipo)

export const conceptoDeuda = (uno: MovimientoCuenta): string =>
  uno.papel
    ? `${nombreMovimiento(uno)} · ${uno.papel}`
    : uno.nota || conceptoVisible(uno.nota, uno.captura) || nombreMovimiento(uno)

/** What was typed here can be taken back here; a purchase or a return is cancelled with its goods, a payment from a pot there. */
export const seAnula = (uno: MovimientoCuenta): boolean =>
  !uno.anulado && uno.fuente !== DE_AHORRO && ['PAGO', 'CARGO', 'AJUSTE'].includes(uno.tipo)

export const seCorrige = (uno: MovimientoCuenta): boolean => seAnula(uno) && uno.tipo !== 'PAGO'

async function leerDetalles(ids: readonly string[]): Promise<Map<string, DetalleMovimiento>> {
  const filas = await exigirBase().consultar<{ id: string; tabla: string; json: string }>(
    "SELECT id, tabla, json FROM sync_hecho WHERE tabla IN ('movimientos_deuda', 'compras') AND id IN (SELECT value FROM json_each(?))",
    [JSON.stringify(ids)],
  )
  return new Map(
    filas.map(({ id, tabla, json }) => {
      const fila = leerObjeto(leerJson(json))
      const texto = (columna: string) => leerTexto(fila[columna]).trim()
      return [
        id,
        {
          grupo: texto('grupo'),
          captura: texto('texto_captura'),
          fuente: texto('fuente'),
          vence: texto('fecha_pago').slice(0, 10),
          ...(tabla === 'compras'
            ? { papel: papelDeCompra(id, fila) }
            : { nota: texto('nota'), tipo: texto('tipo').toUpperCase() || 'CARGO' }),
          comprobantes: leerComprobantes(fila.comprobantes),
        },
      ]
    }),
  )
}

export const nuevaCuentaDeuda = (de: string) =>
  new CuentaMovimientos({
    cuenta: 'proveedor',
    de,
    detalles: leerDetalles,
    grupoUsual: ({ tipo }) => TIPOS[tipo]?.[1] ?? GENERAL,
    reservados: Object.values(TIPOS).flatMap(([, grupo]) => (grupo === GENERAL ? [] : grupo)),
    grupoInicial: GENERAL,
  })

/**
 * By which day a subgroup is to be paid: what is paid needs no date any more, and one without charges keeps its own. Two that became
 * one may have had a day each: the first of them counts.
 */
export function venceDe(subgrupo: SubgrupoCuenta, deuda: number): string {
  if (!subgrupo.renglones.length) return subgrupo.vence
  const fechas = sinPagar(subgrupo, deuda).flatMap(({ vence }) => vence || [])
  return fechas.toSorted()[0] ?? ''
}

/** What was owed before there were lines. */
export const esDeAntes = ({ renglones }: SubgrupoCuenta): boolean =>
  renglones.length > 0 && renglones.every(({ tipo }) => tipo === 'INICIAL')

/** Only what is owed, or will be, can be paid by a day; what the program writes by itself may be a purchase, or payments. */
export const admiteFechaPago = (subgrupo: SubgrupoCuenta, deuda: number): boolean =>
  !subgrupo.renglones.length ||
  (sinPagar(subgrupo, deuda).length > 0 &&
    (!subgrupo.fijo || subgrupo.renglones.some(({ tipo }) => tipo === 'COMPRA')))

/** What is on paper or in a chat says the same as the screen: nothing is due that was paid. */
export const papelDeuda = (
  { nombre, deuda, ...titular }: Pick<Titular, 'nombre' | 'deuda' | 'esProveedor'>,
  { subgrupos }: Pick<CuentaMovimientos, 'subgrupos'>,
): PapelCuenta => ({
  titulo: `Deuda con ${nombre}`,
  datos: [['Saldo', formatearDinero(deuda)]],
  soloEnPapel: [['Tipo', tipoTitular(titular)]],
  subgrupos: subgrupos.map(uno => ({ ...uno, vence: venceDe(uno, deuda) })),
  concepto: conceptoDeuda,
  tipo: uno => (seCorrige(uno) ? '' : nombreMovimiento(uno)),
})

type EstadoPago = 'vencida' | 'pronto' | 'ok'
const DIAS_PRONTO = 5
export const TONOS_PAGO = { vencida: 'error', pronto: 'aviso', ok: 'normal' } as const

/** How urgent a payment date is; the day itself is still in time. */
export function estadoPago(vence: string, hoy: Date): EstadoPago | undefined {
  if (!vence) return undefined
  if (vence < fechaIso(hoy)) return 'vencida'
  const limite = sumarDias(hoy, DIAS_PRONTO)
  return vence <= fechaIso(limite) ? 'pronto' : 'ok'
}
