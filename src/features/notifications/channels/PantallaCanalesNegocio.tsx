/*
 * Shows the page where an owner names who receives notices and who receives authorisation codes.
 * One form object feeds both field sections, while the channel states come from a separate
 * controller that asks the cloud by itself, so neither waits for the other. Leaving by "Ahora no"
 * or by saving both end in the same navigation back, but they differ in who records that the
 * question was put. PaginaAvisos decides before all this whether the form is shown.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { regresar } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { Casilla } from '#ui/fields/Casilla'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { FilaLista } from '#ui/lists/FilaLista'
import { BarraAccionesInferior } from '#ui/pages/BarraAccionesInferior'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { anotarPreguntado } from '../destinosAviso'
import { PaginaAvisos } from '../PaginaAvisos'
import { enviarPrueba } from '../recipients/enviarPrueba'
import { ServiciosNube } from '../ServiciosNube'
import { nuevoFormularioCanales, seguirCanales } from './nuevoFormularioCanales'

const TITULO = 'Configura tus canales'
const ICONO = 'notifications_outlined'

/**
 * The literals kept by "as const" let servicio pass as a ServicioNube key to texto and activo;
 * widened to string it would not type-check.
 */
const CANALES = [
  { servicio: 'whatsapp', nombre: 'WhatsApp', icono: 'chat_outlined' },
  { servicio: 'correo', nombre: 'Correo (Buzonia)', icono: 'email_outlined' },
  { servicio: 'storage', nombre: 'Storage', icono: 'cloud_outlined' },
] as const

/**
 * Constructing ServiciosNube already starts the first query, so no effect is needed here. Its
 * cargar can be handed over bare because the class binds its methods. When a reload fails after an
 * earlier success, the old states stay listed under the failure message.
 */
const EstadoCanales = observer(() => {
  const servicios = useControlador('ServiciosNube', () => new ServiciosNube())
  return (
    <Seccion
      titulo="Estado de canales"
      icono="cloud_outlined"
      subtitulo="Se crean solos con la prueba. Si tarda, Actualizar."
      accesorio={<Boton variante="texto" etiqueta="Actualizar" alPresionar={servicios.cargar} />}
    >
      {servicios.falla && <div>No se pudo consultar: {servicios.falla}</div>}
      <div>
        {CANALES.map(({ servicio, nombre, icono }) => (
          <FilaLista
            key={servicio}
            completa
            icono={icono}
            titulo={nombre}
            final={<EtiquetaEstado texto={servicios.texto(servicio)} activa={servicios.activo(servicio)} />}
          />
        ))}
      </div>
    </Seccion>
  )
})

type FormularioCanales = ReturnType<typeof nuevoFormularioCanales>

/**
 * The checkbox has no place of its own for an error, so error is taken out of the field's props
 * and shown as its detail.
 */
const QuienRecibe = observer(({ f }: { f: FormularioCanales }) => (
  <Seccion titulo="Avisos" icono={ICONO} subtitulo="Dónde llegan cortes, stock y tickets">
    <Campo
      de={f}
      campo="whatsappAvisos"
      etiqueta="WhatsApp de avisos"
      pista="10 dígitos"
      tipo="telefono"
      requerido
    />
    <Campo
      de={f}
      campo="correoAvisos"
      etiqueta="Correo de avisos"
      pista="dueno@ejemplo.mx"
      tipo="correo"
      requerido
    />
    <MarcoDeCampo de={f} campo="consentimiento">
      {({ error, ...campo }) => (
        <Casilla
          {...campo}
          etiqueta="Acepto recibir avisos de Tiendora por WhatsApp en este número"
          detalle={error}
        />
      )}
    </MarcoDeCampo>
  </Seccion>
))

/**
 * The email carries no requerido, in step with the check in REVISIONES, which lets a blank one
 * pass.
 */
const QuienAutoriza = observer(({ f }: { f: FormularioCanales }) => (
  <Seccion
    titulo="Autorización"
    icono="shield_outlined"
    subtitulo="Códigos para precio, crédito y costos especiales"
  >
    <Campo
      de={f}
      campo="telefonoAutorizar"
      etiqueta="Teléfono / WhatsApp de autorización"
      pista="10 dígitos"
      tipo="telefono"
      requerido
    />
    <Campo
      de={f}
      campo="correoAutorizar"
      etiqueta="Correo de autorización (opcional)"
      pista="admin@ejemplo.mx"
      tipo="correo"
    />
  </Seccion>
))

const Canales = observer(() => {
  const f = useControlador('FormularioCanales', nuevoFormularioCanales)
  // The effect returns what seguirCanales gives back, so following the stored values stops when
  // the page goes.
  useEffect(() => seguirCanales(f), [f])
  const cerrar = () => regresar(undefined, { rutaAlterna: '/' })
  const { marco, guardar, salir } = useFormulario(f, {
    titulo: TITULO,
    etiqueta: 'Guardar y continuar',
    // Turning the question down counts as an answer: without this note, preguntarCanales would ask
    // again at the next sign-in. The page closes without waiting for the note to be stored.
    cerrar: () => {
      void anotarPreguntado()
      cerrar()
    },
    // Calls the plain cerrar, not the option above, since the form's guardar has already noted the
    // question as asked.
    alGuardar: () => {
      mostrarBannerAviso({
        titulo: 'Listo',
        mensaje: 'Destinos guardados. Los canales se activan solos con la prueba.',
        segundos: 15,
        accion: { etiqueta: 'Enviar prueba', alPresionar: enviarPrueba },
      })
      cerrar()
    },
  })
  return (
    <PaginaColumnas
      titulo={TITULO}
      icono={ICONO}
      marco={marco}
      introduccion="WhatsApp, correo y respaldo se crean solos. Indica a quién llegan los avisos y el número para autorizar precios o crédito."
      barra={
        <BarraAccionesInferior cancelar="Ahora no" alCancelar={salir}>
          <Boton variante="relleno" icono="check" etiqueta="Guardar y continuar" alPresionar={guardar} />
        </BarraAccionesInferior>
      }
      columna1={<QuienRecibe f={f} />}
      columna2={
        <>
          <QuienAutoriza f={f} />
          <EstadoCanales />
        </>
      }
    />
  )
})

/** The owner says once who gets notices, and who the codes. */
export default function PantallaCanalesNegocio() {
  // Without an account Canales is never mounted, so no form is built and the cloud isn't asked for
  // its channels.
  return (
    <PaginaAvisos titulo={TITULO} icono={ICONO}>
      <Canales />
    </PaginaAvisos>
  )
}
