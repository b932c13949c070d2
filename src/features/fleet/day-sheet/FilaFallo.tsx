/*
 * Shows one fault as a row with its time, driver, description and severity. The driver comes from
 * the sheet that the fault belongs to, and the buttons to reach him open with a message that names
 * the fault and the vehicle.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { FilaLista } from '#ui/lists/FilaLista'
import { formatearHora } from '#ui/text/formato'
import { type Fallo, obtenerListaHojasDia, SEVERIDADES } from '../ListaHojasDia'
import type { Unidad } from '../ListaUnidades'
import { accionesChofer } from '../units/ContactoChofer'

/** What broke, and a way to reach who drove. */
export const FilaFallo = observer(({ fallo, unidad }: { fallo: Fallo; unidad: Unidad }) => {
  const { titulo, descripcion, severidad, registrado } = fallo
  // Empty when the sheet is not found. Then there are no contact buttons, nor are there when the
  // driver is oneself.
  const chofer = obtenerListaHojasDia().porUuid(fallo.hoja)?.chofer ?? ''
  return (
    <FilaLista
      completa
      icono="report_problem_outlined"
      titulo={titulo}
      datos={[registrado && formatearHora(registrado), obtenerListaUsuarios().nombreDe(chofer), descripcion]}
      estado={SEVERIDADES[severidad]}
      tono={severidad === 'ALTA' ? 'error' : 'aviso'}
      botonesFijos
      botones={
        !chofer || obtenerListaUsuarios().esMio(chofer)
          ? []
          : accionesChofer(chofer, `Hola, te contacto por el fallo "${titulo}" en ${unidad.nombre}.`)
      }
    />
  )
})
