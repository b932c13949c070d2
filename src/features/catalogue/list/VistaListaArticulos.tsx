/*
 * Draws the catalogue page around one controller, got from obtenerListaArticulos, which the search
 * field, filters, tag menu, list and preview are all handed. Screen width and the open tag menu
 * decide the layout, and with it where each group of filters stands. A click, Enter or a shortcut
 * first makes a product the chosen one through tomar, then shows it in the preview or opens its
 * detail or form. The components are MobX observers, so a change in the controller redraws those
 * that read it. Deleting is left to eliminarArticulos, which asks the user and tells whether it
 * was done.
 */
import { styled } from '@mui/material/styles'
import useMediaQuery from '@mui/material/useMediaQuery'
import { reaction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { FiltroTallaColor } from '#business/article/FiltroTallaColor'
import { lineaVehiculo } from '#business/document/textosDocumento'
import { avisoCatalogo } from '#data/sync/avisoCatalogo'
import { anotarVentaPerdida } from '#features/autoparts/ListaVentasPerdidas'
import { ChipVehiculoVenta } from '#features/autoparts/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { type AtajoTeclado, useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarNuevo } from '#ui/lists/mostrarNuevo'
import { PanelLista } from '#ui/lists/PanelLista'
import { conDedo, usePantallaAncha, usePantallaAngosta } from '#ui/pantalla'
import { abrirDetalleArticulo } from '../detail/abrirDetalleArticulo'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { obtenerListaVariantes } from '../ListaVariantes'
import { abrirIngresoRapido } from '../quick/abrirIngresoRapido'
import { BotonesBusqueda, CampoListaArticulos, Continuar } from './BarraBusqueda'
import { BotonBuscarFoto } from './BotonBuscarFoto'
import { BotonClavesSat } from './BotonClavesSat'
import { type ControladorListaArticulos, obtenerListaArticulos } from './ControladorListaArticulos'
import { eliminarArticulos, puedeEliminarArticulos } from './eliminarArticulos'
import { FiltroBasculaPerecedero } from './FiltroBasculaPerecedero'
import { FiltroEtiquetas } from './FiltroEtiquetas'
import { MenuEtiquetasLateral } from './MenuEtiquetasLateral'
import { PanelVistaPrevia } from './PanelVistaPrevia'
import { TarjetaArticulo } from './TarjetaArticulo'

/** Below that the tags and the preview leave the list between them too little. */
const ANCHO_AMBOS = 1240

/**
 * The tag rules come after `.ancha` with no less specificity, so they replace its columns but keep
 * its padding. The third column of 300px exists only while a direct child has the class
 * `vista-previa`; without one the list takes all that the 270px of tags leave. The zero minimum in
 * minmax lets the list shrink below the width of its content instead of pushing the page wider.
 */
const Marco = styled('main')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gap: 12,
  flex: '1 1 0',
  minHeight: 0,
  padding: '8px 10px 0',
  '&.ancha': { gridTemplateColumns: 'minmax(0, 3fr) minmax(300px, 1fr)', padding: '8px 16px 0' },
  '&.con-etiquetas': { gridTemplateColumns: '270px minmax(0, 1fr)' },
  '&.con-etiquetas:has(> .vista-previa)': { gridTemplateColumns: '270px minmax(0, 1fr) 300px' },
})

/** `sigue`: whoever opened the page to delete has more to mark, and the list stays ready for it. */
const eliminar = (lista: ControladorListaArticulos['lista'], sigue: boolean) => ({
  icono: 'delete_outline',
  etiqueta: 'Eliminar',
  destructiva: true,
  // True only when the products are gone and nobody came here to delete. A refused or failed
  // deletion gives false, and so does a successful one with `sigue`, where marking goes on.
  alPresionar: async (marcados: readonly Articulo[]) => {
    // The question to the user and the deletion both happen within this await, so the state of the
    // list has to be read again after it.
    const hecho = await eliminarArticulos(marcados)
    // Meanwhile he may have left.
    if (hecho && sigue && lista.marcando) lista.fijarMarcando(true)
    return hecho && !sigue
  },
})

