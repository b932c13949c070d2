/*
 * Draws the settings page where a device is set to work straight with the cloud, as the shop's
 * server or as a station of one. One controller holds the state; each section is an observer that
 * gets it as `c`, reads it while drawing and calls its methods. A choice or a typed text changes
 * only the controller, and guardar stores it and puts it in force, from the bottom bar, with F2 or
 * through the question asked on leaving. The outcome comes back as `dicho`, which the introduction
 * shows.
 */
import Radio from '@mui/material/Radio'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useCallback, useEffect, useRef } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { regresar } from '#nav/routes/navegador'
import { useAlRegresar, useControlador, useDejarPendiente } from '#nav/routes/pagina'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { preguntarSalida } from '#ui/dialogs/preguntarSalida'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { FilaMarcable } from '#ui/lists/FilaMarcable'
import { BarraAccionesInferior } from '#ui/pages/BarraAccionesInferior'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { ControladorRedLocal } from './ControladorRedLocal'
import { ParametrosEstacion, ParametrosServidor, type Props } from './ParametrosRed'

const Origen = styled('div')(({ theme: { palette } }) => ({
  padding: '10px 14px',
  borderRadius: 12,
  background: palette.marca.suave,
  color: palette.marca.enSuave,
  fontWeight: 600,
  '& small': { display: 'block', marginTop: 2, fontSize: 13, fontWeight: 400 },
}))

/**
 * `puede` changes only the texts of the server option, which can be clicked on any device:
 * elegirModo refuses it where it can't work and says why. `as const` keeps each `modo` a literal,
 * so that it fits the parameter of elegirModo.
 */
const opciones = (puede: boolean) =>
  [
    {
      modo: 'nubeDirecto',
      titulo: 'Directo a internet (Nube)',
      detalle:
        'Se comunica directo con la nube. Ideal cuando hay internet estable o trabajas fuera de la tienda.',
    },
    {
      modo: 'servidorLocal',
      titulo: puede ? 'Este equipo es el Servidor Local (LAN)' : 'Servidor Local (solo PC Windows)',
      detalle: puede
        ? 'Recibe ventas de otras cajas en tu red aunque se caiga el internet, y sube todo al volver.'
        : 'Disponible únicamente en la app de escritorio Windows. Aquí usa "Conectarse al Servidor Local".',
    },
    {
      modo: 'estacionLan',
      titulo: 'Conectarse al Servidor Local (Estación LAN)',
      detalle:
        'Conecta esta PC por IP/Wi-Fi a tu Servidor Local Windows. Permite respaldo con internet si no responde.',
    },
  ] as const

/**
 * The mark follows c.config.modo and not the click. When elegirModo refuses the server role it
 * leaves the config alone, so the mark stays where it was and only the message appears. The marked
 * mode is the chosen one, saved or not.
 */
const Modos = observer(({ c }: Props) => (
  <Seccion
    titulo="Modo de conexión de este equipo"
    subtitulo="Define cómo opera esta caja o dispositivo en la tienda."
    icono="hub_outlined"
  >
    <div role="radiogroup" aria-label="Modo de conexión de este equipo">
      {opciones(c.puedeSerServidor).map(({ modo, titulo, detalle }) => (
        <FilaMarcable
          key={modo}
          etiqueta={titulo}
          detalle={detalle}
          inicio={
            <Radio
              name="modo-red"
              checked={c.config.modo === modo}
              onChange={() => c.elegirModo(modo)}
              slotProps={{ input: { 'aria-label': titulo, ...marca('casilla', titulo) } }}
              sx={{ margin: '-4px 0 -4px -9px' }}
            />
          }
        />
      ))}
    </div>
  </Seccion>
))

/**
 * The box below the field is worked out from c.config, while typing changes only c.campos: a new
 * name gets into the config with guardar. Choosing a mode does change the config at once, so
 * branch and folio prefix already show what the new role would give.
 */
const Identidad = observer(({ c }: Props) => (
  <Seccion
    titulo="Identidad y origen de operaciones"
    subtitulo="Nombre de equipo, rama y prefijo de folio."
    icono="badge_outlined"
  >
    <CampoTexto
      valor={c.campos.nombre}
      alCambiar={texto => c.escribir('nombre', texto)}
      etiqueta="Nombre de este equipo o caja"
      pista="Ej. Caja 1 Mostrador, Caja 2 Bodega"
    />
    <Origen>
      Rama: {c.origen.ramaVersion}
      <br />
      Prefijo folio: {c.folio}*<small>{c.origen.etiquetaVisible}</small>
    </Origen>
  </Seccion>
))

/**
 * Sentence and button both hang on conCuenta, which asks whether the session has a token. What
 * came of the upload isn't shown here: sincronizar puts it in `dicho`, so it appears at the top of
 * the page.
 */
