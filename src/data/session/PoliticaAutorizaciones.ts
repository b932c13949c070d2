/**
 * Carries what a seller may do with the owner's consent between a policy object and its two stored
 * forms: a record with two booleans for each operation, and a set of permission keys. One table
 * names each operation in both forms, and readers and writers alike go through it. The two readers
 * share one builder, so the same rule holds whichever form a policy came from.
 */
export type TipoAutorizacionOperacion = 'precioBajoCatalogo' | 'creditoEspecial' | 'cambioCosto'

export interface FacultadAutorizacion {
  readonly puede: boolean
  /** The owner's consent comes as a code in a message; else it stands on the screen. */
  readonly porMensaje: boolean
}

/** What a seller may do with the owner's consent. */
export type PoliticaAutorizaciones = Readonly<Record<TipoAutorizacionOperacion, FacultadAutorizacion>>

interface Claves {
  /**
   * Middle part of the record's field names: `credito_especial` gives `puede_credito_especial` and
   * `auth_credito_especial_por_mensaje`. The other two are whole permission keys.
   */
  sufijo: string
  facultad: string
  mensaje: string
}

const clavesAutorizacion: Readonly<Record<TipoAutorizacionOperacion, Claves>> = {
  precioBajoCatalogo: {
    sufijo: 'precio_bajo_catalogo',
    facultad: 'acc.ventas.precio_bajo_catalogo',
    mensaje: 'acc.ventas.auth_precio_por_mensaje',
  },
  creditoEspecial: {
    sufijo: 'credito_especial',
    facultad: 'acc.ventas.credito_especial',
    mensaje: 'acc.ventas.auth_credito_por_mensaje',
  },
  cambioCosto: {
    sufijo: 'cambio_costo',
    facultad: 'acc.inventario.cambio_costo',
    mensaje: 'acc.inventario.auth_costo_por_mensaje',
  },
}

/** Keys by which those faculties are granted. */
export const esClaveDeFacultad = (clave: string): boolean =>
  Object.values(clavesAutorizacion).some(({ facultad, mensaje }) => [facultad, mensaje].includes(clave))

export const tiposAutorizacion = Object.keys(clavesAutorizacion) as TipoAutorizacionOperacion[]

const hacerPolitica = (leer: (claves: Claves) => [puede: boolean, porMensaje: boolean]) =>
  Object.fromEntries(
    tiposAutorizacion.map(tipo => {
      const [puede, porMensaje] = leer(clavesAutorizacion[tipo])
      // Consent by message means nothing without the faculty itself: a stored [false, true] comes
      // out as false for both.
      return [tipo, { puede, porMensaje: puede && porMensaje }]
    }),
  ) as PoliticaAutorizaciones

/** As a seller's own record holds it. */
export const politicaDesdeJson = (ficha: Record<string, unknown>) =>
  hacerPolitica(({ sufijo }) => [
    ficha[`puede_${sufijo}`] === true,
    ficha[`auth_${sufijo}_por_mensaje`] === true,
  ])

/**
 * False is written out too, so each operation has both its fields in the record.
 */
export const politicaAJson = (politica: PoliticaAutorizaciones): Record<string, boolean> =>
  Object.fromEntries(
    tiposAutorizacion.flatMap(tipo => {
      const { sufijo } = clavesAutorizacion[tipo]
      const { puede, porMensaje } = politica[tipo]
      return [
        [`puede_${sufijo}`, puede],
        [`auth_${sufijo}_por_mensaje`, porMensaje],
      ]
    }),
  )

/** As the permission keys of an employee hold it. */
export const politicaDesdeClaves = (claves: { has(clave: string): boolean }) =>
  hacerPolitica(({ facultad, mensaje }) => [claves.has(facultad), claves.has(mensaje)])

/**
 * Changes the set it is given; keys outside the table stay as they were.
 */
export function escribirPoliticaEnClaves(politica: PoliticaAutorizaciones, claves: Set<string>) {
  for (const tipo of tiposAutorizacion) {
    const { facultad, mensaje } = clavesAutorizacion[tipo]
    const { puede, porMensaje } = politica[tipo]
    // Deleting matters as much as adding: a faculty since withdrawn would otherwise stay granted
    // in a set that held it before.
    claves[puede ? 'add' : 'delete'](facultad)
    claves[puede && porMensaje ? 'add' : 'delete'](mensaje)
  }
}
