import { ErrorBaseDanada, ErrorDisco } from '#platform/BaseSqlite'

const codigoDe = (error: unknown) => String((error as { code?: unknown } | undefined)?.code ?? '')

export const esDano = (error: unknown) => /^SQLITE_(CORRUPT|NOTADB)/.test(codigoDe(error))

/** What the machine does to a database, in words for the user. Faults of a statement stay as they are. */
export function fallaSqlite(error: unknown): unknown {
  const codigo = codigoDe(error)
  if (esDano(error)) return new ErrorBaseDanada('Una parte de los datos de esta tienda está dañada.')
  if (/^(SQLITE_FULL|ENOSPC)/.test(codigo))
    return new ErrorDisco(
      'No se guardó: el disco de este equipo está lleno. Libera espacio y vuelve a intentarlo.',
    )
  if (/^(SQLITE_IOERR|EIO)/.test(codigo))
    return new ErrorDisco(
      'El disco de este equipo no respondió. Vuelve a intentarlo; si se repite, revisa el disco.',
    )
  if (/^(SQLITE_(READONLY|CANTOPEN|PERM)|EACCES|EROFS)/.test(codigo))
    return new ErrorDisco('Tiendora no tiene permiso de escribir en la carpeta de sus datos.')
  return error
}
