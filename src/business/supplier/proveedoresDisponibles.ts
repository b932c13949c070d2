import { tieneAlguno } from '#nav/access/permisos'

/** Whether papers and products name a supplier here. */
export const proveedoresDisponibles = (): boolean =>
  tieneAlguno(['mod.proveedores', 'pag.proveedores.listar'])
