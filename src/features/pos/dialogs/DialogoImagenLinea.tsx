/*
 * Lets the seller pick the photo a line shows in its document. The choice and the switch for
 * photos in general are kept in local state, and `usar` applies both at once; closing in another
 * way changes neither the line nor the setting. The switch part appears only if photos were off
 * when the dialog opened.
 */
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { NOMBRES_AJUSTES } from '#features/settings/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Interruptor } from '#ui/fields/Interruptor'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { fotosDeLinea } from '../lines/fotosDeLinea'
import type { LineasVenta } from '../lines/LineasVenta'
import type { LineaAbierta } from '../lines/lineas'

/**
 * The look of the chosen photo hangs on `aria-pressed`, so what is seen and what a screen reader
 * says can't differ.
 */
const Fotos = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  gap: 10,
  marginTop: 12,
  '& button': {
    padding: 0,
    border: `1px solid ${palette.marca.contornoCampo}`,
    borderRadius: 12,
    overflow: 'hidden',
    fontSize: 13,
  },
  '& [aria-pressed=true]': {
    outline: `3px solid ${palette.primary.main}`,
    fontWeight: 700,
    color: palette.primary.main,
  },
}))

interface PropsImagen {
  lineas: LineasVenta
  linea: LineaAbierta
  cerrar: () => void
}

interface PropsSinFotos {
  valor: boolean
  alCambiar: (valor: boolean) => void
}

/** The shop's papers show no photos at all: this one wouldn't be seen, either. */
const SinFotos = (propiedades: PropsSinFotos) => {
  // The same label as in the settings, so whoever is told to have it switched on finds it there by
  // that name.
  const ajuste = NOMBRES_AJUSTES.pdfConImagenesProductos
  return tienePermiso('pag.empresa.datos') ? (
    <Interruptor etiqueta={ajuste} detalle="Apagado, ninguna foto sale en tus documentos" {...propiedades} />
  ) : (
    <p>Tus documentos salen sin fotos: pide que enciendan «{ajuste}» en Configuración.</p>
  )
}

export function DialogoImagenLinea({ lineas, linea, cerrar }: PropsImagen) {
  const preferencias = buscar('PreferenciasApp')
  // Read once on opening. Otherwise the switch would vanish as soon as the setting turns on while
  // the dialog is still up.
  const [sinFotos] = useState(!preferencias.pdfConImagenesProductos)
  const [encender, setEncender] = useState(false)
  const fotos = fotosDeLinea(linea)
  // `||` also passes over a blank address: '  ' is trimmed to '' and the first photo is taken.
  // With no photos either, it stays undefined.
  const [elegida, setElegida] = useState(linea.imagenUrl?.trim() || fotos[0])
  const usar = () => {
    // The line changes first and doesn't depend on the setting being stored.
    lineas.cambiar(linea, { imagenUrl: elegida })
    // Can only turn photos on: leaving the switch off writes nothing.
    if (encender) void preferencias.cambiar({ pdfConImagenesProductos: true })
    cerrar()
  }
  return (
    <MarcoDialogo
      titulo="Imagen en el documento"
      cerrar={cerrar}
      principal={{ etiqueta: 'Usar esta imagen', alPresionar: usar }}
    >
      Se usará en la cotización / PDF de esta línea.
      <Fotos>
        {fotos.map((foto, i) => (
          <button key={foto} type="button" aria-pressed={foto === elegida} onClick={() => setElegida(foto)}>
            <MiniaturaArticulo url={foto} lado={88} etiqueta="Foto del documento" />
            Foto {i + 1}
          </button>
        ))}
      </Fotos>
      {sinFotos && <SinFotos valor={encender} alCambiar={setEncender} />}
    </MarcoDialogo>
  )
}
