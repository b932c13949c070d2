/*
 * Builds the synchronisation page from cards that share one controller. While the service may not
 * synchronise, the page shows how this device stands without a session or without an account;
 * otherwise the first column tells how connection, upload and download stand, and the second holds
 * what can be decided or started by hand. The cards read the state of the controller, its monitor,
 * queue and service while they render, and their buttons hand the work back to the controller.
 * Several cards render nothing when they have nothing to tell.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { hayUrlLogin } from '#data/cloud/urls'
import type { EntradaOutbox } from '#data/sync/EntradaOutbox'
import type { FaseSync } from '#data/sync/MonitorConexion'
import { seFactura, TarjetaCatalogoSat } from '#features/invoicing/puertas'
import { exportarRespaldo } from '#features/settings/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar, buscarOpcional } from '#registry'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { abrirCuenta, caminoACuenta } from '#ui/pages/caminoACuenta'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { porTema } from '#ui/porTema'
import { fechaConHora } from '#ui/text/formato'
import { ControladorEstadoSync } from './ControladorEstadoSync'
import { LineaEstado } from './LineaEstado'
import { TarjetaActualizacion } from './TarjetaActualizacion'
import { errorAmigable, textoDisputas, tituloEntrada } from './textosCola'

/**
 * Shared by the four lists of this page. The texts inside an entry are spans made into blocks, so
 * that each stands on a line of its own under the title.
 */
const Entradas = styled('ul')(
  porTema(({ palette }) => ({
    margin: 0,
    padding: 0,
    listStyle: 'none',
    display: 'flex',
    flexDirection: 'column',
    gap: 6,
    fontSize: 14,
    '& .detalle': { display: 'block', fontSize: 13, color: palette.text.secondary },
    '& .error': { display: 'block', fontSize: 13, color: palette.error.main },
    '& .botones': { display: 'flex', gap: 8, margin: '6px 0 10px' },
  })),
)

/**
 * The Record type demands texts for each phase: one added to FaseSync doesn't compile until it has
 * an entry here. The unit follows the numbers, and empieza stands in until there is a number.
 */
const FASES: Record<FaseSync, { titulo: string; unidad: string; empieza: string }> = {
  subiendo_catalogo: {
    titulo: 'Subiendo catálogo a la nube',
    unidad: 'registros',
    empieza: 'Preparando lotes de productos…',
  },
  subiendo_cola: {
    titulo: 'Subiendo pendientes',
    unidad: 'ítems',
    empieza: 'Enviando cola del dispositivo…',
  },
  descargando: {
    titulo: 'Descargando de la nube',
    unidad: 'registros',
    empieza: 'Bajando catálogo y clientes…',
  },
  mes_historico: { titulo: 'Bajando historial por mes', unidad: 'meses', empieza: 'Un mes frío a la vez…' },
}

/** More may wait than are shown. */
const COLA = 'Cola (máx. 10)'

/**
 * Groups the digits in the Mexican way: 12500 becomes "12,500".
 */
const miles = (n: number) => n.toLocaleString('es-MX')

