import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/configuracion-whatsapp', titulo: 'WhatsApp', icono: 'chat_outlined', abre: 'mod.whatsapp pag.whatsapp.config', modulo: 'whatsapp', mosaico: { orden: 23, titulo: 'Avisos WhatsApp', marca: 'whatsapp' }, ajustes: { orden: 11, icono: 'whatsapp', color: '#25D366' }, busqueda: { titulo: 'Configuración de WhatsApp', seccion: 'Canales', palabras: 'mensajes avisos plantillas numero telefono' } },
  { ruta: '/historial-whatsapp', icono: 'mark_chat_read_outlined', abre: 'mod.whatsapp pag.whatsapp.config', modulo: 'whatsapp', busqueda: { titulo: 'Historial de envíos WhatsApp', seccion: 'Canales', palabras: 'mensajes enviados recibidos avisos' } },
  { ruta: '/configuracion-email', titulo: 'Correo', icono: 'email_outlined', abre: 'mod.correo pag.correo.config', ajustes: { orden: 12, icono: 'mail_outline', color: '#D84315' }, busqueda: { titulo: 'Configuración de Correo (Email)', seccion: 'Canales', palabras: 'mail smtp gmail enviar mensajes' } },
]
