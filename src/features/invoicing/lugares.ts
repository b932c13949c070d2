import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/configuracion-sat', titulo: 'SAT y facturación', icono: 'receipt_long_outlined', abre: 'mod.empresa pag.empresa.datos', modulo: 'cfdi', mosaico: { orden: 22, titulo: 'Facturación CFDI' }, busqueda: { titulo: 'Facturación, catálogo SAT y constancia fiscal', seccion: 'Configuración', palabras: 'factura facturas cfdi timbrar rfc sello csd hacienda mandar correo' }, pagina: () => import('./settings/PantallaConfiguracionSat') },
]
