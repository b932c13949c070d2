/*
 * Turns suppliers into a report with one table and a totals row. It neither filters nor sorts, so
 * the rows keep the caller's order.
 */
import type { DocumentoReporte } from '#features/documents/DocumentoReporte'
import type { Proveedor } from '../Proveedor'

/**
 * The total is net, as negative balances reduce it: 300 and -100 give 200. No suppliers give no
 * rows and a total of 0.
 */
export const reporteProveedores = (proveedores: readonly Proveedor[]): DocumentoReporte => ({
  titulo: 'PROVEEDORES',
  nombreArchivo: 'proveedores',
  secciones: [
    {
      titulo: 'Proveedores',
      columnas: [
        { clave: 'nombre', etiqueta: 'Nombre', formato: 'texto', ancho: 3 },
        { clave: 'telefono', etiqueta: 'Teléfono', formato: 'texto', ancho: 1.2 },
        { clave: 'contacto', etiqueta: 'Contacto', formato: 'texto', ancho: 1.6 },
        { clave: 'rfc', etiqueta: 'RFC', formato: 'texto', ancho: 1.4 },
        { clave: 'deuda', etiqueta: 'Deuda', formato: 'moneda', ancho: 1.1 },
      ],
      filas: proveedores.map(proveedor => ({ ...proveedor })),
      totales: { nombre: 'Total', deuda: proveedores.reduce((suma, { deuda }) => suma + deuda, 0) },
    },
  ],
})
