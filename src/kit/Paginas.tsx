/*
 * Builds whole sample pages from the shared page parts: settings, a form, a long list, a menu and
 * a loading view, and gathers them with two imported ones in PAGINAS. The keys of that table are
 * the names used in the address. State stays inside each page, and saving or other actions just
 * wait a moment, so busy states can be seen without any server. The form is the one that hands its
 * values to an object of its own, which checks them and saves them.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { BotonPerfil } from '#shell/BotonPerfil'
import { PildoraCorreo } from '#shell/PildoraCorreo'
import { avisoExito } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import { BarraAccionesInferior } from '#ui/pages/BarraAccionesInferior'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { MenuCuadricula } from '#ui/pages/MenuCuadricula'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { TarjetaSeccion } from '#ui/pages/TarjetaSeccion'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { ConPestanas, Importar } from './Archivos'

/**
 * Resolves after 900 ms, long enough to see a button at work. Returning the promise is what tells
 * the caller when the action is over.
 */
const espera = () => new Promise<void>(resolve => setTimeout(resolve, 900))

/**
 * The order matters, as the list page takes the first two with slice. The const assertion keeps
 * 'principal' as a literal type instead of a plain string. The last action has no alPresionar,
 * which shows an entry without a handler.
 */
const ACCIONES = [
  { icono: 'refresh_rounded', etiqueta: 'Actualizar', alPresionar: espera },
  { icono: 'save_outlined', etiqueta: 'Guardar', alPresionar: espera, estilo: 'principal' },
  { icono: 'ios_share_rounded', etiqueta: 'Exportar', alPresionar: espera },
  { icono: 'delete_outlined', etiqueta: 'Eliminar', separadorAntes: true },
] as const

/** A page of settings: this is all the markup that one needs. */
function Ajustes() {
  // These values last as long as the page is mounted; the save button only waits and does not read
  // them.
  const [negativos, setNegativos] = useState(true)
  const [bajoLista, setBajoLista] = useState(false)
  const [pie, setPie] = useState('Gracias por su compra')
  // The folding section does not keep this itself: it gets expandida and asks for a change through
  // alAlternar, so without the handler it would stay as it is.
  const [abierta, setAbierta] = useState(true)
  return (
    <PaginaColumnas
      titulo="Configuración de ventas"
      acciones={ACCIONES}
      columna1={
        <>
          <Seccion titulo="Reglas de venta" subtitulo="Lo que se permite al cobrar.">
            <Interruptor etiqueta="Vender sin existencias" valor={negativos} alCambiar={setNegativos} />
            <Interruptor etiqueta="Vender bajo precio de lista" valor={bajoLista} alCambiar={setBajoLista} />
          </Seccion>
          <Seccion
            titulo="Impresora de tickets"
            subtitulo="EPSON TM-T20 · USB"
            accesorio={<EtiquetaEstado texto="Conectada" activa />}
          >
            <Boton etiqueta="Imprimir prueba" icono="print_outlined" alPresionar={espera} />
          </Seccion>
        </>
      }
      columna2={
        <>
          <SeccionPlegable
            titulo="Pie de cotización"
            subtitulo="Se imprime al final del documento."
            icono="notes_rounded"
            expandida={abierta}
            alAlternar={() => setAbierta(!abierta)}
            resumen={<EtiquetaEstado texto="Propio" />}
          >
            <CampoTexto etiqueta="Texto" valor={pie} alCambiar={setPie} lineas={3} />
          </SeccionPlegable>
          <TarjetaSeccion icono="store_outlined" titulo="Empresa">
            <FilaCopiable etiqueta="RFC" valor="XAXX010101000" />
            <FilaCopiable etiqueta="Teléfono" valor="55 1234 5678" />
          </TarjetaSeccion>
          <CajaAviso tono="aviso">Falta elegir la impresora de etiquetas.</CajaAviso>
        </>
      }
      barra={
        <BarraAccionesInferior>
          <Boton variante="relleno" etiqueta="Guardar ajustes" icono="save_outlined" alPresionar={espera} />
        </BarraAccionesInferior>
      }
    />
  )
}

/**
 * Resolves to true after the wait. It is spread into the options of the form, next to its check.
 */
const GUARDAR = { guardar: () => espera().then(() => true) }

