/*
 * Lists the consignments with what each producer gets, and offers the steps that fit their state.
 * The list itself holds only the records; each row works out its own account from the sales and
 * reads it again when the record or the stock of its batches changes. For a settled one the row
 * also looks up what happened after the payment, and from there leads to a new consignment with
 * the same producer.
 */
import { observer } from 'mobx-react-lite'
import { type Consignacion, obtenerConsignaciones, productorDe } from '#business/goods/ListaConsignaciones'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { fechaDiaMes, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { useLeido } from '#ui/useLeido'
import { cuentaDe, lotesDe, restoDe } from './cuentaDe'
import { ligarLote, pagarAlProductor, verDocumento } from './moverConsignacion'

/**
 * An action without `en` is offered in both states. Linking a batch and paying are kept to open
 * ones, since a settled consignment can't be settled again.
 */
const estados = new EstadosRegistro<Consignacion, Consignacion['estado']>({
  de: ({ estado }) => estado,
  titulo: 'Consignación',
  estados: {
    abierta: { filtro: 'Abiertas', etiqueta: 'Abierta', icono: 'handshake_outlined', tono: 'aviso' },
    liquidada: { filtro: 'Liquidadas', etiqueta: 'Liquidada', icono: 'check', tono: 'exito' },
  },
  acciones: [
    { etiqueta: 'Documento del productor', icono: 'picture_as_pdf_outlined', hacer: verDocumento },
    { etiqueta: 'Ligar lote', icono: 'link', en: ['abierta'], hacer: ligarLote },
    {
      etiqueta: 'Liquidar al productor',
      icono: 'payments_outlined',
      en: ['abierta'],
      hacer: pagarAlProductor,
    },
  ],
})

const nuevaLista = () =>
  new ListaFiltrada<Consignacion>({
    fuente: obtenerConsignaciones,
    // The producer's name is looked up through the record, so that a search finds it as well as
    // folio and note.
    texto: consignacion => [consignacion.folio, productorDe(consignacion), consignacion.nota],
    filtros: [{ clave: 'todas', grupo: 'estado', etiqueta: 'Todas' }, ...estados.filtros],
    ordenes: {
      fecha: {
        etiqueta: 'Más reciente',
        // A settled one is placed by the day it was paid, so an old consignment rises to the top
        // when it is settled.
        por: ({ liquidada, fecha }) => liquidada ?? fecha,
        descendente: true,
      },
    },
  })

/** What he gets by now: that is looked up in what was sold, again whenever something goes out of his batches or comes back. */
const Fila = observer(({ consignacion }: { consignacion: Consignacion }) => {
  // Identity and stock of each batch in one string: one piece sold or returned changes it, and
  // that has the account read again.
  const movidos = lotesDe(consignacion)
    .map(({ idUuid, existencia }) => idUuid + existencia)
    .join()
  const { estado, folio, comision, fecha, liquidada, proveedor } = consignacion
  const suya = {
    de: consignacion.idUuid,
    segun: [consignacion, movidos],
    falta: ['Consignación', 'Falta la cuenta'],
  } as const
  const cuenta = useLeido(() => cuentaDe(consignacion), suya)
  // Only a settled one has a remainder here; in an open one later sales still belong to its own
  // account.
  const resto = useLeido(
    async () => (estado === 'liquidada' ? restoDe([consignacion], comision) : undefined),
    suya,
  )
  // 0 while the account is being read. The texts below use `cuenta!` only behind a count above 0,
  // so it is there by then.
  const piezas = cuenta?.lotes.reduce((suma, { cantidad }) => suma + cantidad, 0) ?? 0
  const perdidas = cuenta?.lotes.reduce((suma, una) => suma + una.perdidas, 0) ?? 0
  // Also shown for a negative number, when pieces came back after the payment.
  const sinPagar = resto?.vendidas
    ? `${formatearCantidad(resto.vendidas)} después, sin pagar: ${formatearDinero(resto.neto)}`
    : undefined
  const seguir = {
    etiqueta: 'Seguir con lo que queda',
    icono: 'add',
    // The producer travels in the query, where the form for a new consignment picks him up.
    alPresionar: () => abrirRuta('/consignacion/nueva', { consulta: { productor: proveedor } }),
  }
  return (
    <FilaLista
      {...estados.fila(consignacion)}
      titulo={`${folio} · ${productorDe(consignacion)}`}
      datos={[
        sinPagar,
        fechaDiaMes(fecha),
        `Comisión ${formatearCantidad(comision)} %`,
        piezas > 0 && `${contar(piezas, ['vendida', 'vendidas'])} por ${formatearDinero(cuenta!.vendido)}`,
        perdidas > 0 &&
          `${contar(perdidas, ['perdida', 'perdidas'])}: ${formatearDinero(cuenta!.porPerdidas)}`,
        liquidada && `Pagada el ${fechaDiaMes(liquidada)}`,
        consignacion.nota,
      ]}
      cifra={cuenta && formatearDinero(cuenta.neto)}
      menu={[...estados.acciones(consignacion), ...(resto?.lotes.length ? [seguir] : [])]}
    />
  )
})

/** What producers left to be sold, and what they get for it. */
export default observer(function PantallaConsignaciones() {
  const lista = useControlador('Consignaciones', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Consignación"
      icono="handshake_outlined"
      registros={['consignación', 'consignaciones']}
      pista="Buscar folio o productor"
      alta={{ etiqueta: 'Nueva consignación', ruta: '/consignacion/nueva' }}
      nombre={({ folio }) => folio}
      completas
      dibujar={consignacion => <Fila consignacion={consignacion} />}
      alAbrir={verDocumento}
      vacio={{ titulo: 'Nada en consignación', mensaje: 'Lotes recibidos en consignación y su liquidación.' }}
    />
  )
})
