/*
 * Shows where a team is, on a map beside a list of its members, to whoever holds the permission,
 * and a short notice to the rest. One MonitorEquipo holds the chosen person, the day, the figures
 * and the route; the map, the rows and the strip over the large map read it as observers and send
 * choices back through its methods, so a choice made in one place shows in the others. Intervals
 * are read from the monitoring settings, and the bell of a row talks to the signal watch instead
 * of the monitor. The page itself keeps nothing but whether the map is enlarged.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useCallback, useEffect, useState } from 'react'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { tienePermiso } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { useAlRegresar, useControlador } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Desplegable } from '#ui/fields/Desplegable'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { Mapa } from '#ui/maps/Mapa'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { ACOSTADO, ANCHO_PAGINA } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'
import { traerAVista } from '#ui/traerAVista'
import { ajustesMonitoreo, INTERVALO_USUAL, MINUTOS, minutosDe } from '../AjustesMonitoreo'
import { diaLocal } from '../diaLocal'
import { type Miembro, MonitorEquipo } from './MonitorEquipo'
import { obtenerVigiaSenal } from './VigiaSenal'

/**
 * The values are strings because the selector compares them with a string; Detalle turns the
 * picked one back with Number. Zero is falsy and so reads "Vivo" instead of "0", while other
 * values show their digits.
 */
const INTERVALOS = MINUTOS.map(valor => ({
  valor: String(valor),
  etiqueta: valor ? `${valor}` : 'Vivo',
}))

/**
 * The minHeight of 0 from page to main to list lets the flex children shrink below their content,
 * so that the list scrolls by itself; without it a long list would push the page beyond its
 * height. Upright, map and list start from 55% and 45% of the height. With the class `ampliado`
 * the list is hidden, and the :not(.ampliado) further down keeps main a column, so that the strip
 * stays above the map and doesn't move beside it.
 */
const Pagina = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    flexDirection: 'column',
    height: '100%',
    minHeight: 0,
    '& > main': { flex: 1, minHeight: 0, display: 'flex', flexDirection: 'column' },
    '& .mapa': { display: 'flex', flex: '1 1 55%', minHeight: 220 },
    '& .equipo': { flex: '1 1 45%', minHeight: 0, overflowY: 'auto', padding: '8px 12px 16px' },
    '& .ampliado .equipo': { display: 'none' },
    '& .nota': { margin: '4px 0 8px', fontSize: 13, color: palette.text.secondary },
    '& .enfoque': {
      display: 'flex',
      flexWrap: 'wrap',
      alignItems: 'end',
      gap: '8px 16px',
      padding: '8px 12px',
    },
    // A phone, too, needs the height for the map: person and day stand beside each other.
    '& .enfoque > .quien, & .enfoque > .dia': { flex: '1 1 140px', minWidth: 0, maxWidth: 280 },
    '& .enfoque > .nota': { flexBasis: '100%', margin: 0, '&:empty': { display: 'none' } },
    '& .botones': { display: 'flex', flexWrap: 'wrap', gap: 8 },
    '& .cifras': { display: 'flex', flexWrap: 'wrap', gap: '4px 14px', fontVariantNumeric: 'tabular-nums' },
    // Also on a phone that lies on its side: below the map there was no room for a single name.
    [`${ACOSTADO}, (min-width: ${ANCHO_PAGINA}px)`]: {
      '& > main:not(.ampliado)': { flexDirection: 'row' },
      '& .mapa': { flex: 1, minHeight: 0 },
      '& .equipo': { flex: '0 0 min(380px, 45%)' },
    },
  })),
)

/**
 * The first button of the head takes all the free width, so that nearly the whole row opens the
 * card. The minWidth of 0 on button and texts lets a long name wrap instead of pushing the icons
 * out. The focus outline has a negative offset, which draws it inside the card's edge.
 */
