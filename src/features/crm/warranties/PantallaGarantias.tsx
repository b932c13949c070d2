/*
 * Lists the warranty and repair records, with search, filters and a menu to hide one. nuevaLista
 * says how they are searched, filtered and sorted, and FilaGarantia draws each of them. Pressing
 * one opens the form for whoever may edit, and a view to read for others. Row and view take their
 * words from tituloDe and datosDe, so the two agree. The names of suppliers and customers come
 * from other lists, by way of the registry.
 */
import { observer } from 'mobx-react-lite'
import { todosSusNombres } from '#business/customer/textosCliente'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { leerFila } from '#ui/lists/leerFila'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { fechaCorta } from '#ui/text/formato'
import { conNombres } from '../conNombres'
import { contactoDe } from '../ListaCitas'
import { estaVencida, type Garantia, obtenerGarantias, puedeEditarGarantias } from './ListaGarantias'
import { ESTADOS_GARANTIA, TIPOS_GARANTIA } from './textosGarantia'

const FORMULARIO = '/formulario-garantia-compostura'

/**
 * A supplier who isn't found gives empty text, so the search and the row can use the result as it
 * is.
 */
const proveedorDe = ({ proveedor }: Garantia) => buscar('ListaProveedores').porUuid(proveedor)?.nombre ?? ''
/**
 * Without a customer the empty text is the result and contactoDe isn't asked. The supplier is left
 * out of the question, as proveedorDe names him separately.
 */
const clienteDe = ({ cliente }: Garantia) => cliente && contactoDe({ cliente, proveedor: '' })

const nuevaLista = () =>
  new ListaFiltrada<Garantia>({
    fuente: () => conNombres(obtenerGarantias()),
    texto: una => [
      una.equipo,
      una.serie,
      una.guia,
      proveedorDe(una),
      clienteDe(una),
      todosSusNombres(una.cliente),
    ],
    // These are the lists from which texto takes names: a customer or supplier renamed there
    // changes the text of a record that itself stayed the same.
    textoCon: () => [buscar('ListaClientes').todos, buscar('ListaProveedores').todos],
    // The hour makes it midnight on the spot; a bare day would be read as UTC and could fall on
    // the day before. Without a day it is undefined, not an invalid Date.
    fecha: ({ envio }) => (envio ? new Date(`${envio.slice(0, 10)}T00:00`) : undefined),
    filtros: [
      { clave: 'vencidas', etiqueta: 'Solo vencidas', icono: 'event_busy', pasa: una => estaVencida(una) },
      { clave: 'garantia', grupo: 'tipo', etiqueta: 'Garantía', pasa: ({ tipo }) => tipo === 'GARANTIA' },
      {
        clave: 'compostura',
        grupo: 'tipo',
        etiqueta: 'Compostura',
        // A record has one type only, so this filter and the one for "GARANTIA" share a group:
        // asked for together as two conditions, they would leave nothing.
        pasa: ({ tipo }) => tipo === 'COMPOSTURA',
      },
    ],
    elecciones: [
      {
        clave: 'estado',
        etiqueta: 'Estado',
        todos: 'Estado: Todos',
        // The choice goes by the label and not by the stored key, so enOrden has to list the same
        // labels. Two states with the same label would become one choice.
        valor: ({ estado }) => ESTADOS_GARANTIA[estado],
        enOrden: Object.values(ESTADOS_GARANTIA),
      },
    ],
    ordenes: { envio: { etiqueta: 'Primero lo último', por: ({ envio }) => envio, descendente: true } },
  })

/**
 * Each step waits for the one before: a "no" ends it, and if borrar fails, nothing is reported as
 * done.
 */
async function ocultar(garantia: Garantia) {
  if (!(await confirmarSiNo('Ocultar', `¿Quitar “${tituloDe(garantia)}” de la lista?`))) return
  await obtenerGarantias().borrar([garantia])
  avisarHecho('Registro ocultado')
}

