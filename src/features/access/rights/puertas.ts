/** What other areas may ask of the rights. */

/** "Cris: Vender y cobrar en la caja, Dar descuentos" */
export const textoPermisos = async (idEmpleado: string, permisos: unknown): Promise<string> =>
  (await import('./textoPermisos')).textoPermisos(idEmpleado, permisos)
