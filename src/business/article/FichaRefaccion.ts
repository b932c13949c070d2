import { leerDecimalOpcional, leerObjeto, leerTexto } from '#data/database/valores'
import { columna, type RegistroDe } from '#data/records/columna'

type MedidasCriticas = Readonly<Record<string, number | string>>

function leerMedidas(valor: unknown): MedidasCriticas {
  const pares = Object.entries(leerObjeto(valor)).map(([clave, medida]) => [
    clave.trim(),
    typeof medida === 'number' ? medida : leerTexto(medida).trim(),
  ])
  return Object.fromEntries(pares.filter(([clave, medida]) => clave !== '' && medida !== ''))
}

export const COLUMNAS_FICHA = {
  id_producto: columna.referencia(),
  /** Of which part it is an oversize, a side or another quality. */
  id_producto_padre: columna.referencia(),
  numero_parte: columna.mayusculas(),
  oem_principal: columna.mayusculas(),
  marca_pieza: columna.mayusculas(),
  es_universal: columna.siNo(),
  posicion_pieza: columna.texto(),
  medida_pieza: columna.mayusculas(),
  origen_calidad: columna.texto(),
  especificaciones_tecnicas: {
    leer: leerMedidas,
    escribir: (medidas: MedidasCriticas) => (Object.keys(medidas).length ? medidas : null),
  },
  /** Trade prices and the deposit are stored as the list price is. */
  precio_mecanico: columna.numeroOpcional(),
  precio_taller: columna.numeroOpcional(),
  precio_mayoreo_refac: columna.numeroOpcional(),
  requiere_casco: columna.siNo(),
  importe_casco: columna.numero(),
  tipo_garantia: columna.clave('normal'),
  dias_garantia: columna.numeroOpcional(),
  unidad_compra: columna.mayusculas(),
  /** Sale units in one purchase package. */
  factor_conversion: {
    leer(valor: unknown) {
      const factor = leerDecimalOpcional(valor) ?? 1
      return factor > 0 ? factor : 1
    },
    escribir: (factor: number) => factor,
  },
}

/** The technical part sheet of one product. Where it lies in the shop is the product's `ubicacion`. */
export type FichaRefaccion = RegistroDe<typeof COLUMNAS_FICHA>
export type DatosFicha = Omit<FichaRefaccion, 'idUuid' | 'id_producto'>
