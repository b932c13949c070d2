/*
 * Tests the print queue against a fake printer that records its blocks and can fail or pause at a
 * chosen point. Jobs are queued, the fake is made to fail, recover or let blocks through, and then
 * the job states, the received bytes and the banner are compared. Fakes with the same `equipo`
 * share one queue, even when they are different objects. The banner lives in the shared `avisos`,
 * outside any single queue. Where the queue looks for a lost printer, fake timers stand in for the
 * waiting.
 */
import { expect, it, vi } from 'vitest'
import { avisos } from '#ui/dialogs/avisos'
import { ColaImpresion, type TrabajoImpresion } from './ColaImpresion'
import type { EnlaceImpresora } from './EnlaceImpresora'
import { secuenciaCancelacion } from './escpos'

/** Keeps what it is sent; each block waits until the test lets it through. */
class ImpresoraFalsa implements EnlaceImpresora {
  recibido: number[][] = []
  cierres = 0
  /** "Out of paper" and the like, at connecting or at the block of that number. */
  falla?: 'conectar' | number
  /**
   * Holds the release of each write that is still waiting; `dejarPasar` calls the oldest.
   */
  private pasos: (() => void)[] = []

  constructor(
    private readonly conPausa = false,
    readonly equipo = 'mostrador',
  ) {}

  async conectar() {
    if (this.falla === 'conectar') throw new Error('sin respuesta')
  }

  async escribir(bloque: Uint8Array) {
    if (this.conPausa) await new Promise<void>(seguir => this.pasos.push(seguir))
    // The number counts blocks over the printer's whole life and not within a job: with 4 received
    // before, 5 fails the second block of the next job.
    if (this.falla === this.recibido.length) throw new Error('sin papel')
    this.recibido.push([...bloque])
  }

  async cerrar() {
    this.cierres++
  }

  /**
   * Waits until a write is pending, as the queue reaches its next block only some microtasks
   * later. Releasing too early would find nothing to call.
   */
  async dejarPasar() {
    await vi.waitFor(() => expect(this.pasos).toHaveLength(1))
    this.pasos.shift()!()
  }
}

/**
 * Block i holds the single byte i, so what was received shows order, gaps and repeats.
 */
const bloques = (cuantos: number) => Array.from({ length: cuantos }, (_, i) => Uint8Array.of(i))
const trabajo = (titulo: string, enlace: EnlaceImpresora, cuantos = 3) => ({
  titulo,
  destino: 'Red',
  bloques: bloques(cuantos),
  enlace,
})
const estados = (cola: ColaImpresion) => cola.trabajos.map(({ estado }) => estado)

it('prints one job after the other, and goes on after one that fails', async () => {
  const fallidos: TrabajoImpresion[] = []
  const cola = new ColaImpresion(fallido => fallidos.push(fallido))
  const [apagada, sinPapel, buena] = [new ImpresoraFalsa(), new ImpresoraFalsa(), new ImpresoraFalsa()]
  apagada.falla = 'conectar'
  sinPapel.falla = 1
  cola.encolar(trabajo('a', apagada))
  cola.encolar(trabajo('b', sinPapel))
  const ultimo = cola.encolar(trabajo('c', buena))
  await vi.waitFor(() => expect(estados(cola)).toEqual(['error', 'error', 'terminado']))
  expect(fallidos.map(t => `${t.datos.titulo} ${t.mensajeError}`)).toEqual(['a sin respuesta', 'b sin papel'])
  // A connection that never came about isn't closed, while one that breaks off during writing is.
  expect([apagada, sinPapel, buena].map(({ cierres }) => cierres)).toEqual([0, 1, 1])
  expect(buena.recibido).toEqual([[0], [1], [2]])
  expect(ultimo.progreso).toBe(1)

  // Its printer is on again.
  apagada.falla = undefined
  await cola.reintentar(cola.trabajos[0]!)
  // The job tried again moves to the end, so the remaining error, that of 'b', now comes first.
  expect([estados(cola), apagada.recibido.length]).toEqual([['error', 'terminado', 'terminado'], 3])
  expect(avisos.banner?.mensaje).toBe('Ya se imprimió: a')
})

