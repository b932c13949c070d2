const LARGO_NOMBRE = 60

/** Whoever stands there marks it, and has no name for it. */
export const nombreDeSitio = (direccion = ''): string => {
  const texto = direccion.trim() || 'Sitio'
  return texto.length > LARGO_NOMBRE ? `${texto.slice(0, LARGO_NOMBRE - 3)}…` : texto
}
