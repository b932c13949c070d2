import { observer } from 'mobx-react-lite'
import { veTodasLasVentas } from '#nav/access/permisos'
import { buscar } from '#registry'
import { PanelLista } from '#ui/listas/PanelLista'
import { formatearDinero } from '#ui/textos/formato'
import type { ResumenVenta } from '../DocumentoVenta'
import { mostrarDetalleDocumento } from '../puertas'
import { sumarVentas } from '../ResumenCaja'
import { obtenerHistorialVentas } from './ControladorHistorialVentas'
import { FilaVenta } from './FilaVenta'

const larga = new Intl.DateTimeFormat('es-MX', { weekday: 'long', day: 'numeric', month: 'long' })
const conAnio = new Intl.DateTimeFormat('es-MX', { day: 'numeric', month: 'long', year: 'numeric' })

function nombreDia(dia: Date): string {
  const hoy = new Date()
  if (dia.toDateString() === hoy.toDateString()) return `Hoy, ${larga.format(dia)}`
  return (dia.getFullYear() === hoy.getFullYear() ? larga : conAnio).format(dia)
}

/** A day, and what was sold on it for those who may know. */
const CabezaDia = observer(({ dia }: { dia: Date | undefined }) => {
  if (!dia) return <strong>Sin fecha</strong>
  const { documentos, total } = sumarVentas(buscar('ListaVentas').delDia(dia))
  return (
    <>
      <strong>{nombreDia(dia)}</strong>
      {veTodasLasVentas() && (
        <span>{`${documentos} ${documentos === 1 ? 'venta' : 'ventas'} · ${formatearDinero(total)}`}</span>
      )}
    </>
  )
})

const porDia = {
  de: ({ fechaDocumento }: ResumenVenta) => fechaDocumento?.toDateString(),
  dibujar: ({ fechaDocumento }: ResumenVenta) => <CabezaDia dia={fechaDocumento} />,
}

const nombreVenta = ({ folio, nombreCliente, total }: ResumenVenta) =>
  `${folio} ${nombreCliente} ${formatearDinero(total)}`

/** All sales and quotes, newest first. */
export const PanelHistorialVentas = observer(() => {
  const { lista } = obtenerHistorialVentas()
  return (
    <PanelLista
      lista={lista}
      registros={['documento', 'documentos']}
      pista="Buscar cliente, folio, monto o descripción"
      nombre={nombreVenta}
      dibujar={venta => <FilaVenta venta={venta} />}
      grupos={lista.orden === 'fecha' ? porDia : undefined}
      alAbrir={mostrarDetalleDocumento}
      vacio={{
        icono: 'receipt_long_outlined',
        titulo: 'Aún no hay ventas',
        mensaje: 'Aquí verás cada venta y cotización de tu negocio.',
        textoBoton: 'Nueva venta',
        alPulsar: () => buscar('EstadoPestanasVentas').irAPestanaShell('crearVenta'),
      }}
    />
  )
})
