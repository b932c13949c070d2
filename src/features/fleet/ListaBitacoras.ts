/*
 * Stores the sum of a person's day (points, kilometres, litres) as one configuration entry for
 * each person and day. The entry's UUID is derived from those two, so reading, replacing and
 * deleting find it without a search. Both writing methods wait for the list to load before they
 * look for the existing entry.
 */
import { uuidDerivado } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { tienePermiso } from '#nav/access/permisos'
import { obtener } from '#registry'
import { fechaCorta } from '#ui/text/formato'

declare module '#registry' {
  interface Servicios {
    ListaBitacoras: ListaBitacoras
  }
}

const COLUMNAS = {
  persona: columna.referencia(),
  dia: columna.dia(),
  puntos: columna.numero(),
  km: columna.numero(),
  litros: columna.numero(),
}

/** What somebody's day came to, kept for later. */
export type Bitacora = RegistroDe<typeof COLUMNAS>

/**
 * Same person and day, same UUID: generating a day twice replaces its entry instead of adding a
 * second one.
 */
const idDe = (persona: string, dia: string) => uuidDerivado('bitacora', persona, dia)

class ListaBitacoras extends RegistrosConfiguracion<Bitacora> {
  constructor() {
    super({
      entrada: 'monitoreo.bitacora',
      tipo: 'bitacora_gps',
      titulo: 'Bitácora de recorrido',
      nombre: ({ dia }) => `Bitácora del ${fechaCorta(dia)}`,
      sinNumero: true,
      ...describir(COLUMNAS),
    })
  }

  del(persona: string, dia: string): Bitacora | undefined {
    return this.porUuid(idDe(persona, dia))
  }

  /** The way that it was made of was cleared. */
  async olvidar(persona: string, dia: string): Promise<void> {
    // Before loading ends an existing entry would look absent, and nothing would be deleted.
    await this.carga
    const suya = this.del(persona, dia)
    if (suya) await this.borrar([suya])
  }

  async generar(datos: Omit<Bitacora, 'idUuid'>): Promise<void> {
    if (!tienePermiso('acc.monitoreo.config'))
      throw new ErrorExplicado('La bitácora la genera quien administra el monitoreo.')
    await this.carga
    const idUuid = idDe(datos.persona, datos.dia)
    // The second argument is the entry as it was, or undefined the first time that this day is
    // generated.
    await this.guardar({ ...datos, idUuid }, this.porUuid(idUuid))
  }
}

export const obtenerListaBitacoras = (): ListaBitacoras =>
  obtener('ListaBitacoras', () => new ListaBitacoras())
