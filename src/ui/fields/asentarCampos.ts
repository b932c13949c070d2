import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'

type Campo = RefObject<HTMLElement | null>

const porAsentar = new Map<Campo, () => Promise<boolean>>()

/**
 * For a field that looks up what was typed once the cursor leaves it: whoever saves meanwhile, or with the cursor still there,
 * waits for `asentar`. It answers false where somebody went back.
 */
export function useAsentar(campo: Campo, asentar: () => Promise<boolean>): void {
  const actual = useRef(asentar)
  useLayoutEffect(() => {
    actual.current = asentar
  })
  useEffect(() => {
    porAsentar.set(campo, () => actual.current())
    return () => void porAsentar.delete(campo)
  }, [campo])
}

/** Whether all that was typed in that part of the page stands for what it names. Whoever saves a form asks this first. */
export async function asentarCampos(parte: Node | null | undefined): Promise<boolean> {
  for (const [campo, asentar] of porAsentar)
    if (campo.current && parte?.contains(campo.current) && !(await asentar())) return false
  return true
}
