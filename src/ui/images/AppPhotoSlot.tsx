/*
 * Draws one square that either invites to add a photo or shows the one it has, with a band to
 * change it and a button to remove it. Whether the address is blank decides between the two, and
 * the label, the dashed border and the extra controls all follow from that. It keeps no state: a
 * tap or a removal goes to the caller's callbacks, and the square changes when a new address comes
 * in.
 */
import { styled } from '@mui/material/styles'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '../dialogs/intentar'
import { BotonIcono } from '../fields/BotonIcono'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'
import { GiroImagen } from './GiroImagen'
import { Imagen } from './Imagen'

interface PropsRanuraFoto {
  /** Counted from 1. */
  numero: number
  /** Take, pick or replace the photo. */
  alTocar: () => unknown
  /**
   * Without it the photo can be replaced but not removed; in an empty square it has no effect.
   */
  alQuitar?: () => unknown
  /** Address in the cloud, or a path on this device. */
  remota?: string
}

/**
 * The band lies over the photo but lets the pointer through, so a tap on it still reaches the
 * button below. The focus outline is drawn inwards because the frame cuts off whatever sticks out.
 */
const Marco = styled('div')(
  porTema(({ palette }) => ({
    position: 'relative',
    width: 100,
    height: 100,
    borderRadius: 10,
    overflow: 'hidden',
    backgroundColor: palette.background.paper,
    '& > .foto': {
      display: 'block',
      width: '100%',
      height: '100%',
      padding: 0,
      color: palette.text.secondary,
    },
    '&.vacia': { border: `1px dashed ${palette.marca.contornoCampo}` },
    '& > .foto:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
    '& .invitacion': {
      display: 'grid',
      placeContent: 'center',
      gap: 6,
      height: '100%',
      fontSize: 11,
      textAlign: 'center',
    },
    '& .avif': { color: palette.primary.main, fontSize: 12, fontWeight: 700 },
    '& .banda': {
      position: 'absolute',
      inset: 'auto 0 0',
      padding: '3px 0',
      background: '#00000099',
      color: '#fff',
      fontSize: 10.5,
      fontWeight: 600,
      textAlign: 'center',
      pointerEvents: 'none',
    },
    '& > .quitar': {
      position: 'absolute',
      top: 2,
      right: 2,
      minWidth: 0,
      minHeight: 0,
      padding: 5,
      '&, &:hover': { background: '#0000008c', color: '#fff' },
    },
  })),
)

/** The square of a form that takes one photo. */
export function AppPhotoSlot({ numero, alTocar, alQuitar, remota = '' }: PropsRanuraFoto) {
  // An address of nothing but spaces counts as no photo.
  const hayFoto = Boolean(remota.trim())
  const invitacion = (
    <span className="invitacion">
      <span>
        <Icono nombre="add" tamano={20} />
        <Icono nombre="photo_camera" tamano={22} />
      </span>
      Añadir foto {numero}
    </span>
  )
  // Not every machine can draw it.
  const avif = (
    <span className="invitacion avif">
      <Icono nombre="image" tamano={28} />
      AVIF
    </span>
  )
  const foto = (
    <Imagen
      referencia={remota}
      sustituto={/\.avif$/i.test(remota) ? avif : invitacion}
      cargando={<GiroImagen />}
      etiqueta="AppPhotoSlot"
    />
  )
  // The number tells several squares of one form apart, for a screen reader and in the mark the
  // button carries.
  const accion = hayFoto ? `Cambiar foto ${numero}` : `Añadir foto ${numero}`
  // The button to remove lies beside the photo's button, not inside it: buttons can't be nested,
  // and a tap on it would otherwise count as a tap on the photo too.
  return (
    <Marco className={hayFoto ? undefined : 'vacia'}>
      <button
        {...marca('tarjeta', accion, 'photo_camera')}
        type="button"
        className="foto"
        aria-label={accion}
        onClick={() => void intentar(alTocar)}
      >
        {hayFoto ? foto : invitacion}
      </button>
      {hayFoto && (
        <span className="banda" aria-hidden>
          Cambiar ({numero})
        </span>
      )}
      {hayFoto && alQuitar && (
        <BotonIcono
          icono="close"
          etiqueta={`Quitar foto ${numero}`}
          tamano={16}
          className="quitar"
          alPresionar={alQuitar}
        />
      )}
    </Marco>
  )
}