/** Keys for a new product, and for the one in the preview. */
function useTeclasLista(
  articulos: ControladorListaArticulos,
  { ancha, edita, senalar }: { ancha: boolean; edita: boolean; senalar: () => unknown },
) {
  // Shared by F4 and Ctrl+N below, so both keys run the same action under the same label; Ctrl+N
  // just carries `enBarra: false`.
  const nuevo = { accion: articulos.agregar, etiqueta: 'Nuevo artículo' }
  /** With the product in the preview. */
  const conElegido = (hacer: (articulo: Articulo) => unknown) => () =>
    articulos.elegido && hacer(articulos.tomar(articulos.elegido))
  // Plain Enter goes through the list to abrirEntero; with Ctrl the product goes to the cart
  // instead. Like the two shortcuts below it does nothing while no product is chosen, and it works
  // on what tomar returns, not on `elegido` itself.
  const alCarrito: AtajoTeclado = {
    tecla: 'Enter',
    ctrl: true,
    accion: conElegido(articulo => {
      // Adding comes first, and only then is the list told to point at its row again through the
      // callback from the page.
      articulos.agregarAlCarrito(articulo)
      // The next arrow leads on from it.
      senalar()
    }),
    etiqueta: 'Al carrito',
    alEscribir: true,
  }
  // Opens the form for the chosen product whether or not the edit mode of the list is on.
  const editar: AtajoTeclado = {
    tecla: 'e',
    ctrl: true,
    accion: conElegido(articulo => abrirFormularioArticulo({ articulo })),
    etiqueta: 'Editar',
    alEscribir: true,
  }
  // Passed by name: conElegido calls it with the product alone.
  const ingresar: AtajoTeclado = {
    tecla: 'i',
    ctrl: true,
    accion: conElegido(abrirIngresoRapido),
    etiqueta: 'Ingreso rápido',
    alEscribir: true,
  }
  // In an empty catalogue they would do nothing.
  const conVista = ancha && articulos.lista.todos.length > 0
  // The hook runs at every render and only its array changes, as React needs the same hooks in the
  // same order. On a wide screen with products, an editor gets F4, Ctrl+N, Ctrl+Enter, Ctrl+E and
  // Ctrl+I, and others get Ctrl+Enter alone; on a narrower one an editor keeps the two for a new
  // product. While products are being marked the whole set is inactive.
  useAtajos(
    10,
    [
      ...(edita
        ? [
            { ...nuevo, tecla: 'F4' },
            { ...nuevo, tecla: 'n', ctrl: true, enBarra: false },
          ]
        : []),
      ...(conVista ? [alCarrito] : []),
      ...(conVista && edita ? [editar, ingresar] : []),
    ],
    { titulo: 'Productos', activo: !articulos.lista.marcando },
  )
}

/** A new device has none yet either: they come from the cloud. */
function catalogoVacio(edita: boolean) {
  // The notice serves both as the test and as the title. While there is one, nothing is offered to
  // add or import, even to an editor.
  const llegando = avisoCatalogo()
  if (llegando)
    return {
      icono: 'cloud_download_outlined',
      titulo: llegando,
      mensaje: 'Los artículos de tu negocio aparecen aquí conforme llegan.',
    }
  // Without the right to edit, `textoBoton` and `otra` stay undefined, and the user only reads
  // that the catalogue is empty.
  return {
    icono: 'inventory_2_outlined',
    titulo: 'Catálogo vacío',
    mensaje: 'Aún no hay artículos en el catálogo.',
    textoBoton: edita ? 'Agregar artículo' : undefined,
    alPulsar: () => void abrirFormularioArticulo(),
    otra: edita
      ? {
          etiqueta: 'Importar desde Excel',
          icono: 'table_view_outlined',
          alPresionar: () => abrirRuta('/importar-productos'),
        }
      : undefined,
  }
}

