import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'
import { Imagen } from './Imagen'

const Marco = styled('span')(
  porTema(({ palette }) => ({
    display: 'grid',
    // Of a tall picture its middle shows: a bottle's label, not its cap.
    gridTemplate: '100% / 100%',
    placeItems: 'center',
    flexShrink: 0,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: palette.marca.campo,
    color: palette.marca.etiquetaCampo,
    fontWeight: 700,
    lineHeight: 1,
    '& img': { backgroundColor: '#fff' },
    '&.de-grupo': {
      backgroundColor: `oklch(${palette.mode === 'dark' ? '0.34 0.05' : '0.94 0.035'} var(--matiz))`,
      color: `oklch(${palette.mode === 'dark' ? '0.87 0.07' : '0.41 0.09'} var(--matiz))`,
    },
  })),
)

interface PropsMiniatura {
  url?: string
  lado: number
  /** Without a photo its first letter stands here … */
  nombre?: string
  /** … in a colour that all of its kind have, as its department. */
  grupo?: string
  /** It stands for the sign of a row: on a phone its room belongs to the name. */
  comoSigno?: boolean
  /** Which screen shows it, for the console. */
  etiqueta?: string
}

const matices = new Map<string, number>()

/** The same hue for the same name, on every device; the usual departments are told apart by it. */
function matizDe(grupo: string): number {
  const clave = grupo.trim().toLowerCase()
  let matiz = matices.get(clave)
  if (matiz === undefined) {
    let suma = 371
    for (const letra of clave) suma = (suma * 31 + letra.codePointAt(0)!) % 65_521
    matiz = suma % 360
    matices.set(clave, matiz)
  }
  return matiz
}

const primeraLetra = (nombre: string) => /[\p{L}\p{N}]/u.exec(nombre)?.[0].toUpperCase()

/** The small picture of a product. Where it has none, its letter, and a box where it has no name either. */
export function MiniaturaArticulo({
  url,
  lado,
  nombre = '',
  grupo = '',
  comoSigno,
  etiqueta = 'Miniatura',
}: PropsMiniatura) {
  const letra = url ? undefined : primeraLetra(nombre)
  const deGrupo = letra && grupo.trim()
  return (
    <Marco
      className={[deGrupo && 'de-grupo', comoSigno && 'insignia'].filter(Boolean).join(' ')}
      style={{
        width: lado,
        height: lado,
        fontSize: letra && lado * 0.4,
        ...(deGrupo && { ['--matiz' as string]: matizDe(grupo) }),
      }}
      aria-hidden={letra ? true : undefined}
    >
      {url ? (
        <Imagen
          referencia={url}
          etiqueta={etiqueta}
          sustituto={<Icono nombre="broken_image_outlined" tamano={lado * 0.45} />}
        />
      ) : (
        (letra ?? <Icono nombre="inventory_2_outlined" tamano={lado * 0.45} />)
      )}
    </Marco>
  )
}
