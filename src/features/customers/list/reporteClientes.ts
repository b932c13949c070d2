/*
 * Lays out customers as a report with one section, a row for each and a total of what they owe.
 */
import type { DocumentoReporte } from '#features/documents/DocumentoReporte'
import type { Cliente } from '../Cliente'
import { nombreVisible } from '../textosCliente'

/**
 * Each row is a copy of the customer with `nombre` added, since that column has no field of its
 * own. Only debt is totalled, not credit limits; an empty list gives 0.
 */
export const reporteClientes = (clientes: readonly Cliente[]): DocumentoReporte => ({
  titulo: 'CLIENTES',
  nombreArchivo: 'clientes',
  secciones: [
    {
      titulo: 'Clientes',
      columnas: [
        { clave: 'nombre', etiqueta: 'Nombre', formato: 'texto', ancho: 3 },
        { clave: 'telefonoCliente', etiqueta: 'Teléfono', formato: 'texto', ancho: 1.2 },
        { clave: 'rfcCliente', etiqueta: 'RFC', formato: 'texto', ancho: 1.4 },
        { clave: 'creditoCliente', etiqueta: 'Crédito', formato: 'moneda', ancho: 1.1 },
        { clave: 'deudaCliente', etiqueta: 'Deuda', formato: 'moneda', ancho: 1.1 },
      ],
      filas: clientes.map(cliente => ({ ...cliente, nombre: nombreVisible(cliente) })),
      totales: {
        nombre: 'Total',
        deudaCliente: clientes.reduce((suma, { deudaCliente }) => suma + deudaCliente, 0),
      },
    },
  ],
})
