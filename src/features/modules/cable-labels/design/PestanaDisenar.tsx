/*
 * Lays out the design tab: a form that writes into the controller, beside a preview that reads the
 * same design back. Typing replaces the design through escribir, which renders the preview again
 * and restarts its timer. The picture comes from dibujarEtiqueta with the roll and the settings in
 * use. Printing and saving are left to the controller.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { buscarOpcional } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoNumero } from '#ui/fields/CampoNumero'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { type ControladorRotulos, MAXIMO_COPIAS } from '../ControladorRotulos'
import { textoMedida } from '../Rollo'
import { tituloRotulo } from '../Rotulo'
import { dibujarEtiqueta } from './dibujarEtiqueta'

const Lienzo = styled('canvas')(({ theme: { palette } }) => ({
  display: 'block',
  width: '100%',
  minHeight: 40,
  borderRadius: 6,
  border: `1px solid ${palette.marca.contorno}`,
  background: '#fff',
}))
const Copias = styled('div')({ display: 'flex', alignItems: 'center', gap: 8 })

const PAUSA_MS = 200

/** The strip as it will come out, drawn once nobody has typed for a moment. */
const VistaPrevia = observer(({ de }: { de: ControladorRotulos }) => {
  // The canvas is painted by hand in the effect, since React knows nothing of its pixels.
  const lienzo = useRef<HTMLCanvasElement>(null)
  const { diseno, rollo, ajustes } = de
  // Both are read while rendering, because MobX tracks no reads made later inside the timer. As
  // plain values they also let the effect compare them one by one.
  const { colaPrimero, desfase } = ajustes
  const { medida } = rollo
  useEffect(() => {
    // With keys 150 ms apart nothing is drawn until 200 ms after the last one.
    const reloj = setTimeout(async () => {
      const { current } = lienzo
      // The canvas may have left the page before the timer fires.
      if (!current) return
      try {
        // Letters that aren't there yet would be measured as others.
        await document.fonts.load('700 40px Roboto')
        const { imagen } = dibujarEtiqueta(diseno, medida, { colaPrimero, desfase })
        // Setting the size empties the canvas, so it has to come before the pixels. These go in
        // dot for dot, and the style then stretches the canvas to the width of the section.
        current.width = imagen.width
        current.height = imagen.height
        current.getContext('2d')?.putImageData(imagen, 0, 0)
      } catch (traza) {
        const mensaje = `Vista previa etiqueta cable: ${traza}`
        // A failed preview is logged and no more, so the form stays usable. Without a console the
        // message is dropped.
        buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'Niimbot', mensaje, traza })
      }
    }, PAUSA_MS)
    // Runs before the next effect and on leaving the page, so a drawing that is still waiting is
    // given up.
    return () => clearTimeout(reloj)
  }, [diseno, medida, colaPrimero, desfase])
  // A label without text has an empty title, and a screen reader would then hear nothing after
  // "Etiqueta:".
  const dice = tituloRotulo(diseno) || 'en blanco'
  return (
    <Seccion
      titulo="Vista previa"
      icono="visibility"
      subtitulo={`${medida.nombre} · ${textoMedida(medida)}${medida.colaMm > 0 ? ' · la cola queda en blanco' : ''}`}
    >
      <Lienzo ref={lienzo} role="img" aria-label={`Etiqueta: ${dice}`} />
    </Seccion>
  )
})

const Texto = observer(({ de }: { de: ControladorRotulos }) => {
  // The methods are taken off the controller and handed over bare, so they must work without being
  // called on it. At 1 copy and at MAXIMO_COPIAS the matching button gets no action. A count of 0
  // shows as an empty field. The switch for both sides is disabled on a roll without tail, where
  // areasDeTexto gives a single area whatever its value.
  const { diseno, escribir, editando, copias, fallaCopias, sumarCopias, ocupado, rollo, imprimir } = de
  return (
    <Seccion
      titulo={editando ? `Editando: ${tituloRotulo(editando)}` : 'Nueva etiqueta'}
      icono={editando ? 'edit' : 'cable'}
      subtitulo={editando && 'Los cambios quedan en la bitácora de la etiqueta.'}
      accesorio={editando && <Boton variante="texto" etiqueta="Cancelar" alPresionar={de.empezarDeNuevo} />}
    >
      <CampoTexto
        etiqueta="Línea 1"
        pista="Ej. RACK A"
        maximo={60}
        valor={diseno.linea1}
        alCambiar={linea1 => escribir({ linea1 })}
      />
      <CampoTexto
        etiqueta="Línea 2 (opcional)"
        pista="Ej. SW P12"
        maximo={60}
        valor={diseno.linea2}
        alCambiar={linea2 => escribir({ linea2 })}
        alEnviar={imprimir}
      />
      <Interruptor
        etiqueta="Texto en ambos lados de la bandera"
        detalle="Al doblarla se lee por los dos lados."
        valor={diseno.dobleCara}
        deshabilitado={rollo.medida.colaMm <= 0}
        alCambiar={dobleCara => escribir({ dobleCara })}
      />
      <Copias>
        <span>Copias</span>
        <BotonIcono
          icono="remove"
          etiqueta="Una copia menos"
          estilo="tonal"
          alPresionar={copias > 1 ? () => sumarCopias(-1) : undefined}
        />
        <CampoNumero
          nombre="Copias"
          tipo="entero"
          valor={copias || undefined}
          error={fallaCopias ? `De 1 a ${MAXIMO_COPIAS}` : undefined}
          alCambiar={de.fijarCopias}
          alEnviar={imprimir}
        />
        <BotonIcono
          icono="add"
          etiqueta="Una copia más"
          estilo="tonal"
          alPresionar={copias < MAXIMO_COPIAS ? () => sumarCopias(1) : undefined}
        />
      </Copias>
      <Boton
        variante="relleno"
        icono="print"
        ancho
        etiqueta={editando ? 'Guardar e imprimir' : 'Imprimir'}
        ocupado={ocupado}
        alPresionar={imprimir}
      />
      {editando && (
        <Boton
          variante="tonal"
          icono="save"
          ancho
          etiqueta="Guardar sin imprimir"
          deshabilitado={ocupado}
          alPresionar={de.guardarSinImprimir}
        />
      )}
    </Seccion>
  )
})

/** What stands on the label. */
export const PestanaDisenar = ({ de }: { de: ControladorRotulos }) => (
  <CuerpoColumnas columna1={<Texto de={de} />} columna2={<VistaPrevia de={de} />} />
)
