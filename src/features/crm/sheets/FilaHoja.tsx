/*
 * Draws a sheet as a row with its folio, person, kind, standing documents and state. The row is
 * the same in both uses; what surrounds it differs. In an ordinary list it has a menu, swipes to
 * either side and, for those who see the team's sheets, assignment by holding it. The actions
 * themselves come from elsewhere and get just the sheet.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { folioDeUuid } from '#data/database/ids'
import { intentar } from '#ui/dialogs/intentar'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { FilaLista } from '#ui/lists/FilaLista'
import { fechaCorta } from '#ui/text/formato'
import { veEquipo } from '../exigirSuyo'
import { documentosDe, nombrarDocumento, sigueEnPie } from '../ListaDocumentosHoja'
import { clienteDeHoja, fechaDeHoja, type Hoja, tituloDeHoja } from '../ListaHojas'
import { asignarHoja, eliminarHoja, verPdfHoja } from '../sheet/accionesHoja'
import { queFalta, sinCobrar } from '../sinCobrar'
import { TIPOS_TRABAJO } from '../tiposTrabajo'
import { estadoEnFila } from './estadosHoja'
import { verMateriales } from './verMateriales'

interface Props {
  hoja: Hoja
  /** It is only picked: with its customer, and nothing else to press. */
  paraElegir?: boolean
}

/** One sheet in a list. */
export const FilaHoja = observer(({ hoja, paraElegir }: Props) => {
  const { tipo, idUuid } = hoja
  // What isn't charged yet outranks the state: its `estado` and `tono` are spread after those of
  // `estadoEnFila` and replace them. A closed sheet then reads "Falta …" in the error tone instead
  // of "Cerrada", while the `anulada` of a cancelled one survives, because that key isn't
  // replaced.
  const falta = sinCobrar(hoja).length > 0
  const fila = (
    <FilaLista
      icono={TIPOS_TRABAJO[tipo].icono}
      color={TIPOS_TRABAJO[tipo].color}
      titulo={tituloDeHoja(hoja)}
      datos={[
        `#${folioDeUuid(idUuid)}`,
        paraElegir && clienteDeHoja(hoja),
        // Where one is picked a phone cuts off what comes last, and the icon tells the kind.
        obtenerListaUsuarios().nombreDe(hoja.persona),
        TIPOS_TRABAJO[tipo].corta,
        ...documentosDe(hoja)
          .filter(uno => uno.folio && sigueEnPie(uno))
          .map(nombrarDocumento),
        hoja.vistoBueno && 'Visto bueno',
      ]}
      cifra={fechaCorta(fechaDeHoja(hoja))}
      {...estadoEnFila(hoja)}
      {...(falta && { estado: `Falta ${queFalta(hoja)}`, tono: 'error' })}
      menu={[
        !paraElegir && {
          icono: 'picture_as_pdf_outlined',
          etiqueta: 'Ver PDF',
          alPresionar: () => verPdfHoja(hoja),
        },
        !paraElegir && {
          icono: 'inventory_2_outlined',
          etiqueta: 'Materiales',
          alPresionar: () => verMateriales(hoja),
        },
        !paraElegir &&
          veEquipo('pag.crm.hojas.equipo') && {
            icono: 'assignment_ind_outlined',
            etiqueta: 'Asignar',
            // Depends on the same permission as `alMantener` below; the two must change together,
            // or holding the row would offer what the menu hides.
            alPresionar: () => asignarHoja(hoja),
          },
        !paraElegir && {
          icono: 'delete_outlined',
          etiqueta: 'Eliminar',
          alPresionar: () => eliminarHoja(hoja),
        },
      ]}
    />
  )
  // While picking, the row goes without the slider, so that a swipe or a long press can't delete
  // or reassign a sheet that was merely to be chosen.
  return paraElegir ? (
    fila
  ) : (
    <FilaDeslizable
      derecha={{
        icono: 'inventory_2_outlined',
        etiqueta: 'Materiales',
        color: '#00796b',
        alDeslizar: () => intentar(verMateriales, hoja),
      }}
      izquierda={{
        icono: 'delete_outlined',
        etiqueta: 'Eliminar',
        color: '#c62828',
        alDeslizar: () => intentar(eliminarHoja, hoja),
      }}
      alMantener={veEquipo('pag.crm.hojas.equipo') ? () => asignarHoja(hoja) : undefined}
    >
      {fila}
    </FilaDeslizable>
  )
})
