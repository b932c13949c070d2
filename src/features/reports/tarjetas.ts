/** Reports that the warehouse's menu shows, too. */
export const TARJETAS = {
  almacen: {
    ruta: '/almacen/reportes',
    color: '#e53935',
    descripcion: 'Existencias, ventas, ingresos y más en PDF o Excel',
  },
  lotes: {
    ruta: '/almacen/utilidad-por-lote',
    color: '#00838f',
    descripcion: 'Ganancia de cada entrada de mercancía',
  },
}
