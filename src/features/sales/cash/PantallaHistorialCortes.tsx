/*
 * Shows the cuts and deliveries of all tills in one list that can be searched, filtered and
 * summed. `cierresDeTodos` joins the cuts of this drawer with what the shared list of closings
 * holds, and turns both into one kind of row. `ListaFiltrada` reads those rows through `fuente`;
 * the page then draws each as a cut or as a delivery, by which of the two it carries. A tap opens
 * the PDF of a cut or the details of a delivery. The newest cut of this till also asks the drawer
 * how much of its money is still there.
 */
import { observer } from 'mobx-react-lite'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { leerFechaFlexible } from '#data/database/valores'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { useControlador } from '#nav/routes/pagina'
import { buscar, buscarOpcional } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { hoy } from '#ui/hoy'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { usePantallaAngosta } from '#ui/pantalla'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { fechaCorta, fechaIso, formatearDinero } from '#ui/text/formato'
import { entregarDinero, ofreceCorte, realizarCorte, verPdfCorte } from './abrirCaja'
import { type CorteCaja, etiquetaUsuarioCorte, textoCierreCorte } from './CorteCaja'
import { type CierreCaja, corteDeCierre, obtenerCierres } from './ListaCierres'
import { nombrarCajas } from './nombrarCajas'
import { hayDinero } from './renglonesCaja'
import { verEntrega } from './verEntrega'

/** A cut, or money that was handed over; of this till or another one. */
interface Cierre {
  readonly idUuid: string
  readonly cuando: Date | undefined
  /** The till, where it isn't this one. */
  readonly caja: string
  /**
   * A row has either `corte` or `entrega`; drawing, filters, search and taps all choose by which
   * one is there.
   */
  readonly corte?: CorteCaja
  readonly entrega?: CierreCaja
}

/** Each drawer has its own cuts; of the others this device knows what they told. */
function cierresDeTodos(): Cierre[] {
  // The cuts of this till come from its own drawer, so the same `idUuid` in the shared list is
  // skipped below, or the cut would stand there twice. Deliveries are taken from the shared list
  // alone, those of this till included.
  const propios = buscar('ServicioCaja').cortes
  const conocidos = new Set(propios.map(({ idUuid }) => idUuid))
  const cuando = (corte: CorteCaja) => leerFechaFlexible(corte.cerradoEn || corte.fecha)
  const { todos } = obtenerCierres()
  const cajaDe = nombrarCajas(todos, buscarOpcional('ServicioRedLocal')?.origenActual.origenEquipoId)
  const otros = todos.flatMap((cierre): Cierre | [] => {
    const { idUuid, tipo, fecha } = cierre
    const caja = cajaDe(cierre)
    if (tipo === 'entrega') return { idUuid, cuando: fecha, caja, entrega: cierre }
    if (conocidos.has(idUuid)) return []
    const corte = corteDeCierre(cierre)
    return { idUuid, cuando: cuando(corte), caja, corte }
  })
  // The order doesn't matter here: the list sorts by `cuando`.
  return [
    ...propios.map(corte => ({ idUuid: corte.idUuid, cuando: cuando(corte), caja: '', corte })),
    ...otros,
  ]
}

const nuevaLista = () =>
  new ListaFiltrada<Cierre>({
    // Loaded means that both sources are, as half of the rows would look like the whole history. A
    // failure of the drawer goes before one of the shared list, and only for the drawer is there
    // something to try again.
    fuente: () => {
      const cierres = obtenerCierres()
      const caja = buscar('ServicioCaja')
      return {
        todos: cierresDeTodos(),
        cargada: caja.cargada && cierres.cargada,
        falla: caja.falla ?? cierres.falla,
        reintentar: caja.falla ? caja.leer : undefined,
      }
    },
    // Each row adds the words of the half it has, so that "C-12" finds a cut and a producer's note
    // a delivery.
    texto: ({ corte, entrega, caja, cuando }) => [
      caja,
      // As people write a day, and as its row shows it.
      ...(cuando ? [fechaCorta(cuando), fechaIso(cuando)] : []),
      ...(corte
        ? [
            // As its row has it, and its paper.
            `Corte #${corte.folio}`,
            `C-${corte.folio}`,
            textoCierreCorte(corte),
            etiquetaUsuarioCorte(corte),
            corte.observaciones,
            corte.cobrado,
          ]
        : []),
      ...(entrega ? ['Dinero entregado', entrega.persona, entrega.nota, entrega.monto] : []),
    ],
    ordenes: { fecha: { etiqueta: 'Más recientes', por: ({ cuando }) => cuando, descendente: true } },
    filtros: [
      { clave: 'cortes', grupo: 'que', etiqueta: 'Cortes', pasa: ({ corte }) => corte !== undefined },
      {
        clave: 'entregas',
        grupo: 'que',
        etiqueta: 'Dinero entregado',
        pasa: uno => uno.entrega !== undefined,
      },
    ],
    elecciones: [
      {
        clave: 'caja',
        etiqueta: 'Caja',
        todos: 'Todas las cajas',
        ninguno: 'Esta caja',
        valor: uno => uno.caja,
      },
    ],
    fecha: ({ cuando }) => cuando,
  })

