import { useContext, useId, useLayoutEffect, useRef } from 'react'
import { ContextoEntrada } from '#nav/routes/pagina'
import { type AtajoTeclado, type PorLeer, teclado } from './ControladorTeclado'

export type { AtajoTeclado, PorLeer }

export interface OpcionesAmbito {
  /** Of its section in the guide. */
  titulo?: string
  activo?: boolean
  ocultaBarra?: boolean
  /** Keys that, pressed alone, always go to the focused control. */
  teclasLibres?: readonly string[]
  /** Takes the codes that a scanner types while the cursor is anywhere but in a field for codes. */
  alEscanear?: (codigo: string) => unknown
  /** Keys answer this question only once somebody can have read it. */
  porLeer?: PorLeer
}

/** A failure that nobody caught is told to whoever pressed the key. */
async function intentar<A extends unknown[]>(accion: ((...datos: A) => unknown) | undefined, ...datos: A) {
  try {
    await accion?.(...datos)
  } catch (error) {
    if (!teclado.ganchos.alFallar) throw error
    teclado.ganchos.alFallar(error)
  }
}

const SIN_TECLAS: readonly string[] = []

/**
 * Keys of this page or dialog, for as long as it is in front. Priorities: 10 pages; 20 to 22 modal pages;
 * 25 confirmations; 30 notices, guide, palette. Below 20 they rest while a dialog is open.
 */
export function useAtajos(
  prioridad: number,
  atajos: readonly AtajoTeclado[],
  {
    titulo = '',
    activo = true,
    ocultaBarra = false,
    teclasLibres = SIN_TECLAS,
    alEscanear,
    porLeer,
  }: OpcionesAmbito = {},
): void {
  const id = useId()
  const entrada = useContext(ContextoEntrada)
  const vigentes = useRef({ atajos, alEscanear })
  // With what is on screen, not a moment later: the next key may already be on its way.
  useLayoutEffect(() => {
    vigentes.current = { atajos, alEscanear }
  })

  // The actions are new with every render; the command bar only cares for what it shows.
  const escanea = Boolean(alEscanear)
  const descripcion = JSON.stringify([titulo, prioridad, ocultaBarra, teclasLibres, escanea, atajos])
  // biome-ignore lint/correctness/useExhaustiveDependencies: `descripcion` stands for all of them
  useLayoutEffect(() => {
    if (!activo) return
    teclado.poner({
      id,
      titulo,
      prioridad,
      ocultaBarra,
      teclasLibres,
      porLeer,
      entrada,
      alEscanear: escanea ? codigo => intentar(vigentes.current.alEscanear, codigo) : undefined,
      atajos: atajos.map((atajo, lugar) => ({
        ...atajo,
        accion: () => intentar(vigentes.current.atajos[lugar]?.accion),
      })),
    })
  }, [id, activo, entrada, descripcion])
  useLayoutEffect(() => (activo ? () => teclado.quitar(id) : undefined), [id, activo])
}
