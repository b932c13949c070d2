import { uuidDerivado } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaRelaciones: ListaRelaciones
    ListaGruposCompatibilidad: ListaGruposCompatibilidad
  }
}

const COLUMNAS = {
  idProducto: columna.referencia('id_producto'),
  idRelacionado: columna.referencia('id_producto_relacionado'),
  /** Under which the second product stands on the first one's page … */
  idGrupo: columna.referencia('id_grupo_compatibilidad'),
  /** … and the first one on the second's. */
  idGrupoInverso: columna.referencia('id_grupo_compatibilidad_inverso'),
}
type FilaRelacion = RegistroDe<typeof COLUMNAS>

/** A link, as one of its two products sees it. */
export interface RelacionArticulo {
  /** UUID of the other product. */
  readonly idProducto: string
  readonly idGrupo: string
  readonly idGrupoInverso: string
}

/** Which products somebody has linked by hand. There is one row for two products, whoever linked them first. */
export class ListaRelaciones extends RegistrosNube<FilaRelacion> {
  constructor() {
    super({
      tabla: 'productos_relacionados',
      tipo: 'producto_relacionado',
      titulo: 'Producto relacionado',
      nombre: () => 'Producto relacionado',
      ...describir(COLUMNAS),
      claves: { producto: ({ idProducto, idRelacionado }) => [idProducto, idRelacionado] },
      sinNumero: true,
    })
  }

  relacionesDe(producto: string): RelacionArticulo[] {
    return this.por('producto', producto).map(fila =>
      fila.idProducto === producto
        ? { idProducto: fila.idRelacionado, idGrupo: fila.idGrupo, idGrupoInverso: fila.idGrupoInverso }
        : { idProducto: fila.idProducto, idGrupo: fila.idGrupoInverso, idGrupoInverso: fila.idGrupo },
    )
  }

  /** The row that such a link is kept in, for `cambio`, `guardar` and `borrar`. */
  fila(producto: string, { idProducto: otro, idGrupo, idGrupoInverso }: RelacionArticulo): FilaRelacion {
    const primero = producto < otro
    const [idProducto, idRelacionado] = primero ? [producto, otro] : [otro, producto]
    return {
      idUuid: uuidDerivado('relacion', idProducto, idRelacionado),
      idProducto,
      idRelacionado,
      idGrupo: primero ? idGrupo : idGrupoInverso,
      idGrupoInverso: primero ? idGrupoInverso : idGrupo,
    }
  }
}

export const obtenerListaRelaciones = (): ListaRelaciones =>
  obtener('ListaRelaciones', () => new ListaRelaciones())

const COLUMNAS_GRUPO = { nombre: columna.mayusculas(), oculto: columna.oculto() }
/** A heading under which linked products stand. */
export type GrupoCompatibilidad = RegistroDe<typeof COLUMNAS_GRUPO>

class ListaGruposCompatibilidad extends RegistrosConfiguracion<GrupoCompatibilidad> {
  constructor() {
    super({
      entrada: 'catalogo.compatibilidad',
      tipo: 'grupo_compatibilidad',
      titulo: 'Grupo de compatibilidad',
      nombre: ({ nombre }) => nombre,
      ...describir(COLUMNAS_GRUPO),
    })
  }
}

export const obtenerGruposCompatibilidad = (): ListaGruposCompatibilidad =>
  obtener('ListaGruposCompatibilidad', () => new ListaGruposCompatibilidad())