/**
 * Both are optional and false by default, which gives the plain page. `embebida` only decides
 * whether the search buttons get `conAlta`; `paraEliminar` sets `filtrosAlMarcar` and keeps
 * marking on after a deletion.
 */
interface PropsVista {
  /** In the shell, which draws the bar above it. */
  embebida?: boolean
  /** Opened to delete. */
  paraEliminar?: boolean
}

/** The catalogue: search, filters, products and, where there is room, the chosen one beside them. */
export const VistaListaArticulos = observer(({ embebida = false, paraEliminar = false }: PropsVista) => {
  // Fetched at each render, not built here. The effects below name it as their dependency, so they
  // are set up again only if another instance comes back.
  const articulos = obtenerListaArticulos()
  const { lista } = articulos
  const ancha = usePantallaAncha()
  const telefono = usePantallaAngosta()
  // Handle to the list, filled once PanelLista has mounted; the search field, the shortcuts and
  // the reaction to a new product use it too.
  const resultados = useRef<ManejoLista>(null)
  // The preference counts on a phone only; a tablet keeps its normal rows even when the preference
  // is on.
  const compacta = telefono && buscar('PreferenciasApp').vistaCompacta
  const edita = puedeEditarArticulos()
  // An open tag menu is remembered in the controller, but a phone doesn't draw it.
  const conEtiquetas = !telefono && articulos.menuEtiquetasAbierto
  /** On a tablet the tags leave the list hardly more room than it has on a phone. */
  const angosta = telefono || (conEtiquetas && !ancha)
  // With `noSsr` the width is already right at the first render, where MUI would otherwise begin
  // with false and redraw.
  const cabenAmbos = useMediaQuery(`(min-width: ${ANCHO_AMBOS}px)`, { noSsr: true })
  // On a wide screen of 1100px the preview shows while the tags are closed and gives way when they
  // open; from 1240px on both stay.
  const conVistaPrevia = ancha && (cabenAmbos || !conEtiquetas)
  // The handle is read when the key is pressed, not now: at the first render it is still null.
  useTeclasLista(articulos, { ancha, edita, senalar: () => resultados.current?.senalar() })
  // Nothing to do on entering; the returned function closes the suggestions when the page is left
  // or the controller changes.
  useEffect(() => () => articulos.cerrarSugerencias(), [articulos])
  // The reaction answers only to later changes of `nuevo`, so a product already there when the
  // page opens isn't shown again. Its disposer is what the effect returns: without that, a page
  // left behind would go on reacting with a handle that points nowhere.
  useEffect(
    () =>
      reaction(
        () => articulos.nuevo,
        nuevo => nuevo && mostrarNuevo(nuevo.idUuid, resultados),
      ),
    [articulos],
  )

  // Goes past the preview: Enter on a row lands here on any screen, and so does a click where
  // there is no preview or the edit mode is on.
  const abrirEntero = (articulo: Articulo) => {
    // Chosen before anything opens, so that the list already has this product as its current one
    // behind the form or the detail.
    articulos.tomar(articulo)
    return articulos.editando ? abrirFormularioArticulo({ articulo }) : abrirDetalleArticulo(articulo)
  }
  /** Where there is room for a preview, a click shows it there. */
  const abrir = (articulo: Articulo) =>
    conVistaPrevia && !articulos.editando ? articulos.tomar(articulo) : abrirEntero(articulo)

  // Several groups have two possible places, and their conditions must stay opposites, or a filter
  // shows twice or not at all. ComoSeBusca stands beside the search when there is room and among
  // the filters when `angosta`; a chosen vehicle moves below the search when `angosta`. Rows are
  // 48 high on a compact phone, 70 on other narrow layouts, 46 for a finger and 38 otherwise. The
  // footer compares by identity, so the summary appears only when the list hands over
  // `lista.visibles` itself.
  return (
    <Marco className={[ancha && 'ancha', conEtiquetas && 'con-etiquetas'].filter(Boolean).join(' ')}>
      {conEtiquetas && <MenuEtiquetasLateral lista={articulos} />}
      <PanelLista
        lista={lista}
        refLista={resultados}
        registros={['artículo', 'artículos']}
        pista="Buscar artículo"
        nombre={articulo => articulo.nombre}
        buscador={
          <CampoListaArticulos
            lista={articulos}
            resultados={resultados}
            angosta={telefono}
            alEnviar={articulos.enviar}
          />
        }
        juntoABuscador={
          <>
            {!angosta && <ComoSeBusca lista={articulos} edita={edita} angosta={angosta} />}
            <BotonesBusqueda lista={articulos} angosta={telefono} conAlta={embebida} />
          </>
        }
        bajoBuscador={
          <>
            {articulos.editando && !lista.marcando && (
              <small>Toca un artículo para abrir su formulario de edición.</small>
            )}
            {/* Among the filters of a phone nobody would see why so few are left. */}
            {angosta && articulos.vehiculo.idVehiculo && <Vehiculo lista={articulos} />}
            {/* There it would lie beyond the edge. */}
            {angosta && edita && <BotonClavesSat lista={articulos} />}
            <Continuar lista={articulos} />
          </>
        }
        controles={<Controles lista={articulos} edita={edita} angosta={angosta} />}
        // Beside the vehicle they would take a second and a third row from the list.
        masControles={articulos.paraVehiculo.activa && <PorVarianteYFrescura lista={articulos} />}
        dibujar={articulo => (
          <TarjetaArticulo
            articulo={articulo}
            lista={articulos}
            angosta={angosta}
            compacta={compacta}
            elegida={ancha && articulos.elegido === articulo}
            conVistaPrevia={conVistaPrevia}
          />
        )}
        alto={angosta ? (compacta ? 48 : 70) : conDedo() ? 46 : 38}
        alAbrir={abrir}
        alPulsarEnter={abrirEntero}
        alEscanear={articulos.enviar}
        alRecorrer={articulos.elegir}
        filtrosAlMarcar={paraEliminar}
        accionesMarcados={puedeEliminarArticulos() ? [eliminar(lista, paraEliminar)] : undefined}
        pie={registros => registros === lista.visibles && <small>{articulos.resumen}</small>}
        sinResultados={<AgregarBuscado lista={articulos} edita={edita} />}
        vacio={catalogoVacio(edita)}
      />
      {conVistaPrevia && <PanelVistaPrevia lista={articulos} />}
    </Marco>
  )
})

