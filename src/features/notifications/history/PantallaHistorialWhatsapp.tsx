/*
 * Shows the messages the cloud sent by WhatsApp within a range of days, as a list that can be
 * searched. One controller holds the range, the fetched messages and the filters. The period
 * button and the quick chips both hand their range to its fijarDias, which empties the list and
 * fetches again, while the refresh action repeats the fetch for the days already set. Opening a
 * row shows its error and whole text in a dialog.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { mostrarDialogoAviso } from '#ui/dialogs/avisos'
import { hoy } from '#ui/hoy'
import { BotonPeriodo } from '#ui/lists/BotonPeriodo'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearFechaHora } from '#ui/text/formato'
import { PaginaAvisos } from '../PaginaAvisos'
import {
  type EnvioWhatsapp,
  etiquetaEstadoEntrega,
  HistorialWhatsapp,
  rangosRapidos,
} from './HistorialWhatsapp'

const TITULO = 'Historial de envíos'
const ICONO = 'mark_chat_read_outlined'
const PRIMER_DIA = new Date(2024, 0, 1)

/**
 * Red is for 'failed', green for the two states that prove arrival. 'aceptado' and 'sent' stay
 * normal, as does a state this code doesn't know.
 */
const tonoDe = ({ estado }: EnvioWhatsapp) =>
  estado === 'failed' ? 'error' : ['delivered', 'read'].includes(estado) ? 'exito' : 'normal'

/** A row has room for its first words only. */
const leerEntero = ({ destino, contenido, error }: EnvioWhatsapp) =>
  mostrarDialogoAviso(
    destino || 'Mensaje',
    [error, contenido].filter(Boolean).join('\n\n'),
    error ? 'error' : 'info',
  )

const Envios = observer(() => {
  // Building the controller already starts the first fetch, for the days of "Mes".
  const de = useControlador('HistorialWhatsapp', () => new HistorialWhatsapp())
  const { desde, hasta } = de.dias
  const rangos = Object.entries(rangosRapidos(hoy()))
  // Two Date objects are never === even for the same day, so their numbers are compared. The first
  // match wins: on the 7th, "7 días" and "Mes" both begin on the 1st, and "7 días" lights up
  // whichever was pressed. Days that fit no quick range leave puesto undefined and no chip active.
  const [puesto] = rangos.find(([, dias]) => +dias.desde === +desde && +dias.hasta === +hasta) ?? []
  return (
    <PaginaLista
      lista={de.lista}
      titulo={TITULO}
      icono={ICONO}
      registros={['mensaje', 'mensajes']}
      pista="Buscar por teléfono o texto"
      nombre={({ destino }) => `Mensaje a ${destino || 'nadie'}`}
      acciones={[
        { icono: 'refresh', etiqueta: 'Actualizar', habilitado: !de.cargando, alPresionar: de.cargar },
      ]}
      juntoABuscador={
        <BotonPeriodo
          dias={de.dias}
          titulo="Mensajes de qué días"
          aceptar="Ver mensajes"
          limites={{ desde: PRIMER_DIA, hasta: hoy() }}
          alElegir={de.fijarDias}
        />
      }
      bajoBuscador={
        <div style={{ display: 'flex', flexWrap: 'wrap', gap: 6 }}>
          {rangos.map(([nombre, dias]) => (
            <FichaFiltro
              key={nombre}
              etiqueta={nombre}
              activo={nombre === puesto}
              alCambiar={() => de.fijarDias(dias)}
            />
          ))}
        </div>
      }
      vacio={{
        titulo: 'No hay envíos en este rango.',
        mensaje: 'Aquí ves cada aviso que salió por WhatsApp, y si llegó.',
      }}
      alto={58}
      alAbrir={leerEntero}
      dibujar={envio => (
        <FilaLista
          icono="chat_outlined"
          titulo={envio.destino || '—'}
          datos={[
            envio.fecha ? formatearFechaHora(envio.fecha) : '—',
            envio.plantilla ? 'Plantilla' : 'Texto',
            envio.error,
            envio.contenido,
          ]}
          tono={tonoDe(envio)}
          estado={etiquetaEstadoEntrega(envio.estado)}
        />
      )}
    />
  )
})

/** What the cloud has sent by WhatsApp, and whether it arrived. */
export default function PantallaHistorialWhatsapp() {
  return (
    <PaginaAvisos titulo={TITULO} icono={ICONO}>
      <Envios />
    </PaginaAvisos>
  )
}