/** What goes on right now. The card keeps its height: nothing moves under a finger when a run begins by itself. */
const Conexion = observer(({ c }: { c: ControladorEstadoSync }) => {
  // enLinea sets the tone even during a run, while c.trabajando decides whether the line tells of
  // the run or of the state at rest.
  const { enLinea, fase, hechos, total, fraccion } = c.monitor
  // Without a phase the empty object lets all three defaults apply, so a run that has not named
  // its phase still has a title, a unit and a first text.
  const { titulo = 'Sincronizando…', unidad = 'ítems', empieza = 'En curso…' } = fase ? FASES[fase] : {}
  // While descargando, 1200 of 5000 gives "1,200 / 5,000 registros"; with no total yet it is
  // "1,200 registros", and with neither number the opening text. With a total known, zero done
  // still shows as "0 / 5,000 registros".
  const cuanto = total
    ? `${miles(hechos)} / ${miles(total)} ${unidad}`
    : hechos
      ? `${miles(hechos)} ${unidad}`
      : empieza
  // Being offline has two explanations: with conFallas there is internet and the cloud answers
  // with errors, otherwise the line itself is taken to be missing. The title comes from the
  // monitor in both cases.
  const enReposo = enLinea
    ? { icono: 'cloud_done_outlined', titulo: 'En línea', detalle: 'Listo para subir y descargar' }
    : {
        icono: 'cloud_off_outlined',
        titulo: c.monitor.sinNube,
        detalle: c.monitor.conFallas
          ? 'Hay internet, pero la nube contesta con errores. Lo que haces se guarda aquí y sube después.'
          : 'Puedes seguir trabajando sin internet; sincroniza al reconectar',
      }
  // The bar stays in the tree and is hidden by visibility, which keeps its space in the layout;
  // rendering it conditionally would make the cards below jump.
  return (
    <Seccion
      titulo="Nube ↔ dispositivo"
      subtitulo="Sube lo pendiente de este equipo y descarga artículos y clientes, para usarlos sin internet."
      icono="cloud_sync_outlined"
    >
      <LineaEstado
        tono={enLinea ? 'bien' : 'falta'}
        {...(c.trabajando ? { icono: 'sync', titulo, detalle: cuanto } : enReposo)}
      />
      <BarraAvance
        etiqueta={titulo}
        fraccion={fraccion}
        aria-hidden={!c.trabajando}
        style={{ visibility: c.trabajando ? undefined : 'hidden' }}
      />
    </Seccion>
  )
})

/**
 * The monitor and the download service can carry the same message. When they are equal, the error
 * is left to the download card, so that one failure isn't told twice.
 */
const Subida = observer(({ c }: { c: ControladorEstadoSync }) => {
  const { estado, pendientes, mensaje, enLinea } = c.monitor
  const { abiertas } = c.cola
  // The legal service is optional: where it isn't registered, the button for the policies is left
  // out. Where it is, the button also needs a pending legal state and an account of the user's
  // own.
  const legal = buscarOpcional('ServicioLegal')
  // Of a download that failed its own card tells.
  const fueBajada = mensaje === c.servicio.ultimoError
  // Without a line nothing has gone wrong: it only waits.
  const fallo = enLinea && estado === 'error' && !fueBajada && errorAmigable(mensaje)
  // The comparison below takes the rejected entries as part of the pending ones, so both numbers
  // must go on counting the same queue.
  const rechazadas = buscar('ColaOutbox').conflictos
  const detalle = () => {
    // With 2 pending and 2 rejected nothing is left that could go up by itself, so the user is
    // asked to decide. With 3 pending and 2 rejected the text goes on to the cases below.
    if (pendientes > 0 && pendientes <= rechazadas) return 'Falta que decidas qué hacer con ello'
    // Online, or with nothing pending, it names the kinds of things that go up. What remains for
    // the last text is being offline with something waiting.
    if (enLinea || !pendientes) return 'Ventas, cobros, inventario, caja, clientes y productos'
    return `Subirán solos al volver la conexión${rechazadas ? ', menos lo rechazado' : ''}`
  }
  // Tone, sign and title test in the same order: a failure wins over pending entries, and those
  // over being up to date. A new case has to go into all three, or they contradict one another.
  return (
    <Seccion
      titulo="Dispositivo → nube"
      subtitulo="Operaciones pendientes por subir al servidor."
      icono="cloud_upload_outlined"
    >
      <LineaEstado
        tono={fallo ? 'mal' : pendientes ? 'falta' : 'bien'}
        icono={fallo ? 'error_outline' : pendientes ? 'schedule' : 'check_circle'}
        titulo={fallo ? 'Error al subir' : pendientes ? `${pendientes} pendiente(s)` : 'Al día'}
        detalle={fallo || detalle()}
      />
      {legal?.estadoLegal === 'pendiente' && buscar('EstadoSesion').cuentaPropia && (
        <Boton icono="policy_outlined" etiqueta="Revisar políticas" alPresionar={legal.mostrarLegales} />
      )}
      {abiertas.length > 0 && (
        <div>
          <strong>{COLA}</strong>
          <Entradas aria-label={COLA}>
            {abiertas.map(entrada => (
              <li key={entrada.id}>
                • {tituloEntrada(entrada)}
                {entrada.error && <span className="error">{errorAmigable(entrada.error)}</span>}
              </li>
            ))}
          </Entradas>
        </div>
      )}
    </Seccion>
  )
})

