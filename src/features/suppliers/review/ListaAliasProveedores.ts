import { obtenerUniones } from '#business/article/ListaUniones'
import type { AliasArticuloProveedor } from '#business/supplier/recepcion'
import { uuidDeNombre } from '#data/database/ids'
import { leerRealFlexible, textoONulo } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { buscar, obtener } from '#registry'
import { igualar } from './reconocerLineas'

declare module '#registry' {
  interface Servicios {
    ListaAliasProveedores: ListaAliasProveedores
  }
}

const COLUMNAS = {
  /** RFC or, without one, the supplier's UUID. */
  proveedor: columna.referencia(),
  codigo: columna.texto(),
  descripcion: columna.texto(),
  /** UUID of the product. */
  idArticulo: columna.referencia(),
  unidadProveedor: { leer: textoONulo, escribir: (unidad: unknown) => unidad },
  factorConversion: { leer: (valor: unknown) => leerRealFlexible(valor) || 1, escribir: Number },
}

type AliasGuardado = RegistroDe<typeof COLUMNAS>

/** What each supplier calls our products, learnt with every receipt that was made of one of his papers. */
export class ListaAliasProveedores extends RegistrosEquipo<AliasGuardado> {
  constructor() {
    super({
      tipo: 'alias_proveedor',
      titulo: 'Alias de proveedor',
      nombre: ({ descripcion }) => descripcion,
      ...describir(COLUMNAS),
      claves: { proveedor: ({ proveedor }) => [proveedor] },
    })
  }

  /** `claves` are his RFC and his UUID: when they were learnt, one of them may not have been known. */
  async deProveedor(claves: readonly (string | undefined)[]): Promise<AliasArticuloProveedor[]> {
    const uniones = obtenerUniones()
    await Promise.all([this.carga, uniones.carga])
    const propios = [...new Set(claves)].flatMap(clave => (clave ? this.por('proveedor', clave) : []))
    return propios.flatMap(({ idArticulo, ...alias }) => {
      const articulo = buscar('ListaArticulos').porUuid(uniones.quedaDe(idArticulo))
      return articulo ? [{ ...alias, idArticulo: articulo.idArticulo }] : []
    })
  }

  async aprender(proveedor: string, alias: readonly AliasArticuloProveedor[]): Promise<void> {
    if (!proveedor) return
    await this.guardarVarios(
      alias.flatMap(({ idArticulo, ...uno }) => {
        const articulo = buscar('ListaArticulos').porNumero(idArticulo)
        // The same name for it once more is no second one.
        const nombre = igualar(uno.codigo) || igualar(uno.descripcion)
        const idUuid = uuidDeNombre(`alias:${proveedor}:${nombre}`)
        return articulo ? [{ ...uno, idUuid, proveedor, idArticulo: articulo.idUuid }] : []
      }),
    )
  }
}

export const aliasProveedores = () => obtener('ListaAliasProveedores', () => new ListaAliasProveedores())
