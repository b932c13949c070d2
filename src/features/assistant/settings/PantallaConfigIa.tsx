/*
 * Draws the settings page of the AI. The default component gets the controller and picks what to
 * show: the form once there is a configuration, otherwise the page for a business without an
 * account, a skeleton while loading, or a card to try again. Ajustes ties the controller's form to
 * the page and lays out the sections, which read and change that form directly. Being observers,
 * they redraw when the controller's data change.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { hayCuentaIa } from '#data/cloud/mensajeIa'
import { useControlador } from '#nav/routes/pagina'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { useFormulario } from '#ui/forms/useFormulario'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinCuenta } from '#ui/pages/PaginaSinCuenta'
import { Seccion } from '#ui/pages/Seccion'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { useReordenar } from '#ui/useReordenar'
import { SEGUNDOS } from './ConfiguracionIa'
import { ControladorConfigIa } from './ControladorConfigIa'
import { TarjetaProveedorIa } from './TarjetaProveedorIa'

/**
 * Shared by the form, the page without an account and the loading page, so the heading stays the
 * same as one gives way to another.
 */
const ENCABEZADO = { titulo: 'Inteligencia artificial', icono: 'auto_awesome' }

/**
 * An ordered list, since the place of each card is the order in which the engines are asked. Its
 * element type is the one given to useReordenar.
 */
const Lista = styled('ol')({ display: 'grid', gap: 10, margin: 0, padding: 0, listStyle: 'none' })

/**
 * Both ends are included, hence the + 1: (90 - 5) / 5 + 1 makes 18 choices, from 5 s to 90 s. The
 * step has to divide the range evenly, or the maximum would be missing from the list.
 */
const TIEMPOS = Array.from({ length: (SEGUNDOS.maximo - SEGUNDOS.minimo) / SEGUNDOS.paso + 1 }, (_, n) => {
  const valor = SEGUNDOS.minimo + n * SEGUNDOS.paso
  return { valor, etiqueta: `${valor} s` }
})

/**
 * The text goes by the configuration as loaded, so typing a key doesn't change it; saving one and
 * loading again does.
 */
const Estado = observer(({ ia }: { ia: ControladorConfigIa }) => (
  <Seccion
    titulo="Estado de la IA"
    subtitulo="Lectura automática de tickets y facturas."
    icono="auto_awesome"
  >
    {ia.conLlavePropia ? (
      <p>
        <strong>Usando tu propia llave de IA.</strong> {ia.config?.etiquetaModo}. Tus lecturas usan tu cuenta
        propia de proveedor sin gastar el cupo de la plataforma.
      </p>
    ) : (
      <p>
        <strong>IA de Tiendora lista para usar.</strong> No necesitas configurar nada técnico: tus tickets y
        facturas se leen automáticamente con la IA de Tiendora. Los archivos XML CFDI se leen localmente sin
        IA.
      </p>
    )}
  </Seccion>
))

/**
 * Where the server lacks the fallback only the explanation changes. The switch still works and its
 * value is saved with the rest.
 */
const Respaldo = observer(({ ia: { f, config } }: { ia: ControladorConfigIa }) => (
  <Seccion
    titulo="Respaldo sin IA"
    subtitulo="Cuando ningún motor responde."
    icono="document_scanner_outlined"
  >
    <Interruptor
      etiqueta="Leer sin IA como último recurso"
      detalle={
        config?.ocrLocalDisponible
          ? 'Si ningún motor responde, el servidor intenta leer la foto sin usar IA.'
          : 'Respaldo OCR local no disponible en este servidor.'
      }
      valor={f.datos.ocrLocalActivo}
      alCambiar={valor => f.cambiar('ocrLocalActivo', valor)}
    />
  </Seccion>
))

