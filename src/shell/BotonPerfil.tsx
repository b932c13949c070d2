import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { marca } from '#nav/keyboard/marcas'
import { abrirRuta } from '#nav/routes/navegador'
import { buscarOpcional } from '#registry'
import { Imagen } from '#ui/images/Imagen'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'

const Base = styled('button')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: 8,
  minHeight: 40,
  padding: '6px 10px',
  borderRadius: 20,
  fontSize: 14,
  fontWeight: 600,
  // Like the actions beside it, which have words there.
  '@media (min-width: 768px)': { color: palette.primary.main },
  // On the colour that tells how it stands with the cloud.
  '.pintada &&': { color: '#fff' },
  '&:hover': { background: palette.action.hover },
  '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
  '& .retrato': {
    display: 'grid',
    // Of a tall picture its middle shows, as on his own page.
    gridTemplate: '100% / 100%',
    placeItems: 'center',
    width: 26,
    height: 26,
    borderRadius: '50%',
    overflow: 'hidden',
  },
  '@media (max-width: 519.95px)': { '& .palabra': { display: 'none' } },
  '@media (pointer: coarse)': { minWidth: 44, minHeight: 44, justifyContent: 'center' },
}))

/** The user's own page, behind his picture. */
export const BotonPerfil = observer(() => (
  <Base
    type="button"
    {...marca('botonIcono', 'Perfil', 'person_outline')}
    {...pista('Perfil')}
    aria-label="Perfil"
    onClick={() => void abrirRuta('/perfil')}
  >
    <span className="retrato">
      <Imagen
        bytes={buscarOpcional('EstadoBloqueo')?.foto}
        sustituto={<Icono nombre="person_outline_rounded" tamano={22} />}
        etiqueta="Perfil"
      />
    </span>
    <span className="palabra">Perfil</span>
  </Base>
))
