import { leerFechaFlexible } from '#data/database/valores'
import { type CambioFila, soloCambios } from './filasPendientes'

/**
 * A column that was changed here, and by somebody else. What the cloud took after ours was made holds: it knows when a change
 * came, not when it was made.
 */
interface Disputa extends Record<string, unknown> {
  campo: string
  ganador: 'servidor' | 'dispositivo'
  valorServidor: unknown
  valorEquipo: unknown
}

/** What waits here for its upload, and when it was done by the cloud's clock. */
interface Nuestra {
  fila: CambioFila
  ms: number
}

const esNumero = (valor: unknown) =>
  typeof valor === 'number' || (valor !== '' && Number.isFinite(Number(valor)))

/** The cloud may write a value in another way than we did. */
export const mismo = (a: unknown, b: unknown) => {
  const [una, otra] = [a ?? '', b ?? '']
  if (JSON.stringify(una) === JSON.stringify(otra)) return true
  return (
    typeof una !== 'boolean' &&
    typeof otra !== 'boolean' &&
    esNumero(una) &&
    esNumero(otra) &&
    Number(una) === Number(otra)
  )
}

/** What two people wrote about the same work at once stays, one below the other. */
export const SE_JUNTAN: Readonly<Record<string, readonly string[]>> = {
  crm_servicios: ['informe', 'observaciones_trabajo'],
}

/** Days and counts that the program keeps by itself on each device: the furthest holds. */
const AVANZAN: readonly string[] = ['repeticiones_generadas', 'ultima_generada']

/**
 * What is typed as one thing: an amount, how much of it is VAT, and its words. Where somebody else's later one holds, it does so whole: his
 * amount would have our VAT in it.
 */
const SE_ESCRIBEN_JUNTAS: Readonly<Record<string, readonly string[]>> = {
  abonos: ['tipo', 'monto', 'iva', 'nota', 'texto_captura'],
  movimientos_deuda: ['tipo', 'monto', 'nota', 'texto_captura'],
}

/** Marks that the program sets by itself: nobody wants to read whose holds. */
export const CALLADAS: readonly string[] = ['id_usuario_bloqueo', 'bloqueo_hasta']

const masLejos = (uno: unknown, otro: unknown) => {
  const despues = esNumero(uno) && esNumero(otro) ? Number(uno) > Number(otro) : String(uno) > String(otro)
  return despues ? uno : otro
}

const juntar = (suyo: unknown, nuestro: unknown) => {
  const [uno, otro] = [String(suyo ?? ''), String(nuestro ?? '')]
  if (!uno || otro.includes(uno)) return otro
  if (!otro || uno.includes(otro)) return uno
  return [uno, otro].some(texto => /<\w/.test(texto)) ? `${uno}<hr>${otro}` : `${uno}\n\n${otro}`
}

/**
 * When a row was deleted. Whoever deletes and tells that it was still there (`antes`) takes nobody's work away: where the row changed
 * in the cloud after that, it stays.
 */
export const BORRADO = 'borrado_en'

/** Names the version of a row whose columns hold together: they all win, or none. */
export const EDICION = 'edicion'
const CON_VERSIONES = ['ventas', 'venta_detalle']

const sinVersion = (nuestras: readonly Nuestra[]) => nuestras.filter(({ fila }) => !(EDICION in fila.campos))

/**
 * The cloud's row with our unsent changes on top, oldest first, and the columns that others changed as well. `sobran` are
 * columns that needn't be sent any more: those of a new row that the cloud has by now, or of a version that lost.
 */
