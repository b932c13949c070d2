import { leerTexto } from '#data/database/valores'
import { leerFilasEspejo } from '#data/sync/filas'
import { leerVariante, type VarianteProducto } from './VarianteProducto'

/** The sizes and colours of all products, as the synchronisation keeps them on this device. */
export const listarVariantes = (): VarianteProducto[] =>
  leerFilasEspejo('producto_variantes')
    .filter(fila => !leerTexto(fila.borrado_en).trim())
    .map(leerVariante)
