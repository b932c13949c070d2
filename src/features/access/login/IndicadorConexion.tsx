/*
 * Shows whether there is internet to sign in with, and starts a new check when pressed. Both flags
 * come from the login controller, and being an observer it follows them by itself.
 */
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { marca } from '#nav/keyboard/marcas'
import { pista } from '#ui/pistas'
import { porTema } from '#ui/porTema'
import { velo } from '#ui/temas'
import { Icono } from '#ui/text/Icono'
import { PASTILLA } from '#ui/text/pastilla'
import type { ControladorLogin } from './ControladorLogin'

const Boton = styled('button')(
  porTema(({ palette }) => ({
    ...PASTILLA,
    background: velo(palette.success.main, 0.1),
    color: palette.success.main,
    '&.sin-internet': { background: velo(palette.warning.main, 0.12), color: palette.warning.main },
  })),
)

/** Whether an account can sign in now; pressed, it looks again. */
export const IndicadorConexion = observer(({ login }: { login: ControladorLogin }) => {
  const { comprobando, sinInternet } = login
  // What the last check found; it is shown once no check is running.
  const enReposo = sinInternet
    ? { icono: 'cloud_off_outlined', texto: 'Sin internet' }
    : { icono: 'cloud_done_outlined', texto: 'En línea' }
  // A running check goes before the last result in text and icon, though the colour still follows
  // sinInternet.
  const { icono, texto } = comprobando
    ? { icono: 'hourglass_empty', texto: 'Comprobando conexión…' }
    : enReposo
  // While checking, the button is only marked aria-disabled, which keeps the focus on it, so
  // onClick has to ignore the press itself. Its type keeps it from submitting a form.
  return (
    <div role="status">
      <Boton
        type="button"
        className={sinInternet ? 'sin-internet' : undefined}
        {...marca('boton', texto, icono)}
        {...pista('Revisar la conexión')}
        aria-disabled={comprobando || undefined}
        onClick={() => comprobando || void login.comprobarConexion()}
      >
        <Icono nombre={icono} tamano={18} />
        {texto}
        {comprobando ? (
          <CircularProgress size={14} color="inherit" aria-hidden />
        ) : (
          <Icono nombre="refresh" tamano={16} />
        )}
      </Boton>
    </div>
  )
})
