import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/lector-codigo', titulo: 'Lector de código', icono: 'qr_code_scanner', ajustes: { orden: 8, titulo: 'Lector', icono: 'qr_code_scanner', color: '#6D4C41', claves: 'mod.articulos pag.articulos.listar pag.ventas.crear' }, busqueda: { titulo: 'Lector de código de barras', seccion: 'Herramientas', palabras: 'escaner pistola scanner camara verificador precio' }, pagina: () => import('./reader/PantallaLector') },
  { ruta: '/configuracion-bascula', titulo: 'Báscula', icono: 'scale_outlined', claves: 'mod.articulos pag.articulos.listar pag.ventas.crear', ajustes: { orden: 9, icono: 'scale', color: '#558B2F' }, busqueda: { seccion: 'Configuración', palabras: 'bascula peso kilos gramos balanza pesar granel serial usb bluetooth torrey rhino tara ean13' }, pagina: () => import('./scale/PantallaBascula') },
  { ruta: '/pantalla-cliente', titulo: 'Pantalla del cliente', icono: 'tv', ajustes: { orden: 19, icono: 'tv', color: '#00838F', claves: 'mod.ventas pag.ventas.crear' }, busqueda: { seccion: 'Configuración', palabras: 'segunda pantalla monitor visor torre cliente total cambio' }, enRedLocal: true, pagina: () => import('./display/PantallaPantallaCliente') },
]
