import path from 'node:path'

/** How the data folder is laid out. */
export const carpetasDeDatos = (datos: string) => ({
  bases: path.join(datos, 'bases'),
  archivos: path.join(datos, 'archivos'),
  secretos: path.join(datos, 'secretos'),
})
