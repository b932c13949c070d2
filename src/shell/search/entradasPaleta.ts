import { hayAjusteGeneral } from '#features/settings/puertas'
import { type Interruptores, loQueLeFalta, moduloActivo, moduloDelCatalogo } from '#nav/access/modulos'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { cumple, type Requisito } from '#nav/access/permisos'
import {
  buscarPagina,
  comoSeMuestra,
  lugares,
  paginaLista,
  rutaPermitidaPorGuardas,
} from '#nav/routes/lugares'
import type { VentasShellTab } from '#nav/routes/pestanasVentas'
import type { TextosPaleta } from './buscarEnPaleta'

/** A place of the program that the searches lead to. */
export interface EntradaPaleta extends TextosPaleta, Requisito {
  ruta: string
  /** A tab of the shell that is this place: there is one till, not a second one on top of it. */
  tab?: VentasShellTab
  /** The setting there that is meant. */
  ajuste?: string
  icono: string
  /** The switch that must be on. */
  modulo?: string
}

export const entradasPaleta = (): EntradaPaleta[] =>
  lugares().flatMap(lugar =>
    [lugar.busqueda ?? []].flat().map(busqueda => {
      const { palabras, ...entrada } = comoSeMuestra(lugar, busqueda)
      return { ...entrada, palabrasClave: palabras }
    }),
  )

function entradaVisible(entrada: EntradaPaleta, perfil: PerfilAcceso, interruptores: Interruptores): boolean {
  const { ruta, tab, ajuste, modulo } = entrada
  // Without any switches they haven't been read yet.
  const encendido = !modulo || Object.keys(interruptores).length === 0 || moduloActivo(interruptores, modulo)
  return (
    cumple(entrada, perfil) &&
    encendido &&
    rutaPermitidaPorGuardas(ruta, perfil) &&
    (Boolean(tab) || paginaLista(ruta)) &&
    (!ajuste || ruta !== '/configuracion-general' || hayAjusteGeneral(ajuste))
  )
}

/** What its module would bring, were it on; only where that costs the shop none of the others. */
function seEncenderia(entrada: EntradaPaleta, perfil: PerfilAcceso, interruptores: Interruptores): boolean {
  const { ruta, modulo } = entrada
  const { excluye, sinCaptura } = moduloDelCatalogo(modulo ?? '') ?? {}
  const pagina = buscarPagina(ruta)
  return (
    modulo !== undefined &&
    !moduloActivo(interruptores, modulo) &&
    loQueLeFalta(interruptores, modulo).every(otro => !otro.excluye && !otro.sinCaptura) &&
    !excluye &&
    !sinCaptura &&
    pagina?.pagina !== undefined &&
    (!pagina.modulo || pagina.modulo === modulo) &&
    cumple(entrada, perfil)
  )
}

/** For whoever decides about the modules: the places that one of them would add. */
export const entradasPorEncender = (perfil: PerfilAcceso, interruptores: Interruptores): EntradaPaleta[] =>
  Object.keys(interruptores).length > 0 && rutaPermitidaPorGuardas('/modulos-vavo', perfil)
    ? entradasPaleta().filter(entrada => seEncenderia(entrada, perfil, interruptores))
    : []

/** What a user may see, is switched on, and opens; area by area. */
export const entradasVisiblesPaleta = (perfil: PerfilAcceso, interruptores: Interruptores): EntradaPaleta[] =>
  entradasPaleta().filter(entrada => entradaVisible(entrada, perfil, interruptores))
