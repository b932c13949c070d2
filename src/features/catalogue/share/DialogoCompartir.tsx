/*
 * Asks what goes out in one share of a product: the price to show, which photos, and whether text
 * goes with them. The starting choice only seeds local state, so edits stay in the dialog until
 * the main button passes its checks and hands one complete choice to `cerrar`. Any other way out
 * calls `cerrar` with nothing, which the opener takes as a cancel. Photos are tracked by position,
 * not by address, and turned back into addresses only on sharing.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoNumero } from '#ui/fields/CampoNumero'
import { Interruptor } from '#ui/fields/Interruptor'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'

export interface EleccionCompartir {
  readonly pagado: number
  /**
   * In the order shown, not the order tapped. May be empty, and then the message goes as text
   * alone.
   */
  readonly fotos: readonly string[]
  /**
   * Counts only when a photo goes along: without photos the sender writes the text whatever this
   * says.
   */
  readonly conTexto: boolean
}

interface PropsCompartir {
  nombre: string
  inicial: EleccionCompartir
  /** All there are; those of `inicial` are chosen at first. */
  fotos: readonly string[]
  /**
   * With a choice it means share, without one it means that the user backed out.
   */
  cerrar: (eleccion?: EleccionCompartir) => void
}

const LADO = 96

/**
 * The look of a chosen photo hangs on `aria-checked`, so the buttons must keep that attribute for
 * the highlight as well as for screen readers.
 */
const Fotos = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    flexWrap: 'wrap',
    gap: 8,
    margin: '12px 0 4px',
    '& > span': { width: '100%', fontSize: 13, color: palette.text.secondary },
    '& button': {
      fontFamily: 'inherit',
      position: 'relative',
      borderRadius: 10,
      outline: `2px solid ${palette.divider}`,
      opacity: 0.5,
    },
    '& button[aria-checked=true]': { outlineColor: palette.primary.main, opacity: 1 },
    // On any photo, dark or light.
    '& .marca': {
      position: 'absolute',
      top: 4,
      right: 4,
      display: 'flex',
      borderRadius: '50%',
      backgroundColor: palette.background.paper,
      color: palette.primary.main,
    },
    '& .info': {
      position: 'absolute',
      inset: 'auto 0 0',
      borderRadius: '0 0 8px 8px',
      background: '#000a',
      color: '#fff',
      fontSize: 13,
      fontWeight: 700,
      textAlign: 'center',
    },
  })),
)

/** What goes to the customer: the price for this message alone, and which photos. */
export function DialogoCompartir({ nombre, inicial, fotos, cerrar }: PropsCompartir) {
  const [pagado, setPagado] = useState<number | undefined>(inicial.pagado)
  // Positions, since an address may be there twice: with photos a, b, a and a chosen at first,
  // both 0 and 2 start chosen. Read on the first render only, so a later change of `inicial` is
  // not followed.
  const [elegidas, setElegidas] = useState<ReadonlySet<number>>(
    () => new Set(fotos.flatMap((foto, i) => (inicial.fotos.includes(foto) ? [i] : []))),
  )
  const [conTexto, setConTexto] = useState(inicial.conTexto)
  const [falla, setFalla] = useState('')
  // The highest position, not the one tapped last, because the sender puts the data under the last
  // photo in list order. With nothing chosen it is -1, which matches no photo.
  const ultima = Math.max(-1, ...elegidas)
  const todas = elegidas.size === fotos.length
  const compartir = () => {
    // An emptied field is undefined and stops here just as 0 does; the dialog stays open with the
    // message at the field.
    if (!pagado || pagado <= 0) return setFalla('Ingresa un precio válido mayor a 0')
    // Filtering the full list restores its order: tapping the third photo and then the first sends
    // first, third.
    cerrar({ pagado, fotos: fotos.filter((_, i) => elegidas.has(i)), conTexto })
  }
  const alternar = (i: number) => {
    // A new set each time, since React skips the render when it is handed the same object.
    const nuevas = new Set(elegidas)
    // `delete` answers false when the position wasn't there, and just then it is added.
    if (!nuevas.delete(i)) nuevas.add(i)
    setElegidas(nuevas)
  }
  return (
    <MarcoDialogo
      titulo={`Compartir ${nombre}`}
      subtitulo="Este precio solo se usará en el mensaje compartido. No modifica el precio guardado en el sistema."
      icono="share_outlined"
      ancho={460}
      cerrar={() => cerrar()}
      principal={{
        etiqueta: fotos.length > 1 && elegidas.size ? `Compartir (${elegidas.size})` : 'Compartir',
        icono: 'share',
        alPresionar: compartir,
      }}
      otras={[
        fotos.length > 1 && {
          etiqueta: todas ? 'Ninguna foto' : 'Todas las fotos',
          // The keys of the array are the positions that the set holds.
          alPresionar: () => setElegidas(new Set(todas ? [] : fotos.keys())),
        },
      ]}
    >
      <CampoNumero
        etiqueta="Precio c/IVA"
        tipo="dinero"
        valor={pagado}
        error={falla}
        alCambiar={valor => {
          setPagado(valor)
          setFalla('')
        }}
      />
      {fotos.length > 1 && (
        <Fotos role="group" aria-label="Fotos que se envían">
          <span>Elige las fotos. La información se agrega en la última.</span>
          {fotos.map((foto, i) => (
            <ButtonBase
              // biome-ignore lint/suspicious/noArrayIndexKey: the same photo may be there twice
              key={i}
              role="checkbox"
              aria-checked={elegidas.has(i)}
              aria-label={`Foto ${i + 1}`}
              onClick={() => alternar(i)}
            >
              <MiniaturaArticulo url={foto} lado={LADO} />
              <span className="marca">
                <Icono nombre={elegidas.has(i) ? 'check_circle' : 'radio_button_unchecked'} tamano={22} />
              </span>
              {i === ultima && <span className="info">+ info</span>}
            </ButtonBase>
          ))}
        </Fotos>
      )}
      {elegidas.size > 0 && (
        <Interruptor
          etiqueta="Incluir texto con la imagen"
          detalle={
            conTexto
              ? 'Se enviará la imagen junto con el texto'
              : 'Solo se enviará la imagen con la información'
          }
          valor={conTexto}
          alCambiar={setConTexto}
        />
      )}
    </MarcoDialogo>
  )
}
