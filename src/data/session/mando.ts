type Decidir = <T>(hacer: () => T) => T

let abierto = true
let tomado = false

/**
 * Who is in and what he may do is decided by whoever takes this first, once, when the program starts: a line in the
 * browser's console comes too late. Until then anybody may, as tests do.
 */
export function tomarMando(): Decidir {
  if (tomado) throw new Error('Ya hay quien decide quién entra')
  tomado = true
  abierto = false
  return hacer => {
    abierto = true
    try {
      return hacer()
    } finally {
      abierto = false
    }
  }
}

export function exigirMando() {
  if (!abierto) throw new Error('Quién entra y qué puede hacer lo decide la sesión')
}
