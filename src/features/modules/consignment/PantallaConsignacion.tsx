import { observer } from 'mobx-react-lite'
import { PaginaRenglones } from '#features/catalogue/puertas'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { regresar } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Par } from '#ui/fields/Par'
import { Campos } from '#ui/forms/Campos'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { nuevaConsignacion } from './nuevaConsignacion'

/** A producer leaves goods to be sold: who, on what terms, and what he brings. */
export default observer(function PantallaConsignacion() {
  const { f, renglones } = useControlador('NuevaConsignacion', nuevaConsignacion)
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo="Nueva consignación"
      icono="handshake_outlined"
      etiqueta="Abrir consignación"
      alGuardar={({ folio }) => {
        avisarHecho(`Consignación ${folio} abierta`)
        regresar(undefined, { rutaAlterna: '/consignacion' })
      }}
    >
      <Seccion titulo="De quién" icono="person_outlined">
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