/**
 * Tells how the last download ended. Offline, an earlier error is held back and the card falls
 * back on the date of the last download, if there is one.
 */
const Descarga = observer(({ c }: { c: ControladorEstadoSync }) => {
  const { descargando, ultimoError, ultimaDescarga } = c.servicio
  // Without a line nothing has gone wrong: it comes in when there is one again.
  const fallo = c.monitor.enLinea ? ultimoError : undefined
  // A running download comes first in the title. Tone and sign don't look at descargando, so they
  // keep showing the previous result meanwhile.
  const titulo = () => {
    if (descargando) return 'Descargando…'
    if (fallo) return 'Error al descargar'
    return ultimaDescarga ? `Última: ${fechaConHora(ultimaDescarga)}` : 'Sin descarga reciente'
  }
  // The detail uses ?? and so gives way to the count kept on this device only when there is no
  // error value at all.
  return (
    <Seccion
      titulo="Nube → dispositivo"
      subtitulo="Lo que hicieron los otros equipos, guardado en éste."
      icono="cloud_download_outlined"
    >
      <LineaEstado
        tono={fallo ? 'mal' : ultimaDescarga ? 'bien' : 'falta'}
        icono={fallo ? 'error_outline' : ultimaDescarga ? 'check_circle' : 'schedule'}
        titulo={titulo()}
        detalle={fallo ?? `En este equipo: ${c.enCache}`}
      />
    </Seccion>
  )
})

/**
 * One rejected entry with its error, its number of attempts and the two ways out of the queue.
 * Both buttons pass the entry itself, hence the arrow functions.
 */
const Rechazada = ({ entrada, c }: { entrada: EntradaOutbox; c: ControladorEstadoSync }) => (
  <li>
    {tituloEntrada(entrada)}
    <span className="error">{errorAmigable(entrada.error)}</span>
    Intentos: {entrada.intentos}
    <div className="botones">
      <Boton etiqueta="Reintentar" icono="refresh" alPresionar={() => c.reintentar(entrada)} />
      <Boton etiqueta="Descartar" variante="texto" destructivo alPresionar={() => c.descartar(entrada)} />
    </div>
  </li>
)

/**
 * Lists changed settings that need a decision. With an empty list it returns null, so no bare
 * heading stays behind once the last one is answered.
 */
const PorConfirmar = observer(({ c }: { c: ControladorEstadoSync }) =>
  c.porConfirmar.length ? (
    <Seccion
      titulo="Ajustes por confirmar"
      subtitulo="Alguien los cambió, y valen para toda la tienda cuando los confirma quien los decide."
      icono="rule"
    >
      <Entradas>
        {c.porConfirmar.map(ajuste => (
          <li key={ajuste.id}>
            {ajuste.titulo}
            <span className="detalle">{ajuste.dice}</span>
            <div className="botones">
              <Boton etiqueta="Sí, así queda" icono="done" alPresionar={() => c.confirmar(ajuste)} />
              <Boton
                etiqueta="Descartar"
                variante="texto"
                destructivo
                alPresionar={() => c.olvidar(ajuste)}
              />
            </div>
          </li>
        ))}
      </Entradas>
    </Seccion>
  ) : null,
)

/**
 * The id of the entry is the key, so that when one row goes away the others keep their place in
 * React and aren't mixed up.
 */
