import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { marca } from '#nav/keyboard/marcas'
import { buscarOpcional } from '#registry'
import { abrirOExplicar } from '#ui/pages/abrirOExplicar'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'
import { PASTILLA } from '#ui/text/pastilla'
import { TONOS_AVISO } from '#ui/tonos'

const Falta = styled('button')(({ theme: { palette } }) => ({
  ...PASTILLA,
  background: `color-mix(in srgb, ${TONOS_AVISO.aviso.color} 16%, ${palette.background.paper})`,
  color: palette.warning.main,
  '@media (max-width: 599.95px)': {
    minWidth: 44,
    justifyContent: 'center',
    '& .rotulo': { display: 'none' },
  },
}))

/** What a till can't reach now; nothing where it reaches all that it has. */
function faltas() {
  const nube = buscarOpcional('MonitorConexion')
  const conCuenta = Boolean(buscarOpcional('EstadoSesion')?.token)
  const sinNube = conCuenta && nube?.activo && nube.revisada && !nube.enLinea
  const sinServidor = buscarOpcional('EnlaceLan')?.conectado === false
  return [
    ...(sinServidor
      ? [
          {
            texto: 'Sin Servidor Local',
            icono: 'lan',
            ruta: '/configuracion-red-local',
            despues: 'le llega después',
          },
        ]
      : []),
    ...(sinNube
      ? [
          {
            texto: nube.conFallas ? 'Nube con fallas' : 'Sin internet',
            icono: 'cloud_off_outlined',
            ruta: '/sincronizacion',
            despues: 'sube después',
          },
        ]
      : []),
  ]
}

/** Selling goes on, and whoever sells knows that the others don't hear of it yet. */
export const SinConexion = observer(() =>
  faltas().map(({ texto, icono, ruta, despues }) => (
    <Falta
      key={texto}
      type="button"
      {...marca('botonIcono', texto, icono)}
      {...pista(`${texto}: lo que vendes se guarda aquí y ${despues}`)}
      aria-label={texto}
      onClick={() => void abrirOExplicar(ruta, texto, `Lo que vendes se guarda aquí y ${despues}.`)}
    >
      <Icono nombre={icono} tamano={18} />
      <span className="rotulo">{texto}</span>
    </Falta>
  )),
)
