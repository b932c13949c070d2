/*
 * Draws the dialog for one charge by terminal or link, and turns the step the charge is in into a
 * body, buttons and ways out. The state lives in a single CobroEnCurso: the bodies are observers
 * that read it and call its methods, and they keep nothing themselves. DialogoCobro creates that
 * object, starts it once mounted and leaves it through `alCerrar` on unmount. The frame from
 * marcoDe and the body are both picked by `paso`, so a new step has to be thought of in both
 * places.
 */
import LinearProgress from '@mui/material/LinearProgress'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useRetener } from '#nav/routes/pagina'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { copiarCampo } from '#ui/dialogs/avisos'
import { MarcoDialogo, type PropsMarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { CodigoQr } from '#ui/images/CodigoQr'
import { abrirPaginaWeb } from '#ui/text/abrirPaginaWeb'
import { formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import type { CobroTerminal } from '../CobroTerminal'
import { esModoPdv, nombreTerminal } from '../ConfigMercadoPago'
import { OpcionesRadio } from '../OpcionesRadio'
import { CobroEnCurso, type CobroPedido } from './CobroEnCurso'

/**
 * With `centro`, justifyItems would shrink the progress bar to its content, which has no width of
 * its own, hence the explicit 100 %. A payment link has no spaces to break at, so `overflowWrap`
 * lets it wrap anywhere rather than widen the dialog, and `userSelect: 'all'` selects it whole
 * with one click.
 */
const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 14,
  '& p': { margin: 0, overflowWrap: 'anywhere' },
  '&.centro': { justifyItems: 'center', textAlign: 'center' },
  '&.centro > .MuiLinearProgress-root': { width: '100%' },
  '& .monto': { fontSize: 36, fontWeight: 800, letterSpacing: -0.8, fontVariantNumeric: 'tabular-nums' },
  '& .aviso': { fontSize: 13.5, color: palette.warning.main },
  '& .link': { fontSize: 13, userSelect: 'all' },
  '& .botones-link': { display: 'flex', flexWrap: 'wrap', gap: 8, justifyContent: 'center' },
  '& .icono.hecho': { color: palette.success.main },
  '& .icono.falla': { color: palette.error.main },
}))

const esWeb = (url: string) => /^https?:/i.test(url.trim())

const Esperar = ({ texto }: { texto: string }) => (
  <Cuerpo className="centro">
    <p role="status">{texto}</p>
    <LinearProgress aria-label={texto} />
  </Cuerpo>
)

/**
 * This body only picks a terminal. The button that sends the charge comes from marcoDe, for the
 * same step.
 */
const Elegir = observer(({ de }: { de: CobroEnCurso }) => {
  const { terminales, terminalElegida, elegirTerminal } = de
  // Keys 1 to 9 pick the first nine terminals; from the tenth on only the list helps, as a key is
  // a single digit. The options show the same `i + 1` as their number, so both must keep counting
  // alike: index 2 is key 3 and is labelled 3.
  useAtajos(
    26,
    terminales.slice(0, 9).map(({ terminalId }, i) => ({
      tecla: String(i + 1),
      accion: () => elegirTerminal(terminalId),
      etiqueta: 'Elegir terminal',
      enBarra: false,
    })),
  )
  return (
    <Cuerpo>
      <p>Monto: {formatearDinero(de.pedido.monto)}</p>
      <p>¿En qué terminal se cobra?</p>
      <OpcionesRadio
        etiqueta="Terminal"
        valor={terminalElegida}
        opciones={terminales.map((terminal, i) => ({
          valor: terminal.terminalId,
          titulo: nombreTerminal(terminal),
          detalle: esModoPdv(terminal) ? undefined : 'Sin modo PDV',
          numero: i + 1,
        }))}
        alElegir={elegirTerminal}
        autoFocus
      />
    </Cuerpo>
  )
})

const SIGUE_EN_TERMINAL = 'El cobro sigue en la terminal: cancélalo también ahí.'

/**
 * What the charge itself has to say goes before the fixed text, which appears only when the
 * terminal gave no answer and there is no message.
 */