const Rechazadas = observer(({ c }: { c: ControladorEstadoSync }) =>
  c.cola.rechazadas.length ? (
    <Seccion
      titulo="Rechazadas por el servidor"
      subtitulo="Decide qué hacer con ellas: en este equipo siguen guardadas."
      icono="report_outlined"
    >
      <Entradas>
        {c.cola.rechazadas.map(entrada => (
          <Rechazada key={entrada.id} entrada={entrada} c={c} />
        ))}
      </Entradas>
    </Seccion>
  ) : null,
)

/**
 * These entries are already uploaded, so there is nothing to retry or discard. One button serves
 * the whole list, not one per entry.
 */
const ConAviso = observer(({ c }: { c: ControladorEstadoSync }) =>
  c.cola.conAviso.length ? (
    <Seccion
      titulo="Subidas con aviso"
      subtitulo="Otro equipo cambió lo mismo mientras esto esperaba. Así quedó:"
      icono="info_outlined"
    >
      <Entradas>
        {c.cola.conAviso.map(entrada => (
          <li key={entrada.id}>
            {tituloEntrada(entrada)}
            <span className="detalle">{textoDisputas(entrada)}</span>
          </li>
        ))}
      </Entradas>
      <EnFila>
        <Boton etiqueta="Enterado" icono="done" variante="texto" alPresionar={c.olvidarAvisos} />
      </EnFila>
    </Seccion>
  ) : null,
)

/**
 * The route asked about and the route opened must stay the same: otherwise the card could be
 * offered to somebody who can't open the page, or be kept from somebody who can.
 */
const Equipos = () =>
  seLeOfrece('/sesiones-dispositivos') ? (
    <Seccion
      titulo="Dispositivos y sesiones"
      subtitulo="Usuario, IP, origen y cierre remoto (pantalla Dispositivos)"
      icono="devices_other"
    >
      <EnFila>
        <Boton
          etiqueta="Ver equipos online"
          icono="devices_other"
          alPresionar={() => abrirRuta('/sesiones-dispositivos')}
        />
      </EnFila>
    </Seccion>
  ) : null

/**
 * All four buttons are disabled while the controller is working, so no second run starts from here
 * during the first. The controller's methods are passed bare and are called without c in front, so
 * those that use this must stay bound to it.
 */
const Acciones = observer(({ c }: { c: ControladorEstadoSync }) => (
  <Seccion
    titulo="Acciones"
    subtitulo="Ejecuta manualmente la sincronización completa o parcial."
    icono="play_circle_outline"
  >
    <EnFila>
      <Boton
        variante="relleno"
        icono="sync"
        etiqueta="Sincronizar todo"
        alPresionar={c.sincronizarTodo}
        deshabilitado={c.trabajando}
      />
      <Boton
        icono="cloud_upload_outlined"
        etiqueta="Subir pendientes"
        alPresionar={c.subirPendientes}
        deshabilitado={c.trabajando}
      />
      <Boton
        icono="cloud_download_outlined"
        etiqueta="Descargar de la nube"
        alPresionar={c.descargar}
        deshabilitado={c.trabajando}
      />
      <Boton
        variante="texto"
        icono="refresh"
        etiqueta="Actualizar estado"
        alPresionar={c.actualizar}
        deshabilitado={c.trabajando}
      />
    </EnFila>
  </Seccion>
))

/**
 * c.exporta governs both the sentence about exporting and its button, so the text doesn't promise
 * what isn't there. The 30 and 7 days are mere words here: whoever changes the real limits has to
 * change these texts too.
 */
const Respaldo = ({ c }: { c: ControladorEstadoSync }) => (
  <Seccion
    titulo="Respaldo de la cola"
    subtitulo={`${c.exporta ? 'Exporta lo que aún no se ha subido antes de reinstalar o cambiar de equipo. ' : ''}Lo ya subido se limpia solo a los 30 días.`}
    icono="save_alt"
  >
    <EnFila>
      {c.exporta && <Boton etiqueta="Exportar cola sin subir" icono="save_alt" alPresionar={c.exportar} />}
      <Boton etiqueta="Limpiar lo ya subido (más de 7 días)" variante="texto" alPresionar={c.limpiar} />
    </EnFila>
  </Seccion>
)

