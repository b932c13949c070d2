/*
 * Shows the deliveries to workshops and lets whoever has the permission create, send out, close or
 * return them. The estados object ties each state to its filter, its look and the actions it
 * allows, and both the list and its rows draw on it. New and closed deliveries go through dialogs
 * that hand back the saved record, while the other actions call moverEntrega directly. Rows are
 * put together from the record by datosDe and dibujar.
 */
import { observer } from 'mobx-react-lite'
import { todosSusNombres } from '#business/customer/textosCliente'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { DialogoEntregado } from './DialogoEntregado'
import { DialogoEnvio } from './DialogoEnvio'
import { type Entrega, folioDe, obtenerEntregas } from './ListaEntregas'
import { regresarPieza, salirARuta, verRemision } from './moverEntrega'

/**
 * A function, so that the permission is looked up when a button is drawn and not once when the
 * module loads.
 */
const puedeMover = () => tienePermiso('acc.reparto_domicilio.mutar')
/**
 * Still open: the part has been neither delivered nor returned. Filter and row texts both rely on
 * this, so a new open state has to be added here.
 */
const activa = ({ estado }: Entrega) => estado === 'preparando' || estado === 'en_ruta'

async function enviar() {
  // Gives undefined when the dialog is closed without saving; then there is no notice, and the
  // caller receives undefined too.
  const entrega = await abrirDialogo<Entrega>(cerrar => <DialogoEnvio cerrar={cerrar} />, 'envio')
  if (entrega) avisarHecho('Orden de reparto registrada.', folioDe(entrega))
  return entrega
}

async function confirmar(entrega: Entrega) {
  const hecha = await abrirDialogo<Entrega>(
    cerrar => <DialogoEntregado entrega={entrega} cerrar={cerrar} />,
    'entregado',
  )
  if (hecha) avisarHecho('Entrega liquidada.', folioDe(hecha))
}

const SIN_NADA = 'No hay repartos en este estado.'

/**
 * A delivery can be confirmed or returned straight from "preparando", so a closed one may have no
 * departure time. The delivery note names neither states nor a permission, unlike the three
 * actions that move the delivery.
 */
const estados = new EstadosRegistro<Entrega, Entrega['estado']>({
  de: ({ estado }) => estado,
  titulo: 'Reparto',
  sinNada: SIN_NADA,
  estados: {
    preparando: {
      filtro: 'Preparando',
      etiqueta: 'Preparando',
      icono: 'inventory_2_outlined',
      tono: 'aviso',
    },
    en_ruta: { filtro: 'En ruta', etiqueta: 'En ruta', icono: 'two_wheeler_rounded' },
    entregado: { filtro: 'Entregados', etiqueta: 'Entregado', icono: 'check', tono: 'exito' },
    devuelto_mostrador: { filtro: 'Devueltos', etiqueta: 'Regresó', icono: 'undo', tono: 'error' },
  },
  acciones: [
    {
      etiqueta: 'Salir a ruta',
      icono: 'two_wheeler_rounded',
      en: ['preparando'],
      visible: puedeMover,
      hacer: salirARuta,
    },
    {
      etiqueta: 'Confirmar entrega',
      icono: 'where_to_vote_outlined',
      en: ['preparando', 'en_ruta'],
      visible: puedeMover,
      hacer: confirmar,
    },
    {
      etiqueta: 'Regresó pieza',
      icono: 'undo',
      en: ['preparando', 'en_ruta'],
      visible: puedeMover,
      hacer: regresarPieza,
    },
    { etiqueta: 'Remisión s/precios', icono: 'picture_as_pdf_outlined', hacer: verRemision },
  ],
})

