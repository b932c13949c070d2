import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { buscarOpcional } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Icono } from '#ui/text/Icono'

interface Props {
  claveModulo: string
  tituloModulo: string
  /** Also runs when the module is tried again. */
  alReintentar?: () => void
  /** Stands above the card: the page's own bar, with the way out, failed with the rest of it. */
  encabezado?: ReactNode
  children: ReactNode
}

const Centro = styled('div')(({ theme: { palette } }) => ({
  flex: 1,
  display: 'grid',
  placeItems: 'center',
  '& > .tarjeta': { maxWidth: 420, margin: 16, padding: 20, textAlign: 'center' },
  '& .icono': { color: palette.warning.main },
  '& h2': { margin: '12px 0 6px', fontSize: 16, fontWeight: 700 },
  '& p': { margin: '0 0 16px', fontSize: 13, color: palette.text.secondary },
}))

/** A page that fails shows this card in its place; the rest of the till goes on. */
export class LimiteErrorModulo extends Component<Props, { error?: unknown }> {
  override state: { error?: unknown } = {}

  static getDerivedStateFromError(error: unknown) {
    return { error: error ?? new Error('Falla sin detalle') }
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    const donde = `VavoErrorBoundary[${this.props.claveModulo}]`
    buscarOpcional('ConsolaSistema')?.errorDeVista(error, { ...info, donde })
  }

  reintentar = () => {
    this.props.alReintentar?.()
    this.setState({ error: undefined })
  }

  override render() {
    const { claveModulo, tituloModulo, encabezado, children } = this.props
    if (!this.state.error) return children
    return (
      <>
        {encabezado}
        <Centro role="alert">
          <Card className="tarjeta">
            <Icono nombre="warning_rounded" tamano={42} />
            <h2>El módulo {tituloModulo} tuvo un problema</h2>
            <p>El resto de tu punto de venta sigue operando con normalidad.</p>
            <span data-clave={`btnReintentarModulo_${claveModulo}`}>
              <Boton etiqueta="Reintentar módulo" icono="refresh_rounded" alPresionar={this.reintentar} />
            </span>
          </Card>
        </Centro>
      </>
    )
  }
}
