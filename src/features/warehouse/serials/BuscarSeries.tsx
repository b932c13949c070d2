/*
 * Searches the numbered units and shows, for the one found, where it is, who bought it and whether
 * its warranty still runs. A filtered list takes the units from their registry and matches typed
 * or scanned text against a few texts of each, some of them looked up in the article and sale
 * lists. The row and the dialog that opens from it draw on the same title and details, so both
 * tell the same. From that dialog the state of a unit can be changed.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { garantiaVence, type Serie } from '#business/goods/Serie'
import { folioDeUuid } from '#data/database/ids'
import { inicioDelDia } from '#data/database/tiempo'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { conAnteriores } from '#features/sales/conAnteriores'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PanelLista } from '#ui/lists/PanelLista'
import { fechaCorta } from '#ui/text/formato'
import { estadosSerie } from './estadosSerie'

const articuloDe = ({ idArticulo }: Serie) => buscar('ListaArticulos').porUuid(idArticulo)
const ventaDe = ({ idVenta }: Serie) => (idVenta ? buscar('ListaVentas').porUuid(idVenta) : undefined)
const ingresoDe = ({ idIngreso }: Serie) => idIngreso && `Ingreso #${folioDeUuid(idIngreso)}`
/**
 * The same states serve as filters of the list and as choices in the dialog, which wants them as
 * value and label.
 */
const estados = estadosSerie.filtros.map(({ clave, etiqueta }) => ({ valor: clave, etiqueta }))

const nuevaLista = () =>
  new ListaFiltrada<Serie>({
    fuente: obtenerSeries,
    // A part may be undefined here: a unit without a sale, or whose sale or article isn't in its
    // list, can still be found by its own number, note or folio.
    texto: serie => [
      serie.serie,
      serie.nota,
      serie.folioVenta,
      articuloDe(serie)?.nombre,
      articuloDe(serie)?.sku,
      ventaDe(serie)?.nombreCliente,
    ],
    // Names, sku and buyer come from two other lists, so the search text depends on whether each
    // of them has loaded.
    textoCon: () => [buscar('ListaArticulos').cargada, buscar('ListaVentas').cargada],
    filtros: [{ clave: 'todas', grupo: 'estado', etiqueta: 'Todas' }, ...estadosSerie.filtros],
  })

function garantia(serie: Serie): string | false {
  const vence = garantiaVence(serie)
  const meses = contar(serie.mesesGarantia, ['mes', 'meses'])
  // Without an end date only the length can be told: 12 months give "Garantía 12 meses (desde la
  // venta)", and 0 gives false, which drops the line.
  if (!vence) return serie.mesesGarantia > 0 && `Garantía ${meses} (desde la venta)`
  // Measured from the start of today, so the last day still counts: a warranty that ends today is
  // VIGENTE even in the evening, and one that ended yesterday is VENCIDA.
  const vigente = vence >= inicioDelDia(new Date())
  return `Garantía hasta ${fechaCorta(vence)} · ${vigente ? 'VIGENTE' : 'VENCIDA'}`
}

const tituloDe = (serie: Serie) => [serie.serie, articuloDe(serie)?.nombre].filter(Boolean).join(' · ')

/**
 * Parts that don't apply stay in as false, empty or undefined. The folio is kept on the unit
 * itself and shows even when the sale can't be found; the buyer's name needs the sale.
 */
const datosDe = (serie: Serie) => [
  articuloDe(serie)?.sku,
  claveDePieza({ idUuid: serie.idArticulo }),
  serie.estado === 'EN_STOCK' && lugarDe(serie.idSucursal),
  serie.folioVenta && `Venta ${serie.folioVenta}`,
  ventaDe(serie)?.nombreCliente,
  serie.fechaVenta && fechaCorta(serie.fechaVenta),
  serie.idDevolucion && `Devolución a proveedor #${folioDeUuid(serie.idDevolucion)}`,
  ingresoDe(serie),
  garantia(serie),
  serie.nota,
]

/** On a phone its row has no room for who bought it and how long its warranty runs: both are read here. */
async function abrir(serie: Serie) {
  const mensaje = [...datosDe(serie), 'Cambiar estado:'].filter(Boolean).join('\n')
  // Closing the dialog without a choice, or choosing the state it has already, writes nothing.
  const estado = await elegirOpcion(tituloDe(serie), estados, serie.estado, { mensaje })
  if (estado && estado !== serie.estado) await obtenerSeries().cambiarEstado(serie, estado)
}

/** So many at the head of the list are told with who bought them, however long ago. */
const A_LA_VISTA = 50

/** Where is this one? Who bought it, and does its warranty still run? */
export const BuscarSeries = observer(() => {
  const lista = useControlador('BusquedaSeries', nuevaLista)
  const primeras = lista.visibles.slice(0, A_LA_VISTA)
  // Joined into one string because the effect compares its dependency by value: a new array at
  // each render would start the fetch again each time. Units without a sale drop out, so ids a,
  // none and b give "a,b", and no sales at all give an empty string, which skips the fetch.
  const ventas = primeras.flatMap(({ idVenta }) => idVenta || []).join()
  useEffect(() => {
    if (ventas) void conAnteriores(lista => lista.traer(ventas.split(',')))
  }, [ventas])
  return (
    <PanelLista
      lista={lista}
      registros={['serie', 'series']}
      pista="Escribe o escanea la serie"
      nombre={({ serie }) => serie}
      alEscanear={lista.buscar}
      alAbrir={abrir}
      alto={52}
      dibujar={serie => (
        <FilaLista
          icono="pin_outlined"
          titulo={tituloDe(serie)}
          datos={datosDe(serie)}
          {...estadosSerie.fila(serie)}
        />
      )}
      vacio={{
        icono: 'pin_outlined',
        titulo: 'Aún no hay series',
        mensaje: 'Busca una serie para saber si está en almacén, a quién se vendió y si sigue en garantía.',
      }}
    />
  )
})
