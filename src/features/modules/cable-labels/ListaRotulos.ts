/*
 * Keeps the saved cable labels and, in a second list, the log of what happened to each. Every
 * print or change of design goes through guardar with the new label, the one it replaces and a log
 * event, so a label's totals and its log move together. Events point to their label by its idUuid,
 * which is also the key they are looked up by. Both lists are reached through the registry, under
 * the names declared here.
 */
import { describir } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { obtener } from '#registry'
import {
  COLUMNAS_EVENTO,
  COLUMNAS_ROTULO,
  cambiosEntre,
  type DisenoRotulo,
  type EventoRotulo,
  type Rotulo,
  tituloRotulo,
} from './Rotulo'

declare module '#registry' {
  interface Servicios {
    ListaRotulos: ListaRotulos
    ListaEventosRotulo: ListaEventosRotulo
  }
}

class ListaEventosRotulo extends RegistrosNube<EventoRotulo> {
  constructor() {
    super({
      tabla: 'etiquetas_cable_eventos',
      tipo: 'evento_etiqueta_cable',
      titulo: 'Bitácora de etiquetas de cable',
      nombre: ({ tipo }) => tipo,
      sinNumero: true,
      claves: { rotulo: ({ rotulo }) => [rotulo] },
      ...describir(COLUMNAS_EVENTO),
    })
  }

  /** The newest first. */
  deRotulo({ idUuid }: Rotulo): readonly EventoRotulo[] {
    return this.por('rotulo', idUuid).sort((uno, otro) => Number(otro.fecha) - Number(uno.fecha))
  }
}

interface Impresion {
  readonly copias: number
  /** Which printer did it. */
  readonly impresora: string
}

class ListaRotulos extends RegistrosNube<Rotulo> {
  constructor() {
    super({
      tabla: 'etiquetas_cable',
      tipo: 'etiqueta_cable',
      titulo: 'Etiqueta de cable',
      nombre: tituloRotulo,
      sinNumero: true,
      ...describir(COLUMNAS_ROTULO),
    })
  }

  /**
   * Only prepares the event; it is stored by the guardar call that receives it.
   */
  #evento(rotulo: Rotulo, evento: Partial<EventoRotulo>) {
    const eventos = obtenerEventosRotulo()
    return eventos.cambio(
      eventos.nuevo({ rotulo: rotulo.idUuid, usuario: nombreUsuario(), fecha: new Date(), ...evento }),
    )
  }

  /** So many came out of the printer: a new label, or one that was there already. */
  async anotarImpresion(diseno: DisenoRotulo | Rotulo, { copias, impresora }: Impresion): Promise<Rotulo> {
    // Before the list has loaded, porUuid could miss a label that exists, and its totals would be
    // counted from an outdated copy.
    await this.carga
    // Others may have come out since it was chosen.
    const visto = 'idUuid' in diseno ? (this.porUuid(diseno.idUuid) ?? diseno) : undefined
    // A design without idUuid becomes a new label starting at zero, so 3 copies give a total of 3
    // and one run.
    const antes = visto ?? this.nuevo({ ...diseno, copiasTotal: 0, vecesImpresa: 0 })
    const impreso = {
      ...antes,
      copiasTotal: antes.copiasTotal + copias,
      vecesImpresa: antes.vecesImpresa + 1,
      ultimaImpresion: new Date(),
    }
    const tipo = visto ? 'REIMPRESION' : 'IMPRESION'
    return this.guardar(impreso, visto, this.#evento(antes, { tipo, copias, impresora }))
  }

  /** What it said before stays in its log. */
  cambiarDiseno(rotulo: Rotulo, diseno: DisenoRotulo): Promise<Rotulo> {
    const cambios = cambiosEntre(rotulo, diseno)
    // An unchanged design returns the same label, with no write and no empty EDICION in the log.
    if (!Object.keys(cambios).length) return Promise.resolve(rotulo)
    return this.guardar({ ...rotulo, ...diseno }, rotulo, this.#evento(rotulo, { tipo: 'EDICION', cambios }))
  }
}

export const obtenerRotulos = (): ListaRotulos => obtener('ListaRotulos', () => new ListaRotulos())
export const obtenerEventosRotulo = (): ListaEventosRotulo =>
  obtener('ListaEventosRotulo', () => new ListaEventosRotulo())
