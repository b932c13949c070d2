/*
 * Lets a shop enter who issues its invoices and hand in its certificate, and shows whether it can
 * invoice yet. One form object, made in the page component, goes to each section as `de`; the
 * sections write into it and saving goes through `useFormulario`. What the cloud knows comes from
 * the registered `EmisorFacturas`: it is asked when the page opens, on request, and again after a
 * certificate was sent. Once saved, the secrets leave the form first, and only then does the page
 * wait for the activation and report on it.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useId } from 'react'
import { conValorGuardado, regimenesFiscales } from '#business/sat/CatalogosSat'
import { sinConexion } from '#data/sync/MonitorConexion'
import { pedirConstancia } from '#features/customers/puertas'
import { NegociosCuenta } from '#features/settings/puertas'
import { perfilActual } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisarHecho, avisoAdvertencia, mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { MarcoCampo } from '#ui/fields/MarcoCampo'
import { Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { Campos } from '#ui/forms/Campos'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { caminoACuenta } from '#ui/pages/caminoACuenta'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { PIDE_CUENTA } from '../ofrecerCuenta'
import { seFactura } from '../puertas'
import {
  completarEmisor,
  esperarActivacion,
  type FormularioEmisor,
  nuevoFormularioEmisor,
  olvidarSecretos,
} from './formularioEmisor'
import { TarjetaCatalogoSat } from './TarjetaCatalogoSat'

/** Fields that stood empty without internet get what the cloud has of the shop. */
async function actualizarEstado(de: FormularioEmisor) {
  // Offline the user is told so at once; the form and the state shown stay as they are.
  if (sinConexion()) mostrarAviso('Facturación', 'Sin internet para consultar el estado')
  else await completarEmisor(de)
}

/** Whether the shop can invoice now, and what is missing for it. */
const EstadoServicio = observer(({ de }: { de: FormularioEmisor }) => {
  // The state is read from the registry and not from the form, so it shows what the cloud answered
  // last, not what is being typed.
  const { configuracion } = buscar('EmisorFacturas')
  const { configurada, servicioEstado, ambiente, rfc } = configuracion ?? {}
  // Being configured wins over the state of the service, so a pending state only shows while the
  // shop can't invoice yet. A configured shop with `ambiente` 'pruebas' reads "Listo para facturar
  // (ambiente de pruebas)".
  const titulo = configurada
    ? `Listo para facturar${ambiente === 'pruebas' ? ' (ambiente de pruebas)' : ''}`
    : servicioEstado === 'pendiente'
      ? 'Activando facturación…'
      : 'Falta subir CSD'
  // Parts without a value drop out, so no label stands alone. An RFC with state 'pendiente' gives
  // "RFC: … · Estado: pendiente"; with neither, the list is empty and the small line is left out.
  const detalle = [rfc && `RFC: ${rfc}`, servicioEstado && `Estado: ${servicioEstado}`].filter(Boolean)
  return (
    <>
      {/* Where the cloud was never asked, nobody knows whether something is missing. */}
      {configuracion && (
        <CajaAviso tono={configurada ? 'exito' : 'aviso'}>
          {titulo}
          {detalle.length > 0 && <small style={{ display: 'block' }}>{detalle.join(' · ')}</small>}
        </CajaAviso>
      )}
      {seFactura() && (
        <Boton
          variante="texto"
          icono="refresh"
          etiqueta="Actualizar estado"
          alPresionar={() => actualizarEstado(de)}
        />
      )}
    </>
  )
})

/**
 * `Certificado` spreads what `MarcoDeCampo` hands it into these props, which covers `valor` and
 * `alCambiar`, and sets the three texts itself.
 */
interface PropsArchivo {
  etiqueta: string
  /**
   * The ending with its dot, in lower case, because it is compared with a file name in lower case.
   */
  tipo: string
  /** What it is, in words. */
  contenido: string
  /**
   * Missing until a file is chosen; the button then shows `etiqueta` instead of the file's name.
   */
  valor?: ArchivoElegido
  alCambiar: (archivo: ArchivoElegido) => void
  error?: string
  deshabilitado?: boolean
}

