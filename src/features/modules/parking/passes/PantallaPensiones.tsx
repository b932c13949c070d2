/*
 * Lists the pensions with search, due-date filters and sorting, and offers renewing, charging,
 * editing and deleting on every row. The list controller decides which pensions show, and dibujar
 * turns each into a row. Creating and editing share one dialog. Renewing and charging are left to
 * the functions in renovar, which also show their own notices.
 */
import { observer } from 'mobx-react-lite'
import { placaBuscable } from '#business/document/VehiculoVenta'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { hoy } from '#ui/hoy'
import { Depurador } from '#ui/lists/Depurador'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { diasParaVencer, obtenerPensiones, type Pension } from '../Pension'
import { DialogoPension } from './DialogoPension'
import { avisarPension, cobrarMes, renovar, seCobra } from './renovar'

/**
 * Without a pension the dialog registers a new one. The promise gives the saved record, or
 * undefined when the dialog was closed without saving.
 */
const editar = async (pension?: Pension) => {
  const guardada = await abrirDialogo<Pension>(
    cerrar => <DialogoPension pension={pension} cerrar={cerrar} />,
    'pension',
  )
  if (!guardada) return undefined
  // An edit is only confirmed. A new pension gets the notice that can also offer to charge its
  // first month.
  if (pension) avisarHecho('Pensión guardada.')
  else avisarPension(guardada, 'Pensión registrada')
  return guardada
}

const depurador = new Depurador<Pension>({
  uno: 'pensión',
  lista: obtenerPensiones,
  nombre: ({ placa, nombreCliente }) => `${placa} · ${nombreCliente}`,
})

/** So many days before, it is time to remind him. */
const PRONTO = 5

const nuevaLista = () =>
  new ListaFiltrada<Pension>({
    fuente: obtenerPensiones,
    // The plate goes in through placaBuscable, so it is matched in its searchable form. The other
    // fields are given as they are stored.
    texto: ({ placa, nombreCliente, telefono, cajon, vehiculo }) => [
      placaBuscable(placa),
      nombreCliente,
      telefono,
      cajon,
      vehiculo,
    ],
    filtros: [
      { clave: 'vencidas', etiqueta: 'Vencidas', pasa: pension => diasParaVencer(pension, hoy()) < 0 },
      {
        clave: 'pronto',
        etiqueta: 'Por vencer',
        // A pension due today has 0 days left, so it counts here and not as overdue. With 5 days
        // left it is still in, with 6 it is in neither filter.
        pasa: pension => {
          const dias = diasParaVencer(pension, hoy())
          return dias >= 0 && dias <= PRONTO
        },
      },
    ],
    ordenes: {
      vencimiento: { etiqueta: 'Vence primero', por: ({ fechaVencimiento }) => fechaVencimiento },
      placa: { etiqueta: 'Placa', por: ({ placa }) => placa },
    },
  })

/**
 * The colours follow the same borders as the filters: -3 days reads "Vencida hace 3 d" in the
 * error tone, 0 to 5 days warn, and from 6 on the row is in the success tone.
 */
const dibujar = (pension: Pension) => {
  const { placa, nombreCliente, cajon, vehiculo, cuotaMensual } = pension
  const dias = diasParaVencer(pension, hoy())
  return (
    <FilaLista
      icono="directions_car"
      titulo={`${placa} · ${nombreCliente}`}
      datos={[cajon && `Cajón ${cajon}`, vehiculo]}
      cifra={`${formatearDinero(cuotaMensual)}/mes`}
      estado={dias < 0 ? `Vencida hace ${-dias} d` : `Vence en ${dias} d`}
      tono={dias < 0 ? 'error' : dias <= PRONTO ? 'aviso' : 'exito'}
      botones={[{ icono: 'event_repeat', etiqueta: 'Renovar 30d', alPresionar: () => renovar(pension) }]}
      botonesFijos
      menu={[
        seCobra(pension) && {
          icono: 'point_of_sale',
          etiqueta: `Cobrar mes hasta el ${fechaCorta(pension.fechaVencimiento)}`,
          // Charges the month that ends on the due date shown in the label. After a renewal that
          // is the new month.
          alPresionar: () => cobrarMes(pension),
        },
        { icono: 'edit_outlined', etiqueta: 'Editar', alPresionar: () => editar(pension) },
        ...depurador.menu(pension),
      ]}
    />
  )
}

/** Who rents a space by the month, and until when it is paid. */
export default observer(function PantallaPensiones() {
  const lista = useControlador('PensionesFiltradas', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Pensiones"
      icono="card_membership_outlined"
      registros={['pensión', 'pensiones']}
      pista="Buscar placa, cliente o cajón"
      alta={{ etiqueta: 'Nueva pensión', alPresionar: () => editar() }}
      nombre={({ placa, nombreCliente }) => `${placa} ${nombreCliente}`}
      dibujar={dibujar}
      alAbrir={editar}
      vacio={{
        titulo: 'Sin pensiones registradas.',
        mensaje: 'Administra cajones fijos, cuotas mensuales y vencimientos.',
      }}
    />
  )
})
