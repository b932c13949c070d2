import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { conflictosDeEntrada, type EntradaOutbox, esSyncOp } from '#data/sync/EntradaOutbox'
import { nombreOperacion } from '#data/sync/tiposOperacion'

/** A path, or the key of an operation: nothing that a user would understand. */
const esTecnico = (texto: string) => /[/\\]/.test(texto) || /^[a-z0-9_-]+\.[a-z0-9_.-]+$/i.test(texto)

/** "Abono · Abono $50.00 · A-120" */
export function tituloEntrada(entrada: EntradaOutbox): string {
  const descripcion = leerTexto(leerObjeto(leerJson(entrada.payloadJson)).descripcion).trim()
  const nombre = esSyncOp(entrada) ? nombreOperacion(entrada.op) : 'Operación'
  return descripcion && !esTecnico(descripcion) ? `${nombre} · ${descripcion}` : nombre
}

/** As a price is stored; screens show it with VAT. */
const COLUMNAS: Readonly<Record<string, string>> = { precio: 'precio sin IVA', costo: 'costo sin IVA' }

const nombreColumna = (columna: string) =>
  Object.hasOwn(COLUMNAS, columna) ? COLUMNAS[columna]! : columna.replaceAll('_', ' ')

const valorVisible = (valor: unknown) => leerTexto(valor).trim() || 'vacío'

/** "precio: ganó el servidor (120, no 110)": what others had changed as well. */
export const textoDisputas = (entrada: EntradaOutbox): string =>
  conflictosDeEntrada(entrada)
    .map(({ campo, ganador, valorServidor, valorEquipo }) => {
      const deEquipo = ganador === 'dispositivo'
      if (campo === 'edicion')
        return `artículos y total: quedaron los de ${deEquipo ? 'este' : 'otro'} equipo`
      const [vale, no] = deEquipo ? [valorEquipo, valorServidor] : [valorServidor, valorEquipo]
      const quien = deEquipo ? 'este equipo' : 'el servidor'
      return `${nombreColumna(leerTexto(campo))}: ganó ${quien} (${valorVisible(vale)}, no ${valorVisible(no)})`
    })
    .join(' · ')

const porCodigo: Record<number, string> = {
  401: 'Sin permiso para esta operación',
  403: 'Sin permiso para esta operación',
  404: 'Esta operación aún no está disponible en la nube',
  409: 'Conflicto con el servidor; reintenta más tarde',
  429: 'Demasiados intentos; espera un momento',
}

/** Why an entry wasn't taken, in words for the user. */
export function errorAmigable(error = ''): string {
  const codigo = Number(/HTTP\s*(\d{3})/.exec(error)?.[1] ?? 0)
  if (codigo >= 500) return 'El servidor no pudo completar la solicitud'
  if (porCodigo[codigo]) return porCodigo[codigo]
  if (!error.trim()) return ''
  if (/\(sin_permiso\)/.test(error)) return 'Sin permiso para esta operación'
  if (esTecnico(error) || /https?:\/\//.test(error)) return 'No se pudo completar la operación'
  return error.replace(/\s*\(HTTP\s*\d{3}\)\s*/g, '').trim()
}
