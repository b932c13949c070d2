/*
 * Reads the recorded price changes of one product and shows them in a dialog, old amount and new
 * amount side by side. Whatever has to be waited for, the changes and perhaps the variants, is
 * awaited before the dialog opens, so the rows are drawn from a list that is already fixed.
 */
import type { Articulo } from '#business/article/Articulo'
import { nombreConVariante } from '#business/article/VarianteProducto'
import { seVeCosto } from '#business/article/visibilidad'
import { costoConIva } from '#business/price/precioConIva'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { FilaLista } from '#ui/lists/FilaLista'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { type CambioPrecio, cambiosDePrecio } from '../cambiosDePrecio'
import { obtenerListaVariantes } from '../ListaVariantes'

/** What a product cost and was sold for before. */
export async function abrirHistorialPrecios({ idUuid, nombre, tasaIva }: Articulo): Promise<void> {
  const todos = await cambiosDePrecio({ articulo: idUuid })
  // Only a change that names a variant makes the variant list necessary; otherwise this stays
  // undefined and the rows take the plain price title.
  const variantes = todos.some(({ variante }) => variante) ? obtenerListaVariantes() : undefined
  await variantes?.carga
  // Filtered before the empty check below: a product with nothing but cost changes shows the empty
  // text to whoever may not see costs.
  const cambios = todos.filter(({ tipo }) => seVeCosto() || tipo !== 'Costo')
  /** As it is typed here. */
  const pagado = (tipo: CambioPrecio['tipo'], monto: number) =>
    formatearDinero(tipo === 'Costo' ? costoConIva({ precioCompra: monto, tasaIva }) : monto)
  void abrirDialogo(cerrar => (
    <MarcoDialogo titulo={nombre} subtitulo="Historial de precios, con IVA" icono="history" cerrar={cerrar}>
      {cambios.length === 0 && 'Sin cambios de precio en este equipo o periodo.'}
      {cambios.map(({ fecha, tipo, variante = '', antes, ahora }) => (
        <FilaLista
          key={fecha + tipo + variante}
          titulo={tipo === 'Costo' ? 'Costo' : nombreConVariante('Precio', variantes?.porUuid(variante))}
          datos={[formatearFechaHora(fecha)]}
          cifra={`${pagado(tipo, antes)} → ${pagado(tipo, ahora)}`}
        />
      ))}
    </MarcoDialogo>
  ))
}
