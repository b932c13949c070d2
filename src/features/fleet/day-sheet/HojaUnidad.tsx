/*
 * Shows one day sheet in two columns: its state at departure with the evidence on the left, the
 * faults and the day's way on the right. Whether the sheet is still open decides what can be
 * added, and permissions decide who sees the way, the PDF and the clearing of GPS. The way joins
 * what is known of the sheet with the points in this device's own diary, and is drawn once there
 * are at least two points.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { ahora } from '#ui/ahora'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { SeccionEvidencias } from '#ui/files/SeccionEvidencias'
import { Consulta } from '#ui/lists/Consulta'
import { contar } from '#ui/lists/NombreRegistros'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { fechaCorta } from '#ui/text/formato'
import { derechoLimpiarGps } from '../AjustesMonitoreo'
import { administraFlota, type HojaDia, hojaAbierta, obtenerListaFallos } from '../ListaHojasDia'
import type { Unidad } from '../ListaUnidades'
import { ampliarRecorrido, MapaRecorrido } from '../MapaRecorrido'
import { papelesDe } from '../papeles'
import { cifraCorta, textoConsumo } from '../recorrido'
import { recorridoDeHoja } from '../recorridoUnidad'
import { SeccionUnidad } from '../SeccionUnidad'
import { diarioGps } from '../tracking/DiarioGps'
import { obtenerRastreadorGps } from '../tracking/RastreadorGps'
import { sinRecorrido } from '../traerUbicaciones'
import { textoKm } from '../units/textosUnidad'
import { reportarFallo } from './DialogoFallo'
import { limpiarGpsDelDia } from './limpiarGps'
import { abrirPdfDia } from './pdfDiaUnidad'
import { SeccionFallos } from './SeccionFallos'

/**
 * Needed for the PDF button. For the map it is enough to be the driver of the sheet.
 */
const veTrayectos = () => tienePermiso('acc.flota.ver_trayecto') || administraFlota()

/** One's own day, as this device noted it; it grows while one drives. */
const consultarPropio = ({ chofer, dia }: HojaDia) => new Consulta(() => diarioGps.puntos(chofer, dia), ahora)

/**
 * Passes through several states: loading, no way to draw, a failed reading and the map. They are
 * not exclusive: when the diary cannot be read but the points from elsewhere suffice, the error
 * stands above the map.
 */
const Trayecto = observer(({ hoja, unidad }: { hoja: HojaDia; unidad: Unidad }) => {
  // Kept under the sheet's id, so each sheet has its own reading. `valor` is missing until the
  // diary has been read.
  const { valor, falla } = useControlador(`TrayectoPropio-${hoja.idUuid}`, () => consultarPropio(hoja))
  // An empty list stands in until then, so that points known from elsewhere are drawn without
  // waiting for this device.
  const { puntos, km, litros } = recorridoDeHoja(hoja, unidad, valor ?? [])
  // The key belongs to the small map. The enlarged one gets the same points under a key ending in
  // "-grande", so that the two do not share one.
  const mapa = { puntos, clave: hoja.idUuid }
  // A line needs two points. With a single one the figures may say "1 punto", but a text takes the
  // map's place and there is nothing to enlarge.
  const seDibuja = puntos.length > 1
  // One text for both places: above the small map and with the enlarged one.
  const cifras = `${cifraCorta(km)} km · ${textoConsumo({ km, litros })} · ${contar(puntos.length, ['punto', 'puntos'])} GPS`
  // The figures wait for the diary or a drawable way, as "0 km" during loading would look like a
  // result. The text for an empty way differs: an open sheet may still get points, a closed one is
  // told as final.
  return (
    <Seccion
      titulo="Trayecto del día"
      icono="route"
      accesorio={
        seDibuja && (
          <Boton
            icono="fullscreen"
            etiqueta="Ampliar"
            alPresionar={() =>
              ampliarRecorrido(unidad.nombre, { ...mapa, clave: `${mapa.clave}-grande` }, cifras)
            }
          />
        )
      }
    >
      {(valor || seDibuja) && <span>{cifras}</span>}
      {falla && <CajaAviso tono="error">No se pudo leer el trayecto que guardó este equipo.</CajaAviso>}
      {!seDibuja && !falla && (
        <span>
          {valor
            ? sinRecorrido(
                hojaAbierta(hoja)
                  ? 'Aún no hay trayecto GPS suficiente para dibujar el mapa (se actualiza con los puntos del chofer en la unidad).'
                  : 'Sin trayecto GPS para este día.',
              )
            : 'Cargando…'}
        </span>
      )}
      {seDibuja && (
        <div
          style={{
            display: 'flex',
            height: 'clamp(360px, 58vh, 720px)',
            borderRadius: 12,
            overflow: 'hidden',
          }}
        >
          <MapaRecorrido {...mapa} />
        </div>
      )}
    </Seccion>
  )
})