const Tarjeta = styled('section')(
  porTema(({ palette }) => ({
    marginBottom: 8,
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    backgroundColor: palette.background.paper,
    '&.elegida': { borderColor: palette.marca.acento },
    '& > .cabeza': { display: 'flex', alignItems: 'center', paddingRight: 4 },
    '& > .cabeza > button:first-of-type': {
      display: 'flex',
      flex: 1,
      alignItems: 'center',
      gap: 10,
      minWidth: 0,
      minHeight: 52,
      padding: '6px 12px',
      borderRadius: 12,
      textAlign: 'start',
      '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
    },
    '& .punto': { width: 12, height: 12, flexShrink: 0, borderRadius: '50%' },
    '& .textos': { flex: 1, minWidth: 0, overflowWrap: 'anywhere' },
    '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
    '& > .cuerpo': { display: 'grid', gap: 10, padding: '4px 12px 12px' },
  })),
)

interface PropsMiembro {
  monitor: MonitorEquipo
  miembro: Miembro
}

/** His way of a day, and what it came to. */
const RecorridoDelDia = observer(({ monitor, miembro }: PropsMiembro) => {
  // This holds back only the button "Generar"; the figures, the day and the route stay visible to
  // whoever lacks the permission.
  const puede = tienePermiso('acc.monitoreo.config')
  const { intervalo } = ajustesMonitoreo().ajusteDe(miembro.persona)
  // The monitor has figures for one person and one day, and nothing here tells it whose are
  // wanted. This must therefore be rendered for the chosen member alone, as the open row and the
  // strip do; `miembro` serves just to look up the interval. At an interval of 300 seconds, 12.34
  // km reads "≈ 12.3 km"; at 60 or less, or at 0 km, the sign is left out.
  const { puntos, km, litros, consumo } = monitor.cifras
  // At one position in five minutes a bend is cut short.
  const cerca = intervalo > 60 && km > 0 ? '≈ ' : ''
  // The day is read at noon, local time: a bare "2026-06-15" would be taken as midnight UTC, which
  // west of Greenwich is still the 14th. An emptied date field changes nothing, since a missing
  // date stops before verDia. A route needs two points to be a line, so from two on the button
  // removes it instead of fetching it, and "Generar" waits for two points as well.
  return (
    <>
      <div className="dia">
        <CampoFecha
          etiqueta="Bitácora del día"
          valor={new Date(`${monitor.dia}T12:00:00`)}
          hasta={new Date()}
          alCambiar={fecha => fecha && monitor.verDia(diaLocal(fecha.getTime()))}
        />
      </div>
      <div className="cifras">
        <span>{puntos} pts</span>
        <span>
          {cerca}
          {km.toFixed(1)} km
        </span>
        <span>
          {cerca}
          {litros.toFixed(2)} L
        </span>
        <span>{consumo.toFixed(1)} L/100</span>
        {monitor.guardada && <b>Guardada</b>}
      </div>
      <div className="botones">
        <Boton etiqueta="Ajustar vista" icono="fit_screen" alPresionar={monitor.ajustar} />
        {monitor.recorrido.length > 1 ? (
          <Boton etiqueta="Quitar ruta" icono="layers_clear" alPresionar={monitor.quitarRuta} />
        ) : (
          <Boton etiqueta="Ver recorrido" icono="route" alPresionar={monitor.verRuta} />
        )}
        {puede && (
          <Boton
            etiqueta="Generar"
            variante="tonal"
            deshabilitado={puntos < 2}
            alPresionar={monitor.generar}
          />
        )}
      </div>
    </>
  )
})

/**
 * Stands in the open card only, so the settings and figures below are read for one person at a
 * time.
 */
const Detalle = observer(({ monitor, miembro }: PropsMiembro) => {
  // The setting is in seconds and the selector in minutes, hence minutosDe on the way in; the pick
  // goes to the monitor in minutes. "Global" or "Personal" is told by comparing the value with the
  // usual one.
  const { intervalo } = ajustesMonitoreo().ajusteDe(miembro.persona)
  return (
    <div className="cuerpo">
      <RecorridoDelDia monitor={monitor} miembro={miembro} />
      {tienePermiso('acc.monitoreo.config') && (
        <div>
          <small>Intervalo GPS, en minutos · {intervalo === INTERVALO_USUAL ? 'Global' : 'Personal'}</small>
          <SelectorSegmentos
            etiqueta="Intervalo GPS, en minutos"
            valor={String(minutosDe(intervalo))}
            opciones={INTERVALOS}
            alCambiar={minutos => monitor.fijarIntervalo(Number(minutos))}
          />
        </div>
      )}
      {moduloEnUso('flota') && (
        <small>El consumo L/100 km se toma de la unidad asignada al chofer ese día (módulo Flota).</small>
      )}
    </div>
  )
})

