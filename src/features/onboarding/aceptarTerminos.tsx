/*
 * Puts the terms in a dialog that ends only with acceptance, and then stores what was accepted.
 * The tick lives in the dialog alone; the function that opens it decides whether to ask at all and
 * writes to the settings after the answer.
 */
import { useState } from 'react'
import { guardarPrivacidadAvisada } from '#data/settings/avisoPrivacidad'
import { guardarNovedadesVistas } from '#data/settings/novedadesVistas'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import {
  guardarVersionTerminos,
  sinTerminosAceptados,
  terminosVigentesAceptados,
} from '#data/settings/terminos'
import { navegador } from '#nav/routes/navegador'
import { useRetener } from '#nav/routes/pagina'
import { ACEPTAR_TERMINOS } from '#nav/routes/rutas'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Casilla } from '#ui/fields/Casilla'
import { TextoTerminos } from './TextoTerminos'

const seQueda = () => true

function DialogoAceptarTerminos({ cerrar }: { cerrar: (acepta: true) => void }) {
  const [leidos, setLeidos] = useState(false)
  useRetener(seQueda)
  // The frame's own `cerrar` does nothing; the one way to answer is the main button, which stays
  // disabled until the box is ticked.
  return (
    <MarcoDialogo
      titulo="Términos de uso"
      icono="description_outlined"
      ancho={520}
      sinSalida
      cerrar={() => {}}
      principal={{ etiqueta: 'Continuar', deshabilitada: !leidos, alPresionar: () => cerrar(true) }}
    >
      <TextoTerminos />
      <div style={{ marginTop: 12 }}>
        <Casilla
          etiqueta="He leído y acepto los Términos y el uso del software oficial"
          valor={leidos}
          alCambiar={setLeidos}
        />
      </div>
    </MarcoDialogo>
  )
}

/** Asks for the terms in force, once. A new shop accepts them in the first-run wizard. */
export async function aceptarTerminosSiFalta(): Promise<void> {
  // With another page or dialog on top nothing is asked or stored, so a later call can still ask.
  const enSuPagina = navegador.tope === navegador.shell
  if (terminosVigentesAceptados() || requiereAsistenteInicial() || !enSuPagina) return
  const acepta = await abrirDialogo<true>(
    cerrar => <DialogoAceptarTerminos cerrar={cerrar} />,
    ACEPTAR_TERMINOS,
  )
  // Without a yes nothing is saved, and the terms remain to be asked for.
  if (!acepta) return
  // A till that joined its shop without the wizard has read just as much, and knows no older version.
  if (sinTerminosAceptados()) await guardarNovedadesVistas()
  // Comes after the check for earlier acceptance, which has to see the state from before this one
  // is stored.
  await Promise.all([guardarVersionTerminos(), guardarPrivacidadAvisada()])
}
