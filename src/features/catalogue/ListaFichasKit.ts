import type { Kit } from '#business/article/Kit'
import { normalizarTasaIva } from '#business/price/precioConIva'
import { buscarLocalId, uuidDeNombre } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import type { ParteOperacion } from '#data/records/Registros'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaFichasKit: ListaFichasKit
  }
}

const COLUMNAS = {
  skuProveedor: columna.texto('sku_proveedor'),
  claveProdServ: columna.texto('clave_prod_serv'),
  claveUnidad: columna.texto('clave_unidad'),
  objetoImp: columna.texto('objeto_imp'),
  notas: columna.texto(),
  /** What must be known of its parts, as how to put them together. */
  notasPartes: columna.texto('notas_partes'),
  lineaFactura: columna.texto('linea_factura'),
  /** Empty: that of its parts. */
  tasaIva: columna.texto('tasa_iva'),
  /** What parts cost in it, where somebody typed that. */
  costos: columna.lista({ articulo: columna.referencia(), costo: columna.numero() }),
}

type FichaKit = RegistroDe<typeof COLUMNAS>
export type DatosFichaKit = Pick<FichaKit, keyof typeof COLUMNAS>

const VACIA: DatosFichaKit = {
  skuProveedor: '',
  claveProdServ: '',
  claveUnidad: '',
  objetoImp: '',
  notas: '',
  notasPartes: '',
  lineaFactura: '',
  tasaIva: '',
  costos: [],
}

/** Two tills that write about the same kit write into the same row. */
const idDeFicha = (kit: string) => uuidDeNombre(`tiendorapv:ficha_kit:${kit}`)

/** What a kit's own row in the cloud has no column for. */
export class ListaFichasKit extends RegistrosConfiguracion<FichaKit> {
  constructor() {
    super({
      entrada: 'catalogo.kit',
      tipo: 'ficha_kit',
      titulo: 'Kit',
      nombre: ({ notas }) => notas,
      ...describir(COLUMNAS),
    })
  }

  deKit(kit: string | undefined): DatosFichaKit {
    const { idUuid: _, ...ficha } = { idUuid: '', ...VACIA, ...(kit && this.porUuid(idDeFicha(kit))) }
    return ficha
  }

  /** What saves them, for the operation that saves the kit. `vistos`: as the user saw them. */
  cambioDe(kit: string, datos: DatosFichaKit, vistos: DatosFichaKit): ParteOperacion | undefined {
    const anterior = this.porUuid(idDeFicha(kit))
    if (!anterior && Object.values(datos).every(valor => !valor?.length)) return undefined
    const registro = anterior ?? this.nuevo({ idUuid: idDeFicha(kit) })
    return this.cambio({ ...registro, ...datos }, anterior && { ...anterior, ...vistos })
  }
}

export const obtenerListaFichasKit = (): ListaFichasKit =>
  obtener('ListaFichasKit', () => new ListaFichasKit())

/** The kit as it is sold and invoiced. */
export function conFicha(kit: Kit): Kit & Pick<DatosFichaKit, 'notasPartes'> {
  const { claveUnidad, objetoImp, tasaIva, ...ficha } = obtenerListaFichasKit().deKit(
    buscarLocalId('kit', kit.idKit ?? 0),
  )
  return {
    ...kit,
    ...ficha,
    claveUnidad: claveUnidad || kit.claveUnidad,
    objetoImp: objetoImp || kit.objetoImp,
    tasaIva: tasaIva ? normalizarTasaIva(tasaIva) : undefined,
  }
}
