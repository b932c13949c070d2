import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { marca } from '#nav/keyboard/marcas'
import { pista } from '#ui/pistas'
import { porTema } from '#ui/porTema'
import { velo } from '#ui/temas'
import { Icono } from '#ui/text/Icono'
import type { ControladorLogin } from './ControladorLogin'

const Boton = styled('button')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 6,
    minHeight: 32,
    padding: '4px 10px',
    borderRadius: 16,
    background: velo(palette.success.main, 0.1),
    color: palette.success.main,
    fontSize: 13,
    fontWeight: 700,
    '&.sin-internet': { background: velo(palette.warning.main, 0.12), color: palette.warning.main },
    '&:focus-visible': { outline: '2px solid currentColor' },
    '@media (pointer: coarse)': { minHeight: 44 },
  })),
)

/** Whether an account can sign in now; pressed, it looks again. */
export const IndicadorConexion = observer(({ login }: { login: ControladorLogin }) => {
  const { comprobando, sinInternet } = login
  const enReposo = sinInternet
    ? { icono: 'cloud_off_outlined', texto: 'Sin internet' }
    : { icono: 'cloud_done_outlined', texto: 'En línea' }
  const { icono, texto } = comprobando
    ? { icono: 'hourglass_empty', texto: 'Comprobando conexión…' }
    : enReposo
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
