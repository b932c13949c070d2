/*
 * Starts a help tour in one of two ways, chosen by whether it has a `fin`. With one, its first
 * page is opened in a tab and the controller takes over at once. Without one, its steps are read
 * one by one in a dialog, and the value that dialog closes with decides whether the tour is noted
 * as seen or its page is opened.
 */
import { useState } from 'react'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { abrirLugar } from '#ui/pages/abrirLugar'
import { obtenerRecorridos } from './ControladorRecorridos'
import { Puntos } from './Puntos'
import type { Recorrido } from './Recorrido'
import { marcarRecorridoVisto } from './recorridosVistos'

/**
 * Skipping closes without a value, so it matches neither of these: nothing is noted and nothing
 * opens.
 */
type Fin = 'listo' | 'ir'

/** A tour that is read: its pages are still switched off. */
function HojaRecorrido({ recorrido, cerrar }: { recorrido: Recorrido; cerrar: (fin?: Fin) => void }) {
  const [indice, setIndice] = useState(0)
  const { pasos, titulo } = recorrido
  // The index can't pass the end, because the last step closes the dialog instead of advancing. A
  // tour needs at least one step for this to hold.
  const paso = pasos[indice]!
  const ultimo = indice === pasos.length - 1
  return (
    <MarcoDialogo
      titulo={titulo}
      subtitulo={`Paso ${indice + 1} de ${pasos.length}`}
      icono={recorrido.icono}
      cancelar="Omitir"
      cerrar={() => cerrar()}
      otras={[{ etiqueta: 'Ir ahí', alPresionar: () => cerrar('ir') }]}
      principal={{
        etiqueta: ultimo ? 'Listo' : 'Siguiente',
        alPresionar: () => (ultimo ? cerrar('listo') : setIndice(indice + 1)),
      }}
    >
      <Puntos total={pasos.length} actual={indice} />
      <h3 style={{ margin: '12px 0 6px', fontSize: 16 }}>{paso.titulo}</h3>
      <p style={{ margin: 0, lineHeight: 1.45 }}>{paso.cuerpo}</p>
    </MarcoDialogo>
  )
}

/** Begins a tour where its first step is. */
export async function empezarRecorrido(recorrido: Recorrido): Promise<void> {
  if (recorrido.fin) {
    // A page is only left when the user closes it: nobody waits for that here.
    void abrirLugar(recorrido.pasos[0]?.enInicio ? '/' : recorrido.ruta, recorrido.ajuste, {
      enPestana: true,
    })
    return obtenerRecorridos().iniciar(recorrido)
  }
  const fin = await abrirDialogo<Fin>(
    cerrar => <HojaRecorrido recorrido={recorrido} cerrar={cerrar} />,
    'recorrido',
  )
  if (fin === 'listo') marcarRecorridoVisto(recorrido.id)
  if (fin === 'ir') void abrirLugar(recorrido.ruta, undefined, { enPestana: true })
}
