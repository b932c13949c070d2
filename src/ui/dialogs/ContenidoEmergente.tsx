import { observer } from 'mobx-react-lite'
import { Component, type ReactNode } from 'react'
import { avisoError } from './avisos'

interface PropsContenido {
  dibujar: () => ReactNode
  cerrar: () => void
}

// Follows what the drawing function reads, as any view does.
const Dibujo = observer(({ dibujar }: Pick<PropsContenido, 'dibujar'>) => dibujar())

/** A dialog that fails goes away and says so; the page below it, with all that is half done there, stays. */
export class ContenidoEmergente extends Component<PropsContenido, { roto: boolean }> {
  override state = { roto: false }

  static getDerivedStateFromError = () => ({ roto: true })

  override componentDidCatch(error: unknown) {
    this.props.cerrar()
    void avisoError('Esta ventana no se pudo mostrar. Inténtalo otra vez.', { error })
  }

  override render() {
    return this.state.roto ? null : <Dibujo dibujar={this.props.dibujar} />
  }
}
