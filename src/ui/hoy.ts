import { createAtom } from 'mobx'

let reloj: ReturnType<typeof setTimeout> | undefined
const cambioDeDia = createAtom('hoy', esperarMedianoche, () => clearTimeout(reloj))

function esperarMedianoche() {
  reloj = setTimeout(
    () => {
      cambioDeDia.reportChanged()
      esperarMedianoche()
    },
    new Date().setHours(24, 0, 0, 0) - Date.now() + 100,
  )
}

/** Now; whatever is derived from it is worked out again when the next day begins. */
export function hoy(): Date {
  cambioDeDia.reportObserved()
  return new Date()
}
