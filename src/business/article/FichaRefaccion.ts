import {
  leerBandera,
  leerDecimalOpcional,
  leerEnteroFlexible,
  leerObjeto,
  leerRealFlexible,
  leerTexto,
  textoONulo,
} from '#data/database/valores'

/** The technical part sheet of one product. */
export interface FichaRefaccion {
  readonly idArticulo: number
  readonly numero_parte: string
  readonly oem_principal: string
  readonly marca_pieza: string
  readonly es_universal: boolean
  readonly idArticuloPadre?: number
  readonly posicion_pieza?: string
  readonly medida_pieza: string
  readonly origen_calidad?: string
  readonly especificaciones_tecnicas: Readonly<Record<string, number | string>>
  readonly ubicacion_pasillo: string
  readonly ubicacion_anaquel: string
  readonly ubicacion_nivel: string
  readonly ubicacion_gaveta: string
  readonly precio_mecanico?: number
  readonly precio_taller?: number
  readonly precio_mayoreo_refac?: number
  readonly requiere_casco: boolean
  readonly importe_casco: number
  readonly tipo_garantia: string
  readonly dias_garantia?: number
  readonly unidad_compra: string
  /** Sale units in one purchase package. */
  readonly factor_conversion: number
}

const enMayusculas = (valor: unknown) => leerTexto(valor).trim().toUpperCase()

function leerMedidas(valor: unknown): Record<string, number | string> {
  const pares = Object.entries(leerObjeto(valor)).map(([clave, medida]) => [
    clave.trim(),
    typeof medida === 'number' ? medida : leerTexto(medida).trim(),
  ])
  return Object.fromEntries(pares.filter(([clave, medida]) => clave !== '' && medida !== ''))
}

/** Odd values never fail. Each key may also come in camelCase. */
export function leerFichaRefaccion(valor: unknown, idArticulo = 0): FichaRefaccion {
  const json = leerObjeto(valor)
  const de = (clave: string) =>
    json[clave] ?? json[clave.replace(/_(\w)/g, (_, letra) => letra.toUpperCase())]
  const factor = leerDecimalOpcional(json.factor_conversion ?? json.factorConversionCompra) ?? 1
  return {
    idArticulo: leerEnteroFlexible(json.idArticulo) ?? idArticulo,
    numero_parte: enMayusculas(de('numero_parte')),
    oem_principal: enMayusculas(de('oem_principal')),
    marca_pieza: enMayusculas(de('marca_pieza')),
    es_universal: leerBandera(de('es_universal')),
    idArticuloPadre: leerEnteroFlexible(json.idArticuloPadre),
    posicion_pieza: textoONulo(de('posicion_pieza')),
    medida_pieza: enMayusculas(de('medida_pieza')),
    origen_calidad: textoONulo(de('origen_calidad')),
    especificaciones_tecnicas: leerMedidas(de('especificaciones_tecnicas')),
    ubicacion_pasillo: enMayusculas(de('ubicacion_pasillo')),
    ubicacion_anaquel: enMayusculas(de('ubicacion_anaquel')),
    ubicacion_nivel: enMayusculas(de('ubicacion_nivel')),
    ubicacion_gaveta: enMayusculas(de('ubicacion_gaveta')),
    precio_mecanico: leerRealFlexible(de('precio_mecanico')),
    precio_taller: leerRealFlexible(de('precio_taller')),
    precio_mayoreo_refac: leerRealFlexible(de('precio_mayoreo_refac')),
    requiere_casco: leerBandera(de('requiere_casco')),
    importe_casco: leerRealFlexible(de('importe_casco')) ?? 0,
    tipo_garantia: textoONulo(de('tipo_garantia')) ?? 'normal',
    dias_garantia: leerEnteroFlexible(de('dias_garantia')),
    unidad_compra: enMayusculas(de('unidad_compra')),
    factor_conversion: factor > 0 ? factor : 1,
  }
}
