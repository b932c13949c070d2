/*
 * Shows how the start is going: a spinner while ControladorArranque has no failure to tell, else
 * the message with what can be done. Trying again calls entrar, which clears the failure first, so
 * the spinner comes back by itself. Recovery is offered only where the controller found a remedy.
 */
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { observer } from 'mobx-react-lite'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Icono } from '#ui/text/Icono'

/**
 * The selectors under "&" style the children by class name, so those names must match the ones in
 * the markup below.
 */
const Centro = styled('main')(({ theme: { palette } }) => ({
  flex: 1,
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  padding: 24,
  textAlign: 'center',
  '& > .icono': { color: palette.primary.main, marginBottom: 24 },
  '& .texto': { marginTop: 16, fontWeight: 600 },
  '& .botones': { display: 'flex', flexWrap: 'wrap', gap: 12, justifyContent: 'center' },
  '& .detalle': { margin: '8px 0 24px', maxWidth: 420, color: palette.text.secondary },
}))

export default observer(function PantallaArranque() {
  // The methods can be taken off the controller because it binds them itself (autoBind). Reading
  // falla and remedio here, inside the observer, is what makes a change draw the screen again.
  // With a remedy, recovering is the filled button and trying again the outlined one.
  const { falla, remedio, entrar, recuperar } = buscar('ControladorArranque')
  return (
    <Centro>
      <Icono nombre="storefront_rounded" tamano={56} />
      {falla ? (
        <div role="alert">
          <Typography variant="h6" component="h1">
            Tiendora no pudo abrir
          </Typography>
          <p className="detalle">
            {falla} {remedio}
          </p>
          <div className="botones">
            {remedio && (
              <Boton
                variante="relleno"
                etiqueta="Recuperar los datos"
                icono="healing_rounded"
                alPresionar={recuperar}
              />
            )}
            <Boton
              variante={remedio ? 'contorno' : 'relleno'}
              etiqueta="Reintentar"
              icono="refresh_rounded"
              alPresionar={entrar}
              autoFocus
            />
          </div>
        </div>
      ) : (
        <>
          <CircularProgress size={32} thickness={4.1} aria-hidden />
          <Typography variant="h6" component="h1" className="texto">
            Iniciando Tiendora…
          </Typography>
        </>
      )}
    </Centro>
  )
})
