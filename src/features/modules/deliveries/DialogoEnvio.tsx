/*
 * Notes a new delivery to a workshop, by hand or starting from a sale. Choosing a sale goes
 * through ponerVenta, which may set the workshop through ponerTaller, which in turn may set the
 * address. Each step replaces what the previous choice had filled in and keeps what somebody
 * entered himself. To tell these apart, they compare the form with the earlier sale or workshop,
 * so they must read it before they change it.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { nombreVisible } from '#business/customer/textosCliente'
import { estaCancelada, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { buscarLocalId } from '#data/database/ids'
import { CampoCliente } from '#features/customers/puertas'
import { elegirDocumentoVenta } from '#features/sales/puertas'
import { buscar } from '#registry'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { CampoElegido } from '#ui/fields/CampoElegido'
import { Interruptor } from '#ui/fields/Interruptor'
import { Par } from '#ui/fields/Par'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { leerDinero } from '#ui/text/formato'
import { type Entrega, obtenerEntregas } from './ListaEntregas'

const FALTAN = 'Indica el taller y la dirección de entrega.'

export function nuevoEnvio() {
  const lista = obtenerEntregas()
  return new Formulario(
    {
      cliente: '',
      direccion: '',
      repartidor: '',
      idVenta: '',
      folioVenta: '',
      porCobrar: '0',
      pideCasco: false,
      pideMuestra: false,
    },
    {
      campos: {
        cliente: { obligatorio: FALTAN },
        direccion: { etiqueta: 'Dirección / Bahía de entrega', obligatorio: FALTAN },
        repartidor: { etiqueta: 'Motoquero / Repartidor', ayuda: 'Con repartidor, sale a ruta de una vez.' },
        porCobrar: {
          etiqueta: 'Cobrar contra entrega',
          tipo: 'dinero',
          ayuda: '0 si es a crédito o ya está pagado',
          invalido: 'Escribe cuánto se cobra, 0 o más',
        },
      },
      // Naming a rider decides the state: with one the delivery is saved as "en_ruta" and leaves
      // now, without one it is "preparando" and has no departure time. The workshop's name is
      // stored beside its id; the lookup relies on the customer being obligatory.
      guardar: ({ porCobrar, ...datos }, idUuid): Promise<Entrega> =>
        lista.guardar(
          lista.nuevo({
            ...datos,
            idUuid,
            fecha: new Date(),
            porCobrar: leerDinero(porCobrar) ?? 0,
            taller: nombreVisible(buscar('ListaClientes').porUuid(datos.cliente)!),
            estado: datos.repartidor ? 'en_ruta' : 'preparando',
            salida: datos.repartidor ? new Date() : undefined,
          }),
        ),
    },
  )
}

const direccionDe = (cliente: string) => buscar('ListaClientes').porUuid(cliente)?.direccionCliente ?? ''

/** The rider goes to this workshop, not to one chosen before by mistake; an address that somebody typed stays. */
export function ponerTaller(f: ReturnType<typeof nuevoEnvio>, cliente: string): void {
  const { direccion, cliente: anterior } = f.datos
  // An empty address, or one equal to that of the previous workshop, was not typed by anybody and
  // follows the new choice. A bay written by hand differs from it and stays.
  if (!direccion || direccion === direccionDe(anterior)) f.cambiar('direccion', direccionDe(cliente))
  f.cambiar('cliente', cliente)
}

/** It goes to whom it was sold to; whom another sale had named by mistake gets nothing. */
export function ponerVenta(
  f: ReturnType<typeof nuevoEnvio>,
  { idUuid, folio, idCliente }: Pick<ResumenVenta, 'idUuid' | 'folio' | 'idCliente'>,
): void {
  // A sale without a customer has no id, or 0, and gives an empty string, which equals the form's
  // empty workshop in the comparison below.
  const compradorDe = (id = 0) => (id && buscarLocalId('cliente', id)) || ''
  const anterior = compradorDe(buscar('ListaVentas').porUuid(f.datos.idVenta)?.idCliente)
  const cliente = compradorDe(idCliente)
  // A sale with a known buyer sets the workshop. One without a buyer clears it if it came from the
  // sale chosen before, and leaves a workshop picked by hand alone.
  if (cliente || f.datos.cliente === anterior) ponerTaller(f, cliente)
  // Comes after the lookup of the previous buyer, which needs the old idVenta.
  f.cambiar('idVenta', idUuid)
  f.cambiar('folioVenta', folio)
}

/** A part goes to a workshop: where, with whom, and what the rider has to see to. */
export const DialogoEnvio = observer(({ cerrar }: { cerrar: (entrega?: Entrega) => void }) => {
  // The function itself is passed, so React calls it once and the form outlives the renders.
  const [f] = useState(nuevoEnvio)
  const fijarCliente = (uuid: string) => ponerTaller(f, uuid)
  // Takes off just the sale; workshop and address stay, as the part may still go there.
  const quitarVenta = () => {
    f.cambiar('idVenta', '')
    f.cambiar('folioVenta', '')
  }
  const elegirVenta = async () => {
    const venta = await elegirDocumentoVenta({
      titulo: '¿Qué venta se entrega?',
      sirve: una => esVenta(una) && !estaCancelada(una),
    })
    if (!venta) return
    // ponerVenta looks up the buyer's address in this list. Before it has loaded, the address
    // would come out empty.
    await buscar('ListaClientes').carga
    ponerVenta(f, venta)
  }
  return (
    <DialogoFormulario
      de={f}
      titulo="Nuevo envío a taller"
      icono="two_wheeler_rounded"
      ancho={520}
      etiqueta="Despachar"
      cerrar={cerrar}
    >
      <CampoElegido
        etiqueta="Folio de venta"
        pista="Buscar la venta (opcional)"
        icono="search"
        valor={f.datos.folioVenta}
        alElegir={elegirVenta}
        alQuitar={quitarVenta}
      />
      <MarcoDeCampo de={f} campo="cliente">
        {campo => <CampoCliente {...campo} etiqueta="Taller / Mecánico" requerido alCambiar={fijarCliente} />}
      </MarcoDeCampo>
      <Campos de={f} nombres={['direccion']} />
      <Par>
        <Campos de={f} nombres={['repartidor', 'porCobrar']} />
      </Par>
      <Interruptor
        etiqueta="Recolectar casco usado en el taller"
        valor={f.datos.pideCasco}
        alCambiar={valor => f.cambiar('pideCasco', valor)}
      />
      <Interruptor
        etiqueta="Comparar contra muestra física antes de dejar"
        valor={f.datos.pideMuestra}
        alCambiar={valor => f.cambiar('pideMuestra', valor)}
      />
    </DialogoFormulario>
  )
})
