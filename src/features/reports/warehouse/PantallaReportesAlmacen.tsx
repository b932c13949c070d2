/*
 * Lets the user choose a report of the warehouse, set what it may be asked, and read it on screen
 * or take it along. The filters shown follow from the list that the report type carries; they
 * write to the shared parameters, from which the controller's Consulta builds its question.
 * Choosing another report goes both to the page's address and to the controller. The result is
 * drawn by VistaReporte, while the actions in the header work with the answer to the current
 * question.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { FiltroTallaColor } from '#business/article/FiltroTallaColor'
import { VistaReporte } from '#business/paper/VistaReporte'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { accionesReporte } from '#features/documents/puertas'
import { QueSeCuenta } from '#features/suppliers/puertas'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { useControlador, useEntrada } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { elegirFecha } from '#ui/dialogs/dialogos'
import { Desplegable } from '#ui/fields/Desplegable'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { compararNombres } from '#ui/text/compararNombres'
import { fechaConAnio } from '#ui/text/formato'
import { BarraPeriodo } from '../BarraPeriodo'
import { ControladorReportes } from './ControladorReportes'
import { departamentoDe } from './fuentes'
import { GRUPOS, type Grupo, TOPES } from './ParametrosReporte'
import { tiposOfrecidos } from './tiposReporte'

/**
 * The report's selector may grow up to 520 pixels and the other selectors start at 240; the row
 * wraps when they don't fit. The inner group of filters takes the room that is left.
 */
