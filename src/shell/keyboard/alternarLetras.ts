import { modoTeclas } from '#nav/keyboard/ModoTeclas'

const CLASE = 'con-letras'

/** F8. Buttons that show only under the pointer come out first, so that they get a letter, too. */
export function alternarLetras() {
  document.body.classList.add(CLASE)
  modoTeclas.alternar()
  if (!modoTeclas.activo) recogerBotones()
}

export const recogerBotones = () => document.body.classList.remove(CLASE)
