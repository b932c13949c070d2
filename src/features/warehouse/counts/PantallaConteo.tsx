/*
 * Draws the page on which one stock count is filled in, line by line. The default component looks
 * the count up and shows a substitute page while there is no record; only after that does Captura
 * make a ControladorConteo for its UUID. The list, the strip of unknown codes and the footer all
 * read that one controller and, as observers, redraw when it changes. While the count is open,
 * taps, scans and F2 go to the controller; once it is closed, a tap only shows the data of the
 * line.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { seVeCosto } from '#business/article/visibilidad'
import { conApartadas } from '#business/goods/apartadas'
import { abrirFormularioArticulo, precargaDeTexto } from '#features/catalogue/puertas'
import { archivarReporte, generarPdfYAbrir } from '#features/documents/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { Tira } from '#ui/lists/BarraFiltros'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaLista, type PropsFilaLista } from '#ui/lists/FilaLista'
import { leerFila } from '#ui/lists/leerFila'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { useRegistro } from '#ui/pages/useRegistro'
import { conMiles, formatearCantidad } from '#ui/text/formato'
import { alcanceConteo, articuloContado, diferenciaConteo, type LineaConteo } from './Conteo'
import { ControladorConteo } from './ControladorConteo'
import { obtenerConteos } from './ListaConteos'
import { reporteDiferenciasConteo } from './reportesConteo'

/**
 * The relative position is what the progress bar in PieConteo is placed against; its top of -1px
 * lays it over the 1px border. Digits of equal width keep the text from shifting as the numbers go
 * up. The auto margin pushes the last control in the row to the far end.
 */
const Pie = styled('footer')(({ theme: { palette } }) => ({
  position: 'relative',
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 8,
  flexShrink: 0,
  padding: '8px 16px',
  borderTop: `1px solid ${palette.divider}`,
  background: palette.background.paper,
  fontVariantNumeric: 'tabular-nums',
  '& > div': { display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: '4px 16px' },
  '& > div > :last-child': { marginLeft: 'auto' },
}))

/**
 * Used for the drawn row and for the reading view of a closed count, so both word a difference
 * alike.
 */
function estadoLinea(linea: LineaConteo): { estado: string; tono: PropsFilaLista['tono'] } {
  const diferencia = diferenciaConteo(linea)
  // Must be told apart from 0 first: a line that nobody counted is not one that matches, and a
  // plain falsy test would merge the two.
  if (diferencia === undefined) return { estado: 'Sin contar', tono: 'normal' }
  if (diferencia === 0) return { estado: 'OK', tono: 'exito' }
  // Only the plus is added by hand: 3 becomes +3, while -3 is passed on with the sign it has.
  return diferencia > 0
    ? { estado: `+${formatearCantidad(diferencia)}`, tono: 'dato' }
    : { estado: formatearCantidad(diferencia), tono: 'error' }
}

export default observer(function PantallaConteo() {
  const conteo = useRegistro(obtenerConteos())
  // Whatever is not an object tells the substitute page why there is no record. Returning here
  // also keeps the controller from being made without a UUID.
  if (typeof conteo !== 'object')
    return <PaginaSinRegistro titulo="Conteo físico" estado={conteo} rutaAlterna="/almacen/conteos" />
  return <Captura uuid={conteo.idUuid} />
})

/** Goods that stand on the shelf and not in the count: they would be forgotten. */
const Desconocidos = observer(({ de }: { de: ControladorConteo }) => {
  // Settles one unknown code. It leaves the strip when somebody removes it or when an article was
  // made for it; any other outcome leaves it where it is.
  const atender = async (codigo: string, nombre: string) => {
    // Making an article is offered only for a code that came without a name, and only to somebody
    // who may edit articles. All others get just the removal.
    const opciones = [
      { valor: 'quitar', etiqueta: 'Quitar de la lista', icono: 'done' },
      ...(nombre || !puedeEditarArticulos()
        ? []
        : [{ valor: 'alta', etiqueta: 'Dar de alta el artículo', icono: 'add' }]),
    ]
    const eleccion = await elegirOpcion(nombre || codigo, opciones)
    // The form opens only for 'alta', prefilled from the code. With any other choice creado is
    // false and nothing opens.
    const creado =
      eleccion === 'alta' && (await abrirFormularioArticulo({ precarga: precargaDeTexto(codigo) }))
    // Comes after the form has been awaited, so the code stays listed while it is being filled in,
    // and afterwards too if nothing was created.
    if (eleccion === 'quitar' || creado) await de.quitarDesconocido(codigo)
  }
  // The code is the React key, so it may appear only once in desconocidos; repeats belong in
  // veces, which the chip shows as its number. The chip is never active because it serves as a
  // button here, not as a filter.
  return (
    <Tira aria-label="Códigos que no están en este conteo">
      <span>No están en este conteo</span>
      {de.conteo.desconocidos.map(({ codigo, nombre, veces }) => (
        <FichaFiltro
          key={codigo}
          etiqueta={nombre || codigo}
          cuenta={veces}
          activo={false}
          alCambiar={() => atender(codigo, nombre)}
        />
      ))}
    </Tira>
  )
})

