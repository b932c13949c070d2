let orden: Intl.Collator | undefined

/** "Talla 2" before "Talla 10", whatever accents and capitals. Made when first used: it takes a slow machine a while. */
export function compararNombres(a: string, b: string): number {
  orden ??= new Intl.Collator('es', { numeric: true, sensitivity: 'base' })
  return orden.compare(a, b)
}
