import type { Lugar } from '#nav/routes/lugares'

/** What the cloud takes from owner and manager alone is offered to nobody else. */
// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/canal-plancito', pagina: () => import('./channels/PantallaCanalesNegocio'), titulo: 'Configura tus canales', icono: 'notifications_outlined', abre: '', ajustes: { orden: 11, titulo: 'A quién avisar', icono: 'notifications', color: '#F9A825' }, busqueda: { titulo: 'A quién llegan los avisos', seccion: 'Canales', palabras: 'whatsapp correo dueño cortes stock codigos autorizacion telefono notificaciones' } },
  { ruta: '/configuracion-whatsapp', pagina: () => import('./recipients/PantallaAvisosWhatsapp'), titulo: 'WhatsApp', icono: 'chat_outlined', abre: '', modulo: 'whatsapp', mosaico: { orden: 23, titulo: 'Avisos WhatsApp', marca: 'whatsapp' }, ajustes: { orden: 11, icono: 'whatsapp', color: '#25D366' }, busqueda: { titulo: 'Configuración de WhatsApp', seccion: 'Canales', palabras: 'mensajes avisos plantillas numero telefono' } },
  { ruta: '/historial-whatsapp', pagina: () => import('./history/PantallaHistorialWhatsapp'), titulo: 'Historial de envíos', icono: 'mark_chat_read_outlined', abre: '', modulo: 'whatsapp', busqueda: { titulo: 'Historial de envíos WhatsApp', seccion: 'Canales', palabras: 'mensajes enviados recibidos avisos' } },
  { ruta: '/configuracion-email', pagina: () => import('./recipients/PantallaCorreo'), titulo: 'Correo', icono: 'email_outlined', abre: '', ajustes: { orden: 12, icono: 'mail_outline', color: '#D84315' }, busqueda: { titulo: 'Configuración de Correo (Email)', seccion: 'Canales', palabras: 'mail smtp gmail enviar mensajes' } },
]
