/*
 * Connects to the host with the given key and opens the database there with the program's schema.
 */
import { nombreArchivoBase } from '#data/database/archivosBase'
import { esquema } from '#data/database/esquema'
import { conectarPuertos } from '#platform/host/conectarPuertos'

export async function conectar(llave: string) {
  const { bases } = await conectarPuertos({ origen: location.origin, llave })
  return bases.abrir(nombreArchivoBase(), esquema)
}
