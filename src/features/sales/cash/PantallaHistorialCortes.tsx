import { observer } from 'mobx-react-lite'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { leerFechaFlexible } from '#data/database/valores'
import { calcularEstadoCorte, periodoDeAjustes } from '#data/settings/estadoCorte'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { veTodasLasVentas } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { formatearDinero } from '#ui/text/formato'
import { entregarDinero, realizarCorte, verPdfCorte } from './abrirCaja'
import { type CorteCaja, etiquetaUsuarioCorte, textoCierreCorte } from './CorteCaja'
import { hayDinero } from './renglonesCaja'

const nuevaLista = () =>
  new ListaFiltrada<CorteCaja>({
    fuente: () => {
      const { cortes, cargada } = buscar('ServicioCaja')
      return { todos: cortes, cargada }
    },
    clave: corte => corte.idUuid,
    texto: corte => [
      corte.folio,
      `Corte C-${corte.folio}`,
      textoCierreCorte(corte),
      etiquetaUsuarioCorte(corte),
      corte.observaciones,
      corte.cobrado,
    ],
    fecha: corte => leerFechaFlexible(corte.cerradoEn || corte.fecha),
  })

/** Whether a cut is due, and how often there is one. */
const Periodo = observer(() => {
  const periodo = periodoDeAjustes(buscar('PreferenciasApp'))
  const { ultimoCorte } = buscar('ServicioCaja')
  const { texto, periodo: nombre, estado } = calcularEstadoCorte({ ...periodo, ultimoCorte })
  return <EtiquetaEstado texto={`${nombre} · ${texto}`} activa={estado === 'pendiente'} />
})

/** What a cut left opened the next period; of the newest it shows how much is still there. */
function porEntregar(corte: CorteCaja): { estado: string; tono: 'aviso' | 'normal' } {
  const caja = buscar('ServicioCaja')
  if (corte !== caja.cortes[0])
    return {
      estado: hayDinero(corte.pendiente) ? `Dejó ${formatearDinero(corte.pendiente)}` : '',
      tono: 'normal',
    }
  const { entregado, pendiente } = caja.resumen(new Date())
  const queda = Math.min(corte.pendiente - entregado, pendiente)
  return queda > 0.009
    ? { estado: `A entregar ${formatearDinero(queda)}`, tono: 'aviso' }
    : { estado: 'Nada por entregar', tono: 'normal' }
}

/** All cuts of this device; each opens as a PDF. */
export default observer(function PantallaHistorialCortes() {
  const lista = useControlador('ListaCortes', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Historial de cortes"
      icono="point_of_sale"
      registros={['corte', 'cortes']}
      pista="Buscar por folio, fecha o usuario…"
      nombre={corte => `Corte ${corte.folio}`}
      alta={veTodasLasVentas() ? { etiqueta: 'Realizar corte', alPresionar: realizarCorte } : undefined}
      acciones={[
        puedeCobrar() && {
          icono: 'payments_outlined',
          etiqueta: 'Entregar dinero',
          alPresionar: entregarDinero,
        },
      ].filter(accion => accion !== false)}
      controles={<Periodo />}
      alAbrir={verPdfCorte}
      vacio={{
        icono: 'point_of_sale',
        titulo: 'No hay cortes registrados',
        mensaje: 'Cuando realices un corte de caja aparecerá aquí con su total y PDF listo para imprimir.',
      }}
      pie={cortes => `Cobrado ${formatearDinero(cortes.reduce((suma, corte) => suma + corte.cobrado, 0))}`}
      alto={50}
      dibujar={corte => (
        <FilaLista
          icono="receipt_long_outlined"
          titulo={`Corte #${corte.folio}`}
          datos={[
            textoCierreCorte(corte),
            etiquetaUsuarioCorte(corte),
            lugarDe(corte.idSucursal),
            contar(corte.documentos, ['documento', 'documentos']),
            hayDinero(corte.entregado) && `Entregado ${formatearDinero(corte.entregado)}`,
            hayDinero(corte.totalTerminalMp) && `Terminal MP ${formatearDinero(corte.totalTerminalMp)}`,
            corte.observaciones,
          ]}
          cifra={formatearDinero(corte.cobrado)}
          {...porEntregar(corte)}
        />
      )}
    />
  )
})
