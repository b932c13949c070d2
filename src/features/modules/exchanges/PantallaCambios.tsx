/*
 * Shows the history of exchanges and, where parts are sold for cars, a second tab with the parts
 * that didn't fit a vehicle. Each tab draws a filtered list over its own records from
 * ListaCambios. The page itself holds the list of exchanges and the ref to its panel, because
 * registering a new one, by button or by F4, has to bring the result into view there. Cancelling
 * an exchange is left to `anular`, while an incompatibility is deleted right here.
 */
import { observer } from 'mobx-react-lite'
import { type RefObject, useRef } from 'react'
import { todosSusNombres } from '#business/customer/textosCliente'
import { vendeParaAutos } from '#features/autoparts/vendeParaAutos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { AreaLista } from '#ui/lists/AreaLista'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarHecho } from '#ui/lists/mostrarNuevo'
import { PanelLista } from '#ui/lists/PanelLista'
import { Pestanas } from '#ui/pages/Pestanas'
import { fechaDiaMes, formatearDinero } from '#ui/text/formato'
import { diferenciaDe } from './diferenciaDe'
import { type Cambio, type Incompatibilidad, obtenerCambios, obtenerIncompatibilidades } from './ListaCambios'
import { anular, piezas } from './pedirAnular'
import { comoQuedo, verCambio } from './verCambio'

/**
 * Shared by both lists, so it asks of a record no more than a date, and even that may be missing.
 */
const deFecha = {
  fecha: { etiqueta: 'Más reciente', por: ({ fecha }: { fecha?: Date }) => fecha, descendente: true },
}

const nuevosCambios = () =>
  new ListaFiltrada<Cambio>({
    fuente: obtenerCambios,
    // An exchange is found by its own number or the ticket's, by the reason, by the customer's
    // names and by the parts of either side.
    texto: cambio => [
      ...[cambio.folio, cambio.folioVenta, cambio.nombreCliente, cambio.motivo],
      todosSusNombres(cambio.cliente),
      ...[...cambio.entro, ...cambio.salio].map(({ nombre }) => nombre),
    ],
    // The customer's names are looked up by his id and aren't all in the exchange, so the
    // customers are named as a further source of the search text.
    textoCon: () => [buscar('ListaClientes').todos],
    ordenes: deFecha,
  })

const nuevasIncompatibilidades = () =>
  new ListaFiltrada<Incompatibilidad>({
    fuente: obtenerIncompatibilidades,
    texto: ({ nombre, vehiculo, motivo, folioVenta }) => [nombre, vehiculo, motivo, folioVenta],
    ordenes: deFecha,
  })

/**
 * Passed as what goes out, with nothing coming in, a line yields its own amount without a minus.
 * That is why the same call serves for both sides. Only the first line is read.
 */
const importeDe = ([linea]: Cambio['entro']) => formatearDinero(diferenciaDe(undefined, linea))

const FilaCambio = ({ cambio }: { cambio: Cambio }) => {
  const { entro, salio, forma, danada } = cambio
  // A plain return has an empty `salio`, so its second argument is undefined and the whole amount
  // is in the customer's favour. The sign is kept in the row: with 200 in and 350 out it shows
  // 150, the other way round -150.
  const diferencia = diferenciaDe(entro[0], salio[0])
  return (
    <FilaLista
      icono={forma === 'mano_a_mano' ? 'handshake' : salio.length ? 'swap_horiz' : 'undo'}
      titulo={`Entró ${piezas(entro)}${salio.length ? ` · Salió ${piezas(salio)}` : ''}`}
      datos={[
        salio.length > 0 && `Entró ${importeDe(entro)} · Salió ${importeDe(salio)}`,
        fechaDiaMes(cambio.fecha),
        cambio.folio,
        cambio.folioVenta && `Ticket ${cambio.folioVenta}`,
        cambio.nombreCliente,
        cambio.motivo,
        danada && 'Dañada',
        cambio.autorizo,
      ]}
      cifra={formatearDinero(diferencia)}
      menu={[{ icono: 'undo', etiqueta: 'Anular', alPresionar: () => anular(cambio) }]}
      estado={comoQuedo(cambio)}
    />
  )
}

interface PropsCambios {
  /**
   * Both come from the page, since `registrar` needs the very same list and ref to show a new
   * exchange.
   */
  lista: ListaFiltrada<Cambio>
  refLista: RefObject<ManejoLista | null>
}

