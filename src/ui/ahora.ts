import { createAtom } from 'mobx'

const PASO_MS = 15_000

let reloj: ReturnType<typeof setInterval> | undefined
const paso = createAtom(
  'ahora',
  () => {
    reloj = setInterval(() => paso.reportChanged(), PASO_MS)
  },
  () => clearInterval(reloj),
)

/** Now; whatever is derived from it and looked at is worked out again a few times a minute. */
export function ahora(): Date {
  paso.reportObserved()
  return new Date()
}
