import { plataforma } from '#platform/Plataforma'

const CLAVE = 'ux.novedades_version_vista'

/** The build whose news were read here, or with which this device began; nothing where nobody wrote it down. */
export function versionDeNovedadesVistas(): number | undefined {
  const vista = plataforma().preferencias.leer(CLAVE)
  return typeof vista === 'number' ? vista : undefined
}

/** Also for whoever begins with this build: nothing in it is new to him. */
export function guardarNovedadesVistas(): Promise<void> {
  const { preferencias, sistema } = plataforma()
  return preferencias.guardar(CLAVE, sistema.version.compilacion)
}
