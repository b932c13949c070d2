/*
 * Connects the keyboard controller with the actions it can start, and draws the command bar and
 * the letter hints. The controller calls hooks and needs no import of those actions; they are
 * filled in once, after the first render.
 */
import { useEffect } from 'react'
import { abrirPaleta } from '#nav/search/abrirPaleta'
import { abrirGuia } from './abrirGuia'
import { accionBuscar, accionGuardar, accionNuevo, accionRefrescar } from './accionesRapidas'
import { BarraComandos } from './BarraComandos'
import { bloqueoRapido } from './bloqueoRapido'
import { CapaModoTeclas } from './CapaModoTeclas'
import { type GanchosTeclado, teclado } from './ControladorTeclado'
import { modoTeclas } from './ModoTeclas'

/** All that helps whoever works with the keyboard. It comes once the program is on screen. */
export function CapaTeclado() {
  useEffect(() => {
    // Assigning into the existing object leaves hooks set elsewhere, such as conoceCodigo, in
    // place.
    Object.assign(teclado.ganchos, {
      abrirIrA: abrirPaleta,
      abrirGuia,
      alternarPistas: modoTeclas.alternar,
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
