/*
 * Draws the conversation with the business: heading, message list, suggested questions and input
 * field. All state lives in ControladorDineroIa, and as an observer the component draws again when
 * the question, the messages or the busy flag change. Typing goes to escribir, while the field,
 * the send button and the suggestions all go through preguntar, so the same checks hold for each.
 * The list scrolls to its end after every change.
 */
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { useControlador } from '#nav/routes/pagina'
import { buscarOpcional } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { ANCHO_PAGINA, usePantallaAngosta } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { RADIO_TARJETA } from '#ui/temas'
import { fechaDiaMes, formatearHora } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { ControladorDineroIa, type MensajeChat } from './ControladorDineroIa'
import { preguntasSugeridas } from './preguntasSugeridas'

/**
 * The message list takes the free height and scrolls inside itself. For that both it and the panel
 * need minHeight 0: a flex item otherwise refuses to become smaller than its content, and a long
 * conversation would push the input field out of view.
 */
const Panel = styled('main')(
  porTema(({ breakpoints, palette }) => ({
    display: 'flex',
    flexDirection: 'column',
    flex: '1 1 0',
    minHeight: 0,
    width: 'min(860px, 100%)',
    padding: '8px 10px',
    gap: 8,
    [`@media (min-width: ${ANCHO_PAGINA}px)`]: { padding: '8px 16px' },
    '& > .cabeza': { display: 'flex', alignItems: 'center', gap: 8, minHeight: 40 },
    '& > .cabeza > h2': { flex: 1, margin: 0, fontSize: 15, fontWeight: 700 },
    '& > .cabeza > .icono': { color: palette.marca.acento },
    '& > .mensajes': {
      display: 'flex',
      flexDirection: 'column',
      gap: 8,
      flex: '1 1 0',
      minHeight: 0,
      overflowY: 'auto',
      margin: 0,
      padding: 12,
      listStyle: 'none',
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: RADIO_TARJETA,
      background: palette.background.paper,
    },
    '& .inicio': { margin: 'auto', maxWidth: 520, textAlign: 'center' },
    '& > .sugeridas': {
      display: 'flex',
      gap: 8,
      overflowX: 'auto',
      scrollbarWidth: 'none',
      // With a mouse nobody gets to what is cut off.
      [breakpoints.up('sm')]: { flexWrap: 'wrap' },
    },
    '& > .sugeridas > *': { flexShrink: 0 },
    '& .burbuja': {
      alignSelf: 'flex-start',
      maxWidth: '82%',
      padding: '8px 12px',
      borderRadius: '14px 14px 14px 3px',
      background: palette.marca.campo,
      fontSize: 14.5,
      lineHeight: 1.45,
      whiteSpace: 'pre-line',
      overflowWrap: 'anywhere',
      fontVariantNumeric: 'tabular-nums',
    },
    '& .burbuja.usuario': {
      alignSelf: 'flex-end',
      borderRadius: '14px 14px 3px 14px',
      background: palette.marca.suave,
      color: palette.marca.enSuave,
    },
    '& .burbuja.sistema': { border: `1px solid ${palette.error.main}` },
    '& .burbuja > small': { display: 'block', fontSize: 13, opacity: 0.75 },
    '& .pensando': { display: 'flex', alignItems: 'center', gap: 8 },
  })),
)

/** With its day, once that is over: "today" meant another one. */
function hora(ms: number): string {
  const fecha = new Date(ms)
  // Compares calendar days in local time, not hours passed: a message from 23:59 gets its day
  // shown two minutes later.
  const deHoy = fecha.toDateString() === new Date().toDateString()
  return `${deHoy ? '' : `${fechaDiaMes(fecha)}, `}${formatearHora(fecha)}`
}

/**
 * The role doubles as a CSS class. "usuario" and "sistema" have rules of their own, "asistente"
 * keeps the basic look, so renaming a role means changing the styles of the panel too.
 */
const Burbuja = ({ rol, texto, horaMs }: MensajeChat) => (
  <li className={`burbuja ${rol}`}>
    {texto}
    <small>{hora(horaMs)}</small>
  </li>
)

/** Questions in everyday words, answered from the figures of this device. */
export const ChatNegocio = observer(() => {
  const chat = useControlador('ControladorDineroIa', () => new ControladorDineroIa())
  // The methods can be taken out of the object like this only because the controller binds them.
  // The fields must be read here, during drawing, for the observer to notice their changes.
  const { pregunta, mensajes, ocupado, escribir, preguntar, vaciar } = chat
  const lista = useRef<HTMLUListElement>(null)
  const angosta = usePantallaAngosta()
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is new stands at the end
  useEffect(() => {
    // The controller replaces the array with each new message, so comparing its identity is enough
    // to run this. The busy flag counts as well, since the waiting bubble adds height.
    lista.current?.scrollTo({ top: lista.current.scrollHeight })
  }, [mensajes, ocupado])

  // "Vaciar" also shows when there is only a half-typed question, while the greeting depends on
  // the messages alone. It is disabled during an answer, which would otherwise land in an emptied
  // list without its question. Messages have no id, so the key is made of time, role and text; an
  // index would shift once the oldest ones are cut off. The field and the send button call
  // preguntar without arguments, so that it takes the typed text and not whatever the event passes
  // along.
  return (
    <Panel>
      <div className="cabeza">
        <Icono nombre="auto_awesome" tamano={20} />
        <h2>Pregúntale a tu negocio</h2>
        {!chat.vacio && (
          <Boton variante="texto" etiqueta="Vaciar" deshabilitado={ocupado} alPresionar={vaciar} />
        )}
      </div>
      <ul className="mensajes" ref={lista} aria-live="polite">
        {mensajes.length === 0 && !ocupado && (
          <li className="inicio">
            Pregunta libre sobre ventas, utilidad, CxC, stock, más/menos vendidos o pedidos.
          </li>
        )}
        {mensajes.map(mensaje => (
          <Burbuja key={`${mensaje.horaMs} ${mensaje.rol} ${mensaje.texto}`} {...mensaje} />
        ))}
        {ocupado && (
          <li className="burbuja pensando">
            <CircularProgress size={16} aria-hidden />
            {obtenerLineasVendidas().avisoLectura() ?? 'Pensando…'}
          </li>
        )}
      </ul>
      <div className="sugeridas">
        {preguntasSugeridas(buscarOpcional('ServicioModulos')?.giro).map(una => (
          <FichaFiltro
            key={una}
            etiqueta={una}
            activo={false}
            deshabilitado={ocupado}
            alCambiar={() => preguntar(una)}
          />
        ))}
      </div>
      <CampoTexto
        valor={pregunta}
        alCambiar={escribir}
        pista="Escribe tu pregunta…"
        alEnviar={() => preguntar()}
        deCorrido
        lineasMaximas={4}
        autoFocus={!angosta}
        final={
          <BotonIcono
            icono="send"
            etiqueta="Preguntar"
            tamano={22}
            ocupado={ocupado}
            alPresionar={() => preguntar()}
          />
        }
      />
      <small>Consulta local del equipo.</small>
    </Panel>
  )
})
