import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import type { OpcionesReporteLista } from '#business/paper/reporteDeLista'

/** What is exported of the list of customers. The import reads it back. */
export const exportacionClientes: OpcionesReporteLista<Cliente> = {
  titulo: 'Clientes',
  columnas: [
    { clave: 'nombre', etiqueta: 'Nombre', ancho: 3, valor: nombreVisible },
    // Several shops are known by one alias.
    { clave: 'nombreFacturacion', etiqueta: 'Nombre fiscal', ancho: 2.4 },
    { clave: 'telefonoCliente', etiqueta: 'Teléfono', ancho: 1.2 },
    { clave: 'rfcCliente', etiqueta: 'RFC', ancho: 1.4 },
    { clave: 'creditoCliente', etiqueta: 'Crédito', ancho: 1.1, formato: 'moneda' },
    { clave: 'deudaCliente', etiqueta: 'Deuda', ancho: 1.1, formato: 'moneda', suma: true },
  ],
}
