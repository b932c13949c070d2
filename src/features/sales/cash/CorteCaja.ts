import { leerPayload, leerPersona } from '#business/drawer/MovimientoCaja'
import { nombreDePersona, type PersonaCaja } from '#business/drawer/PersonaCaja'
import { asignarNumero, uuidONulo } from '#data/database/ids'
import {
  leerCantidad,
  leerEnteroFlexible,
  leerFechaFlexible,
  leerObjeto,
  leerObjetos,
  leerTexto,
} from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import { fechaIso, formatearHora } from '#ui/text/formato'
import { type CajaDePersona, type CajaInicial, CIFRAS_CAJA, type ResumenCaja } from './resumirCaja'

type Json = Record<string, unknown>

const DE_CORTE = [
  'totalCredito',
  'totalImporte',
  'material',
  'reinversion',
  'gananciaCasa',
  'personal',
] as const

type Cifras<C extends string> = { readonly [clave in C]: number }

/** The cash of a period, closed once and for good. */
export interface CorteCaja extends ResumenCaja, Cifras<(typeof DE_CORTE)[number]> {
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
  readonly cobrosTerminalMp: number
  readonly observaciones: string
  /** Where the drawer stood. */
  readonly idSucursal: string
  /** Its till by name, as other devices know it. */
  readonly caja: string
  readonly porUsuario: readonly CajaDePersona[]
}

const leerCifras = <C extends string>(json: Json, claves: readonly C[]) =>
  Object.fromEntries(claves.map(clave => [clave, leerCantidad(json[clave])])) as Cifras<C>

const leerResumen = (json: Json) => ({
  ...leerCifras(json, CIFRAS_CAJA),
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
    ...leerResumen({ credito: json.totalCredito, ...json }),
    ...leerCifras(json, DE_CORTE),
    idUuid,
    idCorte: numero(json.idCorte),
    folio: numero(json.folio),
    fecha: leerTexto(json.fecha),
    desde: leerTexto(json.desde),
    cerradoEn: leerTexto(json.cerradoEn),
    nombreUsuarioCierre: leerTexto(json.nombreUsuarioCierre),
    usuarioCierre: leerTexto(json.usuarioCierre),
    cobrosTerminalMp: Math.trunc(leerCantidad(json.cobrosTerminalMp)),
    observaciones: leerTexto(json.observaciones),
    idSucursal: leerTexto(json.idSucursal),
    caja: leerTexto(json.caja),
    porUsuario: leerObjetos(json.porUsuario).map(persona => ({
      ...leerPersona(persona),
      ...leerResumen(persona),
    })),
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

const quienCerro = ({ usuarioCierre, nombreUsuarioCierre }: CorteCaja): PersonaCaja => ({
  idUsuario: 0,
  usuario: usuarioCierre,
  nombre: nombreUsuarioCierre,
})

/** What a cut left in the drawer, and in whose hands: it opens the next period. */
export function quedoEnCorte(corte: CorteCaja | undefined): readonly CajaInicial[] {
  if (!corte) return []
  return corte.porUsuario.length ? corte.porUsuario : [{ ...corte, ...quienCerro(corte) }]
}

/** Who made it. */
export const etiquetaUsuarioCorte = (corte: CorteCaja): string => nombreDePersona(quienCerro(corte))

/** "2026-03-05 6:05 p. m.", here; a text that is no moment stays as it is. */
export function textoCierreCorte({ cerradoEn, fecha }: Pick<CorteCaja, 'cerradoEn' | 'fecha'>): string {
  const momento = leerFechaFlexible(cerradoEn)
  if (!momento) return cerradoEn || fecha
  return `${fechaIso(momento)} ${formatearHora(momento)}`
}
