import { beforeAll, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { vaciarRegistro } from '#registry'
import { avisos } from '#ui/dialogos/avisos'

/** Test files share a process, which halves their time: each one starts without services, pages, notices and clocks of the former. */
beforeAll(() => {
  vi.useRealTimers()
  vaciarRegistro()
  navegador.retirar(navegador.pila)
  if (avisos.banner) avisos.quitar(avisos.banner.id)
})
