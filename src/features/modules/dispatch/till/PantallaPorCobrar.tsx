/*
 * Shows the dispatcher's notes at the till, where they can be charged, cancelled or looked up. A
 * code comes in by paste or by scanner and goes to `leerNota`, which stores the note if it is new
 * and offers to charge it. `estados` ties each state to its filter, its look and its actions: the
 * list takes its filters from there, the rows and `abrir` their actions. The money is taken in
 * `cobrarNota`, by way of a ticket at the till.
 */
import { observer } from 'mobx-react-lite'
import { siEstaLejos } from '#data/settings/sucursalParaOperar'
import { mostrarDetalleDocumento } from '#features/sales/puertas'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, ingresarTexto } from '#ui/dialogs/dialogos'
import { hoy } from '#ui/hoy'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { conCantidad, fechaDiaMes, fechaIso, formatearDinero, formatearHora } from '#ui/text/formato'
import { esCodigoDeNota, type NotaDespacho, nombreDeRenglon, obtenerNotas, totalDeNota } from '../ListaNotas'
import { emparejar } from './emparejar'
import { cobrarNota, leerNota } from './leerNota'

const TITULO = 'Por cobrar'

/**
 * The note stays as `cancelada` instead of being deleted. When its code is scanned again,
 * `recibirNota` finds it by its id, and the user reads that it is cancelled; otherwise it would
 * come in as a new one.
 */
async function cancelar({ idUuid, folio }: NotaDespacho) {
  const seguro = await confirmar('¿Cancelar la nota?', `La nota ${folio} ya no se podrá cobrar.`, {
    destructiva: true,
    confirmar: 'Cancelar nota',
    cancelar: 'Volver',
  })
  if (!seguro) return
  // Read again, since it may have been charged or cancelled while the question stood open. One
  // that is gone altogether gets the same answer as one that no longer waits.
  const actual = obtenerNotas().porUuid(idUuid)
  if (actual?.estado !== 'pendiente') return mostrarAviso(TITULO, 'La nota ya no está pendiente')
  // Built on the note just read, not on the one that the list handed over, so that whatever else
  // changed meanwhile is kept.
  await obtenerNotas().guardar({ ...actual, estado: 'cancelada' }, actual)
  avisarHecho(`Nota ${folio} cancelada`)
}

async function pegar() {
  const codigo = await ingresarTexto({ titulo: 'Pegar QR de la nota', etiqueta: 'Código', guardar: 'Leer' })
  // A closed dialog and blank text both end here without a word. Anything else goes to `leerNota`
  // without the `esCodigoDeNota` test that a scan gets, so text that can't be read leads to the
  // question about pairing.
  if (codigo?.trim()) await leerNota(codigo)
}

/**
 * `abrir` runs the first action of a pending note, so `Cobrar` has to stay ahead of `Cancelar`:
 * swapped, opening a note would ask to cancel it.
 */
const estados = new EstadosRegistro<NotaDespacho, NotaDespacho['estado']>({
  de: ({ estado }) => estado,
  titulo: TITULO,
  estados: {
    pendiente: {
      filtro: 'Pendientes',
      sinNada: 'No hay notas pendientes',
      etiqueta: 'Pendiente',
      icono: 'pending_actions',
      tono: 'aviso',
    },
    cobrada: { filtro: 'Cobradas', etiqueta: 'Cobrada', icono: 'check', tono: 'exito' },
    cancelada: { filtro: 'Canceladas', etiqueta: 'Cancelada', icono: 'close', anulada: true },
  },
  acciones: [
    { etiqueta: 'Cobrar', icono: 'point_of_sale', en: ['pendiente'], hacer: cobrarNota },
    { etiqueta: 'Cancelar', icono: 'cancel_outlined', en: ['pendiente'], hacer: cancelar },
    {
      etiqueta: 'Ver la venta',
      icono: 'receipt_long_outlined',
      en: ['cobrada'],
      visible: ({ venta }) => venta !== '',
      hacer: ({ venta, folio }) => mostrarDetalleDocumento({ idUuid: venta, folio: `de la nota ${folio}` }),
    },
  ],
})

/** One that waits is charged; of the others one reads what was in them. */
const abrir = (nota: NotaDespacho) =>
  nota.estado === 'pendiente'
    ? void estados.acciones(nota)[0]?.alPresionar?.()
    : void estados.elegirAccion(
        `Nota ${nota.folio}`,
        nota,
        nota.renglones.map(renglon => conCantidad(renglon.cantidad, nombreDeRenglon(renglon))),
      )

function nuevaLista() {
  const lista = new ListaFiltrada<NotaDespacho>({
    fuente: obtenerNotas,
    texto: nota => [nota.folio, nota.despachador, nota.cliente, totalDeNota(nota)],
    filtros: [{ clave: 'todas', grupo: 'estado', etiqueta: 'Todas' }, ...estados.filtros],
    ordenes: { fecha: { etiqueta: 'Más reciente', por: ({ fecha }) => fecha, descendente: true } },
  })
  lista.empezarCon('pendiente')
  return lista
}

/** Notes that were made at a counter, here or elsewhere, and wait for their money. */
export default observer(function PantallaPorCobrar() {
  const lista = useControlador('NotasPorCobrar', nuevaLista)
  // A scan that isn't a note's code becomes a search in the list. The day is shown only for notes
  // that aren't of today; the hour stands on every row.
  return (
    <PaginaLista
      lista={lista}
      titulo={TITULO}
      icono="pending_actions"
      registros={['nota', 'notas']}
      pista="Buscar folio, despachador o cliente"
      nombre={({ folio }) => `Nota ${folio}`}
      acciones={[
        { icono: 'content_paste', etiqueta: 'Pegar QR', alPresionar: pegar },
        { icono: 'key', etiqueta: 'Emparejar con el despachador', alPresionar: emparejar, enMenu: true },
      ]}
      alEscanear={codigo => (esCodigoDeNota(codigo) ? leerNota(codigo) : lista.buscar(codigo))}
      dibujar={nota => (
        <FilaLista
          {...estados.fila(nota)}
          titulo={`${nota.folio} · ${nota.cliente || 'Público'}`}
          datos={[
            nota.estado === 'pendiente' && siEstaLejos(nota.sucursal),
            nota.despachador,
            // One that nobody has paid since yesterday stands among those of today.
            fechaIso(nota.fecha) !== fechaIso(hoy()) && fechaDiaMes(nota.fecha),
            formatearHora(nota.fecha),
            contar(nota.renglones.length, ['renglón', 'renglones']),
          ]}
          cifra={formatearDinero(totalDeNota(nota))}
          menu={estados.acciones(nota)}
        />
      )}
      alAbrir={abrir}
      vacio={{
        titulo: 'No hay notas pendientes',
        mensaje:
          'Aquí llegan las notas que arma el despachador: escanea su código, o espera a que lleguen por la red.',
      }}
    />
  )
})
