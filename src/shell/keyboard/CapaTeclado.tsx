/*
 * Connects the keys with what they do, and mounts the bar of keys and the layer of letters. The
 * controller reaches these functions only through `teclado.ganchos`, which is filled after the
 * first render; until then a caller has to reckon with an empty hook, as the home page does with
 * `buscar?.()`.
 */
import { useEffect } from 'react'
import { type GanchosTeclado, teclado } from '#nav/keyboard/ControladorTeclado'
import { modoTeclas } from '#nav/keyboard/ModoTeclas'
import { abrirPaleta } from '#shell/search/abrirPaleta'
import { abrirGuia } from './abrirGuia'
import { accionBuscar, accionGuardar, accionNuevo, accionRefrescar } from './accionesRapidas'
import { alternarLetras } from './alternarLetras'
import { BarraComandos } from './BarraComandos'
import { bloqueoRapido } from './bloqueoRapido'
import { CapaModoTeclas } from './CapaModoTeclas'

/** All that helps whoever works with the keyboard. It comes once the program is on screen. */
export function CapaTeclado() {
  useEffect(() => {
    // The object is filled, not replaced, so whoever already holds it gets the hooks too.
    Object.assign(teclado.ganchos, {
      abrirIrA: abrirPaleta,
      abrirGuia,
      alternarPistas: alternarLetras,
      teclaEnPistas: modoTeclas.tecla,
      cerrarPistas: modoTeclas.salir,
      buscar: accionBuscar,
      nuevo: accionNuevo,
      refrescar: accionRefrescar,
      guardar: accionGuardar,
      bloquear: bloqueoRapido,
    } satisfies GanchosTeclado)
  }, [])
  return (
    <>
      <BarraComandos />
      <CapaModoTeclas />
    </>
  )
}