/** A form: fields, keys, faults and the question on leaving come with it. */
const PaginaFormulario = observer(() => {
  // The initializer makes one form for the life of the page. Made directly in the body, a new one
  // would appear on every render and the typed values would be gone. The first argument sets both
  // the field names and their starting values.
  const [formulario] = useState(
    () =>
      new Formulario(
        { nombre: '', correo: '', credito: false },
        {
          ...GUARDAR,
          // Returns undefined when all is well, or the field at fault with its message, so that
          // the fault can be shown at that field. The starting values already fail, because nombre
          // is empty; correo and credito are not checked here.
          revisar: ({ nombre }) =>
            nombre ? undefined : { campo: 'nombre', mensaje: 'Escribe el nombre del proveedor.' },
        },
      ),
  )
  // The three results go to different places: marco to the page, guardar and salir to the bar
  // below. The page and the bar thus work on the same form.
  const { marco, guardar, salir } = useFormulario(formulario, { recordar: false })
  return (
    <PaginaColumnas
      titulo="Proveedor nuevo"
      marco={marco}
      columna1={
        <Seccion titulo="Datos del proveedor" subtitulo="Con el nombre basta.">
          <Campo de={formulario} campo="nombre" etiqueta="Nombre" requerido />
          <Campo de={formulario} campo="correo" etiqueta="Correo" tipo="correo" />
          <MarcoDeCampo de={formulario} campo="credito">
            {campo => <Interruptor {...campo} etiqueta="Da crédito" />}
          </MarcoDeCampo>
        </Seccion>
      }
      barra={<BarraGuardar guardar={guardar} salir={salir} />}
    />
  )
})

/**
 * The index starts at 0, so 1 is added to run from 'Cliente 1' to 'Cliente 5000'. The names do not
 * repeat, which lets the list use them as keys.
 */
const CLIENTES = Array.from({ length: 5000 }, (_, n) => `Cliente ${n + 1}`)

/**
 * The rows are plain strings, so the name serves as key, label and content. The paragraph drops
 * its default margin because the list is told that a row is 44 pixels high.
 */
const Lista = () => (
  <>
    <EncabezadoPagina titulo="Clientes" acciones={ACCIONES.slice(0, 2)} />
    <CuerpoPagina titulo="Clientes" subtitulo="Quién compra, y cuánto debe.">
      <ListaVirtual
        etiqueta="Clientes"
        elementos={CLIENTES}
        clave={nombre => nombre}
        nombre={nombre => nombre}
        dibujar={nombre => <p style={{ margin: 0, padding: '12px 16px' }}>{nombre}</p>}
        alto={44}
        alAbrir={espera}
      />
    </CuerpoPagina>
  </>
)

/**
 * Builds one menu entry. The extra keys are spread last, so they can add to the entry or replace
 * what stands before them: { insignia: 120 } adds a badge value and leaves the rest alone.
 */
const opcion = (titulo: string, icono: string, color: string, extra = {}) => ({
  titulo,
  icono,
  color,
  // Choosing an entry only shows its own title as a notice, so a press can be told apart without
  // leaving the menu.
  accion: () => avisoExito(titulo),
  ...extra,
})

/**
 * Covers the cases of a menu in one page: an entry with a description, a busy one, one with a
 * badge value of 120, and a section with no options at all, which shows what the grid does with an
 * empty list.
 */
const Menu = () => (
  <MenuCuadricula
    titulo="Almacén"
    acciones={<BotonPerfil />}
    introduccion={<PildoraCorreo correo="tienda.la.esquina@ejemplo.com" />}
    secciones={[
      {
        titulo: 'Entradas y salidas',
        opciones: [
          opcion('Ingreso de mercancía', 'move_to_inbox_outlined', '#1565c0', {
            descripcion: 'Registra lo que llega del proveedor.',
            destacada: true,
          }),
          opcion('Traspasos', 'swap_horiz_rounded', '#2e7d32'),
          opcion('Devoluciones a proveedor', 'assignment_return_outlined', '#c62828'),
          opcion('Kardex', 'timeline_rounded', '#6a1b9a', { ocupada: true }),
        ],
      },
      { titulo: 'Vacía', opciones: [] },
      {
        titulo: 'Conteos',
        opciones: [
          opcion('Conteo físico', 'fact_check_outlined', '#ef6c00'),
          opcion('Ajustes', 'tune_rounded', '#0b2d4d'),
          opcion('Series y lotes', 'qr_code_2_rounded', '#00695c', { insignia: 120 }),
        ],
      },
    ]}
  />
)

/**
 * Stays in the loading state for good, as there is no data to arrive, so the skeleton can be
 * looked at calmly.
 */
const Cargando = () => (
  <>
    <EncabezadoPagina titulo="Historial de ventas" />
    <CuerpoPagina titulo="Historial" subtitulo="Se está cargando.">
      <ListaEsqueleto />
    </CuerpoPagina>
  </>
)

/** Whole pages, each alone in the window: `kit.html?pagina=ajustes`. */
export const PAGINAS = {
  ajustes: Ajustes,
  formulario: PaginaFormulario,
  lista: Lista,
  menu: Menu,
  cargando: Cargando,
  importar: Importar,
  pestanas: ConPestanas,
}