/**
 * Holds no file itself: the chosen one goes to the form through `alCambiar` and comes back as
 * `valor`, whose name and icon the button then shows.
 */
function ArchivoCsd({ etiqueta, tipo, contenido, valor, alCambiar, error, deshabilitado }: PropsArchivo) {
  const id = useId()
  const elegir = async () => {
    // A phone that knows no such kind of file would let nobody choose it.
    const [archivo] = await plataforma().sistema.elegirArchivos({ tipos: [] })
    // Where nothing was chosen the list is empty, and a file chosen earlier stays in the form.
    if (!archivo) return
    // As the picker lets any file through, the ending is checked here: "A.KEY" passes for ".key",
    // "a.pem" doesn't and leaves the field as it was. The size is only checked on saving, by
    // `revisarArchivo`.
    if (archivo.nombre.toLowerCase().endsWith(tipo)) alCambiar(archivo)
    else mostrarAviso('CSD', `Elige un archivo ${tipo} (${contenido}).`)
  }
  return (
    <MarcoCampo id={id} error={error}>
      <Boton
        ancho
        icono={valor ? 'check_circle_outline' : 'upload_file_outlined'}
        etiqueta={valor?.nombre ?? etiqueta}
        alPresionar={elegir}
        deshabilitado={deshabilitado}
      />
    </MarcoCampo>
  )
}

/**
 * Puts the data of a tax certificate document into the form with `cambiar`, as if the user had
 * typed them, so they replace what stood there. Nothing is sent until the user saves.
 */
async function llenarConConstancia(de: FormularioEmisor) {
  const datos = await pedirConstancia()
  if (!datos) return
  de.cambiar('rfc', datos.rfc)
  de.cambiar('razonSocial', datos.nombre)
  // The regime and the postal code can be missing from what was read. Without these checks a
  // missing one would wipe what the form already has.
  if (datos.regimenFiscal) de.cambiar('regimenFiscal', datos.regimenFiscal)
  if (datos.codigoPostalFiscal) de.cambiar('codigoPostal', datos.codigoPostalFiscal)
}

/**
 * Tells how the saving went. Without a certificate there is nothing to wait for; with one there
 * are two messages, the second once `esperarActivacion` has its answer, which can take over ten
 * seconds.
 */
async function contarGuardado(conCsd: boolean) {
  if (!conCsd) return avisarHecho('Configuración CFDI actualizada', 'Facturación')
  avisarHecho('CSD enviado. En unos segundos quedará listo para timbrar.', 'Facturación')
  if (await esperarActivacion()) avisarHecho('Ya puedes facturar tus ventas', 'Facturación activa')
  else
    await avisoAdvertencia(
      'Tu certificado se guardó, pero aún se está activando. En unos minutos pulsa "Actualizar estado" en SAT y facturación.',
      { titulo: 'Facturación pendiente' },
    )
}

/**
 * The labels of the text fields come from `nuevoFormularioEmisor`. The regime has no entry there,
 * so its label and hint are given here, and its message for an empty choice comes from `revisar`.
 */
const Emisor = observer(({ de }: { de: FormularioEmisor }) => (
  <Seccion
    titulo="Quién factura"
    icono="badge_outlined"
    subtitulo="Como en tu constancia de situación fiscal: así lo pide el SAT."
  >
    {de.puedeEditar && (
      <Boton
        variante="tonal"
        icono="picture_as_pdf_outlined"
        etiqueta="Llenar con mi constancia (PDF)"
        alPresionar={() => llenarConConstancia(de)}
      />
    )}
    <Campos de={de} nombres={['rfc', 'razonSocial']} />
    <MarcoDeCampo de={de} campo="regimenFiscal">
      {campo => (
        <Desplegable
          {...campo}
          etiqueta="Régimen fiscal"
          requerido
          pista="Seleccionar régimen…"
          opciones={conValorGuardado(regimenesFiscales, campo.valor).map(({ clave, descripcion }) => ({
            valor: clave,
            etiqueta: `${clave} — ${descripcion}`,
          }))}
        />
      )}
    </MarcoDeCampo>
    <Par>
      <Campos de={de} nombres={['codigoPostal', 'serie']} />
    </Par>
  </Seccion>
))

