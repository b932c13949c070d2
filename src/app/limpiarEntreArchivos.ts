import { vi } from 'vitest'

/**
 * Test files share a process, which halves their time. Each one starts as the program does all the same: with modules
 * that remember nothing, an empty page and the clock of the machine.
 */
vi.useRealTimers()
vi.resetModules()
globalThis.document?.body.replaceChildren()
