import { envasesPorProveedor } from '#business/document/envases'
import { COLUMNAS, type Proveedor } from '#business/supplier/Proveedor'
import { leerTexto } from '#data/database/valores'
import { describir } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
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

  /** Whoever still has containers to give or to get stays: with him would go what he has, and its deposit. */
  override async borrar(proveedores: readonly Proveedor[]): Promise<void> {
    const envases = await envasesPorProveedor()
    const conEnvases = proveedores.find(({ idUuid }) => envases.has(idUuid))
    if (conEnvases)
      throw new ErrorExplicado(
        `${conEnvases.nombre} aún tiene envases (${envases.get(conEnvases.idUuid)}). Registra primero su devolución o su pérdida.`,
      )
    await super.borrar(proveedores)
  }

  /** Those one buys from, to choose from: many know only whom they talk to there. */
  get opciones() {
    return this.activos.map(({ idUuid, nombre, contacto }) => ({
      valor: idUuid,
      etiqueta: nombre,
      busqueda: contacto,
    }))
  }

  /** The same, with the one that a record has already: hidden since, he would look like none. */
  opcionesCon(elegido = '') {
    const suyo = this.porUuid(elegido)
    const { opciones } = this
    return suyo?.oculto
      ? [...opciones, { valor: elegido, etiqueta: suyo.nombre, detalle: 'Oculto' }]
      : opciones
  }

  /** Whether a half-typed paper still names somebody: who was deleted meanwhile is nobody. Before the list is read none can be told. */
  sigue(elegido: string): boolean {
    return elegido !== '' && (!this.cargada || this.porUuid(elegido) !== undefined)
  }

  /** The shop hasn't noted any yet. */
  get sinNinguno(): boolean {
    return this.cargada && this.todos.length === 0
  }

  /** What whoever receives goods from nobody reads. */
  get faltaElegir(): string {
    return this.sinNinguno
      ? 'Necesitas un proveedor para registrar la compra de stock.'
      : 'Selecciona un proveedor'
  }

  porRfc(rfc: string): Proveedor | undefined {
    return this.por('rfc', rfc)[0]
  }
}
