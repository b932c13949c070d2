import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { cumple, type Requisito } from '#nav/access/permisos'

/** One area of the settings. */
interface EntradaConfiguracion extends Requisito {
  titulo: string
  icono: string
  color: string
  ruta: string
}

const CAJA = 'mod.articulos pag.articulos.listar pag.ventas.crear'

// biome-ignore format: a table
const ENTRADAS: readonly EntradaConfiguracion[] = [
  { titulo: 'Ajustes generales', icono: 'tune', color: '#0288D1', ruta: '/configuracion-general' },
  { titulo: 'Datos de empresa', icono: 'business', color: '#3949AB', ruta: '/datos-empresa', claves: 'mod.empresa pag.empresa.datos' },
  { titulo: 'Usuarios', icono: 'manage_accounts', color: '#7B1FA2', ruta: '/administracion-usuarios', claves: '', banderas: ['administraUsuarios'] },
  { titulo: 'Sucursales', icono: 'storefront', color: '#00897B', ruta: '/sucursales', claves: '', banderas: ['administraUsuarios'] },
  { titulo: 'Personal por sucursal', icono: 'badge', color: '#5D4037', ruta: '/personal-sucursal', claves: '', banderas: ['administraUsuarios'] },
  { titulo: 'Dispositivos', icono: 'devices_other', color: '#455A64', ruta: '/sesiones-dispositivos', claves: 'mod.dispositivos pag.dispositivos.sesiones' },
  { titulo: 'Impresoras', icono: 'print', color: '#F57C00', ruta: '/modulo-impresoras-bluetooth' },
  { titulo: 'Lector', icono: 'qr_code_scanner', color: '#6D4C41', ruta: '/lector-codigo', claves: CAJA },
  { titulo: 'Báscula', icono: 'scale', color: '#558B2F', ruta: '/configuracion-bascula', claves: CAJA },
  { titulo: 'Red local / Servidor', icono: 'dns', color: '#00838F', ruta: '/configuracion-red-local' },
  { titulo: 'WhatsApp', icono: 'whatsapp', color: '#25D366', ruta: '/configuracion-whatsapp', claves: 'mod.whatsapp pag.whatsapp.config' },
  { titulo: 'Correo', icono: 'mail_outline', color: '#D84315', ruta: '/configuracion-email', claves: 'mod.correo pag.correo.config' },
  { titulo: 'Inteligencia artificial', icono: 'auto_awesome', color: '#8E24AA', ruta: '/configuracion-ia', claves: '', banderas: ['esSuperAdmin'] },
  { titulo: 'Terminal Mercado Pago', icono: 'point_of_sale', color: '#1976D2', ruta: '/configuracion-mercadopago', claves: '' },
  { titulo: 'Asistente inicial', icono: 'rocket_launch', color: '#C2185B', ruta: '/asistente-inicial' },
  { titulo: 'Ayuda', icono: 'help', color: '#0097A7', ruta: '/ayuda' },
  { titulo: 'Sincronización', icono: 'cloud_sync', color: '#1565C0', ruta: '/sincronizacion' },
  { titulo: 'Privacidad', icono: 'privacy_tip', color: '#2E7D32', ruta: '/configuracion-privacidad' },
  { titulo: 'Consola del sistema', icono: 'terminal', color: '#37474F', ruta: '/consola-sistema' },
  { titulo: 'Consola GPS', icono: 'gps_fixed', color: '#C62828', ruta: '/gps-log' },
]

/** What a user may set up, in the order of the menu. */
export const entradasPermitidas = (perfil: PerfilAcceso): EntradaConfiguracion[] =>
  ENTRADAS.filter(entrada => cumple(entrada, perfil))
