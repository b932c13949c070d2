/** "ABC-123 ABC123": who looks for a plate seldom types its hyphens. */
export const placaBuscable = (placa: string): string => {
  const seguida = placa.replace(/[\s-]+/g, '')
  return seguida === placa ? placa : `${placa} ${seguida}`
}
