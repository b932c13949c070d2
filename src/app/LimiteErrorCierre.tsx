import { Component, type ErrorInfo, type ReactNode } from 'react'
import { buscarOpcional } from '#registry'

/** Twice within this time: drawing again doesn't help. */
const SEGUIDAS_MS = 1000

/**
 * A page that fails while it closes has no place of its own any more in which to say so, and would take the whole
 * window along. Drawing the others once more is all that it takes.
 */
export class LimiteErrorCierre extends Component<{ children: ReactNode }> {
  private ultima = Number.NEGATIVE_INFINITY

  static getDerivedStateFromError() {
    return {}
  }

  override state = {}

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    const seguida = performance.now() - this.ultima < SEGUIDAS_MS
    this.ultima = performance.now()
    if (seguida) throw error
    buscarOpcional('ConsolaSistema')?.errorDeVista(error, { ...info, donde: 'Al cerrar una pantalla' })
  }

  override render() {
    return this.props.children
  }
}
