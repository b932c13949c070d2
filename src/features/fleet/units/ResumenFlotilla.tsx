/*
 * Turns the active vehicles into a list whose rows lead to one vehicle through `alElegir`. Each
 * vehicle is first paired with its number of failures today, and both the summary box and the rows
 * read from those pairs, so the two agree within a render. Being an observer, it renders again
 * when observable data read here changes.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { obtenerListaFallos } from '../ListaHojasDia'
import { modeloDe, obtenerListaUnidades } from '../ListaUnidades'
import { FotoUnidad } from './FotoUnidad'
import { textoKm } from './textosUnidad'

/** All vehicles at a glance, and which of them have a failure today. */
export const ResumenFlotilla = observer(({ alElegir }: { alElegir: (unidad: string) => void }) => {
  // Counted once for each vehicle here; the box needs the totals before the first row is drawn.
  const unidades = obtenerListaUnidades().activos.map(unidad => ({
    unidad,
    fallos: obtenerListaFallos().deHoy(unidad.idUuid).length,
  }))
  // Counts vehicles, not failures: with 3 failures on one vehicle and none on another this is 1,
  // and the box says "1 con fallo".
  const conFallo = unidades.filter(({ fallos }) => fallos > 0).length
  const estado = conFallo ? `${conFallo} con ${conFallo === 1 ? 'fallo' : 'fallos'}` : 'Sin fallos hoy'
  return (
    <CuerpoColumnas
      columna1={
        <Seccion
          titulo="Detalle de unidad"
          icono="directions_car_outlined"
          subtitulo="Toca una unidad para ver fallos urgentes del día, contactar al operador, fotos, odómetro y bitácora."
        >
          <CajaAviso tono={conFallo ? 'error' : 'exito'}>
            {contar(unidades.length, ['unidad', 'unidades'])} · {estado}
          </CajaAviso>
          {unidades.map(({ unidad, fallos }) => {
            const { idUuid, nombre, placas, odometroKm } = unidad
            // The driver comes from the assignments, not from the vehicle, so it is looked up for
            // each row.
            const chofer = obtenerListaAsignaciones().choferDe(idUuid)
            // Shared by the row and its arrow button, so that both open the same vehicle.
            const abrir = () => alElegir(idUuid)
            return (
              <FilaLista
                key={idUuid}
                completa
                inicio={<FotoUnidad unidad={unidad} />}
                titulo={nombre}
                datos={[
                  modeloDe(unidad),
                  placas && `Placas ${placas}`,
                  `Odómetro ${textoKm(odometroKm)}`,
                  obtenerListaUsuarios().nombreDe(chofer),
                ]}
                estado={fallos > 0 && contar(fallos, ['fallo hoy', 'fallos hoy'])}
                tono="error"
                botonesFijos
                botones={[{ icono: 'chevron_right', etiqueta: `Ver ${nombre}`, alPresionar: abrir }]}
                alTocar={abrir}
              />
            )
          })}
        </Seccion>
      }
    />
  )
})