const Ramas = observer(({ c }: Props) => (
  <Seccion
    titulo="Ramas separadas y sincronización"
    subtitulo="Convivencia entre ventas en línea y red local."
    icono="cloud_sync_outlined"
  >
    <span>
      <strong>Ventas de internet y de la tienda, sin pisarse.</strong> Lo que cobras por internet y lo que
      cobras en tu red local (esta PC o las estaciones) se guarda por separado, con el equipo de origen.{' '}
      {c.conCuenta
        ? 'Cuando vuelve el internet, todo sube a la nube sin borrar ni mezclar ventas. Los celulares trabajan por internet, con tu cuenta.'
        : 'Sin cuenta, todo se queda en tus equipos.'}{' '}
      Este equipo aparece como: {c.origen.etiquetaVisible}.
    </span>
    {c.conCuenta && (
      <Boton
        etiqueta={c.sincronizando ? 'Sincronizando...' : 'Sincronizar pendientes con la nube ahora'}
        icono="cloud_upload_outlined"
        ocupado={c.sincronizando}
        alPresionar={c.sincronizar}
      />
    )}
  </Seccion>
))

/** Wherever on the page the user is, he gets to see it. */
const Mensaje = observer(({ c }: Props) => {
  // The effect depends on the object and not on its text. decir makes a new object each time, so
  // the same error after a second failed save is scrolled to again.
  const { dicho } = c
  const caja = useRef<HTMLDivElement>(null)
  // Newer browsers answer with a promise, which React would take for a clean-up.
  useEffect(() => {
    // `nearest` moves nothing when the box is in view already. The effect runs after the box is
    // drawn, so the ref is filled whenever there is something to say.
    if (dicho) caja.current?.scrollIntoView({ block: 'nearest' })
  }, [dicho])
  return dicho ? (
    <div role="status" ref={caja} style={{ scrollMargin: 16 }}>
      <CajaAviso tono={dicho.tono}>{dicho.texto}</CajaAviso>
    </div>
  ) : null
})

/** What was chosen and not saved isn't lost by an Escape; who saves it stays to read how it went. */
async function salir(c: ControladorRedLocal) {
  // Any answer but the two handled here leaves the user on the page with his changes as they were.
  const respuesta = await preguntarSalida('lo que cambiaste de la conexión')
  if (respuesta === 'guardar') await c.guardar()
  else if (respuesta === 'salir') regresar(undefined, { rutaAlterna: '/' })
}

/** It holds a key: it waits only as long as the program runs. */
const alDejar = () => ({
  titulo: 'Servidor local y conexión en red',
  subtitulo: 'Sin guardar',
  ruta: '',
  claveRecurso: '/configuracion-red-local',
})

/** How this device works with the others of the shop when the internet is down. */
export default observer(function PantallaRedLocal() {
  // The controller is handed over as a function because building one has effects: it reads the
  // stored config and, where the device can be a server, has its addresses looked up.
  const c = useControlador('ControladorRedLocal', () => new ControladorRedLocal())
  // guardar can be passed without an arrow function since the controller is made with autoBind;
  // the same goes for the buttons.
  useAtajos(10, [{ tecla: 'F2', etiqueta: 'Guardar', accion: c.guardar }])
  // The handler returns at once, while the question is still open. Going back is then up to salir,
  // which calls regresar only after the answer 'salir'.
  const alRegresar = useCallback(() => {
    void salir(c)
    return true
  }, [c])
  // tocado compares mode and fields with those last saved, so it also turns false again when a
  // change is undone: port 8787 to 8788 and back to 8787 takes both handlers away.
  useAlRegresar(c.tocado ? alRegresar : undefined)
  useDejarPendiente(c.tocado ? alDejar : undefined)
  // Which parameters show depends on the chosen mode, before it is saved, so that they can be
  // filled in first. The cloud mode has none.
  return (
    <PaginaColumnas
      titulo="Servidor local y conexión en red"
      icono="dns_outlined"
      introduccion={
        <>
          <span>
            Elige si este equipo se conecta directo a internet, opera como Servidor Local en tu tienda o se
            enlaza como estación LAN sin internet.
          </span>
          <Mensaje c={c} />
        </>
      }
      columna1={
        <>
          <Modos c={c} />
          {c.config.modo === 'servidorLocal' && <ParametrosServidor c={c} />}
          {c.config.modo === 'estacionLan' && <ParametrosEstacion c={c} />}
        </>
      }
      columna2={
        <>
          <Identidad c={c} />
          <Seccion titulo="Red de la tienda (recomendado)" icono="router">
            <span>
              Para multicaja sin internet: 1 PC Windows = Servidor Local; el resto = Estación LAN en la misma
              red privada. Conecta las cajas a un router/AP o switch propio de la tienda; el módem del
              proveedor solo aporta internet al WAN. Preferible cable en cajas fijas. Reserva IP fija al
              Servidor Local. Si solo usas el Wi‑Fi del ISP, las estaciones pueden dejar de verse aunque estén
              “en local”.
            </span>
          </Seccion>
          <Ramas c={c} />
        </>
      }
      barra={
        <BarraAccionesInferior>
          <Boton
            variante="relleno"
            etiqueta={c.guardando ? 'Guardando...' : 'Guardar configuración de red'}
            icono="save_outlined"
            ocupado={c.guardando}
            alPresionar={c.guardar}
          />
        </BarraAccionesInferior>
      }
    />
  )
})
