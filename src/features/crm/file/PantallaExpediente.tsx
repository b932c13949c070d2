import { observer } from 'mobx-react-lite'
import { type RefObject, useRef } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import { estaCancelada, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { esAjuste, importeMovimiento, nombreMovimiento } from '#business/document/textosDocumento'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { nacimientoDe } from '#data/database/ids'
import { PanelCinta } from '#features/accounts/puertas'
import { abrirDocumento, estadoVenta } from '#features/sales/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { paginaLista, seLeOfrece } from '#nav/routes/lugares'
import { useControlador, useEntrada } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { AreaLista } from '#ui/lists/AreaLista'
import { FilaLista } from '#ui/lists/FilaLista'
import type { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarHecho } from '#ui/lists/mostrarNuevo'
import { PanelLista } from '#ui/lists/PanelLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Pestanas } from '#ui/pages/Pestanas'
import { Seccion } from '#ui/pages/Seccion'
import { useRegistro } from '#ui/pages/useRegistro'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { FilaCita } from '../agenda/FilaCita'
import { abrirFormularioCita } from '../agenda/FormularioCita'
import { esParaMi, veEquipo } from '../exigirSuyo'
import type { Cita } from '../ListaCitas'
import { tituloDeHoja } from '../ListaHojas'
import type { Seguimiento } from '../ListaSeguimientos'
import { verHistorialHojas } from '../sheet/accionesHoja'
import { FilaHoja } from '../sheets/FilaHoja'
import { crearHoja } from '../sheets/FormularioHojaNueva'
import { OPCIONES_TRABAJO, TIPOS_TRABAJO } from '../tiposTrabajo'
import { anotarSeguimiento, TIPOS_SEGUIMIENTO } from './DialogoSeguimiento'
import { ExpedienteCliente, lugarDeHoja } from './ExpedienteCliente'
import { queSigue, verSeguimiento } from './verSeguimiento'

const Resumen = observer(({ cliente, de }: { cliente: Cliente; de: ExpedienteCliente }) => {
  const { telefonoCliente, direccionCliente, creditoCliente, deudaCliente, saldoFavor } = cliente
  const { notas = 0, cinta = 0 } = de.deudas ?? {}
  const cuentas = [
    ['Ventas y cotizaciones', de.ventas, true],
    ['Seguimientos', de.seguimientos, true],
    ['Citas', de.citas, seLeOfrece('/crm-agenda')],
    ['Hojas de trabajo', de.hojas, seLeOfrece('/hojas-trabajo')],
  ] as const
  return (
    <CuerpoColumnas
      columna1={
        <Seccion titulo={nombreVisible(cliente)} icono="person_outlined">
          <FilaLista titulo={telefonoCliente.trim() || 'Sin teléfono'} icono="call_outlined" completa />
          <FilaLista titulo={direccionCliente.trim() || 'Sin dirección'} icono="place_outlined" completa />
          <FilaLista
            titulo="Deuda total"
            datos={[
              `Crédito ${formatearDinero(creditoCliente)}`,
              cinta > 0 && `Deuda ventas ${formatearDinero(notas)}`,
              cinta > 0 && `Saldo Cinta ${formatearDinero(cinta)}`,
              saldoFavor > 0 && `A favor ${formatearDinero(saldoFavor)}`,
            ]}
            icono="account_balance_wallet_outlined"
            cifra={formatearDinero(deudaCliente)}
            completa
          />
        </Seccion>
      }
      columna2={
        <Seccion titulo="En su expediente" icono="folder_open">
          {cuentas.map(
            ([titulo, lista, seVe]) =>
              seVe && (
                <FilaLista
                  key={titulo}
                  titulo={titulo}
                  cifra={lista.cargando ? '…' : String(lista.todos.length)}
                  completa
                />
              ),
          )}
        </Seccion>
      }
    />
  )
})

const FilaVenta = ({ venta }: { venta: ResumenVenta }) => (
  <FilaLista
    icono={esVenta(venta) ? 'receipt_long_outlined' : 'request_quote'}
    titulo={venta.folio}
    datos={[venta.tipoDocumento, fechaCorta(venta.fechaDocumento)]}
    cifra={formatearDinero(venta.total)}
    estado={estadoVenta(venta)}
    anulada={estaCancelada(venta)}
  />
)

interface PropsParte {
  de: ExpedienteCliente
}

/** One to which something is added here. */
interface PropsConAlta extends PropsParte {
  refLista: RefObject<ManejoLista | null>
  alPulsar: () => unknown
}

const Ventas = ({ de }: PropsParte) => (
  <AreaLista>
    <PanelLista
      lista={de.ventas}
      registros={['documento', 'documentos']}
      pista="Buscar por folio o total"
      nombre={({ folio }) => folio}
      dibujar={venta => <FilaVenta venta={venta} />}
      alAbrir={abrirDocumento}
      vacio={{ titulo: 'Sin ventas ni cotizaciones', mensaje: 'Aquí estará lo que compre.' }}
    />
  </AreaLista>
)

/** A quote of another device isn't here: there is nothing to call it by. */
function documentoDe({ documento }: Seguimiento) {
  const folio = documento && buscar('ListaVentas').porUuid(documento)?.folio
  return folio && `Doc. ${folio}`
}

const Seguimientos = ({ de, refLista, alPulsar }: PropsConAlta) => (
  <AreaLista>
    <PanelLista
      lista={de.seguimientos}
      refLista={refLista}
      registros={['seguimiento', 'seguimientos']}
      pista="Buscar en los seguimientos"
      nombre={({ titulo }) => titulo}
      alAbrir={verSeguimiento}
      dibujar={seguimiento => (
        <FilaLista
          icono="timeline"
          titulo={seguimiento.titulo}
          datos={[
            seguimiento.detalle,
            queSigue(seguimiento),
            documentoDe(seguimiento),
            seguimiento.persona && obtenerListaUsuarios().nombreDe(seguimiento.persona),
          ]}
          cifra={fechaCorta(nacimientoDe(seguimiento.idUuid))}
          estado={TIPOS_SEGUIMIENTO[seguimiento.tipo]}
        />
      )}
      vacio={{
        titulo: 'Sin seguimientos',
        mensaje: 'Anota llamadas, mensajes y acuerdos.',
        textoBoton: 'Seguimiento',
        alPulsar,
      }}
    />
  </AreaLista>
)

/** It stays his. */
const editarCita = (cita: Cita) => abrirFormularioCita({ cita, conCliente: true })

const Agenda = ({ de, refLista, alPulsar }: PropsConAlta) => (
  <AreaLista>
    <PanelLista
      lista={de.citas}
      refLista={refLista}
      registros={['cita', 'citas']}
      pista="Buscar en sus citas"
      nombre={({ titulo }) => titulo}
      completas
      dibujar={cita => (
        <FilaCita
          cita={cita}
          sinContacto
          conPersona={veEquipo('pag.crm.agenda.equipo') || !esParaMi(cita.persona)}
          alEditar={editarCita}
        />
      )}
      alAbrir={editarCita}
      vacio={{
        titulo: 'Sin citas para este cliente',
        mensaje: 'Agenda una llamada o una visita.',
        textoBoton: 'Cita',
        alPulsar,
      }}
    />
  </AreaLista>
)

const Servicios = ({ de, refLista, alPulsar }: PropsConAlta) => (
  <AreaLista>
    <PanelLista
      lista={de.hojas}
      refLista={refLista}
      registros={['hoja', 'hojas']}
      pista="Buscar en sus servicios"
      nombre={tituloDeHoja}
      completas
      dibujar={hoja => <FilaHoja hoja={hoja} />}
      grupos={{
        de: ({ lugar }) => lugar,
        dibujar: hoja => {
          // In another order those of one place don't stand together.
          const suyas =
            de.hojas.orden === 'lugar' && de.hojas.visibles.filter(una => una.lugar === hoja.lugar)
          return <strong>{suyas ? `${lugarDeHoja(hoja)} (${suyas.length})` : lugarDeHoja(hoja)}</strong>
        },
      }}
      alAbrir={hoja => abrirRegistro('/crm-servicio-detalle', hoja)}
      vacio={{
        titulo: 'Sin órdenes de servicio',
        mensaje: 'Aquí estarán sus hojas de trabajo.',
        textoBoton: 'Servicio',
        alPulsar,
      }}
    />
  </AreaLista>
)

const Abonos = ({ de }: PropsParte) => (
  <AreaLista>
    <PanelLista
      lista={de.abonos}
      registros={['abono', 'abonos']}
      pista="Buscar por folio o importe"
      nombre={({ folioVenta }) => folioVenta}
      dibujar={({ folioVenta, abono }) => (
        <FilaLista
          icono="payments_outlined"
          titulo={`Folio ${folioVenta}`}
          datos={[nombreMovimiento(abono), textoMetodoPago(abono), estaAnulado(abono) && 'Anulado']}
          // An adjustment may also have raised what he owes.
          cifra={
            esAjuste(abono)
              ? importeMovimiento(abono)
              : formatearDinero(abono.montoAbono + abono.montoDescuento)
          }
          estado={fechaCorta(abono.fechaAbono)}
          anulada={estaAnulado(abono)}
        />
      )}
      vacio={{ titulo: 'Sin abonos a ventas', mensaje: 'Los pagos de Cinta están en Cinta.' }}
    />
  </AreaLista>
)

const Expediente = observer(({ cliente }: { cliente: Cliente }) => {
  const de = useControlador('ExpedienteCliente', () => new ExpedienteCliente(cliente))
  const { idUuid } = cliente
  /** Of whichever list is open. */
  const filas = useRef<ManejoLista>(null)
  const mostrar = <T extends object>(hecho: T | undefined, lista: ListaFiltrada<T>) =>
    hecho && mostrarHecho(hecho, lista, filas)
  const nuevaCita = async () =>
    mostrar(await abrirFormularioCita({ nueva: { cliente: idUuid }, conCliente: true }), de.citas)
  const nuevoSeguimiento = async () => mostrar(await anotarSeguimiento(cliente), de.seguimientos)
  const nuevaHoja = async () => {
    const servicios = OPCIONES_TRABAJO.map(uno => ({ ...uno, etiqueta: TIPOS_TRABAJO[uno.valor].nombre }))
    const tipo = await elegirOpcion('¿Qué servicio es?', servicios)
    if (tipo) mostrar(await crearHoja({ nueva: { cliente: idUuid, tipo }, conCliente: true }), de.hojas)
  }
  const conAgenda = seLeOfrece('/crm-agenda')
  const conHojas = seLeOfrece('/hojas-trabajo')
  /** By the tab that lists them. */
  const altas: Readonly<Record<string, AccionEncabezado | false>> = {
    seguimientos: { icono: 'add_comment', etiqueta: 'Seguimiento', alPresionar: nuevoSeguimiento },
    agenda: conAgenda && { icono: 'event_outlined', etiqueta: 'Cita', alPresionar: nuevaCita },
    servicios: conHojas && { icono: 'handyman_outlined', etiqueta: 'Servicio', alPresionar: nuevaHoja },
  }
  const alta = altas[useEntrada().consulta.pestana ?? '']
  useAtajos(10, alta ? [{ tecla: 'F4', etiqueta: alta.etiqueta, accion: () => alta.alPresionar?.() }] : [])
  return (
    <Pestanas
      sePasan
      titulo={nombreVisible(cliente)}
      icono="folder_shared_outlined"
      acciones={[
        // A phone has room for two.
        alta && { ...alta, estilo: 'principal' },
        ...Object.values(altas).filter(otra => otra !== alta),
        seLeOfrece('/actualizar-cliente') && {
          icono: 'edit_outlined',
          etiqueta: 'Actualizar',
          alPresionar: () => void abrirRegistro('/actualizar-cliente', cliente),
        },
        conHojas &&
          de.hojas.todos.length > 0 && {
            icono: 'picture_as_pdf_outlined',
            etiqueta: 'Historial de hojas PDF',
            enMenu: true,
            alPresionar: () => verHistorialHojas(de.hojas, idUuid),
          },
      ]}
      pestanas={[
        { clave: 'resumen', etiqueta: 'Resumen', contenido: () => <Resumen cliente={cliente} de={de} /> },
        {
          clave: 'ventas',
          etiqueta: 'Ventas',
          contenido: () => <Ventas de={de} />,
        },
        {
          clave: 'seguimientos',
          etiqueta: 'Seguimientos',
          contenido: () => <Seguimientos de={de} refLista={filas} alPulsar={nuevoSeguimiento} />,
        },
        conAgenda && {
          clave: 'agenda',
          etiqueta: 'Agenda',
          contenido: () => <Agenda de={de} refLista={filas} alPulsar={nuevaCita} />,
        },
        conHojas && {
          clave: 'servicios',
          etiqueta: 'Servicios',
          contenido: () => <Servicios de={de} refLista={filas} alPulsar={nuevaHoja} />,
        },
        {
          clave: 'abonos',
          etiqueta: 'Abonos',
          contenido: () => <Abonos de={de} />,
        },
        paginaLista('/cobranza/cinta') && {
          clave: 'cinta',
          etiqueta: 'Cinta',
          contenido: () => (
            <AreaLista>
              <PanelCinta cliente={idUuid} />
            </AreaLista>
          ),
        },
      ]}
    />
  )
})

/** All that the business knows of one customer. */
export default observer(function PantallaExpediente() {
  const cliente = useRegistro(buscar('ListaClientes'))
  if (typeof cliente !== 'object')
    return (
      <PaginaSinRegistro titulo="Expediente del cliente" estado={cliente} rutaAlterna="/listar-clientes" />
    )
  return <Expediente cliente={cliente} />
})
