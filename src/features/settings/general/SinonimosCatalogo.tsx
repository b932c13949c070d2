/*
 * Shows the search synonyms that the shop has stored and lets an administrator have new ones
 * generated by AI. Viewing refreshes them first and then opens a dialog with the list, and
 * generating ends by doing the same. The object from obtenerSinonimosBusqueda holds the terms, the
 * summary and the busy state for all of this. Without an AI account just an explanatory row is
 * left.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { hayCuentaIa, mensajeIa, SIN_CUENTA_IA } from '#data/cloud/mensajeIa'
import { etiquetaMotor, mostrarInsigniaMotor } from '#features/assistant/insigniaMotor'
import { obtenerSinonimosBusqueda } from '#features/catalogue/search/puertas'
import { esAdministrador } from '#nav/access/permisos'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, confirmar } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import { Icono } from '#ui/text/Icono'
import { FilaOpcion } from '../FilaOpcion'

const TITULO = 'Sinónimos IA'

const Marco = styled('div')({
  '& > .botones': {
    display: 'flex',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    alignItems: 'center',
    gap: 8,
  },
  '& p': { margin: 0, whiteSpace: 'pre-line' },
})

const DialogoSinonimos = ({ cerrar }: { cerrar: () => void }) => {
  // Copies the map into [term, words] pairs when the dialog is drawn. The component isn't an
  // observer, so later changes to the map don't redraw an open dialog.
  const lineas = [...obtenerSinonimosBusqueda().porTermino]
  return (
    <MarcoDialogo
      titulo={lineas.length ? `Sinónimos guardados (${lineas.length})` : 'Sinónimos con IA'}
      icono="auto_awesome"
      cerrar={cerrar}
    >
      {lineas.length ? (
        <ListaVirtual
          etiqueta="Sinónimos"
          elementos={lineas}
          clave={([termino]) => termino}
          nombre={([termino]) => termino}
          alto={40}
          medir
          altoMaximo="min(420px, 60dvh)"
          dibujar={([termino, palabras]) => (
            <span>
              <strong>{termino}</strong> → {palabras.join(', ')}
            </span>
          )}
        />
      ) : (
        <span style={{ whiteSpace: 'pre-line' }}>
          {'Aún no hay sinónimos guardados.\nPulsa Generar para pedirlos a Gemini/Groq/OpenAI.'}
        </span>
      )}
    </MarcoDialogo>
  )
}

const ver = () => abrirDialogo<void>(cerrar => <DialogoSinonimos cerrar={cerrar} />, 'sinonimos-ia')

/**
 * A failed refresh is reported, but the dialog still opens if older synonyms are at hand.
 */
async function actualizarYVer() {
  try {
    await obtenerSinonimosBusqueda().refrescar()
  } catch (error) {
    // What this device remembers is better than nothing.
    mostrarAviso(TITULO, mensajeIa(error), { error })
    // With nothing remembered, the error notice is enough. After a successful refresh that finds
    // none, the dialog does open and explains how to generate them.
    if (!obtenerSinonimosBusqueda().porTermino.size) return
  }
  await ver()
}

/**
 * Nothing is sent before the user agrees. After that there are three ways out: no result, which
 * ends quietly, a result, which is announced and shown, or an error, which becomes a notice.
 */
async function generar() {
  const si = await confirmar(
    'Generar sinónimos con IA',
    'Gemini / Groq / OpenAI leerán una muestra del catálogo y guardarán sinónimos para enriquecer la búsqueda. La búsqueda inteligente automática sigue igual.',
    { confirmar: 'Generar con IA' },
  )
  if (!si) return
  try {
    const hechos = await obtenerSinonimosBusqueda().generar()
    if (!hechos) return
    const { mensaje, motor, nombreMotor } = hechos
    // The cloud needn't say who did it.
    if (etiquetaMotor(motor, nombreMotor))
      mostrarInsigniaMotor(`${mensaje} Sinónimos con`, motor, nombreMotor)
    else mostrarAviso(TITULO, mensaje)
    // Not awaited, so generar is finished while the list is still being refreshed. A failed
    // refresh is handled inside that function and doesn't reach the catch below.
    void actualizarYVer()
  } catch (error) {
    mostrarAviso(TITULO, mensajeIa(error, 'No se pudieron generar sinónimos'), { error })
  }
}

/** Other words for the goods of the shop, which the AI finds and the search of products knows. */
export const SinonimosCatalogo = observer(({ titulo, detalle }: { titulo: string; detalle: string }) => {
  // Returns before the synonyms are touched, and the row has no action, so it can't be pressed to
  // any effect.
  if (!hayCuentaIa())
    return <FilaOpcion icono="auto_awesome_outlined" titulo={titulo} detalle={SIN_CUENTA_IA} />
  // Both are read while rendering, so the observer redraws the count and the busy button as they
  // change.
  const { resumen, generando } = obtenerSinonimosBusqueda()
  // Who isn't an administrator sees a padlock where the button would be, but can still open the
  // list.
  return (
    <Marco>
      <FilaOpcion
        icono="auto_awesome_outlined"
        titulo={titulo}
        detalle={`${detalle} Guardados: ${resumen}`}
        alPresionar={actualizarYVer}
      />
      <div className="botones">
        <Boton variante="texto" etiqueta="Ver" alPresionar={actualizarYVer} />
        {esAdministrador() ? (
          <Boton icono="auto_awesome" etiqueta="Generar" ocupado={generando} alPresionar={generar} />
        ) : (
          <Icono nombre="lock_outlined" tamano={20} />
        )}
      </div>
    </Marco>
  )
})
