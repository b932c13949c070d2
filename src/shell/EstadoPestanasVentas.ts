import { makeAutoObservable } from 'mobx'
import { moduloApagado } from '#nav/access/moduloEnUso'
import { puedeVer, tienePermiso } from '#nav/access/permisos'
import { type Lugar, lugares } from '#nav/routes/lugares'
import {
  abrirRuta,
  cerrarEncimaDelShell,
  ejecutarTrasCuadro,
  limpiarYAbrirRuta,
  navegador,
} from '#nav/routes/navegador'
import { pestanasVentas, type VentasShellTab } from '#nav/routes/pestanasVentas'
import { buscarOpcional } from '#registry'

declare module '#registry' {
  interface Servicios {
    EstadoPestanasVentas: EstadoPestanasVentas
  }
}

/** How the "tab" query of the shell's address names a tab. */
const nombreEnConsulta = (tab: VentasShellTab) => (tab === 'crearVenta' ? 'crear' : tab)

const OTROS_NOMBRES: Record<string, VentasShellTab> = {
  venta: 'venta',
  ventas: 'venta',
  historial: 'venta',
  productos: 'productos',
  producto: 'productos',
  crear: 'crearVenta',
  'crear-venta': 'crearVenta',
  nueva: 'crearVenta',
}

export const pestanaDeTexto = (texto = ''): VentasShellTab =>
  OTROS_NOMBRES[texto.trim().toLowerCase()] ?? 'inicio'

const pestanaDeConsulta = (texto: string | undefined, otra: VentasShellTab): VentasShellTab =>
  texto?.trim() ? pestanaDeTexto(texto) : otra

const lugaresDe = (tab: VentasShellTab) => lugares().filter(lugar => lugar.tab === tab)

/** The place that this tab is now: a car park has a till of its own. */
export const lugarDePestana = (tab: VentasShellTab): Lugar | undefined =>
  lugaresDe(tab).find(({ modulo }) => !moduloApagado(modulo))

/** The till of a car park stands in the place of the shop's own. */
export const conCajaDePatio = (): boolean => lugarDePestana('crearVenta')?.ruta === '/caja-estacionamiento'

/** The business has switched off all that this tab could be. */
const apagada = (tab: VentasShellTab): boolean => lugaresDe(tab).length > 0 && !lugarDePestana(tab)

/** The tab itself, or `inicio` when the user may not see it. */
export function pestanaPermitida(tab: VentasShellTab): VentasShellTab {
  const permitida = {
    inicio: () => true,
    venta: () => puedeVer('ventas'),
    productos: () => puedeVer('articulos'),
    crearVenta: () => tienePermiso('pag.ventas.crear'),
  }[tab]()
  return permitida && !apagada(tab) ? tab : 'inicio'
}

/** Which tab the sales shell shows, and the ways to it from everywhere else. */
export class EstadoPestanasVentas {
  /** Position of the tab shown. */
  indice = 0
  /** A tab's page is built at the first visit and stays from there on. */
  visitadas = new Set<VentasShellTab>(['inicio'])

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /** Follows the user's rights: a tab that is his no longer gives way to the first one. */
  get pestanaActual(): VentasShellTab {
    return pestanaPermitida(pestanasVentas[this.indice] ?? 'inicio')
  }

  /** Shows a tab from wherever the user is: what is open above the shell closes, and what is half done there waits. */
  irAPestanaShell(pedida: VentasShellTab) {
    if (!buscarOpcional('EstadoSesion')?.tieneSesion) return void limpiarYAbrirRuta('/auth-usuarios')
    const tab = pestanaPermitida(pedida)
    const { shell } = navegador
    if (!shell) {
      return void limpiarYAbrirRuta('/', { consulta: tab === 'inicio' ? {} : { tab: nombreEnConsulta(tab) } })
    }
    ejecutarTrasCuadro(() => buscarOpcional('ServicioPendientes')?.dejarEnSegundoPlano())
    cerrarEncimaDelShell()
    ejecutarTrasCuadro(() => {
      shell.fijarDestino(tab === 'inicio' ? {} : { tab: nombreEnConsulta(tab) }, undefined)
      this.mostrar(tab)
    })
  }

  /** By its place in the bar. */
  cambiarSeccionShell(indice: number) {
    this.irAPestanaShell(pestanasVentas[Math.max(0, Math.min(3, indice))]!)
  }

  /** The step back within the shell; false on the first tab. */
  retrocederPestana(): boolean {
    const { pestanaActual } = this
    if (pestanaActual === 'inicio') return false
    this.irAPestanaShell(pestanaActual === 'productos' ? 'inicio' : 'productos')
    return true
  }

  volverAlShell() {
    if (navegador.shell) cerrarEncimaDelShell()
    else void abrirRuta('/')
  }

  /** Follows the tab that the shell's address or its arguments name. */
  aplicarTabDeConsulta() {
    const { shell } = navegador
    const { tab } = (shell?.argumentos ?? {}) as { tab?: unknown }
    const pedida = shell?.consulta.tab?.trim() || (typeof tab === 'string' ? tab : undefined)
    this.mostrar(pestanaPermitida(pestanaDeConsulta(pedida, this.pestanaActual)))
  }

  /** A new shell starts on the first tab, or on the one that it was opened with. */
  reiniciar() {
    this.indice = 0
    this.visitadas.clear()
    this.visitadas.add('inicio')
    this.aplicarTabDeConsulta()
  }

  private mostrar(tab: VentasShellTab) {
    this.indice = pestanasVentas.indexOf(tab)
    this.visitadas.add(tab)
  }
}
