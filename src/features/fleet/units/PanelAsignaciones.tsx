/*
 * Lets the office say who drives each active vehicle from a chosen day on. The day picks which
 * assignments are read and from when a change counts. Each field hands its choice to `asignar`,
 * which skips what is already so, asks before freeing a vehicle, saves, and then tells what
 * changed.
 */
import { observer } from 'mobx-react-lite'
import { CampoPersona } from '#business/person/CampoPersona'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { intentar } from '#ui/dialogs/intentar'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { diaLocal } from '../diaLocal'
import { obtenerListaAsignaciones, SIN_CHOFER, TEXTO_LIBRE } from '../ListaAsignaciones'
import { obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { useDia } from '../useDia'

/**
 * An empty `chofer` means leaving the vehicle free.
 */
async function asignar(unidad: Unidad, chofer: string, dia: string) {
  const asignaciones = obtenerListaAsignaciones()
  const actual = asignaciones.choferDe(unidad.idUuid, dia)
  // Choosing the same driver again saves nothing. An empty choice goes on even if nobody has the
  // vehicle, since being marked free differs from having no assignment.
  if (chofer && chofer === actual) return
  const queda = actual
    ? `ya no la tendrá ${obtenerListaUsuarios().nombreDe(actual)}`
    : 'quedará sin chofer (taller o no sale)'
  const pregunta = `${unidad.nombre} ${queda}. Seguirá libre los días siguientes hasta que le asignes un chofer.`
  // Only freeing is asked about; giving a driver saves at once.
  if (!chofer && !(await confirmar('Dejar unidad libre', pregunta, { confirmar: 'Dejar libre' }))) return
  // Must be read before saving: a driver has one vehicle at a time, so afterwards this would no
  // longer find the one left behind. If Beto goes from Van to Moto, the notice says that Van is
  // left without a driver.
  const dejada = chofer && obtenerListaUnidades().porUuid(asignaciones.unidadDe(chofer, dia))
  await asignaciones.asignar(unidad.idUuid, chofer, dia)
  const hecho = dejada ? `Chofer asignado. ${dejada.nombre} queda sin chofer.` : 'Chofer asignado'
  avisarHecho(chofer ? hecho : 'Unidad libre (sin chofer)', unidad.nombre)
}

/** Who drives what, from a day on. */
export const PanelAsignaciones = observer(() => {
  const [dia, setDia] = useDia()
  const choferes = obtenerListaAsignaciones().delDia(dia)
  if (!obtenerListaUnidades().activos.length)
    return (
      <TarjetaEstadoVacio
        titulo="Sin unidades para asignar"
        mensaje="Registra primero tus unidades en la pestaña Unidades para asignarles chofer."
        icono="person_pin_outlined"
      />
    )
  // Noon without a zone is read as local time, so the field shows the same day; a bare date would
  // be read as UTC and could fall on the day before.
  return (
    <CuerpoColumnas
      columna1={
        <Seccion
          titulo="Choferes"
          icono="person_pin_outlined"
          subtitulo="Cada asignación sigue los días siguientes hasta que la cambies. Un chofer solo puede tener una unidad. Elige «Dejar libre» si la unidad está en taller o no sale."
        >
          <CampoFecha
            etiqueta="A partir de"
            valor={new Date(`${dia}T12:00:00`)}
            alCambiar={fecha => fecha && setDia(diaLocal(fecha.getTime()))}
          />
          {obtenerListaUnidades().activos.map(unidad => {
            // Tells two cases without a driver apart: `''` for a vehicle marked free on this day,
            // `undefined` for one that has not been assigned.
            const libre = obtenerListaAsignaciones().estaLibre(unidad.idUuid, dia)
            return (
              <CampoPersona
                key={unidad.idUuid}
                etiqueta={[unidad.nombre, unidad.placas].filter(Boolean).join(' · ')}
                valor={choferes.get(unidad.idUuid) ?? (libre ? '' : undefined)}
                pista={SIN_CHOFER}
                todos={libre ? TEXTO_LIBRE : 'Dejar libre'}
                alCambiar={chofer => void intentar(asignar, unidad, chofer, dia)}
              />
            )
          })}
        </Seccion>
      }
    />
  )
})
