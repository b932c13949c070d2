import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { type OpcionesReporteLista, reporteDeLista } from '#business/paper/reporteDeLista'
import { accionesReporte } from '#features/documents/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { AreaLista } from '#ui/lists/AreaLista'
import { PanelLista, type PropsPanelLista } from '#ui/lists/PanelLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { Pestanas } from '#ui/pages/Pestanas'
import type { HistorialMovimientos } from './HistorialMovimientos'
import { PanelHistorial, type PropsHistorial } from './PanelHistorial'

interface DatosHistorial extends Omit<PropsHistorial, 'historial' | 'alAbrir'> {
  crear: () => HistorialMovimientos
}

const Historial = ({ crear, cuenta, ...panel }: DatosHistorial & { cuenta: string }) => {
  const historial = useControlador('HistorialSaldos', crear)
  const abrir = ({ de }: { de: string }) => abrirRuta(cuenta, { consulta: { id: de } })
  return (
    <AreaLista>
      <PanelHistorial {...panel} historial={historial} alAbrir={abrir} />
    </AreaLista>
  )
}

interface PropsSaldos<T extends object> {
  titulo: string
  icono: string
  /** The page of one account. */
  cuenta: string
  /** The way to a new one; nothing for who only reads. */
  alta: { etiqueta: string; alPresionar: () => unknown } | false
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
  alta,
  saldos,
  reporte,
  historial,
}: PropsSaldos<T>) {
  const { lista, vacio } = saldos
  const primero = alta && { textoBoton: alta.etiqueta, alPulsar: alta.alPresionar }
  useAtajos(10, alta ? [{ tecla: 'F4', accion: alta.alPresionar, etiqueta: alta.etiqueta }] : [], { titulo })
  return (
    <Pestanas
      titulo={titulo}
      icono={icono}
      acciones={[
        // While there is nothing, the same button stands in the middle of the page.
        ...(alta
          ? [
              {
                ...alta,
                icono: 'add',
                estilo: lista.sinNada && !lista.cargando ? 'destacado' : 'principal',
              } as const,
            ]
          : []),
        ...accionesReporte(() => {
          const enPapel = lista.visibles.filter(reporte.entra ?? Boolean)
          if (enPapel.length) return reporteDeLista(enPapel, reporte)
          mostrarAviso(titulo, reporte.vacio)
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
          contenido: () => <Historial {...historial} cuenta={cuenta} />,
        },
      ]}
    />
  )
}) as <T extends { idUuid: string }>(props: PropsSaldos<T>) => ReactNode
