/** How many labels each article gets, by its UUID. Whoever counts a shelf is called away; then his counts wait. */

import { leerJson, leerObjeto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { claveBorrador } from '#ui/forms/borradores'
import { copiasValidas, type EtiquetaParaImprimir } from './EtiquetaParaImprimir'

type Cuentas = ReadonlyMap<string, number>

const clave = () => claveBorrador('/etiquetas')

/**
 * Stored counts are checked again on reading; those that don't end up above 0 are left out.
 */
export const leerCuentas = (): Cuentas =>
  new Map(
    Object.entries(leerObjeto(leerJson(plataforma().preferencias.leer(clave()))))
      .map(([uuid, copias]) => [uuid, copiasValidas(Number(copias))] as const)
      .filter(([, copias]) => copias > 0),
  )

export function guardarCuentas(cuentas: Cuentas | undefined) {
  const { preferencias } = plataforma()
  // An empty map is still saved, as `{}`. Just undefined removes the draft and ends the pending
  // form.
  if (cuentas) return void preferencias.guardar(clave(), JSON.stringify(Object.fromEntries(cuentas)))
  void preferencias.quitar(clave())
  buscarOpcional('ServicioPendientes')?.terminarFormulario('/etiquetas')
}

/**
 * With equal sizes one direction is enough; the order of entries doesn't matter.
 */
export const mismasCuentas = (unas: Cuentas, otras: Cuentas): boolean =>
  unas.size === otras.size && [...unas].every(([uuid, copias]) => otras.get(uuid) === copias)

export function contarRecibidas(etiquetas: readonly EtiquetaParaImprimir[]): Cuentas {
  const cuentas = new Map<string, number>()
  // The same article may come twice: 3 and 4 copies add up to 7, and each sum goes through
  // `copiasValidas`. Labels without an article or copies are skipped.
  for (const { articulo, copias } of etiquetas)
    if (articulo && copias) cuentas.set(articulo, copiasValidas((cuentas.get(articulo) ?? 0) + copias))
  return cuentas
}
