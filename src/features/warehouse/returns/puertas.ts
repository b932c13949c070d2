/** What went back to suppliers, but for what was taken back. */
export async function leerDevoluciones() {
  const { obtenerDevoluciones } = await import('./ServicioDevoluciones')
  await obtenerDevoluciones().lineas.carga
  return obtenerDevoluciones().todas.filter(({ canceladaEn }) => !canceladaEn)
}

/** Takes a return to a supplier back once nobody sends it to the cloud again. */
export const retirarDevolucion: typeof import('./cancelarDevolucion').retirarDevolucion = async id =>
  (await import('./cancelarDevolucion')).retirarDevolucion(id)