/**
 * `children` come last in the second column, below the way.
 */
interface PropsHojaUnidad {
  hoja: HojaDia
  unidad: Unidad
  /** What else there is to see that day. */
  children?: ReactNode
}

/** A vehicle's sheet of a day: how it left, what broke, where it went. */
export const HojaUnidad = observer(({ hoja, unidad, children }: PropsHojaUnidad) => {
  // Belongs to this sheet's id, not to the vehicle, so each day has its own evidence. It can be
  // changed only while the sheet is open.
  const fotos = useControlador(`FotosHoja-${hoja.idUuid}`, () => papelesDe('flota_hoja', hoja.idUuid))
  // Asked for at each drawing and not kept in a state of its own. The list wants several sheets,
  // hence the array around one.
  const fallos = obtenerListaFallos().deHojas([hoja])
  // Decides together whether faults and evidence can be added and which note stands below. The
  // tracker's state needs more: the sheet must also be one's own, since it tells of this device.
  const abierta = hojaAbierta(hoja)
  const usuarios = obtenerListaUsuarios()
  // The day is read at noon local time. A bare date such as 2024-05-03 would be taken as midnight
  // UTC, and anywhere west of Greenwich it would be shown as May 2.
  return (
    <CuerpoColumnas
      columna1={
        <>
          <SeccionUnidad
            unidad={unidad}
            subtitulo={`Chofer: ${usuarios.nombreDe(hoja.chofer)} · ${fechaCorta(new Date(`${hoja.dia}T12:00:00`))} · ${abierta ? 'Abierta' : 'Cerrada'}`}
          >
            <span>
              Odómetro de apertura: {textoKm(hoja.odometroKm)}
              {hoja.combustible !== undefined && ` · Combustible ${hoja.combustible}%`}
            </span>
            <span>
              Aceite {hoja.aceiteOk ? 'OK' : 'bajo'} · Refrigerante {hoja.refrigeranteOk ? 'OK' : 'bajo'}
            </span>
            {hoja.observaciones && (
              <span style={{ whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>{hoja.observaciones}</span>
            )}
            {abierta && usuarios.esMio(hoja.chofer) && <small>{obtenerRastreadorGps().estado}</small>}
            {abierta && <small>La hoja se cierra sola al terminar el día.</small>}
            {!abierta && <span>Hoja cerrada (fin del día 23:59). Los fallos quedan solo de lectura.</span>}
            <EnFila>
              {veTrayectos() && (
                <Boton
                  icono="picture_as_pdf_outlined"
                  etiqueta="PDF reporte de unidad"
                  alPresionar={() => abrirPdfDia({ unidad, dia: hoja.dia, hoja })}
                />
              )}
              {derechoLimpiarGps() && (
                <Boton
                  icono="delete_outlined"
                  etiqueta="Limpiar GPS del día"
                  destructivo
                  alPresionar={() => limpiarGpsDelDia(unidad, hoja.dia)}
                />
              )}
            </EnFila>
          </SeccionUnidad>
          <SeccionEvidencias de={fotos} puedeEditar={abierta} />
        </>
      }
      columna2={
        <>
          <SeccionFallos
            fallos={fallos}
            unidad={unidad}
            accesorio={
              abierta && (
                <Boton icono="add" etiqueta="Agregar fallo" alPresionar={() => reportarFallo(hoja)} />
              )
            }
          />
          {(usuarios.esMio(hoja.chofer) || veTrayectos()) && <Trayecto hoja={hoja} unidad={unidad} />}
          {children}
        </>
      }
    />
  )
})
