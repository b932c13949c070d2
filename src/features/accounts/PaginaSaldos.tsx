/*
 * Draws a page with two tabs for one kind of account: the balances, from a list that the caller
 * hands in, and the movements of all those accounts. The history isn't made until a callback of
 * its tab asks for it; the actions and the panel of that tab then share the same instance. Where
 * the caller gives a way to a new account, both tabs offer it, and each can put on paper what its
 * own list shows. A tap on a row in either tab leads to the page of one account.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useRef } from 'react'
import { type OpcionesReporteLista, reporteDeLista } from '#business/paper/reporteDeLista'
import { accionesReporte } from '#features/documents/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { AreaLista } from '#ui/lists/AreaLista'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarHecho } from '#ui/lists/mostrarNuevo'
import { contar } from '#ui/lists/NombreRegistros'
import { PanelLista, type PropsPanelLista } from '#ui/lists/PanelLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { Pestanas } from '#ui/pages/Pestanas'
import type { HistorialMovimientos } from './HistorialMovimientos'
import { PanelHistorial, type PropsHistorial } from './PanelHistorial'

/**
 * The caller hands over how to make the history, not the history itself, since making one already
 * starts a reading. What a tap does is left out, too: the page decides that.
 */
interface DatosHistorial extends Omit<PropsHistorial, 'historial' | 'alAbrir'> {
  crear: () => HistorialMovimientos
}

/** Read once somebody looks at it. */
class HistorialAlVerlo {
  #historial?: HistorialMovimientos
  constructor(private readonly crear: () => HistorialMovimientos) {}

  /**
   * The first call makes it, and with that subscribes to the ledger and reads; later calls get the
   * same one. A second instance would have filters and subscriptions of its own.
   */
  leer(): HistorialMovimientos {
    this.#historial ??= this.crear()
    return this.#historial
  }

  alCerrar() {
    // Where nobody looked at the history there is nothing to let go, and closing must not make
    // one.
    this.#historial?.alCerrar()
  }
}

/** What moved, as far as it is on screen, the older movements included. */
const exportarHistorial = (titulo: string, { lista, nombre, etiqueta, traerMas }: HistorialMovimientos) =>
  accionesReporte(async () => {
    // Has to be awaited before `visibles` is read, or the older movements would be missing on
    // paper. It returns at once where no more are to be had. A failed reading doesn't throw: the
    // report then has what was there.
    await traerMas()
    return reporteDeLista(lista.visibles, {
      titulo: `Historial de ${titulo.toLowerCase()}`,
      nombreArchivo: `historial_${titulo.toLowerCase()}`,
      columnas: [
        { clave: 'fecha', etiqueta: 'Fecha', formato: 'fecha' },
        { clave: 'de', etiqueta: 'Cuenta', ancho: 2, valor: ({ de }) => nombre(de) },
        { clave: 'concepto', etiqueta: 'Concepto', ancho: 2 },
        {
          clave: 'tipo',
          etiqueta: 'Movimiento',
          ancho: 2,
          valor: uno => [etiqueta(uno), uno.anulado && 'Anulado'].filter(Boolean).join(' · '),
        },
        {
          clave: 'cantidad',
          etiqueta: 'Monto',
          formato: 'moneda',
          ancho: 1.2,
          suma: true,
          // An annulled movement keeps its row but gives no amount: of 100 and an annulled 50,
          // only the 100 reaches the summed column.
          valor: ({ anulado, cantidad }) => (anulado ? undefined : cantidad),
        },
      ],
    })
  }, !lista.sinNada)

interface PropsSaldos<T extends object> {
  titulo: string
  icono: string
  /** The page of one account. */
  cuenta: string
  /** The way to a new one, which it answers; nothing for who only reads. */
  alta: { etiqueta: string; alPresionar: () => Promise<{ idUuid: string } | undefined> } | false
  saldos: PropsPanelLista<T>
  /** `entra`: what of the list belongs on paper; all of it where missing. */
  reporte: OpcionesReporteLista<T> & {
    entra?: (uno: T) => boolean
    /** In place of an empty sheet. */
    vacio: string
  }
  historial: DatosHistorial
}

/** All accounts of a kind: what is in each of them, and what moved, day by day. */
export const PaginaSaldos = observer(function Pagina<T extends { idUuid: string }>({
  titulo,
  icono,
  cuenta,
  alta: abrirNueva,
  saldos,
  reporte,
  historial,
}: PropsSaldos<T>) {
  const { lista, vacio } = saldos
  // `crear` is taken out here so that the rest can be spread into the panel as its props.
  const { crear, ...panel } = historial
  const movimientos = useControlador('HistorialSaldos', () => new HistorialAlVerlo(crear))
  const filas = useRef<ManejoLista>(null)
  // Stays false for who only reads; the button, the shortcut and the text of the empty list all
  // follow from it.
  const alta = abrirNueva && {
    ...abrirNueva,
    alPresionar: async () => {
      const nueva = await abrirNueva.alPresionar()
      const suya = lista.todos.find(({ idUuid }) => idUuid === nueva?.idUuid)
      if (suya) mostrarHecho(suya, lista, filas)
    },
  }
  const primero = alta && { textoBoton: alta.etiqueta, alPulsar: alta.alPresionar }
  // Called with an empty list, not skipped, where there is no way to a new one: a hook has to run
  // in every render.
  useAtajos(10, alta ? [{ tecla: 'F4', accion: alta.alPresionar, etiqueta: alta.etiqueta }] : [], { titulo })
  // While there is nothing, the same button stands in the middle of the page.
  const estilo = lista.sinNada && !lista.cargando ? ('destacado' as const) : ('principal' as const)
  const agregar = alta && { ...alta, icono: 'add', estilo }
  return (
    <Pestanas
      titulo={titulo}
      icono={icono}
      acciones={[
        agregar,
        ...accionesReporte(() => {
          // `Boolean` is true for every object, so without `entra` all visible rows stay.
          const enPapel = lista.visibles.filter(reporte.entra ?? Boolean)
          if (enPapel.length)
            return {
              ...reporteDeLista(enPapel, reporte),
              subtitulo: contar(enPapel.length, saldos.registros),
            }
          mostrarAviso(titulo, lista.filtrada ? 'Sin registros con estos filtros.' : reporte.vacio)
          return undefined
        }),
      ]}
      pestanas={[
        {
          clave: 'saldos',
          etiqueta: 'Saldos',
          icono,
          contenido: () => (
            <AreaLista>
              <PanelLista
                {...saldos}
                refLista={filas}
                alAbrir={uno => void abrirRegistro(cuenta, uno)}
                vacio={{ icono, ...primero, ...vacio }}
              />
            </AreaLista>
          ),
        },
        {
          clave: 'historial',
          etiqueta: 'Historial',
          icono: 'history',
          // `leer` has to stay inside these functions: called directly in the render, it would
          // read the history as soon as the page opens.
          acciones: () => [agregar, ...exportarHistorial(titulo, movimientos.leer())],
          contenido: () => (
            <AreaLista>
              <PanelHistorial
                {...panel}
                historial={movimientos.leer()}
                alAbrir={({ de }) => abrirRuta(cuenta, { consulta: { id: de } })}
              />
            </AreaLista>
          ),
        },
      ]}
    />
  )
}) as <T extends { idUuid: string }>(props: PropsSaldos<T>) => ReactNode
