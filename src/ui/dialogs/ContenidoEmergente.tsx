import { observer } from 'mobx-react-lite'
import { Component, type ErrorInfo } from 'react'
import type { Entrada } from '#nav/routes/Entrada'
import { AVISO, navegador } from '#nav/routes/navegador'
import { buscarOpcional } from '#registry'
import { avisoError } from './avisos'

interface PropsContenido {
  entrada: Entrada
}

// Follows what the drawing function reads, as any view does.
const Dibujo = observer(
  ({ entrada }: PropsContenido) =>
    entrada.dibujar?.(resultado => navegador.cerrarEntrada(entrada, resultado)) ?? null,
)

/**
 * What a dialog, sheet or modal page draws. One that fails goes away and says so; the page below it, with all that is half done
 * there, stays.
 */
export class ContenidoEmergente extends Component<PropsContenido, { roto: boolean }> {
  override state = { roto: false }

  static getDerivedStateFromError = () => ({ roto: true })

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    const { entrada } = this.props
    navegador.cerrarEntrada(entrada)
    // Another notice would fail like this one.
    if (entrada.nombre === AVISO)
      buscarOpcional('ConsolaSistema')?.errorDeVista(error, {
        ...info,
        donde: `No se pudo mostrar un aviso (${entrada.argumentos})`,
      })
    else void avisoError('Esta ventana no se pudo mostrar. Inténtalo otra vez.', { error })
  }

  override render() {
    return this.state.roto ? null : <Dibujo entrada={this.props.entrada} />
  }
}
