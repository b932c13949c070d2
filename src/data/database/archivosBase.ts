/** How the file of a business is called. Work without an account has the key "local". */

const prefijo = 'orvan_offline_'
export const CLAVE_SIN_CUENTA = 'local'
/** The single file of early versions. It is taken over by the first business opened, never opened itself. */
export const ARCHIVO_HEREDADO = 'orvan_offline.db'

/** A business key as it may stand in a file name. Two keys are the same business when these are equal. */
export function sanearClaveEmpresa(clave = ''): string {
  const recortada = clave.trim()
  if (/^\.*$/.test(recortada)) return CLAVE_SIN_CUENTA
  const limpia = recortada.replace(/[^a-zA-Z0-9_-]/g, '_')
  return /^_+$/.test(limpia) ? CLAVE_SIN_CUENTA : limpia.slice(0, 80)
}

export const mismaClaveEmpresa = (a?: string, b?: string) => sanearClaveEmpresa(a) === sanearClaveEmpresa(b)

export const nombreArchivoBase = (clave?: string) => `${prefijo}${sanearClaveEmpresa(clave)}.db`

export const esArchivoBase = (archivo: string) =>
  archivo === ARCHIVO_HEREDADO || /^orvan_offline_.+\.db$/.test(archivo)

/** By which the sales of that file are found. It holds nothing that can't be made again. */
export const archivoBusqueda = (archivo: string) => `busqueda_${archivo}`

/** What was sold, line by line, for reports. */
export const archivoLineas = (archivo: string) => `lineas_${archivo}`

/** Which words the texts of its products have. */
export const archivoPalabras = (archivo: string) => `palabras_${archivo}`

/** They follow from the file of a business, and go with it. */
export const archivosDerivados = (archivo: string) =>
  [archivoBusqueda, archivoLineas, archivoPalabras].map(derivado => derivado(archivo))
