import { COLUMNAS, type Proveedor } from '#business/supplier/Proveedor'
import { leerTexto } from '#data/database/valores'
import { describir } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'

declare module '#registry' {
  interface Servicios {
    ListaProveedores: ListaProveedores
  }
}

/** All suppliers, and what the shop owes them. */
export class ListaProveedores extends RegistrosNube<Proveedor> {
  constructor() {
    super({
      tabla: 'proveedores',
      tipo: 'proveedor',
      titulo: 'Proveedor',
      nombre: ({ nombre }) => nombre,
      // Nobody could tell whom a blank row means.
      es: ({ nombre }) => leerTexto(nombre).trim() !== '',
      ...describir(COLUMNAS),
      claves: { rfc: ({ rfc }) => (rfc ? [rfc] : []) },
    })
  }

  /** Those one buys from, to choose from. */
  get opciones() {
    return this.activos.map(({ idUuid, nombre }) => ({ valor: idUuid, etiqueta: nombre }))
  }

  /** The same, with the one that a record has already: hidden since, he would look like none. */
  opcionesCon(elegido = '') {
    const suyo = this.porUuid(elegido)
    const { opciones } = this
    return suyo?.oculto
      ? [...opciones, { valor: elegido, etiqueta: suyo.nombre, detalle: 'Oculto' }]
      : opciones
  }

  porRfc(rfc: string): Proveedor | undefined {
    return this.por('rfc', rfc)[0]
  }
}