/** What the cuts come to, or what was handed over where there is nothing else. */
function textoSuma(cierres: readonly Cierre[]): string {
  // A row without the amount asked for counts as 0, which lets a mixed list be summed by one of
  // its halves.
  const sumar = (monto: (cierre: Cierre) => number | undefined) =>
    formatearDinero(cierres.reduce((suma, cierre) => suma + (monto(cierre) ?? 0), 0))
  // `every` is also true of an empty list, hence the length first: nothing found reads "Cobrado
  // $0.00". Cuts of 100 and 50 beside a delivery of 30 read "Cobrado $150.00"; that delivery alone
  // reads "Entregado $30.00".
  return cierres.length && cierres.every(({ entrega }) => entrega)
    ? `Entregado ${sumar(({ entrega }) => entrega?.monto)}`
    : `Cobrado ${sumar(({ corte }) => corte?.cobrado)}`
}

/** Whether a cut is due, and how often there is one. */
const Periodo = observer(() => {
  const { texto, periodo, estado } = buscar('ServicioCaja').estadoCorte(hoy())
  return <EtiquetaEstado texto={`${periodo} · ${texto}`} activa={estado === 'pendiente'} />
})

/**
 * It observes because `porEntregar` asks the drawer while the row is drawn: a delivery or an
 * expense changes what the row says, though the cut itself stays as it was.
 */
const FilaCorte = observer(({ corte, caja }: { corte: CorteCaja; caja: string }) => {
  // There a tap opens it, and the figures stay in line with those of what was handed over.
  const angosta = usePantallaAngosta()
  return (
    <FilaLista
      icono="receipt_long_outlined"
      titulo={`Corte #${corte.folio}`}
      datos={[
        textoCierreCorte(corte),
        etiquetaUsuarioCorte(corte),
        lugarDe(corte.idSucursal),
        caja,
        contar(corte.documentos, ['documento', 'documentos']),
        hayDinero(corte.entregado) && `Entregado ${formatearDinero(corte.entregado)}`,
        hayDinero(corte.totalTerminalMp) && `Terminal MP ${formatearDinero(corte.totalTerminalMp)}`,
        corte.observaciones,
      ]}
      cifra={formatearDinero(corte.cobrado)}
      {...porEntregar(corte)}
      antesDeCifra={
        !angosta && (
          <Boton
            variante="texto"
            icono="picture_as_pdf_outlined"
            etiqueta="PDF / imprimir"
            alPresionar={() => verPdfCorte(corte)}
          />
        )
      }
    />
  )
})

/**
 * Its date goes through the wording of a cut's closing time, so that both kinds of row write it
 * alike. Without a date that function gets two empty texts.
 */
const FilaEntrega = ({ entrega, caja }: { entrega: CierreCaja; caja: string }) => (
  <FilaLista
    icono="payments_outlined"
    titulo="Dinero entregado"
    datos={[
      textoCierreCorte({ cerradoEn: entrega.fecha?.toISOString() ?? '', fecha: '' }),
      entrega.persona,
      lugarDe(entrega.sucursal),
      caja,
      hayDinero(entrega.reserva) && `Quedó en reserva ${formatearDinero(entrega.reserva)}`,
      entrega.nota,
    ]}
    cifra={formatearDinero(entrega.monto)}
  />
)

/** What a cut left opened the next period; of the newest it shows how much is still there. */
function porEntregar(corte: CorteCaja): { estado: string; tono: 'aviso' | 'normal' } {
  const caja = buscar('ServicioCaja')
  // Compared as objects, not by `idUuid`: the newest cut of this drawer is the first of `cortes`.
  // Cuts of other tills are built anew from their JSON and don't match, so they just tell what
  // they left.
  if (corte !== caja.cortes[0])
    return {
      estado: hayDinero(corte.pendiente) ? `Dejó ${formatearDinero(corte.pendiente)}` : '',
      tono: 'normal',
    }
  const { entregado, pendiente } = caja.resumen(new Date())
  // No more than the cut left less what was handed over since, and no more than the drawer holds
  // now. After a cut that left 2,687.70, new sales of 211.60 don't raise it; 1,000 handed over and
  // 500 spent, without new sales, make it the smaller of 1,687.70 and 1,187.70.
  const queda = Math.min(corte.pendiente - entregado, pendiente)
  // The subtraction above isn't rounded, and a rest of less than a cent is no money to hand over.
  return queda > 0.009
    ? { estado: `A entregar ${formatearDinero(queda)}`, tono: 'aviso' }
    : { estado: 'Nada por entregar', tono: 'normal' }
}

/** The cuts of all tills, each of which opens as a PDF, and what was handed over between them. */
export default observer(function PantallaHistorialCortes() {
  const lista = useControlador('ListaCortes', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Historial de cortes"
      icono="point_of_sale"
      registros={['registro', 'registros']}
      pista="Buscar por folio, fecha o usuario…"
      nombre={({ corte }) => (corte ? `Corte ${corte.folio}` : 'Dinero entregado')}
      alta={ofreceCorte() ? { etiqueta: 'Realizar corte', alPresionar: realizarCorte } : undefined}
      acciones={[
        puedeCobrar() && {
          icono: 'payments_outlined',
          etiqueta: 'Entregar dinero',
          alPresionar: entregarDinero,
        },
      ].filter(accion => accion !== false)}
      controles={<Periodo />}
      alAbrir={({ corte, entrega, caja }) =>
        corte ? verPdfCorte(corte) : entrega && verEntrega(entrega, caja)
      }
      vacio={{
        icono: 'point_of_sale',
        titulo: 'No hay cortes registrados',
        mensaje: 'Cuando realices un corte de caja aparecerá aquí con su total y PDF listo para imprimir.',
      }}
      pie={textoSuma}
      alto={50}
      dibujar={({ corte, entrega, caja }) =>
        corte ? (
          <FilaCorte corte={corte} caja={caja} />
        ) : (
          entrega && <FilaEntrega entrega={entrega} caja={caja} />
        )
      }
    />
  )
})
