/*
 * Opens the support sheet, which lists the known contacts and a way to ask for remote assistance.
 * A contact opens its link, while remote assistance passes through pedirAsistencia: first the
 * account and the connection, then the permission, and last a form with consent, ID and key. The
 * form hands its data to a PeticionAsistencia, and its result travels back as true, which closes
 * the sheet.
 */
import FormHelperText from '@mui/material/FormHelperText'
import { observer } from 'mobx-react-lite'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { sinConexion } from '#data/sync/MonitorConexion'
import { FilaOpcion } from '#features/settings/FilaOpcion'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisoError, avisoExito } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Casilla } from '#ui/fields/Casilla'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { abrirEnlaceExterno } from '#ui/text/abrirEnlaceExterno'
import { contactosSoporte } from './contactos'
import { PeticionAsistencia } from './pedirAsistencia'

const titulo = 'Soporte'

interface DatosAcceso {
  autoriza: boolean
  id: string
  clave: string
}

/**
 * Lets the ID be typed with gaps: "123 456 789" becomes "123456789". Both the check and the
 * sending go through it, so what was counted is what is sent.
 */
const soloCifras = (texto: string) => texto.replace(/\D/g, '')

function nuevoFormulario() {
  // Made once per form and not per attempt, because it keeps its ticket: a second try after a
  // failed handover uses the ticket already opened.
  const peticion = new PeticionAsistencia()
  return new Formulario<DatosAcceso, true>(
    { autoriza: false, id: '', clave: '' },
    {
      // Reports one problem at a time, in the order of the fields on the form. Returning nothing
      // means that the data can be sent.
      revisar: ({ autoriza, id, clave }) => {
        if (!autoriza) return { campo: 'autoriza', mensaje: 'Marca el consentimiento para continuar' }
        // Counts digits, not characters: "12-34 5" is seven characters long but has five digits,
        // so it is refused.
        if (soloCifras(id).length < 6)
          return { campo: 'id', mensaje: 'Revisa el ID de RustDesk: lleva al menos 6 números' }
        if (clave.trim().length < 4)
          return { campo: 'clave', mensaje: 'Revisa la clave temporal: lleva al menos 4 caracteres' }
      },
      guardar: async ({ id, clave }) => {
        try {
          await peticion.enviar({ id: soloCifras(id), clave: clave.trim() })
        } catch (error) {
          // The message depends on how far the request came, so falla has to be read after the
          // failure, when the ticket is either there or not.
          await avisoError(peticion.falla, { titulo, error })
          return undefined
        }
        await avisoExito('Listo: un agente podrá conectarse.', { titulo })
        return true
      },
    },
  )
}

const DialogoAsistencia = observer(({ cerrar }: { cerrar: (hecho?: true) => void }) => {
  const f = useControlador('FormularioAsistencia', nuevoFormulario)
  return (
    <DialogoFormulario
      de={f}
      secreto
      titulo="Asistencia remota (RustDesk)"
      subtitulo="Abre RustDesk en este equipo y copia lo que muestra."
      icono="support_agent"
      etiqueta="Permitir acceso remoto"
      cerrar={cerrar}
    >
      <MarcoDeCampo de={f} campo="autoriza">
        {({ error, ...campo }) => (
          <>
            <Casilla
              {...campo}
              etiqueta="Autorizo a Tiendora a conectarse a este equipo de forma remota."
              falta={error !== undefined}
            />
            {error && <FormHelperText error>{error}</FormHelperText>}
          </>
        )}
      </MarcoDeCampo>
      <Campo de={f} campo="id" tipo="cifras" etiqueta="ID de RustDesk" pista="Solo números" />
      <Campo de={f} campo="clave" etiqueta="Clave temporal" tipo="secreto" />
    </DialogoFormulario>
  )
})

/**
 * Gives the first obstacle, or undefined if there is none. Whoever is both signed out and offline
 * hears about the account.
 */
const porQueNo = () => {
  if (!buscar('EstadoSesion').token)
    return 'La asistencia remota necesita tu cuenta en la nube: entra con ella primero.'
  if (sinConexion()) return 'Sin internet no se puede pedir asistencia remota. Puedes llamarnos.'
}

/**
 * Letting somebody into the till is for its owner to say, not for whoever stands there when the telephone rings. Whether an
 * agent can come in now.
 */
async function pedirAsistencia(): Promise<boolean> {
  const falta = porQueNo()
  if (falta) await avisoError(falta, { titulo })
  const lineas = ['Dejar que soporte entre a este equipo']
  // An obstacle ends it here, before anybody is asked for the permission.
  if (falta || !(await pedirPermiso('acc.usuarios.admin', { titulo, lineas }))) return false
  // Closing the dialog without finishing gives something other than true and counts as no access,
  // so the sheet stays open.
  return (await abrirDialogo<true>(cerrar => <DialogoAsistencia cerrar={cerrar} />)) === true
}

const abrirContacto = async (enlace: string) => {
  if (!(await abrirEnlaceExterno(enlace))) await avisoError('No se pudo abrir el enlace', { titulo })
}

/**
 * The link is taken out of each contact before the rest goes to the row as props. Titles serve as
 * keys, so they must differ from each other.
 */
const HojaSoporte = ({ cerrar }: { cerrar: () => void }) => (
  <MarcoDialogo
    titulo="Soporte Tiendora"
    subtitulo="Estamos para ayudarte. Contacto siempre disponible."
    icono="support_agent"
    cerrar={cerrar}
  >
    {contactosSoporte().map(({ enlace, ...contacto }) => (
      <FilaOpcion key={contacto.titulo} {...contacto} alPresionar={() => abrirContacto(enlace)} />
    ))}
    <FilaOpcion
      titulo="Asistencia remota (RustDesk)"
      detalle="Un agente ve y maneja este equipo mientras tú miras."
      icono="screen_share_outlined"
      alPresionar={async () => (await pedirAsistencia()) && cerrar()}
    />
  </MarcoDialogo>
)

export const abrirSoporte = (): Promise<unknown> =>
  abrirDialogo(cerrar => <HojaSoporte cerrar={() => cerrar()} />, 'soporte')