it('says no longer that it failed once the same is asked for again', async () => {
  // Without a handler of its own the queue reports failures through the banner, which is what this
  // test looks at.
  const cola = new ColaImpresion()
  const impresora = new ImpresoraFalsa()
  impresora.falla = 'conectar'
  const aviso = 'No se pudo imprimir ticket V-1: sin respuesta'
  cola.encolar(trabajo('ticket V-1', impresora))
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toBe(aviso))
  impresora.falla = undefined
  cola.encolar(trabajo('ticket V-2', impresora))
  await vi.waitFor(() => expect(estados(cola)).toEqual(['error', 'terminado']))
  expect(avisos.banner?.mensaje).toBe(aviso)
  cola.encolar(trabajo('ticket V-1', impresora))
  // No waiting here: the old notice is withdrawn within `encolar`, before it is known how the new
  // job goes.
  expect(avisos.banner?.mensaje).not.toBe(aviso)
})

it('labels go on by themselves once their printer is plugged in again, and not where it only lacks paper', async () => {
  vi.useFakeTimers()
  const cola = new ColaImpresion(() => {})
  const [suelta, sinPapel] = [new ImpresoraFalsa(), new ImpresoraFalsa(false, 'bodega')]
  for (const impresora of [suelta, sinPapel]) {
    // Both stop after two of four labels, so both could go on.
    impresora.falla = 2
    cola.encolar({ ...trabajo('etiquetas', impresora, 4), porArticulo: true })
  }
  await vi.advanceTimersByTimeAsync(100)
  // From here on one printer can't be reached, while the other still connects and fails only at
  // writing. The queue needs to have seen a printer gone before its answer counts as a return.
  suelta.falla = 'conectar'
  await vi.advanceTimersByTimeAsync(20_000)
  expect(estados(cola)).toEqual(['error', 'error'])
  suelta.falla = undefined
  await vi.advanceTimersByTimeAsync(20_000)
  expect(suelta.recibido).toEqual([[0], [1], [2], [3]])
  // Its first search, after 5 s, got an answer at once, which ended the searching without another
  // try.
  expect(sinPapel.recibido).toHaveLength(2)
  vi.useRealTimers()
})

it('labels that were asked for anew once the printer was on come out once', async () => {
  vi.useFakeTimers()
  const cola = new ColaImpresion(() => {})
  const impresora = new ImpresoraFalsa()
  impresora.falla = 'conectar'
  const etiquetas = { ...trabajo('etiquetas', impresora), porArticulo: true }
  cola.encolar(etiquetas)
  // Its blocks differ from the first job's, so asking for those again must not drop this one.
  cola.encolar({ ...etiquetas, bloques: bloques(1) })
  // Takes in the search at 5 s, which fails and marks the printer as gone.
  await vi.advanceTimersByTimeAsync(7000)
  impresora.falla = undefined
  cola.encolar(etiquetas)
  await vi.advanceTimersByTimeAsync(20_000)
  // The new job prints 0, 1, 2 in place of its failed twin, and the last 0 is the other job coming
  // back by itself.
  expect(impresora.recibido).toEqual([[0], [1], [2], [0]])
  vi.useRealTimers()
})

it('labels go on where the paper ended, and a ticket begins anew', async () => {
  const cola = new ColaImpresion(() => {})
  const impresora = new ImpresoraFalsa()
  impresora.falla = 2
  const etiquetas = cola.encolar({ ...trabajo('etiquetas', impresora, 4), porArticulo: true })
  await vi.waitFor(() => expect(etiquetas.estado).toBe('error'))
  impresora.falla = undefined
  // Pressed twice it prints once.
  await Promise.all([cola.reintentar(etiquetas), cola.reintentar(etiquetas)])
  expect(impresora.recibido).toEqual([[0], [1], [2], [3]])
  expect(etiquetas.reintento).toBeUndefined()

  // Four labels are in already: the ticket's first block makes five, and its second one fails.
  impresora.falla = 5
  const ticket = cola.encolar(trabajo('ticket', impresora, 2))
  await vi.waitFor(() => expect(ticket.estado).toBe('error'))
  impresora.falla = undefined
  await cola.reintentar(ticket)
  // The first 0 is from the try that broke off. A ticket isn't resumed halfway, so 0 and 1 follow
  // in full.
  expect(impresora.recibido.slice(4)).toEqual([[0], [0], [1]])
})

