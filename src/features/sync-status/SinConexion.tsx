/*
 * Shows a small warning button for each connection that this till lacks: its own server for the
 * other tills, the shop's local server, or the cloud. faltas collects them as plain records and
 * SinConexion draws one button per record. As faltas runs during the render, the observer follows
 * the state that it reads.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { marca } from '#nav/keyboard/marcas'
import { buscarOpcional } from '#registry'
import { abrirOExplicar } from '#ui/pages/abrirOExplicar'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'
import { PASTILLA } from '#ui/text/pastilla'
import { TONOS_AVISO } from '#ui/tonos'
import { nubePerdida, sinServidorLocal } from './alcance'

/**
 * Below 600 pixels the label disappears and the icon remains, at least 44 wide to be hit with a
 * finger. The aria-label still names the button.
 */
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

/**
 * Spread first into the records below, so that a later icono can replace this one, as the record
 * for the server does.
 */
const RED_LOCAL = { icono: 'lan', ruta: '/configuracion-red-local' } as const
/**
 * With "sube después" it gives "Lo que vendes se guarda aquí y sube después."
 */
const seGuarda = (despues: string) => `Lo que vendes se guarda aquí y ${despues}.`

/** What a till can't reach now, and by whom it isn't reached; nothing where all is well. */
function faltas() {
  // The cloud is reported only if it is in use and has been checked at least once.
  const nube = nubePerdida()
  const servidor = buscarOpcional('ServidorLocalLan')
  const sirve = buscarOpcional('ServicioRedLocal')?.config.modo === 'servidorLocal'
  // A condition that isn't met leaves false, undefined or an empty text in the list, and the
  // filter drops these. No condition may end in null, whose typeof is "object" as well.
  return [
    // While it is only starting nobody misses it.
    sirve &&
      servidor?.escuchando === false &&
      servidor.ultimoError && {
        ...RED_LOCAL,
        icono: 'dns_outlined',
        texto: 'Servidor LAN · off',
        detalle: 'Las otras cajas no pueden conectarse a esta PC. Lo que venden les queda guardado.',
      },
    sinServidorLocal() && {
      ...RED_LOCAL,
      texto: 'Sin Servidor Local',
      detalle: seGuarda('le llega después'),
    },
    nube?.activo &&
      nube.revisada && {
        texto: nube.conFallas ? 'Nube con fallas' : 'Sin internet',
        icono: 'cloud_off_outlined',
        ruta: '/sincronizacion',
        detalle: seGuarda('sube después'),
      },
  ].filter(falta => typeof falta === 'object')
}

/** Selling goes on, and whoever sells knows that the others don't hear of it yet. */
export const SinConexion = observer(() =>
  faltas().map(({ texto, icono, ruta, detalle }) => (
    <Falta
      key={texto}
      type="button"
      {...marca('botonIcono', texto, icono)}
      {...pista(`${texto}: ${detalle}`)}
      aria-label={texto}
      onClick={() => void abrirOExplicar(ruta, texto, detalle)}
    >
      <Icono nombre={icono} tamano={18} />
      <span className="rotulo">{texto}</span>
    </Falta>
  )),
)