/**
 * The tone of a row that isn't shown as late; one that is takes "error" instead. It needs an entry
 * for each state, because the row looks it up by that.
 */
const TONOS = {
  ENVIADA: 'normal',
  EN_TALLER: 'aviso',
  LISTA: 'exito',
  ENTREGADA: 'exito',
  CANCELADA: 'normal',
} as const

/**
 * The form insists on a description, but a record without one still needs a title here and takes
 * its type, such as "Garantía".
 */
const tituloDe = ({ equipo, tipo }: Garantia) => equipo || TIPOS_GARANTIA[tipo]

const datosDe = (garantia: Garantia) => {
  const { tipo, serie, guia, prestado, prestamo } = garantia
  // What is missing stays in the array as empty text or false. A loan described as "Taladro" reads
  // "Con corto: Taladro"; with nothing but blanks it is just "Con corto", since filter drops the
  // empty part before the colon is set.
  return [
    TIPOS_GARANTIA[tipo],
    proveedorDe(garantia),
    clienteDe(garantia),
    serie && `Serie ${serie}`,
    guia && `Guía ${guia}`,
    prestado && ['Con corto', prestamo.trim()].filter(Boolean).join(': '),
  ]
}

const FilaGarantia = observer(({ garantia }: { garantia: Garantia }) => {
  const { tipo, aproximada, entrega, estado } = garantia
  // Once delivered, the real day counts and no longer the expected one. If the day that applies is
  // empty, the row shows none.
  const dia = estado === 'ENTREGADA' ? entrega : aproximada
  // One that is ready is no longer late: it waits to be fetched.
  const vencida = estado !== 'LISTA' && estaVencida(garantia)
  // On 2026-03-05, one expected on 2026-03-04 reads "En taller · vencida" in the error tone while
  // at the workshop. In the state LISTA it reads "Lista" in its usual tone, though the filter
  // "Solo vencidas" still finds it, because that asks estaVencida alone.
  return (
    <FilaLista
      icono={tipo === 'GARANTIA' ? 'verified_user_outlined' : 'handyman_outlined'}
      titulo={tituloDe(garantia)}
      datos={datosDe(garantia)}
      // Beside "Enviada" a bare date would be the day on which it was sent.
      cifra={dia ? `Entrega ${fechaCorta(dia.slice(0, 10))}` : undefined}
      estado={vencida ? `${ESTADOS_GARANTIA[estado]} · vencida` : ESTADOS_GARANTIA[estado]}
      tono={vencida ? 'error' : TONOS[estado]}
      anulada={estado === 'CANCELADA'}
      // Whose it is and its number are asked for at the counter, with a phone in one's hand, too.
      menu={[
        puedeEditarGarantias() && {
          icono: 'visibility_off_outlined',
          etiqueta: 'Ocultar',
          alPresionar: () => ocultar(garantia),
        },
      ]}
    />
  )
})

/** What is at a supplier's workshop, and what should be back by now. */
export default observer(function PantallaGarantias() {
  const lista = useControlador('ListaDeGarantias', nuevaLista)
  // Decides what pressing a record does and whether a new one is offered. It only shapes the
  // screen: the list checks the permission again when something is saved.
  const edita = puedeEditarGarantias()
  return (
    <PaginaLista
      lista={lista}
      titulo="Garantías y composturas"
      icono="handyman_outlined"
      registros={['registro', 'registros']}
      pista="Buscar por equipo, serie, guía, proveedor o cliente"
      nombre={tituloDe}
      completas
      dibujar={garantia => <FilaGarantia garantia={garantia} />}
      alAbrir={garantia =>
        edita ? abrirRegistro(FORMULARIO, garantia) : leerFila(tituloDe(garantia), datosDe(garantia))
      }
      alta={edita ? { etiqueta: 'Nueva', alPresionar: () => abrirRuta(FORMULARIO) } : undefined}
      vacio={{
        titulo: 'No hay registros',
        mensaje: 'Registra envíos a garantía o compostura para dar seguimiento a fechas, proveedor y estado.',
      }}
    />
  )
})