const Cambios = observer(({ lista, refLista }: PropsCambios) => (
  <PanelLista
    lista={lista}
    refLista={refLista}
    registros={['cambio', 'cambios']}
    pista="Buscar ticket, cliente o pieza"
    nombre={({ folio }) => folio}
    completas
    dibujar={cambio => <FilaCambio cambio={cambio} />}
    alAbrir={verCambio}
    vacio={{ mensaje: 'Sin cambios ni devoluciones registrados.' }}
  />
))

async function quitar(alerta: Incompatibilidad) {
  const lista = obtenerIncompatibilidades()
  // Awaited before the notice, so a deletion that fails is not announced as done.
  await lista.borrar([alerta])
  avisarHecho(`${alerta.nombre} ✕ ${alerta.vehiculo}`, 'Alerta quitada')
}

/**
 * An empty reason or ticket stays in the array as an empty value. `verAlerta` filters those out
 * before joining, or the message would have blank lines.
 */
const datosDeAlerta = ({ fecha, motivo, folioVenta }: Incompatibilidad) => [
  fechaDiaMes(fecha),
  motivo,
  folioVenta && `Ticket ${folioVenta}`,
]

/** What is known of it, and the way to take it back. */
async function verAlerta(alerta: Incompatibilidad) {
  const { nombre, vehiculo } = alerta
  // The value of the option is the function to run, so a further action needs only another entry
  // here and no branch below.
  const opciones = [{ valor: quitar, etiqueta: 'Quitar alerta', icono: 'delete_outline' }]
  const mensaje = datosDeAlerta(alerta).filter(Boolean).join('\n')
  const hacer = await elegirOpcion(`${nombre} ✕ ${vehiculo}`, opciones, undefined, { mensaje })
  // If nothing was chosen there is no function, and the alert stays as it is.
  await hacer?.(alerta)
}

/**
 * Its list is asked for here and not in the page, as nothing outside this tab uses it.
 */
const Incompatibilidades = observer(() => (
  <PanelLista
    lista={useControlador('Incompatibilidades', nuevasIncompatibilidades)}
    registros={['incompatibilidad', 'incompatibilidades']}
    pista="Buscar pieza o vehículo"
    nombre={({ nombre }) => nombre}
    completas
    dibujar={alerta => (
      <FilaLista
        icono="car_crash"
        titulo={`${alerta.nombre} ✕ ${alerta.vehiculo}`}
        datos={datosDeAlerta(alerta)}
        botones={[{ icono: 'delete_outline', etiqueta: 'Quitar alerta', alPresionar: () => quitar(alerta) }]}
        botonesFijos
      />
    )}
    alAbrir={verAlerta}
    vacio={{ mensaje: 'Sin incompatibilidades vehiculares registradas.' }}
  />
))

/** What customers brought back, and which parts turned out not to fit which vehicles. */
export default observer(function PantallaCambios() {
  const lista = useControlador('Cambios', nuevosCambios)
  const refLista = useRef<ManejoLista>(null)
  const registrar = async () => {
    // Waits until the other page is left. PantallaCambio gives back the exchange after saving;
    // without one there is nothing new to show, and the list stays as it was.
    const cambio = await abrirRuta<Cambio>('/cambios-devoluciones/registrar')
    if (cambio) mostrarHecho(cambio, lista, refLista)
  }
  // F4 and the main button share `registrar`, so both ways end with the new row in view.
  useAtajos(10, [{ tecla: 'F4', etiqueta: 'Registrar cambio', accion: registrar }], {
    titulo: 'Cambios y garantías',
  })
  return (
    <Pestanas
      titulo="Cambios y garantías"
      icono="swap_horiz_rounded"
      acciones={[
        {
          etiqueta: 'Registrar cambio',
          icono: 'swap_horiz',
          estilo: 'principal',
          alPresionar: registrar,
        },
      ]}
      pestanas={[
        {
          clave: 'historial',
          etiqueta: 'Historial de cambios',
          icono: 'swap_horiz',
          contenido: () => (
            <AreaLista>
              <Cambios lista={lista} refLista={refLista} />
            </AreaLista>
          ),
        },
        // Nobody else is asked which vehicle it was for.
        vendeParaAutos() && {
          clave: 'incompatibilidades',
          etiqueta: 'Incompatibilidades',
          icono: 'warning_amber',
          contenido: () => (
            <AreaLista>
              <Incompatibilidades />
            </AreaLista>
          ),
        },
      ]}
    />
  )
})