/**
 * Passed down by the page, so that its parts agree on the same layout and rights.
 */
interface PropsControles {
  /**
   * The controller of the page, not the inner `lista` that PanelLista gets.
   */
  lista: ControladorListaArticulos
  /**
   * Hides what changes products: the edit switch, the SAT keys and the button that adds what was
   * searched.
   */
  edita: boolean
  /**
   * Also true on a tablet whose open tags narrow the list, unlike the `angosta` that the search
   * field gets, which means a phone alone.
   */
  angosta: boolean
}

/** For which vehicle the parts must be. */
const Vehiculo = observer(
  ({ lista }: Pick<PropsControles, 'lista'>) =>
    lista.paraVehiculo.activa && (
      <ChipVehiculoVenta
        vehiculo={lista.vehiculo}
        alCambiar={vehiculo => lista.fijarVehiculo(vehiculo)}
        para="lista"
      />
    ),
)

/**
 * Drawn by Controles while searching by vehicle is off, and by `masControles` of the page while it
 * is on. Each filter depends on its own module, so with neither in use this draws nothing.
 */
const PorVarianteYFrescura = observer(({ lista }: Pick<PropsControles, 'lista'>) => (
  <>
    {moduloEnUso('variantes') && (
      <FiltroTallaColor
        variantes={obtenerListaVariantes().vendibles}
        talla={lista.talla}
        color={lista.color}
        alCambiar={lista.fijarFiltroVariante}
      />
    )}
    {moduloEnUso('precios_dia') && (
      <FiltroBasculaPerecedero
        bascula={lista.soloBascula}
        perecedero={lista.soloPerecedero}
        alCambiar={lista.fijarFiltroFrescos}
      />
    )}
  </>
))

