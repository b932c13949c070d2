/*
 * Holds two histories of a vehicle, the services done to it and the notes people left about it.
 * Both are configuration entries indexed by the vehicle's UUID, and both are read through a
 * `deUnidad` that sorts with the same comparison, newest first. They are separate registered
 * lists, each created through its own getter.
 */
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaServicios: ListaServicios
    ListaNotasUnidad: ListaNotasUnidad
  }
}

/**
 * The keys are what a service stores in `tipo`, the values what people read. Renaming a key would
 * cut stored services off from their text.
 */
export const TIPOS_SERVICIO = {
  ACEITE: 'Cambio de aceite',
  AFINACION: 'Afinación',
  AMORTIGUADORES: 'Cambio de amortiguadores',
  FRENOS: 'Frenos',
  LLANTAS: 'Llantas',
  BATERIA: 'Batería',
  SUSPENSION: 'Suspensión',
  TRANSMISION: 'Transmisión',
  CLUTCH: 'Clutch',
  ELECTRICO: 'Eléctrico',
  CARROCERIA: 'Carrocería',
  FILTROS: 'Filtros',
  OTRO: 'Otro',
} as const
type TipoServicio = keyof typeof TIPOS_SERVICIO
/**
 * `Object.keys` is typed as plain strings. The cast brings back the key names and states that
 * there is at least one, so this object must not become empty.
 */
const CLAVES = Object.keys(TIPOS_SERVICIO) as [TipoServicio, ...TipoServicio[]]

/** As somebody looks for what was done, or said, last. */
const ultimoPrimero = (a: { fecha?: Date }, b: { fecha?: Date }) =>
  Number(b.fecha ?? 0) - Number(a.fecha ?? 0)

const COLUMNAS = {
  unidad: columna.referencia(),
  tipo: columna.opcion(CLAVES),
  /** What it was, where no kind says it. */
  titulo: columna.texto(),
  fecha: columna.fecha(),
  odometroKm: columna.numero('odometro_km'),
  mecanico: columna.texto(),
  marcaPieza: columna.texto('marca_pieza'),
  proveedor: columna.texto(),
  numeroSerie: columna.texto('numero_serie'),
  costo: columna.numeroOpcional(),
  garantiaPieza: columna.fecha('garantia_pieza_hasta'),
  garantiaServicio: columna.fecha('garantia_servicio_hasta'),
  notas: columna.texto(),
}

/** What was done to a vehicle. */
export type Servicio = RegistroDe<typeof COLUMNAS>

/**
 * The title counts just for OTRO: with "Espejo" it is called "Espejo", without a title "Otro". A
 * FRENOS service is called "Frenos" whatever its title says.
 */
export const nombreServicio = ({ tipo, titulo }: Servicio): string =>
  tipo === 'OTRO' && titulo ? titulo : TIPOS_SERVICIO[tipo]

export class ListaServicios extends RegistrosConfiguracion<Servicio> {
  constructor() {
    super({
      entrada: 'flota.servicio',
      tipo: 'servicio_flota',
      titulo: 'Servicio de unidad',
      nombre: nombreServicio,
      sinNumero: true,
      ...describir(COLUMNAS),
      claves: { unidad: ({ unidad }) => [unidad] },
    })
  }

  deUnidad(unidad: string): Servicio[] {
    // An entry without a date counts as 0, so it ends up below the dated ones.
    return this.por('unidad', unidad).sort(ultimoPrimero)
  }
}

const COLUMNAS_NOTA = {
  unidad: columna.referencia(),
  texto: columna.texto(),
  persona: columna.referencia(),
  fecha: columna.fecha(),
}

/** What somebody wanted the others to know of a vehicle. */
type NotaUnidad = RegistroDe<typeof COLUMNAS_NOTA>

class ListaNotasUnidad extends RegistrosConfiguracion<NotaUnidad> {
  constructor() {
    super({
      entrada: 'flota.nota',
      tipo: 'nota_flota',
      titulo: 'Nota de unidad',
      // A note has no title, so the first 40 characters of its text stand for it; the stored text
      // stays whole.
      nombre: ({ texto }) => texto.slice(0, 40),
      sinNumero: true,
      ...describir(COLUMNAS_NOTA),
      claves: { unidad: ({ unidad }) => [unidad] },
    })
  }

  deUnidad(unidad: string): NotaUnidad[] {
    return this.por('unidad', unidad).sort(ultimoPrimero)
  }
}

export const obtenerListaServicios = () => obtener('ListaServicios', () => new ListaServicios())
export const obtenerListaNotasUnidad = () => obtener('ListaNotasUnidad', () => new ListaNotasUnidad())