/**
 * Working without an account isn't treated as a fault, hence the tone bien.
 */
const SinCuenta = ({ c }: { c: ControladorEstadoSync }) => {
  // An empty textoBoton means that no way to an account is offered: the detail then advises making
  // backups, and the button is left out. Even with a text, BotonCuenta renders nothing for a user
  // id below zero.
  const { textoBoton } = caminoACuenta()
  return (
    <Seccion titulo="Este equipo trabaja sin cuenta" icono="cloud_off_outlined">
      <LineaEstado
        tono="bien"
        icono="save_outlined"
        titulo="Todo se guarda aquí"
        detalle={
          textoBoton
            ? 'Con una cuenta, tus otros equipos ven lo mismo y tus datos están a salvo en la nube.'
            : 'Guarda un respaldo de vez en cuando, y antes de cambiar de equipo.'
        }
      />
      <EnFila>
        {textoBoton && <BotonCuenta etiqueta={textoBoton} />}
        {c.exporta && (
          <Boton etiqueta="Exportar respaldo cifrado" icono="lock_outlined" alPresionar={exportarRespaldo} />
        )}
      </EnFila>
    </Seccion>
  )
}

/** The business has one, and nobody's session takes there what is done here. */
const CuentaCerrada = observer(() => {
  // Counts straight from the outbox and needs no controller. The tone stays falta even at zero,
  // because what is missing is the session, not the upload.
  const { pendientes } = buscar('ColaOutbox')
  return (
    <Seccion titulo="La cuenta está cerrada en este equipo" icono="cloud_off_outlined">
      <LineaEstado
        tono="falta"
        icono="schedule"
        titulo={pendientes ? `${pendientes} pendiente(s)` : 'Nada espera todavía'}
        detalle="Lo que haces se guarda aquí, y sube cuando alguien vuelva a iniciar sesión."
      />
      <BotonCuenta etiqueta="Iniciar sesión" />
    </Seccion>
  )
})

/** A seller of this till has no account to come in with. */
const BotonCuenta = ({ etiqueta }: { etiqueta: string }) =>
  buscar('EstadoSesion').usuarioActual.idUsuario < 0 ? null : (
    <Boton variante="relleno" icono="login" etiqueta={etiqueta} alPresionar={abrirCuenta} />
  )

export default observer(function PantallaSincronizacion() {
  // The controller is obtained before the early return below, as React needs the same hooks in the
  // same order on every render. The cards receive this one instance.
  const c = useControlador('ControladorEstadoSync', () => new ControladorEstadoSync())
  const encabezado = { titulo: 'Sincronización', icono: 'cloud_sync_outlined' }
  // The card for the closed session needs both a login address and an account linked to this
  // device; lacking either, the device counts as working without one. Respaldo goes with the first
  // case alone, since SinCuenta brings its own export.
  if (!c.servicio.puedeSincronizar)
    return (
      <PaginaColumnas
        {...encabezado}
        columna1={
          <>
            {hayUrlLogin() && buscar('EstadoAcceso').cuentaLigada ? (
              <>
                <CuentaCerrada />
                <Respaldo c={c} />
              </>
            ) : (
              <SinCuenta c={c} />
            )}
            <TarjetaActualizacion />
          </>
        }
      />
    )
  // PorConfirmar, Rechazadas and ConAviso come before the actions, so that what awaits an answer
  // stands on top; when empty they take no space.
  return (
    <PaginaColumnas
      {...encabezado}
      columna1={
        <>
          <Conexion c={c} />
          <Subida c={c} />
          <Descarga c={c} />
        </>
      }
      columna2={
        <>
          <PorConfirmar c={c} />
          <Rechazadas c={c} />
          <ConAviso c={c} />
          <Acciones c={c} />
          <Respaldo c={c} />
          <Equipos />
          {seFactura() && <TarjetaCatalogoSat />}
          <TarjetaActualizacion />
        </>
      }
    />
  )
})
