/*
 * Shows the screen on which a licence is added or edited. PaginaRegistro hands the render callback
 * a licence, or none where a new one is to be written, and Editor builds a form controller from
 * it. From there every field reads and writes that controller, de, which Asientos shares too.
 * Saving belongs to the controller, and this screen only says that it is done and names the list
 * as the place to go.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { Par } from '#ui/fields/Par'
import { Campos } from '#ui/forms/Campos'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { PaginaRegistro } from '#ui/pages/PaginaRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { type Licencia, TIPOS_LICENCIA } from '../Licencia'
import { obtenerLicencias } from '../ListaLicencias'
import { Asientos } from './Asientos'
import { nuevoFormularioLicencia } from './formularioLicencia'

/**
 * `as const` keeps each first entry a literal field name, so that MarcoDeCampo can be given it as
 * a field of the form. The order here is the order on the screen.
 */
const FECHAS = [
  ['compra', 'Fecha de compra'],
  ['activacion', 'Fecha de activación'],
  ['vencimiento', 'Fecha de vencimiento'],
] as const

/**
 * The licence only chooses titles and messages here. What is typed goes to the controller, and the
 * record itself stays as it was until guardar writes a new one.
 */
const Editor = observer(({ licencia }: { licencia?: Licencia }) => {
  const de = useControlador('FormularioLicencia', () => nuevoFormularioLicencia(licencia))
  // Read while drawing, so that the observer draws again when either changes: OTRO brings up
  // tipoOtro, and sharing brings up the account fields. Hiding a field doesn't empty it. On
  // saving, only the seats and their maximum are cut down for a licence that isn't shared.
  const { compartida, tipo } = de.datos
  return (
    <PaginaFormulario
      de={de}
      titulo={licencia ? 'Editar licencia' : 'Agregar licencia'}
      icono="vpn_key_outlined"
      etiqueta={licencia ? 'Guardar cambios' : 'Crear licencia'}
      alGuardar={() => avisarHecho(licencia ? 'Licencia actualizada' : 'Licencia creada')}
      rutaAlterna="/listar-licencias"
      trasGuardar="/listar-licencias"
      columna1={
        <>
          <Seccion titulo="Datos de la licencia" icono="vpn_key_outlined" subtitulo="Tipo, clave y producto.">
            <MarcoDeCampo de={de} campo="tipo">
              {campo => <Desplegable {...campo} etiqueta="Tipo" opciones={opcionesDe(TIPOS_LICENCIA)} />}
            </MarcoDeCampo>
            {tipo === 'OTRO' && <Campos de={de} nombres={['tipoOtro']} />}
            <Campos de={de} nombres={['clave', 'producto', 'cliente']} />
          </Seccion>
          <Seccion
            titulo="Proveedor y notas"
            icono="storefront_outlined"
            subtitulo="Quién vendió la licencia y observaciones."
          >
            <Campos de={de} nombres={['proveedor', 'proveedorWeb', 'proveedorTelefono', 'notas']} />
          </Seccion>
        </>
      }
      columna2={
        <>
          <Seccion
            titulo="Vigencia y fechas"
            icono="calendar_today"
            subtitulo="Compra, activación y vencimiento."
          >
            <Par>
              {FECHAS.map(([campo, etiqueta]) => (
                <MarcoDeCampo key={campo} de={de} campo={campo}>
                  {resto => (
                    <CampoFecha
                      {...resto}
                      etiqueta={etiqueta}
                      desde={new Date(2000, 0, 1)}
                      hasta={new Date(2100, 0, 1)}
                      yaFue={campo !== 'vencimiento'}
                      opcional
                    />
                  )}
                </MarcoDeCampo>
              ))}
            </Par>
          </Seccion>
          <Seccion
            titulo="Uso compartido y asignación"
            icono="devices"
            subtitulo="Asientos múltiples o equipo asignado."
          >
            <Interruptor
              etiqueta="Licencia compartida"
              detalle="Cuenta con usuario/contraseña y varios equipos (ej. Windows 365)"
              valor={compartida}
              alCambiar={valor => de.cambiar('compartida', valor)}
            />
            {compartida && <Campos de={de} nombres={['usuarioCuenta', 'contrasena', 'maxAsientos']} />}
            <Asientos de={de} />
          </Seccion>
        </>
      }
    />
  )
})

/** A key or an account, and who has it. */
export default observer(function PantallaLicencia() {
  // Editor is a component of its own because the licence is known only inside this callback, and
  // useControlador, being a hook, has to be called from a component.
  return (
    <PaginaRegistro
      titulo="Licencia"
      icono="vpn_key_outlined"
      lista={obtenerLicencias()}
      rutaNuevo="/agregar-licencia"
      rutaAlterna="/listar-licencias"
    >
      {licencia => <Editor licencia={licencia} />}
    </PaginaRegistro>
  )
})
