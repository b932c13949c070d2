import { acotar } from '#data/database/valores'
import type { EnlaceNiimbot } from './EnlaceNiimbot'
import { type FilasEtiqueta, PUNTOS_CABEZAL, paquetesDeFilas } from './filas'
import { deDosBytes, dosBytes } from './paquetes'

export interface Trabajo {
  readonly filas: FilasEtiqueta
  readonly copias: number
  /** 1 to 3. */
  readonly oscuridad: number
  /** How many have come out. */
  readonly alAvanzar: (impresas: number) => void
}

const pausa = (ms: number) => new Promise(seguir => setTimeout(seguir, ms))

/** So many rows fit into the printer's memory before it needs a breath. */
const PAQUETES_SEGUIDOS = 16
const INTENTOS_PAGINA = 60

/** Some models know only the longer way to begin a job; they refuse the other one, or say nothing. */
async function empezar(enlace: EnlaceNiimbot, copias: number): Promise<boolean> {
  try {
    const [aceptado] = await enlace.preguntar(0x01)
    if (aceptado !== 0) return false
  } catch {
    // The other way tells what is wrong.
  }
  await enlace.preguntar(0x01, [...dosBytes(copias), 0, 0, 0, 0, 0])
  return true
}

async function mandarPagina(enlace: EnlaceNiimbot, filas: FilasEtiqueta, copias: number, larga: boolean) {
  await enlace.preguntar(0x03)
  const medida = [...dosBytes(filas.length), ...dosBytes(PUNTOS_CABEZAL)]
  await enlace.preguntar(0x13, larga ? [...medida, ...dosBytes(copias)] : medida)
  if (!larga) await enlace.preguntar(0x15, dosBytes(copias))
  for (const [i, { codigo, datos }] of paquetesDeFilas(filas).entries()) {
    await enlace.enviar(codigo, datos)
    if (i % PAQUETES_SEGUIDOS === PAQUETES_SEGUIDOS - 1) await pausa(10)
  }
  for (let intento = 0; intento < INTENTOS_PAGINA; intento++) {
    const [aceptada] = await enlace.preguntar(0xe3)
    if (aceptada) return
    await pausa(50)
  }
  throw new Error('La impresora no aceptó la etiqueta.')
}

async function esperarCopias(enlace: EnlaceNiimbot, copias: number, alAvanzar: Trabajo['alAvanzar']) {
  const limite = Date.now() + copias * 5000 + 20_000
  for (let impresas = 0; impresas < copias; ) {
    if (Date.now() > limite) throw new Error('La impresión tardó demasiado; revisa el rollo.')
    await pausa(150)
    const estado = await enlace.preguntar(0xa3)
    if (estado.length < 4) continue
    impresas = deDosBytes(estado[0], estado[1])
    alAvanzar(acotar(impresas, 0, copias))
  }
}

/** One job from its first to its last label. However it ends, the printer is ready for the next one. */
export async function imprimirFilas(
  enlace: EnlaceNiimbot,
  { filas, copias: pedidas, oscuridad, alAvanzar }: Trabajo,
): Promise<void> {
  const copias = acotar(pedidas, 1, 999)
  try {
    await enlace.preguntar(0x21, [acotar(oscuridad, 1, 3)])
    await enlace.preguntar(0x23)
    const larga = await empezar(enlace, copias)
    await mandarPagina(enlace, filas, copias, larga)
    await esperarCopias(enlace, copias, alAvanzar)
  } finally {
    await enlace.preguntar(0xf3).catch(() => {})
  }
}