const EnTerminal = observer(({ de }: { de: CobroEnCurso }) => (
  <Cuerpo className="centro">
    <Icono nombre="point_of_sale" tamano={40} />
    <span className="monto">{formatearDinero(de.pedido.monto)}</span>
    <p role="status">
      Esperando pago en {de.nombreTerminal}…
      <br />
      Pide al cliente que pase o acerque su tarjeta.
    </p>
    <LinearProgress aria-label="Esperando pago" />
    {(de.mensaje || de.sinRespuesta) && <p className="aviso">{de.mensaje || SIGUE_EN_TERMINAL}</p>}
  </Cuerpo>
))

const PorLink = observer(({ de }: { de: CobroEnCurso }) => {
  // Empty until the cloud has told the link: then the code, the text and the buttons are left out,
  // and only the amount and the waiting bar show.
  const link = de.cobro?.initPoint ?? ''
  // Used for sharing only. The QR code and the copy button take the bare link, since a phone
  // couldn't open this sentence as an address.
  const texto = `Paga ${formatearDinero(de.pedido.monto)} aquí: ${link}`
  return (
    <Cuerpo className="centro">
      <span className="monto">{formatearDinero(de.pedido.monto)}</span>
      <p role="status">
        El cliente escanea el código con su celular, o le mandas el link. Esperando el pago…
      </p>
      {link && (
        <>
          <CodigoQr texto={link} etiqueta="Código QR del link de pago" />
          <p className="link">{link}</p>
          <div className="botones-link">
            <Boton
              icono="content_copy"
              etiqueta="Copiar"
              variante="tonal"
              alPresionar={() => copiarCampo('Link', link)}
            />
            {esWeb(link) && (
              <Boton icono="open_in_new" etiqueta="Abrir" alPresionar={() => abrirPaginaWeb(link)} />
            )}
            <Boton
              icono="share_outlined"
              etiqueta="Compartir"
              alPresionar={async () => {
                // If sharing answers false, the link is copied instead, so the press still leaves
                // the cashier with something to send.
                if (!(await plataforma().sistema.compartir({ titulo: 'Link de pago', texto })))
                  await copiarCampo('Link', link)
              }}
            />
          </div>
        </>
      )}
      <LinearProgress aria-label="Esperando pago" />
      {de.mensaje && <p className="aviso">{de.mensaje}</p>}
    </Cuerpo>
  )
})

/**
 * The money has been taken by now, so marcoDe gives this step no way out but Continuar.
 */
const Terminacion = observer(({ de }: { de: CobroEnCurso }) => (
  <Cuerpo>
    <p role="status">
      <Icono nombre="check_circle" className="hecho" style={{ verticalAlign: -6, marginRight: 8 }} />
      Pago aprobado: {formatearDinero(de.pedido.monto)}
    </p>
    <p>Mercado Pago no envió la terminación de la tarjeta. Captúrala del comprobante de la terminal.</p>
    <CampoTexto
      tipo="cifras"
      etiqueta="Terminación (4 dígitos)"
      valor={de.terminacion}
      alCambiar={de.escribirTerminacion}
      error={de.errorTerminacion}
      maximo={4}
      autoFocus
    />
  </Cuerpo>
))

/**
 * Keeps apart a charge that surely failed and one whose outcome is unknown. That a retry doesn't
 * charge twice rests on CobrosAbiertos.cobrar: an unanswered charge with the same ticket, amount,
 * cash and terminal is asked for again under its old key.
 */
const Fin = observer(({ de }: { de: CobroEnCurso }) => (
  <Cuerpo className="centro">
    <Icono nombre="error_outline" tamano={40} className="falla" />
    <strong>{de.sinSaber ? 'No se sabe si se cobró' : 'No se cobró'}</strong>
    <p role="alert" style={{ userSelect: 'text' }}>
      {de.mensaje || 'Sin detalle'}
    </p>
    {de.sinSaber && (
      <p>
        {de.pedido.conLink ? '' : 'Mira la terminal: puede estar esperando la tarjeta. '}Reintentar no cobra
        dos veces.
      </p>
    )}
  </Cuerpo>
))

/**
 * Marco requires a `cerrar`, so the steps that can't be left pass one that does nothing.
 */
const nada = () => {}
const quedarse = () => true

type Marco = Pick<PropsMarcoDialogo, 'cerrar' | 'principal' | 'cancelar' | 'sinSalida' | 'otras'>

