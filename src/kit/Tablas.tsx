/*
 * Draws two virtual tables from one array of generated articles: the whole list with selection,
 * totals and a notice on opening a row, then its first three rows in four columns. The row count
 * comes from `n` in the page's query.
 */
import { useState } from 'react'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { type ColumnaTabla, TablaVirtual } from '#ui/lists/TablaVirtual'
import { type ArticuloMuestra, articulosMuestra } from './datos'

const COLUMNAS: ColumnaTabla<ArticuloMuestra>[] = [
  { clave: 'nombre', etiqueta: 'Nombre', ancho: 3 },
  { clave: 'sku', etiqueta: 'SKU' },
  { clave: 'alta', etiqueta: 'Alta', formato: 'fechaHora' },
  { clave: 'existencia', etiqueta: 'Existencia', formato: 'cantidad' },
  { clave: 'precio', etiqueta: 'Precio', formato: 'moneda' },
]

export function Tablas() {
  // The initializer runs once per mount, so choosing rows redraws the tables with the same array.
  // `?n=200` gives 200 rows; without `n` there are 50,000.
  const [filas] = useState(() =>
    articulosMuestra(Number(new URLSearchParams(location.search).get('n') ?? 50_000)),
  )
  // Holds values of `clave`, not positions: ids start at 1, so 2 marks the second row.
  const [marcadas, setMarcadas] = useState<ReadonlySet<string | number>>(new Set([2]))
  return (
    <div style={{ height: '100%', display: 'flex', flexDirection: 'column', gap: 16 }}>
      <TablaVirtual
        etiqueta="Artículos"
        columnas={COLUMNAS}
        filas={filas}
        clave={fila => fila.id}
        alAbrir={fila => mostrarAviso('Artículo', fila.nombre)}
        seleccion={{ claves: marcadas, alCambiar: setMarcadas }}
        totales={{ nombre: `${filas.length} artículos`, precio: 1_234_567.8 }}
      />
      <TablaVirtual
        etiqueta="Los primeros"
        columnas={COLUMNAS.slice(0, 4)}
        filas={filas.slice(0, 3)}
        clave={fila => fila.id}
        resaltada={fila => fila.id === 2}
        altoMaximo={200}
      />
    </div>
  )
}