/**
 * Whether a row is open isn't kept in the row: it is open while the monitor's chosen person is its
 * own. So no two members are open together, and a choice made on the map or in the strip opens the
 * row, too.
 */
const FilaMiembro = observer(({ monitor, miembro }: PropsMiembro) => {
  const { persona, nombre, color, enLinea, estado, velocidad, con } = miembro
  const elegida = monitor.elegida === persona
  const vigia = obtenerVigiaSenal()
  // `elegidas` of the watch are those with the bell on, and has nothing to do with `elegida`, the
  // open card. It is an observable set that changes before the choice is saved, so the bell
  // switches at once.
  const avisa = vigia.elegidas.has(persona)
  const enVivo = minutosDe(ajustesMonitoreo().ajusteDe(persona).intervalo) === 0
  // The ref goes from undefined to one imported function, so React calls it when the row becomes
  // the chosen one and not again at each new position; an inline arrow would be called on every
  // redraw. The small line drops what is empty or false before joining: the parts "a", false, ""
  // and "b" give "a · b", with no separator left over.
  return (
    <Tarjeta
      // Whoever was chosen on the map may stand far down the list.
      ref={elegida ? traerAVista : undefined}
      className={elegida ? 'elegida' : undefined}
      aria-label={nombre}
    >
      <div className="cabeza">
        <button
          type="button"
          aria-expanded={elegida}
          onClick={() => monitor.elegir(persona)}
          {...marca('tarjeta', nombre)}
        >
          <span className="punto" style={{ backgroundColor: enLinea ? color : '#757575' }} />
          <span className="textos">
            {nombre}
            <small>{[estado, enVivo && 'Tiempo real', velocidad, con].filter(Boolean).join(' · ')}</small>
          </span>
          <Icono nombre={elegida ? 'expand_less' : 'expand_more'} />
        </button>
        <BotonIcono
          icono={avisa ? 'notifications_active' : 'notifications_off_outlined'}
          etiqueta={`Avisar si ${nombre} pierde la señal`}
          encendido={avisa}
          tamano={20}
          alPresionar={() => vigia.elegir(persona, !avisa)}
        />
      </div>
      {elegida && <Detalle monitor={monitor} miembro={miembro} />}
    </Tarjeta>
  )
})

type PropsMonitor = Pick<PropsMiembro, 'monitor'>

/** Why somebody isn't there, or seems to stand still, and what to do next. */
const Estado = observer(({ monitor }: PropsMonitor) => (
  <p className="nota" role="status">
    {monitor.falla ||
      (monitor.porLlegar
        ? 'Cargando…'
        : monitor.hayEquipo
          ? !monitor.elegida && 'Elige un empleado para ver su recorrido del día.'
          : 'Sin empleados en el listado. Pulsa Actualizar.')}
  </p>
))

/** What the list offers, in a strip over the large map. */
const Enfoque = observer(({ monitor }: PropsMonitor) => (
  <div className="enfoque">
    <div className="quien">
      <Desplegable
        etiqueta="Enfocar empleado"
        valor={monitor.elegida}
        repetible
        opciones={[
          { valor: '', etiqueta: 'Todos' },
          ...monitor.miembros.map(({ persona, nombre, estado, con }) => ({
            valor: persona,
            etiqueta: nombre,
            detalle: [estado, con].filter(Boolean).join(' · '),
          })),
        ]}
        alCambiar={monitor.elegir}
      />
    </div>
    {monitor.miembro && <RecorridoDelDia monitor={monitor} miembro={monitor.miembro} />}
    <Estado monitor={monitor} />
  </div>
))

