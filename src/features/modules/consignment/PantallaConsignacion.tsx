/*
 * Shows the form in which a new consignment is opened, with its goods as lines below the producer
 * and the terms. The producer may already come with the route, as when the list of consignments
 * goes on with what is left. As soon as one is chosen, his remainder from earlier is read and told
 * under the section's title.
 */
import { observer } from 'mobx-react-lite'
import { PaginaRenglones } from '#features/catalogue/puertas'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Par } from '#ui/fields/Par'
import { Campos } from '#ui/forms/Campos'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { contar } from '#ui/lists/NombreRegistros'
import { Seccion } from '#ui/pages/Seccion'
import { enUnaFrase } from '#ui/text/enUnaFrase'
import { useLeido } from '#ui/useLeido'
import { restoDeProductor } from './cuentaDe'
import { nuevaConsignacion } from './nuevaConsignacion'

/** A producer leaves goods to be sold: who, on what terms, and what he brings. */
export default observer(function PantallaConsignacion() {
  const { productor } = useRuta().consulta
  const { f, renglones } = useControlador('NuevaConsignacion', () => nuevaConsignacion(productor))
  const { proveedor } = f.datos
  // Tied to the chosen producer, so that another choice reads another remainder; without one there
  // is nothing to look up.
  const anterior = useLeido(async () => (proveedor ? restoDeProductor(proveedor) : undefined), {
    de: proveedor,
    falta: ['Consignación', 'Falta lo que quedó de la vez pasada'],
  })
  // Both are 0 until the remainder has been read, which leaves the subtitle out.
  const { quedan = 0, vendidas = 0 } = anterior ?? {}
  // `vendidas` falls below zero when more came back than was sold since he was paid: -1 is told as
  // one piece paid too much. At 0 neither sentence appears.
  const siguen = [
    quedan > 0 && `${contar(quedan, ['pieza', 'piezas'])} que quedan`,
    vendidas > 0 && `${contar(vendidas, ['pieza', 'piezas'])} sin pagar`,
    vendidas < 0 && `${contar(-vendidas, ['pagada', 'pagadas'])} de más`,
  ]
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo="Nueva consignación"
      icono="handshake_outlined"
      etiqueta="Abrir consignación"
      alGuardar={({ folio }) => avisarHecho(`Consignación ${folio} abierta`)}
      siempreNuevo
      rutaAlterna="/consignacion"
    >
      <Seccion
        titulo="De quién"
        icono="person_outlined"
        subtitulo={siguen.some(Boolean) ? `De la vez pasada: ${enUnaFrase(siguen)}` : undefined}
      >
        <MarcoDeCampo de={f} campo="proveedor">
          {campo => (
            <SelectorProveedor {...campo} etiqueta="Productor" pista="Elige al productor" requerido />
          )}
        </MarcoDeCampo>
        <Campos de={f} nombres={['folio']} />
        <Par>
          <Campos de={f} nombres={['comision', 'gastos']} />
        </Par>
        <Campos de={f} nombres={['nota']} />
      </Seccion>
    </PaginaRenglones>
  )
})
