/*
 * Picks one screen for the day of yo and returns the first that fits: another sheet that he is
 * reading, his vehicle with its sheet, the choice of another vehicle, his vehicle with the form
 * that opens a sheet, or the free vehicles. The order of these returns is the logic, since each
 * relies on the earlier ones having failed. unidadesLibres serves both the list in Libres and the
 * question whether he can change. The component itself keeps just two ids, and looks up everything
 * else in the lists on each render.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { avisoPrimeraDescarga } from '#data/sync/avisoCatalogo'
import { Boton } from '#ui/fields/Boton'
import { FilaLista } from '#ui/lists/FilaLista'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { formatearHora } from '#ui/text/formato'
import { diaLocal } from '../diaLocal'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { obtenerListaHojasDia } from '../ListaHojasDia'
import { modeloDe, obtenerListaUnidades } from '../ListaUnidades'
import { SeccionUnidad } from '../SeccionUnidad'
import { Volver } from '../Volver'
import { FormularioHoja } from './FormularioHoja'
import { HojaUnidad } from './HojaUnidad'
import { tomarUnidad } from './tomarUnidad'

/**
 * A vehicle is free when it is active and today's assignments have no entry under its id.
 */
function unidadesLibres() {
  const tomadas = obtenerListaAsignaciones().delDia(diaLocal())
  return obtenerListaUnidades().activos.filter(({ idUuid }) => !tomadas.has(idUuid))
}

const Libres = observer(() => {
  const unidades = obtenerListaUnidades()
  const tomadas = obtenerListaAsignaciones().delDia(diaLocal())
  // Starts from the sheet that yo still has open, not from his assignment. tomadas leads from a
  // vehicle's id to its driver, so the notice below appears just when somebody has the vehicle of
  // that sheet today.
  const dejada = unidades.porUuid(obtenerListaHojasDia().abiertaDe(obtenerListaUsuarios().yo)?.unidad ?? '')
  const quienLaTiene = dejada && obtenerListaUsuarios().nombreDe(tomadas.get(dejada.idUuid) ?? '')
  const libres = unidadesLibres()
  return (
    <Seccion
      titulo="Unidades libres"
      icono="directions_car_outlined"
      subtitulo="Elige una unidad libre para hoy e inicia tu recorrido."
    >
      {quienLaTiene && (
        <span>
          {dejada.nombre} la tiene ahora {quienLaTiene}. Lo que anotaste en tu hoja se conserva.
        </span>
      )}
      {libres.map(({ idUuid, nombre, placas }) => (
        <FilaLista
          key={idUuid}
          completa
          icono="directions_car_outlined"
          titulo={nombre}
          datos={[placas, modeloDe(unidades.porUuid(idUuid)!)]}
          final={<Boton variante="tonal" etiqueta="Usar" alPresionar={() => tomarUnidad(idUuid)} />}
        />
      ))}
      {!libres.length && (
        <span>
          {avisoPrimeraDescarga() ??
            'No hay unidades libres ahora. Pide a quien administra la flota que te asigne una.'}
        </span>
      )}
    </Seccion>
  )
})

/** A driver's own day: the vehicle that he has, or one that is free. */
export const MiDia = observer(() => {
  // Holds the id of a sheet and not the sheet, so each render reads it afresh from the list.
  const [leida, setLeida] = useState('')
  /** The vehicle in whose place he is choosing another one. */
  const [dejada, setDejada] = useState('')
  const { yo } = obtenerListaUsuarios()
  const unidades = obtenerListaUnidades()
  const hojas = obtenerListaHojasDia()
  const { unidad: suya, hoja } = hojas.deHoy(yo)
  const unidad = unidades.porUuid(suya)
  const otra = hojas.porUuid(leida)
  const suUnidad = unidades.porUuid(otra?.unidad ?? '')
  // Stands before the other returns, so a sheet that he chose to read covers even his current one.
  // If the sheet or its vehicle is not found, the page falls through to his day.
  if (otra && suUnidad)
    return (
      <>
        <Volver etiqueta="Mi día" alPresionar={() => setLeida('')} />
        <HojaUnidad key={otra.idUuid} hoja={otra} unidad={suUnidad} />
      </>
    )
  /** With what he drove before; it stays to be read. */
  const otras = hojas.delDia(diaLocal()).filter(una => una.chofer === yo && una !== hoja)
  // With no other sheets this is false, which React draws as nothing, so it can be handed on as a
  // child or a column without a check.
  const anteriores = otras.length > 0 && (
    <Seccion titulo="Tus otras hojas de hoy" icono="assignment_outlined">
      {otras.map(({ idUuid, unidad: cual, abierta }) => (
        <FilaLista
          key={idUuid}
          completa
          icono="assignment_outlined"
          titulo={unidades.porUuid(cual)?.nombre ?? 'Unidad'}
          datos={[abierta && `Desde las ${formatearHora(abierta)}`]}
          final={<Boton variante="texto" etiqueta="Ver" alPresionar={() => setLeida(idUuid)} />}
          alTocar={() => setLeida(idUuid)}
        />
      ))}
    </Seccion>
  )
  // A sheet for today ends the choice here: "Usar otra" is offered further down, where there is
  // none yet. The key gives each sheet its own component state.
  if (hoja && unidad)
    return (
      <HojaUnidad key={hoja.idUuid} hoja={hoja} unidad={unidad}>
        {anteriores}
      </HojaUnidad>
    )
  // One that he took by mistake, or drove yesterday.
  const puedeCambiar = obtenerListaAsignaciones().esPropia(suya) && unidadesLibres().length > 0
  // Compares ids instead of keeping a yes or no. With dejada 'A' and suya 'A' the list shows; once
  // he holds 'B' the two differ, and the page moves on to the form of B with nothing to reset. It
  // also goes back by itself when the last free vehicle is taken.
  if (unidad && dejada === suya && puedeCambiar)
    return (
      <>
        <Volver etiqueta={unidad.nombre} alPresionar={() => setDejada('')} />
        <CuerpoColumnas columna1={<Libres />} columna2={anteriores} />
      </>
    )
  if (unidad)
    return (
      <CuerpoColumnas
        columna1={
          <SeccionUnidad
            unidad={unidad}
            subtitulo="Abre la hoja para iniciar la ruta del día."
            accesorio={puedeCambiar && <Boton etiqueta="Usar otra" alPresionar={() => setDejada(suya)} />}
          >
            <FormularioHoja key={unidad.idUuid} unidad={unidad} chofer={yo} />
          </SeccionUnidad>
        }
        columna2={anteriores}
      />
    )
  // Also reached when suya names a vehicle that the list does not find.
  return <CuerpoColumnas columna1={<Libres />} columna2={anteriores} />
})