export function resolverFila({ tabla, campos: suyos }: CambioFila, nuestras: readonly Nuestra[]) {
  const campos = { ...suyos }
  const disputas: Disputa[] = []
  const sobran: string[] = []
  const juntados: { campo: string; valor: unknown; suyo: unknown }[] = []
  const cambioSuyo = leerFechaFlexible(suyos.actualizado_en)?.getTime() ?? Number.NEGATIVE_INFINITY
  let vigentes = nuestras
  const nombres = new Set(nuestras.flatMap(({ fila }) => Object.keys(fila.campos)))
  // Their columns hold together, and so does what is told of their lines.
  const conVersiones = CON_VERSIONES.includes(tabla) || EDICION in suyos || nombres.has(EDICION)
  for (const campo of [...nombres].sort((a, b) => Number(b === EDICION) - Number(a === EDICION))) {
    const conCampo = vigentes.filter(({ fila }) => campo in fila.campos)
    const deCampo = conCampo.filter(({ fila }) => campo in soloCambios(fila))
    const valorEquipo = conCampo.at(-1)?.fila.campos[campo]
    const valorServidor = suyos[campo]
    // A table may tell all its columns of a row of which it knows no more than that it was cancelled.
    const seTiene = campo in suyos && (valorServidor !== null || (valorEquipo ?? null) === null)
    if (!deCampo.length && (seTiene || !conCampo.length)) {
      sobran.push(campo)
      // Somebody else's version is there: what it says may come in parts, and none of ours is to fill the gaps.
      if (campo === EDICION && !mismo(valorEquipo, valorServidor)) vigentes = sinVersion(vigentes)
      continue
    }
    const previos = deCampo.map(({ fila }) => fila.antes)
    // Of a new row the cloud may know no more than that it was cancelled.
    const sinContar = !conVersiones && valorServidor === null && conCampo.some(({ fila }) => fila.nueva)
    const seSabe =
      (campo in suyos && !sinContar) || (campo === EDICION && !deCampo.some(({ fila }) => fila.nueva))
    const vaConEdicion = campo !== EDICION && deCampo.some(({ fila }) => EDICION in fila.campos)
    const sigue =
      campo === BORRADO &&
      Boolean(valorEquipo) &&
      !valorServidor &&
      deCampo.some(({ fila }) => !fila.nueva && fila.antes && BORRADO in fila.antes)
    const masTarde = cambioSuyo > Math.max(...deCampo.map(({ ms }) => ms))
    if (sigue && masTarde) {
      disputas.push({ campo, ganador: 'servidor', valorServidor, valorEquipo })
      continue
    }
    const disputado =
      deCampo.length > 0 &&
      !vaConEdicion &&
      seSabe &&
      previos.every(antes => antes && campo in antes && !mismo(antes[campo], valorServidor)) &&
      (conVersiones ||
        !deCampo.some(({ fila }) => fila.entretanto?.[campo]?.some(valor => mismo(valor, valorServidor)))) &&
      !mismo(valorEquipo, valorServidor)
    const unir = SE_JUNTAN[tabla]?.includes(campo) ? juntar : AVANZAN.includes(campo) && masLejos
    if (disputado && unir) {
      const valor = unir(valorServidor ?? '', valorEquipo ?? '')
      campos[campo] = valor
      juntados.push({ campo, valor, suyo: valorServidor })
      continue
    }
    const ganador = disputado && masTarde ? 'servidor' : 'dispositivo'
    if (ganador === 'dispositivo') campos[campo] = valorEquipo
    else if (campo === EDICION) vigentes = sinVersion(vigentes)
    if (disputado) disputas.push({ campo, ganador, valorServidor, valorEquipo })
  }
  const juntas = SE_ESCRIBEN_JUNTAS[tabla] ?? []
  if (disputas.some(({ campo, ganador }) => ganador === 'servidor' && juntas.includes(campo)))
    for (const campo of juntas) {
      const conCampo = nuestras.filter(({ fila }) => campo in fila.campos)
      if (!(campo in suyos) || !conCampo.length || conCampo.some(({ ms }) => ms >= cambioSuyo)) continue
      campos[campo] = suyos[campo]
      sobran.push(campo)
    }
  return { campos, disputas, sobran, juntados }
}

export type Resuelta = ReturnType<typeof resolverFila>

/** Our change as it still has to be sent. */
export function trasDisputas(fila: CambioFila, resuelta?: Resuelta): CambioFila {
  if (!resuelta) return fila
  const [campos, antes] = [{ ...fila.campos }, { ...fila.antes }]
  for (const campo of resuelta.sobran) delete campos[campo]
  for (const { campo, valor, suyo } of resuelta.juntados)
    if (campo in campos) {
      campos[campo] = valor
      // Theirs is in it now: only what somebody writes after that is joined again.
      antes[campo] = suyo ?? null
    }
  for (const { campo, ganador, valorServidor } of resuelta.disputas) {
    if (ganador === 'servidor') delete campos[campo]
    // Stored as JSON, nothing would be no change at all.
    if (campo in antes) antes[campo] = valorServidor ?? null
  }
  return { ...fila, campos, antes }
}
