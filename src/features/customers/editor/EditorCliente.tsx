/*
 * Lays out the page for adding or changing a customer, in two columns of sections that all write
 * into the one form of `ControladorEditorCliente`. `EditorCliente` makes the controller and waits
 * until its form is there; only then is the page drawn, and the sections rely on that. Rules about
 * credit, RFC and profile stay in the controller, whose methods are passed on as handlers.
 * Sections that need a stored customer, such as his branches, are left out while he is being
 * added.
 */
import { observer } from 'mobx-react-lite'
import { puedeSinAutorizacion } from '#business/consent/facultades'
import { bloqueadoPorListaSat, type Cliente } from '#business/customer/Cliente'
import { esPublicoEnGeneral } from '#business/customer/datosFiscales'
import { telefonoParaGuardar } from '#business/customer/telefono'
import { type ClaveSat, conValorGuardado, regimenesFiscales, usosCfdi } from '#business/sat/CatalogosSat'
import { politicaListaSat } from '#business/sat/listaSat'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { useControlador } from '#nav/routes/pagina'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTelefono } from '#ui/fields/CampoTelefono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { EnFila, Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { notasActivas } from '../notasActivas'
import { TituloYNombre } from '../TituloYNombre'
import { ControladorEditorCliente } from './ControladorEditorCliente'
import { SeccionSucursales } from './SeccionSucursales'
import { SeccionTaller } from './SeccionTaller'

/**
 * The sections receive the controller and not the form, since they also need its customer and its
 * methods.
 */
type DeEditor = { editor: ControladorEditorCliente }

/**
 * How the business knows and reaches the customer. The key beside the credit limit appears only
 * for users who can't change it on their own. They may still type an amount, but without consent
 * the controller puts the old one back on saving.
 */
const DatosCliente = observer(({ editor }: DeEditor) => {
  // The form exists by now: `EditorCliente` draws the page only once it does.
  const de = editor.formulario!
  // The country belongs to the telephone field but is a field of its own in the form. The WhatsApp
  // button joins the two into the number to be stored, falls back on the text as typed, and passes
  // '0' if there is none.
  const { pais, telefono } = de.datos
  // A customer being added owes nothing, so the help text then explains the limit without naming a
  // debt.
  const deuda = editor.cliente?.deudaCliente ?? 0
  return (
    <Seccion
      titulo="Datos del cliente"
      icono="person_outlined"
      subtitulo="Cómo lo identificamos en el negocio y cómo lo contactamos."
      accesorio={editor.cliente && <small>Cliente ID {editor.cliente.idCliente}</small>}
    >
      <Campo
        de={de}
        campo="alias"
        etiqueta="Alias"
        requerido
        pista="Como lo conocemos en el negocio"
        mayusculas="todas"
        autoFocus={!editor.cliente}
      />
      <TituloYNombre de={de} />
      <Campo
        de={de}
        campo="direccion"
        etiqueta="Direccion Cliente"
        pista="Dirección del cliente"
        mayusculas="todas"
      />
      <MarcoDeCampo de={de} campo="telefono">
        {campo => (
          <CampoTelefono
            {...campo}
            etiqueta="Teléfono del cliente (opcional)"
            pais={pais}
            alCambiarPais={otro => de.cambiar('pais', otro)}
            final={
              <BotonIcono
                icono="chat_outlined"
                etiqueta="Abrir WhatsApp"
                tamano={20}
                alPresionar={() => abrirWhatsApp(telefonoParaGuardar(pais, telefono) || telefono || '0')}
              />
            }
          />
        )}
      </MarcoDeCampo>
      <Campo
        de={de}
        campo="credito"
        etiqueta="Crédito otorgado"
        tipo="dinero"
        ayuda={
          deuda > 0
            ? `Ahora debe ${formatearDinero(deuda)}. Hasta cuánto puede deber; 0 es sin crédito.`
            : 'Hasta cuánto puede deber; 0 es sin crédito.'
        }
        final={
          !puedeSinAutorizacion() && (
            <BotonIcono
              icono="key"
              etiqueta="Solicitar código WhatsApp"
              tamano={20}
              alPresionar={editor.solicitarCambioCredito}
            />
          )
        }
      />
      {editor.cliente && (
        <CampoTexto
          etiqueta="Notas activas (automático)"
          valor={String(notasActivas(editor.cliente))}
          soloLectura
        />
      )}
    </Seccion>
  )
})

/**
 * Puts an empty choice ahead of the codes, so that a regime or use can be cleared again and a form
 * without one has an entry to show.
 */
const opciones = (claves: readonly ClaveSat[], vacia: string) => [
  { valor: '', etiqueta: vacia },
  ...claves.map(({ clave, descripcion }) => ({ valor: clave, etiqueta: `${clave} — ${descripcion}` })),
]

/** What the till warns of: here one sees whose RFC it is, and puts it right. */
function AvisoListaSat({ cliente }: { cliente: Cliente }) {
  const { severidadListaSat, mensajeListaSat } = cliente
  // A blocked customer gets the error and nothing more; the milder warning is looked up only for
  // the others.
  if (bloqueadoPorListaSat(cliente))
    return <CajaAviso tono="error">RFC en lista EFOS/EDOS (Art. 69-B). {mensajeListaSat}</CajaAviso>
  // Asked for the case of invoicing. Where the policy has no message for this severity, no box is
  // drawn, even if the customer carries a message of his own.
  const { mensaje } = politicaListaSat('facturar', severidadListaSat)
  return mensaje ? (
    <CajaAviso tono="aviso">
      {mensaje} {mensajeListaSat}
    </CajaAviso>
  ) : null
}

