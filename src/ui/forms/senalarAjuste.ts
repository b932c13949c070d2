import { mostrarCampoInvalido } from './mostrarCampoInvalido'

/** A page whose code is still on its way shows its controls a little later. */
const MS_DE_ESPERA = 3000
const DESTELLO = ['rgb(255 183 77 / 0.9)', 'rgb(255 183 77 / 0.9)', 'transparent'].map(color => ({
  boxShadow: `0 0 0 3px ${color}`,
  borderRadius: '10px',
}))

/** Leads whoever searched for a setting to its very control: in view, with the cursor, and framed for a moment. */
export function senalarAjuste(nombre: string, hasta = performance.now() + MS_DE_ESPERA): void {
  const marco = [...document.querySelectorAll(`[data-campo="${CSS.escape(nombre)}"]`)].at(-1)
  if (marco) {
    mostrarCampoInvalido(nombre)
    marco.animate?.(DESTELLO, { duration: 2500, easing: 'ease-in' })
  } else if (performance.now() < hasta) requestAnimationFrame(() => senalarAjuste(nombre, hasta))
}
