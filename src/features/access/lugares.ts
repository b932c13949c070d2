import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/auth-usuarios', libre: true, pagina: () => import('#features/access/login/PantallaLogin') },
  { ruta: '/perfil', titulo: 'Perfil', pagina: () => import('#features/access/profile/PantallaPerfil'), icono: 'person_outline', busqueda: { titulo: 'Mi perfil', seccion: 'Cuenta', palabras: 'cuenta foto nombre pin contraseña usuario' } },
  { ruta: '/administracion-usuarios', titulo: 'Usuarios', pagina: () => import('#features/access/users/PantallaUsuarios'), icono: 'manage_accounts_outlined', abre: 'mod.usuarios pag.usuarios.admin acc.usuarios.admin', ajustes: { orden: 3, icono: 'manage_accounts', color: '#7B1FA2' }, busqueda: { titulo: 'Usuarios, vendedores y empleados', seccion: 'Usuarios', palabras: 'agregar nuevo despedir baja quitar administracion usuarios empleados vendedores roles permisos cuentas claves contraseñas cajero trabajador vendedor pin local' } },
  { ruta: '/sesiones-dispositivos', titulo: 'Sesiones', pagina: () => import('#features/access/devices/PantallaDispositivos'), icono: 'devices_other_outlined', abre: 'mod.dispositivos pag.dispositivos.sesiones mod.usuarios pag.usuarios.admin', claves: '', ajustes: { orden: 6, titulo: 'Dispositivos', icono: 'devices_other', color: '#455A64', claves: 'mod.dispositivos pag.dispositivos.sesiones' }, busqueda: { titulo: 'Dispositivos y sesiones', seccion: 'Seguridad', palabras: 'equipos conectados cerrar sesion celulares computadoras' } },
]
