import { asignarNumero, uuidONulo } from '#data/database/ids'
import {
  leerCantidad,
  leerEnteroFlexible,
  leerFechaFlexible,
  leerObjeto,
  leerObjetos,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import { fechaIso, formatearHora } from '#ui/text/formato'
import { leerPayload } from './movimientosCaja'

type Json = Record<string, unknown>

/** Its amounts, as `ResumenCaja` has them; `totalCredito` is its `credito`. */
const CIFRAS = [
  ...([
    'contado',
    'abonos',
    'cobrado',
    'efectivo',
    'tarjeta',
    'transferencia',
    'entradas',
    'gastos',
  ] as const),
  ...([
    'entregado',
    'reserva',
    'pagosDeuda',
    'ahorroDepositosCaja',
    'ahorroRetirosCaja',
    'pendiente',
  ] as const),
] as const
const CIFRAS_CORTE = [
  ...CIFRAS,
  ...(['totalCredito', 'totalImporte', 'material', 'reinversion', 'gananciaCasa', 'personal'] as const),
  ...(['totalTerminalMp', 'comisionTerminalMp', 'netoTerminalMp'] as const),
] as const

type Cifras<C extends string> = { readonly [clave in C]: number }

/** What one person took and handed over. */
export interface CorteCajaUsuario extends Cifras<(typeof CIFRAS)[number]> {
  readonly idUsuario: number
  readonly nombre: string
  readonly usuario: string
  readonly documentos: number
}

/** The cash of a period, closed once and for good. */
export interface CorteCaja extends Cifras<(typeof CIFRAS_CORTE)[number]> {
  readonly idUuid: string
  readonly idCorte: number
  readonly folio: number
  /** The day, as "2026-03-05". */
  readonly fecha: string
  /** From the last cut … */
  readonly desde: string
  /** … to this moment. */
  readonly cerradoEn: string
  readonly nombreUsuarioCierre: string
  readonly usuarioCierre: string
  readonly documentos: number
  readonly cobrosTerminalMp: number
  readonly observaciones: string
  readonly porUsuario: readonly CorteCajaUsuario[]
}

const leerCifras = <C extends string>(json: Json, claves: readonly C[]) =>
  Object.fromEntries(claves.map(clave => [clave, leerCantidad(json[clave])])) as Cifras<C>

const leerCorteCajaUsuario = (json: Json): CorteCajaUsuario => ({
  ...leerCifras(json, CIFRAS),
  idUsuario: leerEnteroFlexible(json.idUsuario) ?? 0,
  nombre: leerTexto(json.nombre),
  usuario: leerTexto(json.usuario),
  documentos: leerEnteroFlexible(json.documentos) ?? 0,
})

/** Odd values never fail. Without a number of its own a cut takes the one that its UUID gives. */
export function leerCorteCaja(json: Json): CorteCaja {
  const idUuid = uuidONulo(json.idUuid ?? json.id) ?? ''
  const numero = (valor: unknown) => {
    const leido = leerEnteroFlexible(valor) ?? 0
    return leido < 1 && idUuid ? asignarNumero('corte', idUuid) : leido
  }
  return {
    ...leerCifras(json, CIFRAS_CORTE),
    idUuid,
    idCorte: numero(json.idCorte),
    folio: numero(json.folio),
    fecha: leerTexto(json.fecha),
    desde: leerTexto(json.desde),
    cerradoEn: leerTexto(json.cerradoEn),
    nombreUsuarioCierre: leerTexto(json.nombreUsuarioCierre),
    usuarioCierre: leerTexto(json.usuarioCierre),
    documentos: leerEnteroFlexible(json.documentos) ?? 0,
    cobrosTerminalMp: Math.trunc(leerCantidad(json.cobrosTerminalMp)),
    observaciones: leerTexto(json.observaciones),
    porUsuario: leerObjetos(json.porUsuario).map(leerCorteCajaUsuario),
  }
}

/** From a row of `corte_local`; an older one only tells the day and the cash. */
export function corteDesdeFilaLocal(fila: FilaSql): CorteCaja {
  const documento = leerPayload(fila)
  const corte = leerObjeto(documento.corte)
  if (Object.keys(corte).length > 0) return leerCorteCaja({ idUuid: fila.uuid, ...corte })
  const datos = 'body' in documento ? leerObjeto(documento.body) : documento
  return leerCorteCaja({
    idUuid: fila.uuid,
    fecha: datos.fecha ?? fila.createdAt,
    cerradoEn: fila.createdAt,
    contado: datos.contado,
    observaciones: datos.observaciones,
  })
}

/** Who made it. */
export const etiquetaUsuarioCorte = ({ nombreUsuarioCierre, usuarioCierre }: CorteCaja): string =>
  textoONulo(nombreUsuarioCierre) ?? textoONulo(usuarioCierre) ?? 'Usuario'

export const nombreUsuarioCaja = ({
  nombre,
  usuario,
}: Pick<CorteCajaUsuario, 'nombre' | 'usuario'>): string =>
  textoONulo(nombre) ?? textoONulo(usuario) ?? 'Usuario'

/** "2026-03-05 6:05 p. m.", here; a text that is no moment stays as it is. */
export function textoCierreCorte({ cerradoEn, fecha }: Pick<CorteCaja, 'cerradoEn' | 'fecha'>): string {
  const momento = leerFechaFlexible(cerradoEn)
  if (!momento) return cerradoEn || fecha
  return `${fechaIso(momento)} ${formatearHora(momento)}`
}