/** What can be done in each step. While a customer holds his card no stray key takes it from him. */
function marcoDe(de: CobroEnCurso, cerrar: () => void): Marco {
  // `enviar`, `reintentar`, `consultar` and `confirmarTerminacion` are handed on without their
  // object below, so they have to stay bound to it.
  const { paso, pedido, cancelando, sinRespuesta } = de
  if (paso === 'elegir')
    return {
      cerrar,
      principal: { etiqueta: 'Enviar a terminal', icono: 'send', alPresionar: de.enviar },
    }
  if (paso === 'terminado')
    return {
      cerrar,
      cancelar: 'Cerrar',
      principal: de.puedeReintentar
        ? { etiqueta: 'Reintentar', icono: 'refresh', alPresionar: de.reintentar }
        : undefined,
    }
  if (paso === 'terminacion')
    return {
      cerrar: nada,
      sinSalida: true,
      principal: { etiqueta: 'Continuar', alPresionar: de.confirmarTerminacion },
    }
  // Catches 'cargando' and 'enviando', and any step added later without a frame: no buttons and no
  // way out while the request is under way.
  if (paso !== 'esperando') return { cerrar: nada, sinSalida: true }
  const salida = pedido.conLink ? 'Cancelar link' : 'Cancelar cobro'
  // Closing is blocked here, so the ways on are the buttons in `otras`. The cancel button is
  // disabled while a cancellation runs, so that a second press doesn't start another.
  return {
    cerrar: nada,
    sinSalida: true,
    otras: [
      {
        etiqueta: cancelando ? 'Cancelando…' : salida,
        alPresionar: () => de.cancelar(),
        deshabilitada: cancelando,
      },
      ...(pedido.conLink ? [{ etiqueta: 'Actualizar', alPresionar: de.consultar }] : []),
      // Whoever pays at home may take an hour: the next customer doesn't wait for it.
      ...(sinRespuesta || pedido.conLink ? [{ etiqueta: 'Dejar para después', alPresionar: cerrar }] : []),
    ],
  }
}

/**
 * 'esperando' has no entry on purpose: its body also depends on `conLink`, and DialogoCobro
 * chooses it when the lookup finds nothing.
 */
const CUERPOS = { elegir: Elegir, terminacion: Terminacion, terminado: Fin } as const

/** A payment names the note that it pays: its UUID is the ticket. */
function tituloDe({ conLink, origen, ticket }: CobroPedido): string {
  if (origen === 'VENTA') return conLink ? 'Link de pago Mercado Pago' : 'Cobrar venta con terminal'
  // The list may not be registered, or not hold the sale. The filter then drops the missing folio,
  // and the title reads 'Abono con terminal' without a gap.
  const folio = buscarOpcional('ListaVentas')?.porUuid(ticket)?.folio
  return ['Abono', folio, conLink ? 'con link Mercado Pago' : 'con terminal'].filter(Boolean).join(' ')
}

interface PropsCobro {
  pedido: CobroPedido
  /**
   * Null means that the cashier left, not that nothing will be paid: a link left for later can
   * still bring money in, and CobrosAbiertos goes on looking after it.
   */
  cerrar: (cobro: CobroTerminal | null) => void
}

/** One charge by terminal or link, until the customer has paid or it came to nothing. */
export const DialogoCobro = observer(({ pedido, cerrar }: PropsCobro) => {
  // The initialiser runs once per mounted dialog, so rerenders keep the same charge. A changed
  // `pedido` therefore doesn't reach it: another charge needs a newly mounted dialog.
  const [de] = useState(() => new CobroEnCurso(pedido, cerrar))
  useEffect(() => {
    void de.iniciar()
    return de.alCerrar
  }, [de])
  const marco = marcoDe(de, () => cerrar(null))
  // Holds the page for the same steps in which the frame has no way out, and lets go as soon as
  // `sinSalida` is gone.
  useRetener(marco.sinSalida ? quedarse : undefined)
  const { paso } = de
  const monto = formatearDinero(pedido.monto)
  const Vista = CUERPOS[paso as keyof typeof CUERPOS] ?? (pedido.conLink ? PorLink : EnTerminal)
  return (
    <MarcoDialogo titulo={tituloDe(pedido)} ancho={420} {...marco}>
      {paso === 'cargando' ? (
        <Esperar texto="Preparando…" />
      ) : paso === 'enviando' ? (
        <Esperar texto={pedido.conLink ? 'Creando link…' : `Enviando ${monto} a la terminal…`} />
      ) : (
        <Vista de={de} />
      )}
    </MarcoDialogo>
  )
})
