import type { Articulo } from '#business/article/Articulo'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { precioHoy } from '#business/price/precioHoy'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { etiquetaVehiculo, textoMedidasCriticas } from '#features/autoparts/textos'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { ceder } from '#platform/ceder'
import { buscar } from '#registry'

/** What the label of a drawer may say of what lies in it. */
export interface EtiquetaGaveta {
  readonly descripcion: string
  readonly codigoArticulo: string
  readonly numeroParte: string
  readonly oem: string
  readonly marca: string
  readonly ubicacion: string
  readonly medidas: string
  readonly aplicaciones: string
  readonly precioPublico: number
  /** What a scanner finds it by. */
  readonly clave: string
}

export const GAVETA_MUESTRA: EtiquetaGaveta = {
  descripcion: 'BALATA DELANTERA CERÁMICA',
  codigoArticulo: 'BAL-1593',
  numeroParte: 'GP-1593',
  oem: 'D1060-1HL0B',
  marca: 'FRITEC',
  ubicacion: 'P2-A4-N3-G12',
  medidas: '4 barrenos · Ø260 mm',
  aplicaciones: 'NISSAN VERSA 2012-2019 1.6L',
  precioPublico: 485,
  clave: 'GP-1593',
}

const VEHICULOS = 3

export function datosEtiquetaGaveta(articulo: Articulo): EtiquetaGaveta {
  const refacciones = obtenerRefacciones()
  const ficha = refacciones.fichaDe(articulo)
  const numeroParte = ficha?.numero_parte ?? ''
  const vehiculos = refacciones.aplicacionesEnOrden(articulo).flatMap(({ idVehiculo }) => {
    const vehiculo = refacciones.vehiculos.porUuid(idVehiculo)
    return vehiculo ? etiquetaVehiculo(vehiculo) : []
  })
  return {
    descripcion: articulo.nombre,
    codigoArticulo: articulo.sku,
    numeroParte,
    oem: ficha?.oem_principal ?? '',
    marca: ficha?.marca_pieza ?? '',
    ubicacion: articulo.ubicacion.trim(),
    medidas: [ficha?.medida_pieza, ficha && textoMedidasCriticas(ficha)].filter(Boolean).join(' · '),
    // One that it fits in front and behind is still one.
    aplicaciones: [...new Set(vehiculos)].slice(0, VEHICULOS).join(' / '),
    precioPublico: precioHoy(articulo).pagado,
    // Part numbers are read only where the shop looks for parts by them.
    clave: (moduloEnUso('compatibilidad') && numeroParte) || articulo.sku.trim() || numeroParte,
  }
}

/** "P2-A10" comes after "P2-A9", and what has no place at the end. */
const lugarEnOrden = ({ ubicacion, descripcion }: EtiquetaGaveta) =>
  `${ubicacion ? 0 : 1}${ubicacion} ${descripcion}`.replace(/\d+/g, cifras => cifras.padStart(8, '0'))

/** It has a place or a part number to be found by. */
export const llevaGaveta = (articulo: Articulo): boolean =>
  !articulo.esServicio &&
  Boolean(articulo.ubicacion.trim() || obtenerRefacciones().fichaDe(articulo)?.numero_parte)

/**
 * Of the chosen articles, else of all that have a place or a part number, in the order of the shelves. The till goes on while
 * thousands are gathered.
 */
export async function etiquetasDeGavetas(elegidos?: readonly Articulo[]): Promise<EtiquetaGaveta[]> {
  const lista = buscar('ListaArticulos')
  await Promise.all([lista.carga, obtenerRefacciones().cargar(), cargarCampanas()])
  const halladas: { orden: string; etiqueta: EtiquetaGaveta }[] = []
  for (const articulo of elegidos ?? lista.todos) {
    if (!llevaGaveta(articulo)) continue
    const etiqueta = datosEtiquetaGaveta(articulo)
    halladas.push({ orden: lugarEnOrden(etiqueta), etiqueta })
    await ceder()
  }
  return halladas.sort((a, b) => (a.orden < b.orden ? -1 : 1)).map(({ etiqueta }) => etiqueta)
}
