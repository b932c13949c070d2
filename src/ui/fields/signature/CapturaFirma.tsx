/*
 * Lets somebody sign on a board that fills the screen, and hands the signature over as a PNG. The
 * strokes live here and are reported with each change, so that the caller knows them when the
 * screen is left by another way. Accepting, by button or F2, turns them into an image and closes.
 */
import { styled } from '@mui/material/styles'
import { useEffect, useState } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useEsperarAMedias } from '#nav/routes/pagina'
import { mostrarAviso } from '../../dialogs/avisos'
import { Boton } from '../Boton'
import { acostarTelefono } from './acostarTelefono'
import { PizarraFirma } from './PizarraFirma'
import { firmaComoPng, type Trazo } from './trazos'

const Marco = styled('div')({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  minHeight: 0,
  gap: 10,
  padding: '12px 12px max(12px, env(safe-area-inset-bottom))',
  '& .pizarra': {
    flex: '1 1 0',
    minHeight: 160,
    overflow: 'hidden',
    border: '2.5px solid #c62828',
    borderRadius: 8,
  },
  '& .botones': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  '& .botones > :first-of-type': { marginRight: 'auto' },
})

interface PropsCaptura {
  /** The strokes, for whoever asks on the way out. */
  alCambiar: (trazos: readonly Trazo[]) => void
  cancelar: () => Promise<void>
  cerrar: (png: Uint8Array) => void
}

/** A whole screen to sign on. */
export function CapturaFirma({ alCambiar, cancelar, cerrar }: PropsCaptura) {
  const [trazos, setTrazos] = useState<readonly Trazo[]>([])
  // Passed as the effect itself: it runs on mounting, and a function it returns would be the
  // cleanup.
  useEffect(acostarTelefono, [])
  useEsperarAMedias(trazos.length > 0, 'Firma')
  // Drawing and clearing both go through here, so that the caller's strokes never differ from
  // those shown.
  const cambiar = (nuevos: readonly Trazo[]) => {
    setTrazos(nuevos)
    alCambiar(nuevos)
  }
  const aceptar = async () => {
    // Without an image the screen stays open and a notice asks for the signature; `cerrar` only
    // ever gets a real one.
    const png = await firmaComoPng(trazos)
    if (png) cerrar(png)
    else mostrarAviso('Firma', 'Captura la firma antes de guardar')
  }
  useAtajos(21, [{ tecla: 'F2', accion: aceptar, etiqueta: 'Aceptar' }])
  return (
    <Marco>
      <div className="pizarra">
        <PizarraFirma trazos={trazos} alCambiar={cambiar} />
      </div>
      <div className="botones" data-pie>
        <Boton
          variante="texto"
          etiqueta="Limpiar firma"
          icono="cleaning_services_outlined"
          alPresionar={() => cambiar([])}
          deshabilitado={trazos.length === 0}
        />
        <Boton variante="texto" etiqueta="Cancelar" alPresionar={cancelar} />
        <Boton variante="relleno" etiqueta="Aceptar" icono="check" alPresionar={aceptar} />
      </div>
    </Marco>
  )
}