/**
 * The three fields belong together: with all of them empty the rest can be saved alone, but as
 * soon as one is filled `revisar` asks for the others. The endings given here must match those
 * that `revisarArchivo` builds from the field names.
 */
const Certificado = observer(({ de }: { de: FormularioEmisor }) => (
  <Seccion
    titulo="Certificado de sello digital (CSD)"
    icono="verified_user_outlined"
    subtitulo="Los dos archivos que te dio el SAT para facturar, no los de tu e.firma. Se envían cifrados y no se guardan en este equipo."
  >
    <EstadoServicio de={de} />
    <Par>
      <MarcoDeCampo de={de} campo="cer">
        {campo => <ArchivoCsd {...campo} etiqueta="Subir CSD (.cer)" tipo=".cer" contenido="certificado" />}
      </MarcoDeCampo>
      <MarcoDeCampo de={de} campo="key">
        {campo => (
          <ArchivoCsd {...campo} etiqueta="Subir llave (.key)" tipo=".key" contenido="llave privada" />
        )}
      </MarcoDeCampo>
    </Par>
    <Campo
      de={de}
      campo="contrasena"
      tipo="secreto"
      etiqueta="Contraseña del .key"
      pista="Contraseña de tu llave privada"
      autocompletar="off"
    />
  </Seccion>
))

/** Why somebody can't change anything here. */
const Impedimento = observer(({ de }: { de: FormularioEmisor }) => {
  // Comes before the question of the role, because without this the way out is an account, not
  // another user. The button only appears where `caminoACuenta` has a text for it.
  if (!seFactura()) {
    const { textoBoton, alPulsar } = caminoACuenta()
    return (
      <>
        <CajaAviso tono="aviso">{PIDE_CUENTA}</CajaAviso>
        {textoBoton && <Boton icono="login" etiqueta={textoBoton} alPresionar={alPulsar} />}
      </>
    )
  }
  // Whoever may edit sees no notice at all.
  if (de.puedeEditar) return null
  return (
    <CajaAviso tono="aviso">
      Tu usuario ({perfilActual().rol || 'tu rol'}) solo puede consultar estos datos. Para editarlos, inicia
      sesión como administrador.
    </CajaAviso>
  )
})

/** What the shop needs to invoice: who it is for the tax authority, its certificate, and the authority's keys. */
export default observer(function PantallaConfiguracionSat() {
  // Every section gets this same object, so a constancia read in one column and a certificate
  // chosen in the other are saved together.
  const de = useControlador('FormularioEmisor', nuevoFormularioEmisor)
  const { marco, guardar, salir } = useFormulario(de, {
    titulo: 'SAT y facturación',
    // The key's password outlives nothing.
    recordar: false,
    // `conCsd` is what `enviar` returned, so it still holds after the files were cleared. The
    // secrets go first, and the report isn't awaited, so that waiting for the activation neither
    // keeps them in the form nor holds up the end of saving.
    alGuardar: ({ conCsd }) => {
      olvidarSecretos(de)
      void contarGuardado(conCsd)
    },
  })
  // `void` drops the promise, since React takes what an effect returns for its cleanup function.
  // The page is drawn at once with what was known before, and the answer fills the fields later.
  useEffect(() => void completarEmisor(de), [de])
  return (
    <PaginaColumnas
      titulo="SAT y facturación"
      icono="receipt_long_outlined"
      marco={marco}
      introduccion={<Impedimento de={de} />}
      columna1={
        <>
          <NegociosCuenta
            titulo="Empresa emisora"
            subtitulo="Aquí configuras la que está abierta para timbrar CFDI. Toca otra para cambiarte a ella."
          />
          <Emisor de={de} />
        </>
      }
      columna2={
        <>
          <Certificado de={de} />
          {seFactura() && <TarjetaCatalogoSat />}
        </>
      }
      barra={<BarraGuardar guardar={guardar} salir={salir} puedeEditar={de.puedeEditar} />}
    />
  )
})
