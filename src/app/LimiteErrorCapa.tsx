import { Component, type ErrorInfo, type ReactNode } from 'react'
import { buscarOpcional } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'

/** What stands beside the pages (a bar, a strip, a tour) and fails is left out: whoever sells goes on. */
export class LimiteErrorCapa extends Component<{ children: ReactNode }, { rota: boolean }> {
  override state = { rota: false }

  static getDerivedStateFromError = () => ({ rota: true })

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    buscarOpcional('ConsolaSistema')?.errorDeVista(error, info)
    mostrarBannerAviso({
      titulo: 'Falta una parte de la pantalla',
      mensaje: 'Puedes seguir trabajando. Volverá cuando abras Tiendora de nuevo.',
      tono: 'aviso',
      segundos: 8,
    })
  }

  override render() {
    return this.state.rota ? null : this.props.children
  }
}