function nuevaLista() {
  const lista = new ListaFiltrada<Entrega>({
    fuente: obtenerEntregas,
    // Includes who received the part and all the names of the customer, so a search also finds a
    // workshop by a name that its row does not show.
    texto: entrega => [
      ...[folioDe(entrega), entrega.taller, entrega.direccion, entrega.repartidor, entrega.folioVenta],
      ...[entrega.recibio, todosSusNombres(entrega.cliente)],
    ],
    // Those names come from the customers and not from the deliveries, so that list is given as
    // something the searched text depends on.
    textoCon: () => [buscar('ListaClientes').todos],
    filtros: [
      { clave: 'pendientes', grupo: 'estado', etiqueta: 'Activos', pasa: activa, sinNada: SIN_NADA },
      ...estados.filtros,
    ],
    ordenes: {
      // Whoever is back, or has just left, is on top.
      fecha: {
        etiqueta: 'Más reciente',
        // Takes the latest step that has a time: noted at 9:00, out at 10:00 and back at 11:00, a
        // delivery is sorted by 11:00. One that never left counts from when it was noted.
        por: ({ entrega, salida, fecha }) => entrega ?? salida ?? fecha,
        descendente: true,
      },
    },
  })
  // Closed deliveries stay out of sight until another filter is chosen.
  lista.empezarCon('pendientes')
  return lista
}

/**
 * Builds the details of a row in the order in which they are shown. A detail that does not apply
 * leaves false, undefined or an empty string in its place. What the rider still has to do appears
 * while the delivery is open, and its outcome afterwards. Any difference in the money is shown,
 * too much as well as too little: 1000 of 1250 gives "Cobró $1,000.00 de $1,250.00", and an exact
 * amount gives nothing.
 */
const datosDe = (entrega: Entrega) => {
  const { direccion, repartidor, porCobrar, cobrado, estado, salida, folioVenta } = entrega
  return [
    activa(entrega) && porCobrar > 0 && 'Contra entrega',
    // What is missing is asked of the rider, or of the workshop.
    estado === 'entregado' &&
      cobrado !== porCobrar &&
      `Cobró ${formatearDinero(cobrado)} de ${formatearDinero(porCobrar)}`,
    direccion,
    repartidor && `Moto: ${repartidor}`,
    estado === 'en_ruta' && salida && `Salió ${formatearFechaHora(salida)}`,
    activa(entrega) && entrega.pideCasco && 'Traer casco usado',
    activa(entrega) && entrega.pideMuestra && 'Validar muestra física',
    !activa(entrega) &&
      entrega.entrega &&
      `${estados.fila(entrega).estado} ${formatearFechaHora(entrega.entrega)}`,
    entrega.recibio && `Recibió ${entrega.recibio}`,
    estado === 'entregado' && entrega.pideCasco && `${entrega.trajoCasco ? 'Trajo' : 'No trajo'} el casco`,
    estado === 'entregado' &&
      entrega.pideMuestra &&
      `${entrega.muestraIgual ? 'Coincidió' : 'No coincidió'} con la muestra`,
    entrega.incidencia,
    folioVenta && `Venta ${folioVenta}`,
    folioDe(entrega),
  ]
}

/**
 * The figure is what was collected once the part is delivered; in the other states, a returned
 * part included, it is what was to be collected.
 */
const dibujar = (entrega: Entrega) => {
  const { taller, porCobrar, cobrado, estado } = entrega
  return (
    <FilaLista
      {...estados.fila(entrega)}
      titulo={taller}
      datos={datosDe(entrega)}
      cifra={formatearDinero(estado === 'entregado' ? cobrado : porCobrar)}
      menu={estados.acciones(entrega)}
    />
  )
}

/** Who has which part on his motorbike, for which workshop, and what he brings back. */
export default observer(function PantallaReparto() {
  // The list is made by nuevaLista and kept under this name, so its filter and search are not
  // built anew on each render.
  const lista = useControlador('RepartoTalleres', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Reparto a talleres"
      icono="two_wheeler_rounded"
      registros={['entrega', 'entregas']}
      pista="Buscar taller, dirección, repartidor o folio"
      alta={
        puedeMover()
          ? { etiqueta: 'Nuevo envío', icono: 'two_wheeler_rounded', alPresionar: enviar }
          : undefined
      }
      nombre={({ taller }) => taller}
      completas
      dibujar={dibujar}
      alAbrir={entrega => void estados.elegirAccion(entrega.taller, entrega, datosDe(entrega))}
      vacio={{
        titulo: 'Nada en camino',
        mensaje: 'Organiza entregas locales, repartidores y confirmación en sitio.',
      }}
    />
  )
})
