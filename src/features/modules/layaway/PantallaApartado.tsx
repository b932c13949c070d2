/*
 * Draws the form for a new layaway: the goods as lines, then the customer, the deposit and the
 * notes. One controller supplies both the form and its lines, and the sum of the lines feeds the
 * total as well as the hint for the deposit.
 */
import { observer } from 'mobx-react-lite'
import { PaginaRenglones } from '#features/catalogue/puertas'
import { CampoCliente } from '#features/customers/puertas'
import { useControlador } from '#nav/routes/pagina'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { apartados } from './ListaApartados'
import { nuevoApartado } from './nuevoApartado'

/** Puts goods aside for a customer, for a part of what they cost. */
export default observer(function PantallaApartado() {
  // The hint asks for a fifth of that sum: goods for $500.00 show $100.00, and with a sum of 0
  // there is no hint. The label names the 20 % too, so both have to change together.
  const { f, renglones } = useControlador('NuevoApartado', nuevoApartado)
  // Text for display only; the comparison and the fifth below use the number in
  // `renglones.importe`.
  const total = formatearDinero(renglones.importe)
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo="Nuevo apartado"
      icono="bookmark_border"
      etiqueta="Guardar apartado"
      precio="Precio"
      conImporte
      total={total}
      alGuardar={apartado => apartados.avisarGuardado(`${apartados.nombrar(apartado)} guardado`)}
      siempreNuevo
      rutaAlterna="/apartados"
    >
      <Seccion titulo="Para quién" icono="person_outlined">
        <MarcoDeCampo de={f} campo="cliente">
          {campo => <CampoCliente {...campo} requerido />}
        </MarcoDeCampo>
        <Campo
          de={f}
          campo="anticipo"
          etiqueta="Anticipo (mín. 20 %)"
          tipo="dinero"
          requerido
          ayuda={
            renglones.importe > 0
              ? `Desde ${formatearDinero(renglones.importe * 0.2)} de ${total}`
              : undefined
          }
        />
        <Campo de={f} campo="notas" etiqueta="Notas" />
      </Seccion>
    </PaginaRenglones>
  )
})
