/*
 * Draws the fields that only the server or only a station needs, each with a line on how its
 * connection is doing. Both sections write through c.escribir into the same fields of the
 * controller, so the port typed for one role is there for the other. The status lines come from
 * the services in the registry and tell what is running now, which may differ from what the form
 * holds until it is saved.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { ParConPuerto } from '#ui/fields/Par'
import { Seccion } from '#ui/pages/Seccion'
import { Icono } from '#ui/text/Icono'
import type { ControladorRedLocal } from './ControladorRedLocal'

/**
 * A child with the class `texto` takes the room that is left and wraps to its own line below 180
 * pixels; `bien`, `mal` and `quieto` only set the colour. They work on direct children alone.
 */
const Estado = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 10,
  '& > .texto': { flex: 1, minWidth: 180 },
  '& > .bien': { color: palette.success.main },
  '& > .mal': { color: palette.error.main },
  '& > .quieto': { color: palette.text.secondary },
}))

export type Props = { c: ControladorRedLocal }

/**
 * The port stays text while it is typed, and its range is checked only on testing or saving. Left
 * empty it counts as the standard port, which guardar then writes into the field.
 */
const CampoPuerto = observer(({ c, etiqueta }: Props & { etiqueta: string }) => (
  <CampoTexto
    valor={c.campos.puerto}
    alCambiar={texto => c.escribir('puerto', texto)}
    etiqueta={etiqueta}
    pista="8787"
    tipo="cifras"
  />
))

/**
 * Shown as soon as the server role is chosen, so the server may well not be running yet.
 */
export const ParametrosServidor = observer(({ c }: Props) => {
  const servidor = buscar('ServidorLocalLan')
  // These are facts of the running server. After another port is typed, the status line goes on
  // naming puertoActivo, the one in use.
  const { escuchando, ips, estacionesVistas } = servidor
  // It should be on, and whoever comes to look wants to know why it isn't.
  const falla = buscar('ServicioRedLocal').config.modo === 'servidorLocal' && servidor.ultimoError
  // The status has three cases: listening, with its port; off although the saved role is server,
  // with the last error; and otherwise the request to save, also when there is no error text. The
  // address buttons show the port of c.config, which typing doesn't change, and copy the IP alone.
  return (
    <Seccion
      titulo="Parámetros del Servidor Local (Windows)"
      subtitulo="Puerto LAN, clave compartida e IPs detectadas."
      icono="dns_outlined"
    >
      <CampoPuerto c={c} etiqueta="Puerto LAN" />
      <CampoTexto
        valor={c.campos.clave}
        alCambiar={texto => c.escribir('clave', texto)}
        etiqueta="Clave compartida LAN"
        pista="Ej. K7MP4XWA"
      />
      <Boton etiqueta="Generar nueva clave LAN" icono="key" alPresionar={c.generarClave} />
      <Estado>
        <span className={escuchando ? 'bien' : 'quieto'}>
          <Icono nombre={escuchando ? 'check_circle_outlined' : 'pause_circle_outlined'} tamano={22} />
        </span>
        <span className="texto">
          {escuchando
            ? `Servidor escuchando en puerto ${servidor.puertoActivo}`
            : falla || 'Guarda para encender el Servidor Local LAN'}
        </span>
        <Boton
          etiqueta="Actualizar IPs"
          icono="refresh_rounded"
          variante="texto"
          alPresionar={servidor.actualizarIps}
        />
      </Estado>
      <span>
        {ips.length
          ? 'Captura una de estas IPs en tus otras cajas:'
          : 'Sin IP LAN detectada aún (conecta tu PC al router/Wi-Fi).'}
      </span>
      <Estado>
        {ips.map(ip => (
          <Boton
            key={ip}
            etiqueta={`${ip}:${c.config.puerto}`}
            icono="content_copy"
            alPresionar={() => c.copiarIp(ip)}
          />
        ))}
      </Estado>
      <span>
        Operaciones LAN recibidas: {servidor.operacionesRecibidas} · Estaciones vistas:{' '}
        {estacionesVistas.length}
        {estacionesVistas.length > 0 && ` (${estacionesVistas.map(({ nombre }) => nombre).join(', ')})`}
      </span>
    </Seccion>
  )
})

export const ParametrosEstacion = observer(({ c }: Props) => {
  // A test result takes the place of the link's state. Typing another host, port or key clears it,
  // and the link's state shows again.
  const { resultadoPrueba: prueba } = c
  // While `conectado` is undefined there is nothing to tell, and neither the good nor the bad line
  // is drawn.
  const { conectado: enlazado, falla } = buscar('EnlaceLan')
  // `pre-line` keeps the line breaks of the test's message, which is shown whole here; guardar
  // quotes just its first line.
  return (
    <Seccion
      titulo="Conexión al Servidor Local"
      subtitulo="IP o equipo del servidor, puerto y prueba LAN."
      icono="lan"
    >
      <ParConPuerto>
        <CampoTexto
          valor={c.campos.host}
          alCambiar={texto => c.escribir('host', texto)}
          etiqueta="IP o equipo del Servidor Local"
          pista="Ej. 192.168.1.50"
          sinCorreccion
        />
        <CampoPuerto c={c} etiqueta="Puerto" />
      </ParConPuerto>
      <CampoTexto
        valor={c.campos.clave}
        alCambiar={texto => c.escribir('clave', texto)}
        etiqueta="Clave compartida LAN"
        pista="La que muestra el Servidor"
        sinCorreccion
      />
      <Boton
        etiqueta={c.probando ? 'Probando...' : 'Probar conexión'}
        icono="network_check"
        ocupado={c.probando}
        alPresionar={c.probar}
      />
      {!prueba && enlazado !== undefined && (
        <Estado>
          <span className={enlazado ? 'bien' : 'mal'}>
            <Icono nombre={enlazado ? 'check_circle_outlined' : 'error_outlined'} tamano={22} />
          </span>
          <span className="texto">
            {enlazado
              ? 'Enlazada con el Servidor Local'
              : `${falla} Lo que haces se guarda aquí y le llega después.`}
          </span>
        </Estado>
      )}
      {prueba && (
        <Estado role="status">
          <span className={prueba.ok ? 'bien' : 'mal'}>
            <Icono nombre={prueba.ok ? 'check_circle_outlined' : 'error_outlined'} tamano={22} />
          </span>
          <span className="texto" style={{ whiteSpace: 'pre-line' }}>
            {prueba.mensaje}
          </span>
        </Estado>
      )}
    </Seccion>
  )
})
