/*
 * Frames the wizard: a header with the step number and progress, and below it the one step that
 * `paso` selects. All steps share a single controller, which decides what moving, skipping and
 * leaving do; the screen adds the navigation. Going back is offered to the controller first, then
 * checked for unsaved typing, and only then left to the router. The later steps are loaded
 * separately, so the first can appear without them.
 */
import { keyframes, styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useCallback, useEffect } from 'react'
import { leerObjeto } from '#data/database/valores'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { regresar } from '#nav/routes/navegador'
import { useAlRegresar, useControlador, useRuta } from '#nav/routes/pagina'
import { escudoInicial } from '#ui/escudoInicial'
import { Boton } from '#ui/fields/Boton'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { ControladorAsistente } from './ControladorAsistente'
import { PasoBienvenida } from './PasoBienvenida'

/** They come while the first step is read. */
const PasoGiro = vistaPerezosa(async () => (await import('./PasoGiro')).PasoGiro)
const PasoModulos = vistaPerezosa(async () => (await import('./PasoModulos')).PasoModulos)
const PasoListo = vistaPerezosa(async () => (await import('./PasoListo')).PasoListo)

/**
 * Without a `to`, the animation ends at the element's own opacity.
 */
const aparecer = keyframes`from { opacity: 0 }`

/**
 * `minHeight: 0` lets this flex column become smaller than its content; otherwise a long step
 * would push it beyond the screen.
 */
const Marco = styled('div')(({ theme }) => ({
  flex: '1 1 0',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  width: '100%',
  maxWidth: 680,
  margin: '0 auto',
  paddingTop: 'env(safe-area-inset-top)',
  '& > .cabeza': { flexShrink: 0, padding: '12px 16px 0' },
  '& .renglon': { display: 'flex', justifyContent: 'space-between', alignItems: 'center', minHeight: 44 },
  '& .avance': {
    height: 6,
    borderRadius: 3,
    overflow: 'hidden',
    background: `color-mix(in srgb, ${theme.palette.primary.main} 30%, transparent)`,
  },
  '& .avance > div': {
    height: '100%',
    background: theme.palette.primary.main,
    transition: 'width 400ms linear',
  },
}))

/**
 * The fade runs when the element is mounted. It is rendered with the step number as its key, so
 * each change of step mounts a new one and plays it again.
 */
const Paso = styled('div')({
  flex: '1 1 0',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  animation: `${aparecer} 200ms`,
  '&::after': escudoInicial.estilo,
})

/** The first thing that a shopkeeper sees: four short steps to a till that fits the business. */
export default observer(function PantallaAsistenteInicial() {
  const { argumentos } = useRuta()
  // Only an argument that is exactly `true` asks for reopening. The controller also assumes it by
  // itself when the first setup is no longer required.
  const asistente = useControlador(
    'ControladorAsistente',
    () => new ControladorAsistente({ reabrir: leerObjeto(argumentos).reabrir === true }),
  )
  const { paso, puedeOmitir } = asistente
  const terminar = () => regresar(true, { rutaAlterna: '/' })
  // False means that the terms aren't accepted, something is being saved or saving failed; the
  // wizard then stays open.
  const omitir = async () => {
    if (await asistente.omitir()) terminar()
  }
  // True keeps the user here, false lets the page be left. From step 3 it goes to 2, then to 1. On
  // step 4 there is nothing to step back to or to save, so it is left at once.
  const alRegresar = useCallback(() => {
    if (asistente.retroceder()) return true
    if (!asistente.tieneSinGuardar()) return false
    // The answer comes later than this function returns, so it reports true for now and goes back
    // itself if he chose to leave.
    void asistente.dejar().then(sale => sale && regresar(undefined, { rutaAlterna: '/' }))
    return true
  }, [asistente])
  useAlRegresar(alRegresar)
  useEffect(() => {
    // What can't be fetched now is asked for again when its step opens.
    for (const siguiente of [PasoGiro, PasoModulos, PasoListo]) siguiente.traer().catch(() => {})
  }, [])
  // The first screen of all stays calm; the guide (F1) tells the keys.
  useAtajos(31, [], { titulo: 'Asistente inicial', ocultaBarra: true })

  // Each step is worth 25 percent, so step 2 shows 50. The header offers skipping on steps 2 and 3
  // only: step 1 has its own button, and on step 4 the choices are already saved.
  return (
    <Marco>
      <div className="cabeza">
        <div className="renglon">
          <strong>Paso {paso} de 4</strong>
          {(paso === 2 || paso === 3) && (
            <Boton variante="texto" etiqueta="Omitir" deshabilitado={!puedeOmitir} alPresionar={omitir} />
          )}
        </div>
        {/* Drawn here: the first page of all waits for no more than it needs. */}
        <div className="avance" role="progressbar" aria-label="Avance" aria-valuenow={paso * 25}>
          <div style={{ width: `${paso * 25}%` }} />
        </div>
      </div>
      <Paso key={paso} onMouseDown={escudoInicial.alPulsar}>
        {paso === 1 && <PasoBienvenida asistente={asistente} omitir={omitir} />}
        {paso === 2 && <PasoGiro asistente={asistente} />}
        {paso === 3 && <PasoModulos asistente={asistente} />}
        {paso === 4 && <PasoListo asistente={asistente} terminar={terminar} />}
      </Paso>
    </Marco>
  )
})
