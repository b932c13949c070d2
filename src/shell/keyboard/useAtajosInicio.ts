import { moduloActivo } from '#nav/access/modulos'
import { perfilActual, puedeVer, tienePermiso } from '#nav/access/permisos'
import { type AtajoTeclado, useAtajos } from '#nav/keyboard/AmbitoAtajos'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { abrirRuta } from '#nav/routes/navegador'
import type { VentasShellTab } from '#nav/routes/pestanasVentas'
import { paginaLista } from '#nav/routes/tablaRutas'
import { buscar } from '#registry'

interface AtajoInicio {
  tecla: string
  etiqueta: string
  /** The switch that must be on. */
  modulo?: string
  permitido?: () => boolean
  /** Where it leads: a tab of the shell, or a page. */
  tab?: VentasShellTab
  ruta?: string
}

// biome-ignore format: a table
const ATAJOS: readonly AtajoInicio[] = [
  { tecla: 'F2', etiqueta: 'Nueva Venta', modulo: 'nueva_venta', permitido: () => tienePermiso('pag.ventas.crear'), tab: 'crearVenta' },
  { tecla: 'F3', etiqueta: 'Buscar opción' },
  { tecla: 'F4', etiqueta: 'Productos', modulo: 'productos', permitido: () => puedeVer('articulos'), tab: 'productos' },
  { tecla: 'F5', etiqueta: 'Historial', modulo: 'historial_ventas', permitido: () => puedeVer('ventas'), tab: 'venta' },
  { tecla: 'F6', etiqueta: 'Clientes', modulo: 'clientes', permitido: () => tienePermiso('mod.clientes') || tienePermiso('pag.clientes.listar'), ruta: '/listar-clientes' },
  { tecla: 'F7', etiqueta: 'Cobranza', modulo: 'cobranza', permitido: () => perfilActual().cobra, ruta: '/cobranza' },
  { tecla: 'F10', etiqueta: 'Configuración', ruta: '/configuracion' },
]

/** The function keys that work on the home screen now: by rights, switches, and whether there is a page to open. */
export function atajosInicio(): AtajoTeclado[] {
  const { interruptores } = buscar('ServicioModulos')
  return ATAJOS.filter(
    ({ modulo, permitido, ruta }) =>
      (!modulo || moduloActivo(interruptores, modulo)) &&
      (permitido?.() ?? true) &&
      (!ruta || paginaLista(ruta)),
  ).map(({ tecla, etiqueta, tab, ruta }) => ({
    tecla,
    etiqueta,
    accion: () => {
      if (tab) buscar('EstadoPestanasVentas').irAPestanaShell(tab)
      else if (ruta) void abrirRuta(ruta)
      else teclado.ganchos.buscar?.()
    },
  }))
}

/** Inside an `observer`, for as long as the home screen shows. */
export const useAtajosInicio = () => useAtajos(10, atajosInicio(), { titulo: 'Inicio' })
