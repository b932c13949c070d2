import { ErrorBaseDanada, ErrorDisco } from '../BaseSqlite'

const codigoDe = (error: unknown) => String((error as { code?: unknown } | undefined)?.code ?? '')

export const esDano = (error: unknown) => /^SQLITE_(CORRUPT|NOTADB)/.test(codigoDe(error))

/** What the machine does to a file or a database, in words for the user. Faults of a statement stay as they are. */
export function fallaDisco(error: unknown): unknown {
  const codigo = codigoDe(error)
  if (esDano(error)) return new ErrorBaseDanada('Una parte de los datos de esta tienda está dañada.')
  // Where a database is opened, its index in memory is the first that finds no room.
  if (/^(SQLITE_FULL|SQLITE_IOERR_SHMSIZE|ENOSPC)/.test(codigo))
    return new ErrorDisco(
      'El disco de este equipo está lleno: no se pudo guardar. Libera espacio y vuelve a intentarlo.',
    )
  if (/^(SQLITE_IOERR|EIO)/.test(codigo))
    return new ErrorDisco(
      'El disco de este equipo no respondió. Vuelve a intentarlo; si se repite, revisa el disco.',
    )
  if (/^(SQLITE_(READONLY|CANTOPEN|PERM)|EACCES|EROFS)/.test(codigo))
    return new ErrorDisco('Tiendora no tiene permiso de escribir en la carpeta de sus datos.')
  if (/^SQLITE_BUSY/.test(codigo))
    return new ErrorDisco(
      'Otro programa está usando los datos de Tiendora, como un respaldo o un antivirus. Vuelve a intentarlo en un momento.',
    )
  return error
}
