import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { type OpcionesReporteLista, reporteDeLista } from '#business/paper/reporteDeLista'
import { precioConIva } from '#business/price/precioConIva'
import { leerJson, leerLista } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Interruptor } from '#ui/fields/Interruptor'

type Columna = OpcionesReporteLista<Articulo>['columnas'][number]

/** By these names the import reads them back. */
const COLUMNAS: readonly Columna[] = [
  { clave: 'nombre', etiqueta: 'Nombre', ancho: 2.6 },
  { clave: 'codigoBarras', etiqueta: 'Código de barras', ancho: 1.4 },
  { clave: 'sku', etiqueta: 'SKU', ancho: 1.1 },
  { clave: 'nombreDepartamento', etiqueta: 'Departamento', ancho: 1.5 },
  { clave: 'precioCompra', etiqueta: 'Costo sin IVA', ancho: 1.1, formato: 'moneda' },
  {
    clave: 'precioVenta',
    etiqueta: 'Precio con IVA',
    ancho: 1.1,
    formato: 'moneda',
    valor: a => precioConIva(a.precioVenta),
  },
  { clave: 'tasaIva', etiqueta: 'IVA', ancho: 0.6 },
  { clave: 'stock', etiqueta: 'Existencia', ancho: 1.2, formato: 'cantidad' },
]

/** Those that nobody wanted the last time, on this device. */
const SIN_COLUMNAS = 'inventario.sin_columnas'

interface PropsColumnas {
  columnas: readonly Columna[]
  cerrar: (elegidas?: readonly Columna[]) => void
}

function DialogoColumnas({ columnas, cerrar }: PropsColumnas) {
  const [sin, setSin] = useState(
    () => new Set(leerLista(leerJson(plataforma().preferencias.leer(SIN_COLUMNAS)))),
  )
  const elegidas = columnas.filter(({ clave }) => !sin.has(clave))
  const aceptar = () => {
    void plataforma().preferencias.guardar(SIN_COLUMNAS, JSON.stringify([...sin]))
    cerrar(elegidas)
  }
  return (
    <MarcoDialogo
      titulo="Columnas del inventario"
      subtitulo="En el orden y con los filtros que tiene la lista"
      ancho={400}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Continuar', alPresionar: aceptar, deshabilitada: elegidas.length === 0 }}
    >
      {columnas.map(({ clave, etiqueta }) => (
        <Interruptor
          key={clave}
          etiqueta={etiqueta}
          valor={!sin.has(clave)}
          alCambiar={con =>
            setSin(antes => new Set(con ? [...antes].filter(c => c !== clave) : [...antes, clave]))
          }
        />
      ))}
    </MarcoDialogo>
  )
}

export const reporteInventario = (articulos: readonly Articulo[], columnas = COLUMNAS): DocumentoReporte =>
  reporteDeLista(articulos, { titulo: 'Inventario', columnas })

/** The catalogue as the list shows it, with the columns that the user wants; nothing when he leaves. */
export async function pedirInventario(articulos: readonly Articulo[]): Promise<DocumentoReporte | undefined> {
  const visibles = COLUMNAS.filter(({ clave }) => clave !== 'precioCompra' || seVeCosto())
  const columnas = await abrirDialogo<readonly Columna[]>(cerrar => (
    <DialogoColumnas columnas={visibles} cerrar={cerrar} />
  ))
  return columnas && reporteInventario(articulos, columnas)
}
