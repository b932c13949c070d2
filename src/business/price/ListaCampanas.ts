import { describir } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { obtener } from '#registry'
import { COLUMNAS_PROMOCION, type Promocion } from './Promocion'

declare module '#registry' {
  interface Servicios {
    ListaCampanas: ListaCampanas
  }
}

/** The campaigns of the business, over and to come ones too. */
export class ListaCampanas extends RegistrosConfiguracion<Promocion> {
  constructor() {
    super({
      entrada: 'promocion',
      tipo: 'promocion',
      titulo: 'Campaña',
      nombre: ({ titulo }) => titulo,
      ...describir(COLUMNAS_PROMOCION),
    })
  }
}

export const obtenerCampanas = (): ListaCampanas => obtener('ListaCampanas', () => new ListaCampanas())

/** Ends when `promocionesEnUso` knows them all. */
export const cargarCampanas = (): Promise<void> => obtenerCampanas().carga

const NINGUNA: readonly Promocion[] = []

/** What counts for prices now, without waiting: `cargarCampanas` has read it once. */
export const promocionesEnUso = (): readonly Promocion[] =>
  moduloEnUso('promociones') ? obtenerCampanas().todos : NINGUNA
