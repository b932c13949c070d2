import { beforeAll, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { vaciarRegistro } from '#registry'

/** Test files share a process, which halves their time: each one starts without services, pages and clocks of the former. */
beforeAll(() => {
  vi.useRealTimers()
  vaciarRegistro()
  navegador.retirar(navegador.pila)
})