/** What only products have. */
const Controles = observer(({ lista, edita, angosta }: PropsControles) => (
  <>
    {/* Who takes photos has a phone in his hand: further on it would lie beyond the edge. */}
    {angosta && <BotonBuscarFoto lista={lista} />}
    {!(angosta && lista.vehiculo.idVehiculo) && <Vehiculo lista={lista} />}
    {lista.paraVehiculo.activa && lista.vehiculoDelTicket && (
      <FichaFiltro
        etiqueta="Unidad del ticket"
        icono="directions_car_outlined"
        activo={false}
        alCambiar={lista.tomarVehiculoDelTicket}
      />
    )}
    {!lista.paraVehiculo.activa && <PorVarianteYFrescura lista={lista} />}
    {!angosta && edita && <BotonClavesSat lista={lista} />}
    <FiltroEtiquetas lista={lista} />
    {angosta && <ComoSeBusca lista={lista} edita={edita} angosta={angosta} />}
  </>
))

/** Where the search looks, and what a tap on a product does; a phone has no room for them beside the search. */
const ComoSeBusca = observer(({ lista, edita, angosta }: PropsControles) => (
  <>
    <FichaFiltro
      etiqueta="Incluir descripción"
      explicacion="Incluir descripción en la búsqueda. Desactivado por defecto para evitar resultados incorrectos."
      activo={lista.incluirDescripcion}
      alCambiar={lista.fijarIncluirDescripcion}
    />
    {!angosta && <BotonBuscarFoto lista={lista} />}
    {edita && (
      <BotonIcono
        icono="edit_outlined"
        etiqueta={lista.editando ? 'Dejar de editar al tocar' : 'Editar al tocar'}
        tamano={20}
        encendido={lista.editando}
        alPresionar={() => lista.fijarEditando(!lista.editando)}
      />
    )}
  </>
))

/** What wasn't found may be new, or what the shop should have had. */
const AgregarBuscado = observer(({ lista, edita }: Omit<PropsControles, 'angosta'>) => {
  // Trimmed once for everything below: a search of blanks counts as none, and neither the button
  // nor the note carries stray spaces.
  const buscado = lista.consulta.trim()
  // The search is emptied only when the sale was really noted. If the user backs out, his text
  // stays and he can go on from it.
  const anotar = async () => {
    const vehiculoResumen = lineaVehiculo(lista.vehiculo)
    if (await anotarVentaPerdida({ consulta: buscado, vehiculoResumen })) lista.buscarTexto('')
  }
  // A lost sale needs something that was asked for, and the search by vehicle to be on.
  const sePierde = lista.paraVehiculo.activa && buscado !== ''
  // Called before the early return, since React hooks mustn't be skipped between renders; an empty
  // array is how the shortcut is turned off.
  useAtajos(
    10,
    sePierde ? [{ tecla: 'p', ctrl: true, accion: anotar, etiqueta: 'Venta perdida', alEscribir: true }] : [],
  )
  // A search read as a VIN names a vehicle, not a product, so there is nothing to add under that
  // text.
  if (!buscado || lista.paraVehiculo.intencion?.tipo === 'vin') return null
  return (
    <div style={{ display: 'grid', justifyItems: 'center', gap: 8 }}>
      {edita && <Boton icono="add" etiqueta={`Agregar «${buscado}»`} alPresionar={lista.agregar} />}
      {sePierde && (
        <Boton
          variante="texto"
          icono="playlist_remove"
          etiqueta="Registrar como venta perdida"
          alPresionar={anotar}
        />
      )}
    </div>
  )
})
