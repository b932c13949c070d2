/*
 * Describes a printed cable label and the events of its history, and turns both into what people
 * read. The column tables drive the record types, while the table of changeable fields drives the
 * design type, the comparison of two designs and the names shown for their differences. An edit is
 * thus compared by cambiosEntre, kept in an event's cambios and worded later by textosDeCambios.
 */
import { leerObjeto, leerTexto } from '#data/database/valores'
import { columna, type RegistroDe } from '#data/records/columna'
import type { Diseno } from './design/geometria'
import type { Rollo } from './Rollo'

/**
 * A column whose stored name differs from the property gives it explicitly, as dobleCara does with
 * doble_cara.
 */
export const COLUMNAS_ROTULO = {
  linea1: columna.texto(),
  linea2: columna.texto(),
  dobleCara: columna.siUsual('doble_cara'),
  codigoRollo: columna.texto('codigo_rollo'),
  nombreRollo: columna.texto('nombre_rollo'),
  anchoMm: columna.numeroUsual(12.5, 'ancho_mm'),
  banderaMm: columna.numeroUsual(74, 'bandera_mm'),
  colaMm: columna.numeroUsual(35, 'cola_mm'),
  densidad: columna.numeroUsual(2),
  copiasTotal: columna.numero('copias_total'),
  vecesImpresa: columna.numero('veces_impresa'),
  ultimaImpresion: columna.fecha('ultima_impresion'),
}

/** A cable label that was printed here or on another till. */
export type Rotulo = RegistroDe<typeof COLUMNAS_ROTULO>

/** What of it can change, as people call it. */
const CAMPOS_ROTULO = {
  linea1: 'Línea 1',
  linea2: 'Línea 2',
  dobleCara: 'Ambos lados',
  codigoRollo: 'Código de rollo',
  nombreRollo: 'Rollo',
  anchoMm: 'Ancho',
  banderaMm: 'Largo imprimible',
  colaMm: 'Cola',
  densidad: 'Oscuridad',
} as const

/**
 * A field added to CAMPOS_ROTULO joins this type, the comparison and the wording at once.
 */
export type DisenoRotulo = Pick<Rotulo, keyof typeof CAMPOS_ROTULO>

type Cambios = Readonly<Record<string, { readonly antes: unknown; readonly despues: unknown }>>

export const COLUMNAS_EVENTO = {
  rotulo: columna.referencia('id_etiqueta'),
  tipo: columna.opcion(['OTRO', 'IMPRESION', 'REIMPRESION', 'EDICION']),
  copias: columna.numero(),
  impresora: columna.texto(),
  cambios: {
    // Of each stored change just antes and despues are kept; further keys are dropped.
    leer: (valor: unknown): Cambios =>
      Object.fromEntries(
        Object.entries(leerObjeto(valor)).map(([campo, cambio]) => {
          const { antes, despues } = leerObjeto(cambio)
          return [campo, { antes, despues }]
        }),
      ),
    escribir: (cambios: Cambios) => cambios,
  },
  usuario: columna.texto('nombre_usuario'),
  /** Its own: the cloud stamps every row anew. */
  fecha: columna.fecha(),
}

/** What was done with a label, by whom. */
export type EventoRotulo = RegistroDe<typeof COLUMNAS_EVENTO>

/**
 * Blank lines leave no separator: "RACK A" and "  " give "RACK A", and two blank ones give an
 * empty string.
 */
export const tituloRotulo = ({ linea1, linea2 }: Pick<Diseno, 'linea1' | 'linea2'>): string =>
  [linea1, linea2].filter(linea => linea.trim()).join(' / ')

export const rolloDe = ({ nombreRollo, anchoMm, banderaMm, colaMm }: DisenoRotulo): Rollo => ({
  nombre: nombreRollo || 'Rollo guardado',
  anchoMm,
  banderaMm,
  colaMm,
})

/**
 * Equal designs give an empty object. Densidad going from 1 to 2 gives { densidad: { antes: 1,
 * despues: 2 } }.
 */
export function cambiosEntre(antes: DisenoRotulo, despues: DisenoRotulo): Cambios {
  const campos = Object.keys(CAMPOS_ROTULO) as (keyof DisenoRotulo)[]
  return Object.fromEntries(
    campos
      .filter(campo => antes[campo] !== despues[campo])
      .map(campo => [campo, { antes: antes[campo], despues: despues[campo] }]),
  )
}

const comoTexto = (valor: unknown) => (typeof valor === 'boolean' ? (valor ? 'sí' : 'no') : leerTexto(valor))

/** Línea 1: "RACK A" → "RACK B" */
export const textosDeCambios = ({ cambios }: EventoRotulo): string[] =>
  Object.entries(cambios).map(([campo, { antes, despues }]) => {
    // A field without a label here is shown under its stored key. Asking for own keys keeps a name
    // such as "constructor" from finding something inherited.
    const nombre = Object.hasOwn(CAMPOS_ROTULO, campo) ? CAMPOS_ROTULO[campo as keyof DisenoRotulo] : campo
    return `${nombre}: "${comoTexto(antes)}" → "${comoTexto(despues)}"`
  })