it('goes on with labels that somebody has stopped, as when the roll slips', async () => {
  const cola = new ColaImpresion(() => {})
  const impresora = new ImpresoraFalsa(true)
  // With an empty `alCancelar` nothing is written after the stop, so no further block has to be
  // let through.
  const datos = { ...trabajo('etiquetas', impresora), porArticulo: true, alCancelar: new Uint8Array() }
  const etiquetas = cola.encolar(datos)
  await impresora.dejarPasar()
  await vi.waitFor(() => expect(etiquetas.enviados).toBe(1))
  cola.cancelar(etiquetas)
  // Block 1 was already being written when the stop came, so it still counts: 2 of 3.
  await impresora.dejarPasar()
  await vi.waitFor(() => expect(etiquetas.estado).toBe('cancelado'))
  expect([etiquetas.reintento, etiquetas.parada]).toEqual(['Seguir', '2 de 3 artículos'])
  // Not awaited, since it settles only when the job ends, and that takes the `dejarPasar` below.
  void cola.reintentar(etiquetas)
  await impresora.dejarPasar()
  await vi.waitFor(() => expect(etiquetas.estado).toBe('terminado'))
  expect(impresora.recibido).toEqual([[0], [1], [2]])
})

it('stops a job before its next block and lets the paper out', async () => {
  const cola = new ColaImpresion()
  const impresora = new ImpresoraFalsa(true)
  const actual = cola.encolar(trabajo('a', impresora, 10))
  cola.encolar(trabajo('b', impresora))
  await impresora.dejarPasar()
  await vi.waitFor(() => expect(actual.enviados).toBe(1))
  expect(cola.colas).toEqual([{ equipo: 'mostrador', actual, enEspera: 1, urge: true }])
  cola.cancelarTodo()
  await impresora.dejarPasar()
  // The first release finishes the block under way, the second lets the cancel sequence out. The
  // waiting job is cancelled without sending anything.
  await impresora.dejarPasar()
  await vi.waitFor(() => expect(estados(cola)).toEqual(['cancelado', 'cancelado']))
  expect(impresora.recibido).toEqual([[0], [1], [...secuenciaCancelacion]])
})

it('keeps the last 15 finished jobs, and every one that still waits', async () => {
  const cola = new ColaImpresion()
  for (let i = 0; i < 20; i++) {
    // Without blocks a job ends as soon as it has connected and closed.
    const hecho = cola.encolar(trabajo(String(i), new ImpresoraFalsa(), 0))
    await vi.waitFor(() => expect(hecho.estado).toBe('terminado'), { interval: 1 })
  }
  const espera = cola.encolar(trabajo('espera', new ImpresoraFalsa(true)))
  // Old jobs are dropped when another is added: with 20 finished, adding 'espera' leaves 5 to 19.
  expect(cola.trabajos.map(t => t.datos.titulo)).toEqual([
    ...Array.from({ length: 15 }, (_, i) => String(i + 5)),
    'espera',
  ])
  cola.limpiarTerminados()
  expect(cola.trabajos).toEqual([espera])
})

it('prints a ticket while another printer is busy, and keeps those for the same one in their order', async () => {
  const cola = new ColaImpresion()
  const etiquetas = new ImpresoraFalsa(true, 'etiquetas')
  // Its first block is never let through, so this printer stays busy for the whole test.
  const largo = cola.encolar(trabajo('etiquetas', etiquetas, 2000))
  const despues = cola.encolar(trabajo('más etiquetas', etiquetas))
  const ticket = cola.encolar(trabajo('ticket', new ImpresoraFalsa()))
  await vi.waitFor(() => expect(ticket.estado).toBe('terminado'))
  expect([largo.estado, despues.estado]).toEqual(['imprimiendo', 'enCola'])
  // The ticket's printer has only a finished job left, which cancelling doesn't touch, and the
  // other printer isn't reached.
  cola.cancelarTodo('mostrador')
  expect(largo.cancelacionPedida).toBe(false)
})
