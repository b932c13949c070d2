/*
 * Shows one warranty or repair record as a form, be it new or stored. The page leaves it to
 * PaginaRegistro to come up with the record and passes that on to Editor, which holds the values
 * in a form controller. The fields read and write that controller by the name of the field, while
 * the rules and the saving come from nuevoFormularioGarantia. Days are text in the form and become
 * a Date only for the date field.
 */
import { observer } from 'mobx-react-lite'
import { CampoCliente } from '#features/customers/puertas'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { PaginaRegistro } from '#ui/pages/PaginaRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { fechaIso } from '#ui/text/formato'
import { type Garantia, obtenerGarantias } from './ListaGarantias'
import { nuevoFormularioGarantia } from './nuevoFormularioGarantia'
import { ESTADOS_GARANTIA, TIPOS_GARANTIA } from './textosGarantia'

/**
 * Given as rutaAlterna to the page and to the form within it, so that both name the same list.
 */
const LISTA = '/listar-garantias-composturas'

/**
 * The names are fields of the form, and the drawing below turns on them: only envio is required,
 * and only aproximada goes without yaFue, since it may lie ahead. Another name added here would be
 * optional and take yaFue.
 */
const FECHAS = [
  ['envio', 'Fecha de envío'],
  ['aproximada', 'Fecha aprox. de entrega'],
  ['entrega', 'Fecha real de entrega'],
] as const

/**
 * Without a garantia it is a new record, and the title, the button and the message after saving
 * follow from that. As an observer it is drawn again when the form's values change, which the
 * switch for the loan relies on.
 */
const Editor = observer(({ garantia }: { garantia?: Garantia }) => {
  // What is typed stays in this form; the list learns of it when the form's guardar runs.
  const f = useControlador('FormularioGarantia', () => nuevoFormularioGarantia(garantia))
  // A stored "2026-03-05" gets "T00:00" before it becomes a Date, because JavaScript takes a bare
  // day for midnight in UTC, which west of Greenwich is still the evening of 4 March. On the way
  // back fechaIso makes text of the chosen day. The description of the loan is drawn only while
  // prestado is on; switching it off here sets that one field and leaves the text of prestamo
  // alone.
  return (
    <PaginaFormulario
      de={f}
      titulo={garantia ? 'Editar garantía/compostura' : 'Nueva garantía/compostura'}
      icono="handyman_outlined"
      etiqueta={garantia ? 'Guardar cambios' : 'Crear'}
      alGuardar={() => avisarHecho(garantia ? 'Registro actualizado' : 'Registro creado')}
      rutaAlterna={LISTA}
      columna1={
        <>
          <Seccion titulo="Tipo y fechas" icono="calendar_month_outlined">
            <MarcoDeCampo de={f} campo="tipo">
              {campo => <Desplegable {...campo} etiqueta="Tipo" opciones={opcionesDe(TIPOS_GARANTIA)} />}
            </MarcoDeCampo>
            {FECHAS.map(([nombre, etiqueta]) => (
              <MarcoDeCampo key={nombre} de={f} campo={nombre}>
                {({ valor, alCambiar, ...campo }) => (
                  <CampoFecha
                    {...campo}
                    etiqueta={etiqueta}
                    valor={valor ? new Date(`${valor.slice(0, 10)}T00:00`) : undefined}
                    alCambiar={dia => alCambiar(fechaIso(dia))}
                    yaFue={nombre !== 'aproximada'}
                    opcional={nombre !== 'envio'}
                    requerido={nombre === 'envio'}
                  />
                )}
              </MarcoDeCampo>
            ))}
          </Seccion>
          <Seccion titulo="Equipo y seguimiento" icono="devices">
            <Campo de={f} campo="equipo" etiqueta="Equipo / descripción" lineas={2} requerido />
            <Campo de={f} campo="serie" etiqueta="Número de serie" />
            <Campo de={f} campo="guia" etiqueta="Folio / guía del proveedor" />
          </Seccion>
        </>
      }
      columna2={
        <>
          <Seccion titulo="Proveedor y cliente" icono="local_shipping_outlined">
            <MarcoDeCampo de={f} campo="proveedor">
              {campo => <SelectorProveedor {...campo} requerido />}
            </MarcoDeCampo>
            <MarcoDeCampo de={f} campo="cliente">
              {campo => (
                <CampoCliente {...campo} etiqueta="Cliente (opcional)" pista="Sin cliente" opcional />
              )}
            </MarcoDeCampo>
          </Seccion>
          <Seccion titulo="Préstamo, notas y estado" icono="assignment_outlined">
            <Interruptor
              etiqueta="¿Tendrá corto?"
              detalle="Equipo de préstamo mientras está en taller"
              valor={f.datos.prestado}
              alCambiar={si => f.cambiar('prestado', si)}
            />
            {f.datos.prestado && <Campo de={f} campo="prestamo" etiqueta="Descripción del corto" />}
            <Campo de={f} campo="observaciones" etiqueta="Observaciones" lineas={3} />
            <MarcoDeCampo de={f} campo="estado">
              {campo => <Desplegable {...campo} etiqueta="Estado" opciones={opcionesDe(ESTADOS_GARANTIA)} />}
            </MarcoDeCampo>
          </Seccion>
        </>
      }
    />
  )
})

/** What was sent, to whom, and when it should be back. */
export default function PantallaGarantia() {
  // The child is a function because the record comes from PaginaRegistro, not from this component.
  return (
    <PaginaRegistro
      titulo="Garantía / compostura"
      lista={obtenerGarantias()}
      rutaNuevo="/formulario-garantia-compostura"
      rutaAlterna={LISTA}
    >
      {garantia => <Editor garantia={garantia} />}
    </PaginaRegistro>
  )
}