const Area = styled('div')({
  display: 'grid',
  gap: 12,
  padding: '8px 10px 12px',
  '& .filtros': { display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  '& .filtros > .tipo': { flex: '1 1 320px', maxWidth: 520 },
  '& .filtros > .filtros': { flex: '1 1 auto' },
  '& .filtros > .eleccion': { flex: '0 1 240px' },
  '@media (min-width: 980px)': { padding: '0 0 12px' },
})

/**
 * Taken from the articles themselves, so a department without articles isn't offered; the Set
 * leaves one entry for those that share it.
 */
const departamentos = () =>
  [...new Set(buscar('ListaArticulos').todos.map(departamentoDe))].sort(compararNombres)

/** Also those that are hidden by now: what they brought is in the reports. */
const proveedores = () =>
  buscar('ListaProveedores')
    .todos.map(({ idUuid, nombre }) => ({ valor: idUuid, etiqueta: nombre }))
    .sort((a, b) => compararNombres(a.etiqueta, b.etiqueta))

/**
 * Keeps the order in which the keys are written in the object. The key comes out as plain text,
 * which is why the caller casts it back to Grupo.
 */
const opciones = (textos: Readonly<Record<string, string>>) =>
  Object.entries(textos).map(([valor, etiqueta]) => ({ valor, etiqueta }))

/**
 * The groupings without the day, for profit reports. It goes together with elegir in the
 * controller, which moves a chosen "dia" to "articulo" for those reports; otherwise none of the
 * chips shown would be active.
 */
const { dia: _, ...SIN_DIA } = GRUPOS

/**
 * Derived from the report types, so a misspelt filter name in pide doesn't compile.
 */
type Filtro = ControladorReportes['tipo']['filtros'][number]

interface PropsFiltros {
  reportes: ControladorReportes
}

/** How much of it is told, and in which order. */
const ComoSeCuenta = observer(({ reportes: { parametros, tipo } }: PropsFiltros) => {
  // Can be taken out of its object because the parameters bind their methods.
  const { cambiar } = parametros
  const pide = (filtro: Filtro) => tipo.filtros.includes(filtro)
  // Groupings and limits work as single choices: each chip compares its own value with the
  // parameter, and touching one replaces the other. Detail and blind count are switches that pass
  // on their new state. The note about the blind count shows just while it is on.
  return (
    <>
      {pide('agrupar') &&
        opciones(tipo.deUtilidad ? SIN_DIA : GRUPOS).map(({ valor, etiqueta }) => (
          <FichaFiltro
            key={valor}
            etiqueta={`Por ${etiqueta.toLowerCase()}`}
            activo={parametros.agrupar === valor}
            alCambiar={() => cambiar({ agrupar: valor as Grupo })}
          />
        ))}
      {pide('tope') &&
        TOPES.map(tope => (
          <FichaFiltro
            key={tope}
            etiqueta={`Top ${tope}`}
            activo={parametros.tope === tope}
            alCambiar={() => cambiar({ tope })}
          />
        ))}
      {pide('detalle') && (
        <FichaFiltro
          etiqueta="Incluir artículos de cada ingreso"
          activo={parametros.detalle}
          alCambiar={detalle => cambiar({ detalle })}
        />
      )}
      {pide('ciego') && (
        <FichaFiltro
          etiqueta="Conteo a ciegas"
          activo={parametros.ciego}
          alCambiar={ciego => cambiar({ ciego })}
        />
      )}
      {pide('ciego') && parametros.ciego && (
        <small>No imprime el stock del sistema para que se cuente sin sesgo</small>
      )}
    </>
  )
})

/** What this report may be asked, and nothing else. */
const Filtros = observer(({ reportes }: PropsFiltros) => {
  const { parametros, tipo } = reportes
  const { cambiar } = parametros
  // Filters that the report doesn't ask for are hidden, not reset: a supplier chosen for one
  // report is still chosen when another one asks for it.
  const pide = (filtro: Filtro) => tipo.filtros.includes(filtro)
  const elegirDia = async () => {
    // The limit is worked out at each opening, so a page left open overnight offers the new day.
    const fecha = await elegirFecha({ titulo: 'Al cierre de', inicial: parametros.fecha, hasta: new Date() })
    // Without a date chosen the former one stays.
    if (fecha) cambiar({ fecha })
  }
  const elegirProveedor = (proveedor: string) =>
    cambiar({
      proveedor,
      nombreProveedor: buscar('ListaProveedores').porUuid(proveedor)?.nombre ?? '',
    })
  // The period bar gets no parameters: the days live in the period shared by the reports, where
  // the controller reads them, and not in ParametrosReporte. Size and colour need two things, a
  // report that asks for them and the variants module in use. In the selectors an empty value
  // stands for all.
  return (
    <>
      {pide('dias') && <BarraPeriodo />}
      <div className="filtros">
        {pide('fecha') && (
          <FichaFiltro
            activo
            icono="calendar_today_outlined"
            etiqueta={`Al cierre del ${fechaConAnio(parametros.fecha)}`}
            alCambiar={elegirDia}
          />
        )}
        {pide('departamento') && (
          <div className="eleccion">
            <Desplegable
              compacto
              pista="Departamento"
              valor={parametros.departamento}
              opciones={[
                { valor: '', etiqueta: 'Todos los deptos' },
                ...departamentos().map(nombre => ({ valor: nombre, etiqueta: nombre })),
              ]}
              alCambiar={departamento => cambiar({ departamento })}
            />
          </div>
        )}
        {pide('talla') && moduloEnUso('variantes') && (
          <FiltroTallaColor
            variantes={obtenerListaVariantes().todos}
            talla={parametros.talla}
            color={parametros.color}
            alCambiar={(talla, color) => cambiar({ talla, color })}
          />
        )}
        {pide('proveedor') && (
          <div className="eleccion">
            <Desplegable
              compacto
              pista="Proveedor"
              valor={parametros.proveedor}
              opciones={[{ valor: '', etiqueta: 'Todos los proveedores' }, ...proveedores()]}
              alCambiar={elegirProveedor}
            />
          </div>
        )}
        <ComoSeCuenta reportes={reportes} />
      </div>
    </>
  )
})

/** What there is, what went and what came in: read here, and taken along on paper or as a file. */
export default observer(function PantallaReportesAlmacen() {
  const entrada = useEntrada()
  // The address gives the report just when the controller is built; later choices go through
  // cambiar.
  const reportes = useControlador(
    'ControladorReportes',
    () => new ControladorReportes(entrada.consulta.reporte),
  )
  // elegir works on its own because the controller binds its methods.
  const { tipo, consulta, elegir } = reportes
  // vigente may still be the previous report while the next one is loading.
  const { vigente: valor, falla, cargando } = consulta
  const cambiar = (clave: string) => {
    // A search for the one it was opened with leads back to it, and a restart to the one chosen last.
    entrada.fijarDestino({ ...entrada.consulta, reporte: clave }, entrada.argumentos)
    // Changing the address doesn't switch the report by itself, since the controller keeps its own
    // key.
    elegir(clave)
  }
  // While a new answer loads, the report on screen is dimmed and marked as busy instead of
  // vanishing; the skeleton is for when there is nothing to show yet. A failure hides the old
  // report, so that its figures aren't taken for those of the new question, and the header's
  // actions are told of it as well.
  return (
    <>
      <EncabezadoPagina
        titulo="Reportes de almacén"
        icono="bar_chart_rounded"
        acciones={[
          accionActualizar('Reportes de almacén', consulta.recargar),
          // What is chosen now, not what is still on screen for the moment until it comes.
          ...accionesReporte(consulta.respuesta, !falla),
        ]}
      />
      <CuerpoPagina>
        <Area>
          <div className="filtros">
            <div className="tipo">
              <Desplegable
                etiqueta="Reporte"
                valor={tipo.clave}
                opciones={tiposOfrecidos().map(({ clave, titulo, detalle }) => ({
                  valor: clave,
                  etiqueta: titulo,
                  detalle,
                }))}
                ayuda={tipo.detalle}
                alCambiar={cambiar}
              />
            </div>
            <Filtros reportes={reportes} />
          </div>
          {tipo.clave === 'bajo_stock' && (
            <QueSeCuenta>Con «Faltan» en 0 está justo en su mínimo.</QueSeCuenta>
          )}
          {falla && <CajaAviso tono="error">{falla}</CajaAviso>}
          {!falla && valor ? (
            <div aria-busy={cargando} style={{ opacity: cargando ? 0.5 : 1 }}>
              <VistaReporte reporte={valor} />
            </div>
          ) : (
            cargando && <ListaEsqueleto />
          )}
        </Area>
      </CuerpoPagina>
    </>
  )
})