const Avanzado = observer(({ ia }: { ia: ControladorConfigIa }) => {
  const { f, config, conLlavePropia } = ia
  // Open from the start for those who already use their own key. The value counts only on the
  // first drawing, by when the configuration is there, so a later save doesn't fold or unfold the
  // section by itself.
  const [abierta, setAbierta] = useState(conLlavePropia)
  const reordenar = useReordenar<HTMLOListElement>(ia.mover)
  const { motores, segundos } = f.datos
  // The cloud may hold a time that is none of the steps, such as 12 s. It is put in front as an
  // extra choice, so the field can show the present value instead of matching no option.
  const tiempos = TIEMPOS.some(({ valor }) => valor === segundos)
    ? TIEMPOS
    : [{ valor: segundos, etiqueta: `${segundos} s` }, ...TIEMPOS]
  // The cards are keyed by engine and not by place, so that each keeps its own state when dragged.
  // The warning needs an explicit false: it stays away while nothing is known of the encryption.
  return (
    <SeccionPlegable
      titulo="Avanzado: usar mi propia llave de IA"
      subtitulo="Opcional. Solo si prefieres conectar tu propia cuenta de Google Gemini o Groq."
      icono="key"
      expandida={abierta}
      alAlternar={() => setAbierta(!abierta)}
    >
      {config?.cifradoDisponible === false && (
        <CajaAviso tono="error">
          El servidor no tiene cifrado de llaves habilitado (CONFIG_CIFRADO_KEY). Puedes probar, pero las
          llaves propias no se guardarán.
        </CajaAviso>
      )}
      <span>
        Tu llave se guarda cifrada y nunca se muestra de nuevo. Si alguna vez la pegaste en un chat, rótala
        desde tu cuenta del proveedor.
      </span>
      <strong>Orden de respaldo (arrastra para cambiar)</strong>
      <Lista {...reordenar}>
        {motores.map((editado, lugar) => (
          <TarjetaProveedorIa key={editado.proveedor} ia={ia} editado={editado} lugar={lugar} />
        ))}
      </Lista>
      <Desplegable
        etiqueta="Tiempo máximo por motor"
        valor={segundos}
        opciones={tiempos}
        alCambiar={valor => f.cambiar('segundos', valor)}
      />
    </SeccionPlegable>
  )
})

const Ajustes = observer(({ ia }: { ia: ControladorConfigIa }) => {
  // The controller's alGuardar is handed over bare and works because the store binds its methods.
  const { marco, guardar, salir } = useFormulario(ia.f, {
    titulo: ENCABEZADO.titulo,
    // A key would lie in the draft.
    recordar: false,
    alGuardar: ia.alGuardar,
  })
  return (
    <PaginaColumnas
      {...ENCABEZADO}
      marco={marco}
      columna1={
        <>
          <Estado ia={ia} />
          <Respaldo ia={ia} />
        </>
      }
      columna2={<Avanzado ia={ia} />}
      barra={<BarraGuardar guardar={guardar} salir={salir} />}
    />
  )
})

/** Whether the AI reads tickets and invoices, with whose key, and which engine is asked first. */
export default observer(function PantallaConfigIa() {
  // The controller starts loading in its constructor, so no effect is needed here to ask for the
  // data.
  const ia = useControlador('ControladorConfigIa', () => new ControladorConfigIa())
  // This goes before the check of cargando on purpose: the reload after a save sets it again, and
  // the form has to stay in place instead of giving way to the skeleton.
  if (ia.config) return <Ajustes ia={ia} />
  if (!hayCuentaIa())
    return (
      <PaginaSinCuenta
        {...ENCABEZADO}
        que="Tus tickets y facturas se leen solos"
        mensaje="Toma una foto de lo que compraste y la IA llena los datos. Trabaja en la nube: para eso tu negocio necesita una cuenta."
      />
    )
  // Trying again calls cargar, which sets cargando and so brings back the skeleton until there is
  // a configuration or a new message.
  return (
    <>
      <EncabezadoPagina {...ENCABEZADO} />
      <CuerpoPagina>
        {ia.cargando ? (
          <ListaEsqueleto />
        ) : (
          <TarjetaEstadoVacio
            icono="cloud_off"
            titulo="La configuración de la IA está en la nube"
            mensaje={ia.falla}
            textoBoton="Reintentar"
            alPulsar={ia.cargar}
          />
        )}
      </CuerpoPagina>
    </>
  )
})