/**
 * Shared by the notice and the page itself, so that both carry the same title and icon.
 */
const ENCABEZADO = { titulo: 'Monitoreo', icono: 'my_location_outlined' }

/**
 * Makes no MonitorEquipo, so nothing is loaded for somebody who may not see the team.
 */
const SinPermiso = () => (
  <>
    <EncabezadoPagina {...ENCABEZADO} />
    <TarjetaEstadoVacio
      titulo="El mapa del equipo es solo para administradores (o quien tenga el permiso Monitoreo)."
      mensaje="Cada empleado comparte su GPS automáticamente al iniciar sesión; no necesita esta pantalla."
      icono="my_location_outlined"
    />
  </>
)

/** Where everybody who works outside is now, and what way he took. */
export default observer(function PantallaMonitoreo() {
  // The check stands outside Equipo because hooks may not be skipped within a component: this way
  // the monitor is neither made nor opened before the permission is there.
  return tienePermiso('mod.monitoreo') ? <Equipo /> : <SinPermiso />
})

const Equipo = observer(() => {
  const monitor = useControlador('MonitorEquipo', () => new MonitorEquipo())
  const [ampliado, setAmpliado] = useState(false)
  // The arrow passes on what abrir returns; if that is a function, React runs it as clean-up when
  // the page goes.
  useEffect(() => monitor.abrir(), [monitor])
  // The function keeps its identity over the redraws that new positions bring, so useAlRegresar
  // isn't handed another one each time.
  const reducir = useCallback(() => {
    setAmpliado(false)
    return true
  }, [])
  // A handler is given only while the map is large, so that going back first brings the list back;
  // otherwise undefined leaves the way back alone.
  useAlRegresar(ampliado ? reducir : undefined)
  // In the large view the strip takes over what the hidden list offered: choosing a person, his
  // day and the status line. The list is hidden by style alone and stays mounted. Clearing trails
  // is disabled at a count of zero, while the switch for them can be pressed at any count.
  return (
    <Pagina>
      <EncabezadoPagina
        {...ENCABEZADO}
        acciones={[
          {
            icono: 'refresh',
            etiqueta: 'Actualizar',
            alPresionar: () => monitor.refrescar({ ajustar: true }),
          },
        ]}
      />
      <main className={ampliado ? 'ampliado' : undefined}>
        {ampliado && <Enfoque monitor={monitor} />}
        <div className="mapa">
          <Mapa
            mando={monitor.mando}
            etiqueta="Mapa del equipo"
            marcas={monitor.marcas}
            lineas={monitor.lineas}
            botones={
              <>
                <BotonIcono
                  icono={ampliado ? 'fullscreen_exit' : 'fullscreen'}
                  etiqueta={ampliado ? 'Ver también la lista' : 'Pantalla completa'}
                  tamano={22}
                  alPresionar={() => setAmpliado(!ampliado)}
                />
                <BotonIcono
                  icono="fit_screen"
                  etiqueta="Ajustar vista"
                  tamano={22}
                  alPresionar={monitor.ajustar}
                />
                <BotonIcono
                  icono="timeline"
                  etiqueta={`Rastros (${monitor.cuantosRastros})`}
                  encendido={monitor.conRastros}
                  tamano={22}
                  alPresionar={() => monitor.verRastros(!monitor.conRastros)}
                />
                <BotonIcono
                  icono="layers_clear"
                  etiqueta="Limpiar rastros"
                  tamano={22}
                  deshabilitado={!monitor.cuantosRastros}
                  alPresionar={monitor.limpiarRastros}
                />
              </>
            }
          />
        </div>
        <div className="equipo">
          <Estado monitor={monitor} />
          {monitor.elegida && (
            <Boton variante="texto" etiqueta="Ver todos" alPresionar={() => monitor.elegir('')} />
          )}
          {monitor.miembros.map(miembro => (
            <FilaMiembro key={miembro.persona} monitor={monitor} miembro={miembro} />
          ))}
        </div>
      </main>
    </Pagina>
  )
})
