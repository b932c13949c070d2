/** What went back to suppliers, but for what was taken back. */
export async function leerDevoluciones() {
  const { obtenerDevoluciones } = await import('./ServicioDevoluciones')
  await obtenerDevoluciones().lineas.carga
  return obtenerDevoluciones().todas.filter(({ canceladaEn }) => !canceladaEn)
}