/**
 * The data for invoices, which may name someone other than the customer. The RFC field changes
 * through `cambiarRfc` instead of writing straight into the form, because regime and use depend on
 * it. The warning about the tax authority's list looks at the customer as stored, not at the RFC
 * being typed.
 */
const DatosFacturar = observer(({ editor }: DeEditor) => {
  const de = editor.formulario!
  // Both are handed to `conValorGuardado` together with their catalogue, so that the choices are
  // made up with the value that the form holds in view.
  const { regimenFiscal, usoCfdi } = de.datos
  // Worked out from the form's data on each drawing, so the section follows the RFC as it is
  // typed. For the general public the postal code is labelled optional, and regime and use are
  // locked, since the controller has filled them in.
  const publico = esPublicoEnGeneral(de.datos)
  return (
    <Seccion
      titulo="Datos para facturar (CFDI)"
      icono="receipt_long_outlined"
      subtitulo="Se manejan aparte de la identidad del cliente: puedes facturar a nombre de otra persona u organización. Opcionales al guardar; requeridos al timbrar. Público en general y constancia SAT solo llenan esta sección."
    >
      {editor.cliente && <AvisoListaSat cliente={editor.cliente} />}
      <EnFila>
        <Boton
          icono="upload_file"
          etiqueta="Cargar constancia SAT (PDF)"
          alPresionar={editor.cargarConstancia}
        />
        <Boton
          icono="groups_outlined"
          etiqueta="Precargar público en general"
          alPresionar={editor.precargarPublicoEnGeneral}
        />
      </EnFila>
      <Campo
        de={de}
        campo="nombreFacturacion"
        etiqueta="Nombre a facturar (opcional)"
        pista="Nombre / razón social receptor CFDI"
        mayusculas="todas"
      />
      <Par>
        <Campo
          de={de}
          campo="rfc"
          alCambiar={editor.cambiarRfc}
          etiqueta="RFC"
          pista="XAXX010101000"
          tipo="rfc"
        />
        <Campo
          de={de}
          campo="codigoPostalFiscal"
          etiqueta={publico ? 'CP domicilio fiscal (opcional)' : 'CP domicilio fiscal'}
          pista={publico ? 'Se usa el C.P. de la empresa al facturar' : '5 dígitos'}
          tipo="cifras"
          maximo={5}
        />
      </Par>
      <MarcoDeCampo de={de} campo="regimenFiscal">
        {campo => (
          <Desplegable
            {...campo}
            etiqueta="Régimen fiscal"
            pista="Seleccionar régimen…"
            opciones={opciones(conValorGuardado(regimenesFiscales, regimenFiscal), 'Seleccionar régimen…')}
            deshabilitado={publico}
          />
        )}
      </MarcoDeCampo>
      <MarcoDeCampo de={de} campo="usoCfdi">
        {campo => (
          <Desplegable
            {...campo}
            etiqueta="Uso CFDI"
            pista="Seleccionar uso…"
            opciones={opciones(conValorGuardado(usosCfdi, usoCfdi), 'Seleccionar uso…')}
            deshabilitado={publico}
          />
        )}
      </MarcoDeCampo>
      <Campo de={de} campo="email" etiqueta="Email" pista="cliente@correo.mx" tipo="correo" />
    </Seccion>
  )
})

/**
 * The same page serves both cases, and the customer's presence decides titles, the way on after
 * saving and the branches. The workshop section hangs on `conPerfil`, so a profile that couldn't
 * be read isn't offered for editing.
 */
const Pagina = observer(({ editor }: DeEditor) => {
  // Taken from the controller and not from the page's own property, because the controller
  // replaces its customer when a new limit is saved through the key.
  const { cliente } = editor
  return (
    <PaginaFormulario
      de={editor.formulario!}
      titulo={cliente ? 'Actualizar cliente' : 'Agregar cliente'}
      icono="person_outlined"
      etiqueta={cliente ? 'Guardar cambios' : 'Guardar cliente'}
      alGuardar={editor.avisarGuardado}
      rutaAlterna="/listar-clientes"
      trasGuardar={cliente ? undefined : '/listar-clientes'}
      columna1={
        <>
          <DatosCliente editor={editor} />
          {editor.conPerfil && <SeccionTaller editor={editor} />}
        </>
      }
      columna2={
        <>
          <DatosFacturar editor={editor} />
          {cliente && <SeccionSucursales cliente={cliente} />}
        </>
      }
    />
  )
})

/** Adds a customer, or changes the one given. */
export const EditorCliente = observer(({ cliente }: { cliente?: Cliente }) => {
  // The customer given counts only when the controller is made; from then on the controller holds
  // its own.
  const editor = useControlador('ControladorEditorCliente', () => new ControladorEditorCliente(cliente))
  // Shown while the controller reads the workshop profile. A failed read ends this too, as the
  // form is then built without the profile.
  if (!editor.formulario) return <PaginaSinRegistro titulo="Cliente" estado="cargando" />
  return <Pagina editor={editor} />
})
