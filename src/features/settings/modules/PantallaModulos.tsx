/*
 * Lays out the module switchboard: a header with the type of business, search and filters, and
 * below it the sections of cards. State and rules sit in ControladorModulos; the page reads its
 * getters while rendering and hands its methods to the fields, so typing, filtering or switching
 * redraws what depends on it. If no section is left, a card that says so takes their place.
 */
import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { Desplegable } from '#ui/fields/Desplegable'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { ControladorModulos, type FiltroModulos, filtrosModulos } from './ControladorModulos'
import { FilaModulo } from './FilaModulo'

/**
 * A Material card cuts off what overflows it, hence `visible`. From 720 px the type and the search
 * stand side by side, 2 to 3; from 980 px the header gives up its own margin, as the sections give
 * up their side padding.
 */
const Cabecera = styled(Card)(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 12,
  margin: 12,
  padding: 14,
  overflow: 'visible',
  '& .explicacion': { display: 'flex', alignItems: 'center', gap: 12, fontSize: 14 },
  '& .explicacion > span': { flex: 1, color: palette.text.secondary },
  '& output': {
    flexShrink: 0,
    padding: '5px 12px',
    borderRadius: 20,
    background: palette.marca.suave,
    color: palette.marca.enSuave,
    fontWeight: 700,
  },
  '& .controles': { display: 'grid', gap: 10 },
  '& .filtros': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  '@media (min-width: 720px)': { '& .controles': { gridTemplateColumns: '2fr 3fr', alignItems: 'end' } },
  '@media (min-width: 980px)': { margin: 0 },
}))

/**
 * `auto-fill` keeps empty columns, so a single search result stays the size of a card and doesn't
 * stretch across the row. In 328 px there is room for two columns of at least 150 px with a gap of
 * 8, which then grow to 160 each.
 */
const Seccion = styled('section')(({ theme: { palette } }) => ({
  padding: '0 12px 12px',
  '& h2': { display: 'flex', alignItems: 'center', gap: 8, margin: '10px 0', fontSize: 15 },
  '& h2::before': { content: '""', width: 4, height: 16, borderRadius: 2, background: palette.marca.acento },
  '& .rejilla': { display: 'grid', gap: 8, gridTemplateColumns: 'repeat(auto-fill, minmax(150px, 1fr))' },
  '@media (min-width: 768px)': {
    '& .rejilla': { gap: 10, gridTemplateColumns: 'repeat(auto-fill, minmax(190px, 1fr))' },
  },
  '@media (min-width: 980px)': { padding: '0 0 12px' },
}))

/**
 * The Record type makes a new filter fail to compile until it has a label.
 */
const ETIQUETAS: Record<FiltroModulos, string> = { todos: 'Todos', activos: 'Activos', apagados: 'Apagados' }

/**
 * The button appears only when there is something to clear. With neither search nor filter, no
 * module is available at all, and clearing wouldn't help.
 */
const Vacio = observer(({ controlador }: { controlador: ControladorModulos }) => {
  // Trimmed as in `hayFiltros`, so a search of mere spaces isn't quoted in the message. A typed
  // search takes precedence over the filter in the wording.
  const buscado = controlador.busqueda.trim()
  return (
    <TarjetaEstadoVacio
      icono="search_off"
      titulo="Sin módulos"
      mensaje={buscado ? `No hay módulos que coincidan con «${buscado}».` : 'No hay módulos en este filtro.'}
      textoBoton={controlador.hayFiltros ? 'Limpiar filtros' : undefined}
      iconoBoton="filter_alt_off"
      alPulsar={controlador.limpiarFiltros}
    />
  )
})

/** Switches the parts of the program on and off that a business uses. */
export default observer(function PantallaModulos() {
  const controlador = useControlador('ControladorModulos', () => new ControladorModulos())
  const campo = useRef<HTMLInputElement>(null)
  // The field is looked up when F3 is pressed, because the ref is still empty during the first
  // render. `siguienteFiltro` can be passed without a wrapper because the controller binds its
  // methods.
  useAtajos(
    10,
    [
      { tecla: 'F3', accion: () => campo.current?.focus(), etiqueta: 'Buscar módulo' },
      { tecla: 'F4', accion: controlador.siguienteFiltro, etiqueta: 'Cambiar filtro' },
    ],
    { titulo: 'Módulos del negocio' },
  )
  // The two count differently: `cuantos` covers all modules with a switch, while the headings
  // count the cards shown. A search that finds one module leaves "7/10 activos" as it was and puts
  // (1) in the heading.
  const { cuantos, secciones } = controlador
  // The type field shows what the service has in force, so a choice that the owner declines in the
  // dialog leaves its value alone. `void` lets the field's handler return while `elegirGiro` waits
  // for that answer.
  return (
    <>
      <EncabezadoPagina titulo="Módulos del negocio" icono="extension_outlined" />
      <CuerpoPagina>
        <Cabecera>
          <div className="explicacion">
            <span>
              Enciende o apaga cualquier módulo del inicio. Configuración y Módulos siempre quedan visibles.
            </span>
            <output>{`${cuantos.activos}/${cuantos.todos} activos`}</output>
          </div>
          <div className="controles">
            <Desplegable
              etiqueta="Tipo de negocio"
              icono="storefront"
              valor={controlador.giro}
              opciones={controlador.giros}
              alCambiar={giro => void controlador.elegirGiro(giro)}
              repetible
            />
            <CampoBuscador
              valor={controlador.busqueda}
              alCambiar={controlador.buscarTexto}
              pista="Buscar módulo…"
              refCampo={campo}
            />
          </div>
          <div className="filtros">
            {filtrosModulos.map(filtro => (
              <FichaFiltro
                key={filtro}
                etiqueta={`${ETIQUETAS[filtro]} (${cuantos[filtro]})`}
                activo={controlador.filtro === filtro}
                alCambiar={() => controlador.filtrar(filtro)}
              />
            ))}
          </div>
        </Cabecera>
        {secciones.length === 0 && <Vacio controlador={controlador} />}
        {secciones.map(({ titulo, modulos }) => (
          <Seccion key={titulo}>
            <h2>
              {titulo} ({modulos.length})
            </h2>
            <div className="rejilla">
              {modulos.map(modulo => (
                <FilaModulo key={modulo.clave} modulo={modulo} controlador={controlador} />
              ))}
            </div>
          </Seccion>
        ))}
      </CuerpoPagina>
    </>
  )
})
