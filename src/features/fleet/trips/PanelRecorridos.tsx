/*
 * Shows where one vehicle went in a range of days: the chosen vehicle and dates with their totals
 * on one side, a row for each day on the other. The choice lives in RecorridosElegidos, outside
 * the component, and recorridoUnidad turns each of its days into points, drivers, km and litres.
 * From a row one opens the map or the day's PDF. The panel only reads what is on the device;
 * loading belongs to traerUbicaciones, whose waiting or failure text takes the place of an empty
 * list and also stands below the days that are there.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Desplegable } from '#ui/fields/Desplegable'
import { Par } from '#ui/fields/Par'
import { FilaLista } from '#ui/lists/FilaLista'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { DIAS_SEMANA } from '#ui/text/diasSemana'
import { fechaCorta } from '#ui/text/formato'
import { abrirPdfDia } from '../day-sheet/pdfDiaUnidad'
import { diaLocal } from '../diaLocal'
import { obtenerListaBitacoras } from '../ListaBitacoras'
import { obtenerListaHojasDia } from '../ListaHojasDia'
import { obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { ampliarRecorrido } from '../MapaRecorrido'
import { cifraCorta, textoConsumo } from '../recorrido'
import { type DiaUnidad, recorridoUnidad } from '../recorridoUnidad'
import { fallaRecorridos, sinRecorrido } from '../traerUbicaciones'
import { MAXIMO_DIAS, obtenerRecorridosElegidos } from './RecorridosElegidos'

/**
 * Noon local time keeps the date on its own day. A bare '2025-03-03' would be read as midnight
 * UTC, which west of Greenwich is still the 2nd.
 */
const fechaDe = (dia: string) => new Date(`${dia}T12:00:00`)

/** "Lunes 03/03/2025" */
function nombreDia(dia: string): string {
  const fecha = fechaDe(dia)
  // getDay counts from Sunday as 0, while the names start with Monday. For Monday (1 + 6) % 7 is
  // 0, for Sunday (0 + 6) % 7 is 6.
  return `${DIAS_SEMANA[(fecha.getDay() + 6) % 7]} ${fechaCorta(fecha)}`
}

const nombresChoferes = ({ choferes }: DiaUnidad) =>
  choferes.map(chofer => obtenerListaUsuarios().nombreDe(chofer)).join(', ')

/** Somebody has kept what that day came to. */
const bitacoraDe = ({ choferes, dia }: DiaUnidad) =>
  choferes.some(chofer => obtenerListaBitacoras().del(chofer, dia)) && 'bitácora del día'

function verMapa({ nombre }: Unidad, delDia: DiaUnidad) {
  const { dia, puntos, km } = delDia
  // A way needs two points to be drawn; a day with a single one still has its row, but answers
  // with this notice.
  if (puntos.length < 2) return mostrarAviso('Flota', 'Sin trayecto GPS para este día')
  // The day serves as `clave` of the way. The filter takes out empty names and the `false` that
  // bitacoraDe gives where nobody kept a log, so no separator is left without text.
  return ampliarRecorrido(
    `${nombreDia(dia)} · ${nombre}`,
    { puntos, clave: dia },
    [nombresChoferes(delDia), `${cifraCorta(km)} km`, textoConsumo(delDia), bitacoraDe(delDia)]
      .filter(Boolean)
      .join(' · '),
  )
}

/** Each driver has his own sheet; a day without one still has its way. */
async function verPdf(unidad: Unidad, dia: string) {
  const hojas = obtenerListaHojasDia()
  // The sheets are looked up only after the list has loaded; otherwise a day could seem to have
  // none and open without its sheet.
  await hojas.carga
  const suyas = hojas.delDia(dia).filter(hoja => hoja.unidad === unidad.idUuid)
  const opciones = suyas.map(hoja => ({
    valor: hoja,
    etiqueta: obtenerListaUsuarios().nombreDe(hoja.chofer),
    icono: 'assignment_outlined',
  }))
  // Only several sheets need a question; a single one is taken at once, and with none `hoja` stays
  // undefined.
  const hoja = suyas.length > 1 ? await elegirOpcion('¿De quién es la hoja?', opciones) : suyas[0]
  // An undefined `hoja` has two meanings, and `suyas.length` tells them apart: with no sheets the
  // PDF opens without one, but where there were several the question was dismissed and nothing
  // opens.
  if (hoja || !suyas.length) await abrirPdfDia({ unidad, dia, hoja })
}

