import { quienTieneCodigo } from '../articuloConCodigo'

const VACIAS = /^(DE|LA|EL|LOS|LAS|UN|UNA|Y|O|CON|PARA|POR|EN|DEL|AL|A|THE|OF|AND|OR|MAS|SIN|QUE|SU|SUS)$/

/** What a product's own key begins with: "Tornillo hexagonal" → TORN. */
export function prefijoSku(nombre: string): string {
  const piezas = nombre
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toUpperCase()
    .replace(/[^A-Z0-9\s]/g, ' ')
    .split(/\s+/)
    .map(pieza => pieza.replace(/[^A-Z]/g, ''))
  const primera = piezas.find(pieza => pieza.length > 1 && !VACIAS.test(pieza))
  if (primera) return primera.length > 5 ? primera.slice(0, 4) : primera
  return piezas.join('').slice(0, 4) || 'ART'
}

/** A key that no product, size or kit has yet. */
export function sugerirSku(nombre: string): string {
  const prefijo = prefijoSku(nombre)
  let n = 1
  while (quienTieneCodigo(`${prefijo}${n}`)) n++
  return `${prefijo}${n}`
}
