import type { Consulta } from './Entrada'

const SHELL = ['/', '/menu-principal-ventas', '']
const RAIZ = [...SHELL, '/crear-venta', '/caja-estacionamiento', '/listar-articulos']
const PREVIAS = ['/arranque', '/auth-usuarios', '/asistente-inicial']
const SISTEMA = ['/arranque', '/auth-usuarios', '/consola-sistema']
export const MODAL_COMPLETO = 'app-modal-pantalla-completa'
/** The dialog that asks for the terms of use: it stays until somebody accepts them. */
export const ACEPTAR_TERMINOS = 'aceptar-terminos'

/** The path of a route, without its query. */
export const rutaBase = (ruta: string) => ruta.trim().split('?')[0]!.trim()

/** The sales shell, under either of its routes. */
export const esRutaShell = (ruta: string) => SHELL.includes(rutaBase(ruta))
/** The shell and the pages that it also shows as tabs. */
export const esRutaRaiz = (ruta: string) => RAIZ.includes(rutaBase(ruta))
/** Those that come before there is a business. All others stand on its services. */
export const esRutaPrevia = (ruta: string) => PREVIAS.includes(rutaBase(ruta))
export const esRutaDeSistema = (ruta: string) => SISTEMA.includes(rutaBase(ruta))
export const esRutaModalCompleta = (ruta: string) => rutaBase(ruta) === MODAL_COMPLETO

/** Whether a screen may be left in the background to come back to it. */
export const rutaConservable = (ruta: string) =>
  !esRutaRaiz(ruta) && !esRutaDeSistema(ruta) && !esRutaModalCompleta(ruta)

export function leerRuta(ruta: string): { nombre: string; consulta: Consulta } {
  const corte = ruta.indexOf('?')
  const consulta = corte < 0 ? {} : Object.fromEntries(new URLSearchParams(ruta.slice(corte + 1)))
  return { nombre: rutaBase(ruta), consulta }
}

export function escribirRuta(nombre: string, consulta: Consulta): string {
  const texto = new URLSearchParams(consulta).toString()
  return texto ? `${nombre}?${texto}` : nombre
}