const FilaDia = observer(({ unidad, de: dia }: { unidad: Unidad; de: DiaUnidad }) => (
  <FilaLista
    completa
    icono="route"
    titulo={nombreDia(dia.dia)}
    datos={[nombresChoferes(dia), textoConsumo(dia), `${dia.puntos.length} pts`, bitacoraDe(dia)]}
    cifra={`${cifraCorta(dia.km)} km`}
    botonesFijos
    botones={[
      {
        icono: 'picture_as_pdf_outlined',
        etiqueta: `Reporte PDF del ${fechaCorta(fechaDe(dia.dia))}`,
        alPresionar: () => verPdf(unidad, dia.dia),
      },
      {
        icono: 'map_outlined',
        etiqueta: `Ver mapa del ${fechaCorta(fechaDe(dia.dia))}`,
        alPresionar: () => verMapa(unidad, dia),
      },
    ]}
    alTocar={() => verMapa(unidad, dia)}
  />
))

/** Where a vehicle was, day by day. */
export const PanelRecorridos = observer(() => {
  const unidades = obtenerListaUnidades()
  const elegidos = obtenerRecorridosElegidos()
  const { desde, hasta } = elegidos
  // Where the chosen UUID finds no vehicle, the first active one is shown. That isn't written back
  // to `elegidos`, and without active vehicles `unidad` is undefined.
  const unidad = unidades.porUuid(elegidos.unidad) ?? unidades.activos[0]
  // Days are written year first, so comparing them as text compares them in time. When they are
  // crossed, `elegidos.dias` is empty and the totals come to zero.
  const cruzadas = desde > hasta
  // Days without points are dropped here, so neither the count of days nor the rows include them.
  // The order stays that of `elegidos.dias`, the latest first.
  const dias = unidad
    ? elegidos.dias
        .map(dia => recorridoUnidad(unidad.idUuid, dia, unidad.consumo))
        .filter(({ puntos }) => puntos.length > 0)
    : []
  const suma = (de: (dia: DiaUnidad) => number) => dias.reduce((total, dia) => total + de(dia), 0)
  const total = { km: suma(({ km }) => km), litros: suma(({ litros }) => litros) }
  return (
    <CuerpoColumnas
      columna1={
        <Seccion titulo="Recorridos de una unidad" icono="route">
          <Desplegable
            etiqueta="Unidad"
            pista="Selecciona una unidad"
            valor={unidad?.idUuid}
            opciones={unidades.activos.map(({ idUuid, nombre, placas }) => ({
              valor: idUuid,
              etiqueta: nombre,
              detalle: placas,
            }))}
            alCambiar={elegidos.elegirUnidad}
          />
          <Par>
            <CampoFecha
              etiqueta="Desde"
              valor={fechaDe(desde)}
              hasta={new Date()}
              alCambiar={fecha => fecha && elegidos.elegirDesde(diaLocal(fecha.getTime()))}
              error={cruzadas ? 'Desde no puede ser mayor que hasta' : undefined}
            />
            <CampoFecha
              etiqueta="Hasta"
              valor={fechaDe(hasta)}
              hasta={new Date()}
              alCambiar={fecha => fecha && elegidos.elegirHasta(diaLocal(fecha.getTime()))}
            />
          </Par>
          <b>
            {dias.length} {dias.length === 1 ? 'día' : 'días'} · {cifraCorta(total.km)} km ·{' '}
            {textoConsumo(total)} · {suma(({ puntos }) => puntos.length)} pts
          </b>
          {elegidos.faltanDias && <small>Solo los últimos {MAXIMO_DIAS} días de ese rango.</small>}
        </Seccion>
      }
      columna2={
        <Seccion titulo="Por día" icono="calendar_month_outlined">
          {unidad && dias.map(dia => <FilaDia key={dia.dia} unidad={unidad} de={dia} />)}
          {(fallaRecorridos() || !dias.length) && (
            <span role="status">
              {unidad ? sinRecorrido('Sin recorridos en ese rango.') : 'Aún no hay unidades.'}
            </span>
          )}
        </Seccion>
      }
    />
  )
})