const Captura = observer(({ uuid }: { uuid: string }) => {
  // Desconocidos and PieConteo are handed this same instance, so what is counted in the list shows
  // in the footer without being passed around.
  const c = useControlador('ControladorConteo', () => new ControladorConteo(uuid))
  const { conteo, abierto, lista, todas } = c
  // Shared by the drawn row and the reading view. A line without a location leaves a falsy entry
  // instead of a text, so whoever takes this array has to cope with those.
  const datosDe = (linea: LineaConteo) => [
    linea.ubicacion && `Ubic. ${linea.ubicacion}`,
    `Sistema ${conApartadas(linea.stockSistema, c.prometidas(linea))}`,
    linea.sku,
  ]
  // A function, so that the report is built from the lines as they stand when the action is
  // pressed, and the right to see costs is asked at that moment too. It gets todas, not what the
  // list is showing.
  const diferencias = () => reporteDiferenciasConteo(conteo, todas, { conCostos: seVeCosto() })
  // F2 does the same as the button in the footer. A closed count passes an empty array, since a
  // hook has to run on every render and can't be skipped by a condition.
  useAtajos(10, abierto ? [{ tecla: 'F2', etiqueta: 'Cerrar y ajustar', accion: c.cerrar }] : [], {
    titulo: 'Conteo físico',
  })
  // An uncounted line shows a dash, which keeps it apart from one counted as 0. In the footer the
  // fraction divides by the number of lines or by 1: 30 of 120 fills a quarter of the bar, and a
  // count without lines gives 0 / 1 = 0 instead of NaN.
  return (
    <>
      <PaginaLista
        lista={lista}
        titulo={`Conteo #${conteo.idConteo} · ${alcanceConteo(conteo)}`}
        icono="fact_check_outlined"
        registros={['artículo', 'artículos']}
        pista="Buscar nombre, SKU, código o ubicación"
        acciones={[
          {
            icono: 'print_outlined',
            etiqueta: 'Hoja para contar (PDF)',
            habilitado: c.cargada,
            alPresionar: c.imprimirHoja,
          },
          {
            icono: 'picture_as_pdf_outlined',
            etiqueta: 'Diferencias (PDF)',
            habilitado: c.cargada,
            alPresionar: () => generarPdfYAbrir(diferencias()),
          },
          {
            icono: 'table_chart_outlined',
            etiqueta: 'Diferencias (Excel CSV)',
            habilitado: c.cargada,
            alPresionar: () => archivarReporte(diferencias(), 'csv'),
          },
        ]}
        bajoBuscador={
          <>
            {!abierto && 'Conteo cerrado: solo lectura.'}
            {conteo.desconocidos.length > 0 && <Desconocidos de={c} />}
          </>
        }
        nombre={({ nombreArticulo }) => nombreArticulo}
        // Once it is closed a scan only looks the goods up.
        alEscanear={abierto ? c.escanear : undefined}
        alAbrir={linea =>
          abierto
            ? c.preguntar(linea)
            : leerFila(linea.nombreArticulo, [
                ...datosDe(linea),
                linea.stockContado !== undefined && `Contado ${formatearCantidad(linea.stockContado)}`,
                estadoLinea(linea).estado,
              ])
        }
        dibujar={linea => (
          <FilaLista
            inicio={
              <RetratoArticulo
                comoSigno
                articulo={buscar('ListaArticulos').porUuid(articuloContado(linea))}
                nombre={linea.nombreArticulo}
                lado={32}
              />
            }
            titulo={linea.nombreArticulo}
            datos={datosDe(linea)}
            cifra={linea.stockContado === undefined ? '—' : formatearCantidad(linea.stockContado)}
            {...estadoLinea(linea)}
          />
        )}
        vacio={{
          icono: 'inventory_2_outlined',
          titulo: 'Nada que mostrar',
          mensaje: 'Sin artículos en este alcance',
        }}
      />
      <PieConteo de={c} />
    </>
  )
})

/** How far it is, and how a scan counts. */
const PieConteo = observer(({ de: c }: { de: ControladorConteo }) => (
  <Pie>
    {c.cargada && (
      <BarraAvance
        aria-hidden
        etiqueta="Contados"
        fraccion={c.contadas / (c.todas.length || 1)}
        style={{ position: 'absolute', inset: '-1px 0 auto' }}
      />
    )}
    <span>
      {c.cargada &&
        `Contados ${conMiles(String(c.contadas))} de ${conMiles(String(c.todas.length))} · ${c.distintas} con diferencia`}
    </span>
    {c.abierto && (
      <div>
        {c.conteo.conHoja && (
          <Interruptor
            etiqueta="Copio de la hoja"
            valor={c.copiaHoja === true}
            alCambiar={c.fijarCopiaHoja}
          />
        )}
        <Interruptor etiqueta="Escaneo suma 1" valor={c.sumaUno} alCambiar={c.fijarSumaUno} />
        <Boton
          variante="relleno"
          icono="lock_outlined"
          etiqueta="Cerrar y ajustar"
          ocupado={c.cerrando}
          deshabilitado={!c.cargada}
          alPresionar={c.cerrar}
        />
      </div>
    )}
  </Pie>
))
